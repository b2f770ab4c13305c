/*
 * Signs people in on an installation and recognises their later requests. A session hands out two
 * tokens: a signed access token that lasts 30 minutes, and a resume token with which the phone
 * gets the next pair. Each new resume replaces the resume token with one that the phone proposed.
 * An access token names its session and is checked against the sessions held in memory, so ending
 * a session also ends the tokens that belong to it.
 */
import { createHmac } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { type Person, people } from './people';

const ACCESS_TOKEN_MS = 30 * 60_000;

export type Session = {
  id: string;
  personId: string;
  installationId: string;
  appPackage: string;
  resumeToken: string | null;
  /** What the phone held before the last rotation: it still holds it when the reply was lost. */
  previousResumeToken: string | null | undefined;
  pushToken: string | null;
  ended: boolean;
};

export type Installation = { installation_id?: unknown; app_package?: unknown };

/**
 * The times iat and exp are in seconds, while the world's clock counts in milliseconds, hence the
 * conversions when a token is made and read.
 */
type Claims = { sub: string; sid: string; serial: number; iat: number; exp: number };

export class Sessions {
  /**
   * Ended sessions stay in the list, so lookups have to check the ended flag.
   */
  private readonly held: Session[] = [];
  /**
   * Chosen once per store; another value would invalidate the signatures already given out.
   */
  private readonly secret: string;
  /**
   * The number of the latest access token. Together with expiredUpTo it lets a single assignment
   * expire all earlier tokens without a list of them.
   */
  private serial = 0;
  private expiredUpTo = 0;

  constructor(private readonly world: World) {
    this.secret = world.random.hex(64);
  }

  /** Signs a person in on one installation, in place of whoever was signed in there. */
  start(person: Person, installation: Installation): Session {
    const { installationId, appPackage } = installationOf(installation);
    const earlier = this.of(installationId, appPackage);
    // Ending the earlier session before adding the new one keeps at most one open per installation
    // and app package, which the lookup relies on when it takes the first match.
    if (earlier) earlier.ended = true;
    const session: Session = {
      id: this.world.random.uuid(),
      personId: person.id,
      installationId,
      appPackage,
      resumeToken: this.world.random.hex(64),
      previousResumeToken: undefined,
      pushToken: null,
      ended: false,
    };
    this.held.push(session);
    return session;
  }

  /** The resume token becomes the one the phone proposes; a proposal repeated after a lost reply is honoured. */
  resume(installation: Installation, presented: string | null, proposed: string): Session {
    const { installationId, appPackage } = installationOf(installation);
    const session = this.of(installationId, appPackage);
    // Say the token went from A to B and the reply was lost: the phone sends A and proposes B
    // again, so B equals the current token and A the previous one. In a new session the previous
    // token is undefined, which a presented null doesn't equal, so a first resume never passes as
    // a repeat.
    const repeated = proposed === session?.resumeToken && presented === session.previousResumeToken;
    // Whoever proves nothing hears the same as from a phone without an account, also after a sign-out without network.
    if (!session || (presented === null && session.resumeToken !== null && !repeated)) {
      throw new Refusal(401, 'mobile_session_resume_unavailable');
    }
    if (repeated) return session;
    if (presented !== session.resumeToken) throw new Refusal(401, 'mobile_session_resume_invalid');
    // The current token has to be saved before it is overwritten. Only one step back is kept, so a
    // repeat stops working after the next rotation.
    session.previousResumeToken = session.resumeToken;
    session.resumeToken = proposed;
    return session;
  }

  /**
   * The excepted session stays open, so a password change can sign out a person's other phones but
   * not the one in use.
   */
  endAllOf(personId: string, except?: Session): void {
    for (const session of this.held) if (session.personId === personId && session !== except) session.ended = true;
  }

  pushTokensOf(personId: string): string[] {
    const open = this.held.filter((session) => session.personId === personId && !session.ended);
    // Sessions without a push token add an empty list, which flatMap drops.
    return open.flatMap(({ pushToken }) => pushToken ?? []);
  }

  expireAccessTokens(): void {
    // With the serial at 7, tokens 1 to 7 are refused from now on, and the next one, 8, is valid.
    this.expiredUpTo = this.serial;
  }

  credentials(session: Session): { access_token: string; resume_token: string | null } {
    const iat = Math.floor(this.world.clock.now() / 1000);
    const claims: Claims = {
      sub: session.personId,
      sid: session.id,
      serial: ++this.serial,
      iat,
      exp: iat + ACCESS_TOKEN_MS / 1000,
    };
    const body = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
    return { access_token: `${body}.${this.sign(body)}`, resume_token: session.resumeToken };
  }

  /** The session of an access token, or the refusal that the app takes as a reason to resume. */
  ofToken(token: string | undefined): Session {
    if (!token) throw new Refusal(401, 'missing_token');
    const [header, body, signature] = token.split('.');
    // The signature is computed again over the header and body as received, before the body is
    // parsed, so altered claims are never read.
    if (!body || this.sign(`${header}.${body}`) !== signature) throw new Refusal(401, 'token_invalid');
    const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
    // A token is already expired at the very moment of exp. This comes before the look at the
    // session, so an old token of an ended session is reported as expired, not as inactive.
    if (claims.serial <= this.expiredUpTo || claims.exp * 1000 <= this.world.clock.now()) {
      throw new Refusal(401, 'token_expired');
    }
    const session = this.held.find(({ id }) => id === claims.sid);
    if (!session || session.ended) throw new Refusal(401, 'mobile_session_inactive');
    return session;
  }

  private of(installationId: string, appPackage: string): Session | undefined {
    return this.held.find(
      (session) => !session.ended && session.installationId === installationId && session.appPackage === appPackage,
    );
  }

  private sign(body: string): string {
    return createHmac('sha256', this.secret).update(body).digest('base64url');
  }
}

const create = (world: World) => new Sessions(world);

export const sessions = (world: World): Sessions => world.part(create);

export function sessionOf(world: World, request: FastifyRequest): Session {
  // The query is used only when there is no Authorization header.
  const query = request.query as { token?: string };
  return sessions(world).ofToken(request.headers.authorization?.replace(/^Bearer\s+/i, '') ?? query.token);
}

/** The passenger who sends the request; without a valid token the request ends here. */
export function passengerOf(world: World, request: FastifyRequest): Person {
  const person = people(world).get(sessionOf(world, request).personId);
  if (!person) throw new Refusal(401, 'bad_token_claims');
  return person;
}

/**
 * Both start and resume read the installation through here, so they trim it alike and find the
 * same session. Upper and lower case are accepted but not made equal.
 */
function installationOf({ installation_id, app_package }: Installation) {
  const installationId = String(installation_id ?? '').trim();
  if (!/^[0-9a-f-]{36}$/i.test(installationId)) throw new Refusal(422, 'installation_id_invalid');
  return { installationId, appPackage: String(app_package ?? '').trim() };
}

/**
 * The base64url alphabet has no dot, which is why a token can be split at its dots.
 */
const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
