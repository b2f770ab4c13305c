import { createHash } from 'node:crypto';
import { appendFileSync, readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page, Route } from '@playwright/test';
import { type SeededRandom, seededRandom } from '../../local_service/seeded_random';
import type { World } from '../../local_service/world';

const LOST_REPLIES = 0.2;
/** A write is a request with an idempotency key: one that must not happen twice. */
const EXPIRED_TOKENS = { read: 0.01, write: 0.2, restart: 0.3 };
/** No server refuses a token that it has just renewed, and the session ends if one does. */
const TOKEN_LIFE_MS = 10_000;
const KILLS_AT_A_WRITE = 0.35;
const OFFLINE_RESTARTS = 0.25;
/** A restart cures most dead screens, so a step gets few of them and ends in fair weather. */
const KILLS_A_STEP = 2;
const TUNNELS_AT_A_WRITE = 0.3;
const TUNNEL_MS = 15_000;
const BAD_SPELL_MS = 90_000;
const ATTEMPT_MS = 4000;
const PATIENCE_MS = 45_000;

/**
 * What a bad day does to one phone: lost replies, tokens that run out, kills, some with a restart offline, and tunnels: a
 * write arrives, and then there is nothing in both directions.
 */
export class Weather {
  readonly faults = { lostReplies: 0, lostWriteReplies: 0, expiredTokens: 0, kills: 0, offlineRestarts: 0, tunnels: 0 };
  private readonly began = Date.now();
  private readonly dice = new Map<string, SeededRandom>();
  private isBad = false;
  private killsLeft = 0;
  private tokensExpiredAt = 0;
  private restart: Promise<void> | null = null;
  private hasTunnelAhead = false;
  private tunnel: Promise<void> | null = null;

  constructor(
    private readonly page: Page,
    private readonly world: World,
    private readonly seed: number,
    private readonly diaryFile: string,
  ) {}

  get diary(): string[] {
    return readFileSync(this.diaryFile, 'utf8').split('\n');
  }

  /** Before the page is opened. The weather is fair outside of `step`. */
  async install(): Promise<void> {
    // A page that unloads is told so, and the app would save its state. A killed process hears nothing.
    await this.page.addInitScript(
      `for (const name of ['visibilitychange', 'pagehide']) addEventListener(name, (e) => e.stopImmediatePropagation(), true)`,
    );
    await this.page.route('**/api/**', (route) => this.carry(route).catch(() => route.abort().catch(() => {})));
  }

  /** Each subject has dice of its own, so that a seed means the same however requests overtake each other. */
  diceFor(subject: string): SeededRandom {
    const dice =
      this.dice.get(subject) ??
      seededRandom(createHash('sha256').update(`${this.seed} ${subject}`).digest().readUInt32BE());
    this.dice.set(subject, dice);
    return dice;
  }

  note(line: string): void {
    appendFileSync(this.diaryFile, `${((Date.now() - this.began) / 1000).toFixed(1).padStart(6)} ${line}\n`);
  }

  /**
   * Repeats `attempt`, what a person would do on the screen as it is, until `isDone`: first in bad weather, then in
   * fair. An attempt may throw. A step that fair weather doesn't finish has met a dead screen, and fails the walk.
   */
  async step(name: string, isDone: () => boolean | Promise<boolean>, attempt?: () => Promise<unknown>): Promise<void> {
    this.note(`STEP ${name}`);
    const dice = this.diceFor(name);
    let failure: unknown = '';
    const tryFor = async (ms: number) => {
      for (const end = Date.now() + ms; Date.now() < end; await sleep(200)) {
        await this.restart;
        try {
          if (await isDone()) return true;
          await attempt?.();
        } catch (error) {
          failure = error;
        }
      }
      return false;
    };

    this.page.setDefaultTimeout(ATTEMPT_MS);
    this.page.setDefaultNavigationTimeout(PATIENCE_MS);
    this.isBad = true;
    this.killsLeft = KILLS_A_STEP;
    this.hasTunnelAhead = true;
    const killer =
      dice.next() < 0.5 ? setTimeout(() => this.kill('at a random moment'), dice.integer(4000)) : undefined;
    const isThrough = await tryFor(BAD_SPELL_MS);
    clearTimeout(killer);
    this.isBad = false;
    await this.restart;
    await this.tunnel;
    if (isThrough) return;

    this.note('fair weather');
    if (await tryFor(PATIENCE_MS)) return;
    const screen = await this.page.locator('body').ariaSnapshot();
    throw new Error(`"${name}" doesn't end, though the network is back.\n${screen}\n${failure}`);
  }

  private expireTokens(): void {
    if (Date.now() - this.tokensExpiredAt < TOKEN_LIFE_MS) return;
    this.tokensExpiredAt = Date.now();
    this.faults.expiredTokens += 1;
    this.note('TOKEN runs out');
    this.world.operations.run('expire_tokens');
  }

  private kill(moment: string): boolean {
    if (!this.isBad || this.restart || this.killsLeft === 0) return false;
    this.killsLeft -= 1;
    this.faults.kills += 1;
    const dice = this.diceFor('restart');
    const offlineMs = dice.next() < OFFLINE_RESTARTS ? 2000 + dice.integer(4000) : 0;
    if (offlineMs) this.faults.offlineRestarts += 1;
    this.note(`KILL ${moment}${offlineMs ? ', restart offline' : ''}`);
    if (dice.next() < EXPIRED_TOKENS.restart) this.expireTokens();
    this.restart = this.startAgain(offlineMs)
      .catch((error) => this.note(`restart failed: ${error}`))
      .finally(() => {
        this.restart = null;
      });
    return true;
  }

  private async startAgain(offlineMs: number): Promise<void> {
    const app = new URL('/', this.page.url()).href;
    // Any page of the same origin without the app: the phone's memory is within reach there.
    await this.page.goto(`${app}metadata.json`);
    if (offlineMs) await this.page.evaluate(`localStorage['simulated_phone.network'] = '{"isConnected":false}'`);
    await this.page.goto(app);
    if (!offlineMs) return;
    await sleep(offlineMs);
    await this.page.waitForFunction('window.phone', null, { timeout: 30_000 });
    await this.page.evaluate('phone.network.on()');
  }

  private enterTunnel(call: string): void {
    if (this.tunnel || this.restart || !this.hasTunnelAhead) return;
    this.hasTunnelAhead = false;
    this.faults.tunnels += 1;
    this.note(`TUNNEL after ${call}`);
    this.tunnel = this.driveThrough().finally(() => {
      this.tunnel = null;
    });
  }

  /** The phone's memory keeps the network off over a restart. A kill may end the page under either change. */
  private async driveThrough(): Promise<void> {
    await this.page.evaluate('phone.network.off()').catch(() => {});
    await sleep(TUNNEL_MS);
    while (!this.page.isClosed()) {
      await this.restart;
      const isOver = await this.page.evaluate('phone.network.on()').then(
        () => true,
        () => false,
      );
      if (isOver) break;
      await sleep(200);
    }
    this.note('TUNNEL ends');
  }

  /** Chromium sends a request again when its connection is closed, so the reply is taken away inside the browser. */
  private async carry(route: Route): Promise<void> {
    const request = route.request();
    const call = `${request.method()} ${new URL(request.url()).pathname.replace(/[\w-]*\d[\w-]{6,}/g, '*')}`;
    const isWrite = request.method() !== 'GET' && 'idempotency-key' in request.headers();
    const dice = this.diceFor(call);
    const happens = (chance: number) => this.isBad && dice.next() < chance;

    if (happens(EXPIRED_TOKENS[isWrite ? 'write' : 'read']) && request.headers().authorization) {
      this.expireTokens();
    }
    const killAt = isWrite && happens(KILLS_AT_A_WRITE) ? dice.pick(['before', 'during', 'after']) : null;
    // The request of a killed app is left hanging: a failure would be news that it never got.
    if (killAt === 'before' && this.kill(`before ${call}`)) return;
    const response = await route.fetch({ timeout: 60_000 });
    if (killAt === 'during' && this.kill(`during ${call} ${response.status()}`)) return;
    if (isWrite && happens(TUNNELS_AT_A_WRITE)) this.enterTunnel(`${call} ${response.status()}`);

    const isLost = happens(LOST_REPLIES) || this.tunnel !== null;
    this.note(`${call} ${response.status()}${isLost ? ' LOST' : ''}`);
    if (isLost) this.faults.lostReplies += 1;
    if (isLost && isWrite) this.faults.lostWriteReplies += 1;
    await (isLost ? route.abort() : route.fulfill({ response }));
    if (killAt === 'after') this.kill(`after ${call}`);
  }
}
