/*
 * Registers the seller's routes for handing packages to a courier or a market shopper. A request
 * passes through portionAccessOf, which yields the portion and the person's grant, and then mostly
 * through meetingOf, which ties the address to the present collector. Reads answer with the wires
 * from ./release_wire; writes compare the repeated revisions where a binding exists, take the
 * step, and report the order through lives.changed. The release is worked out anew for each
 * request, so all lasting state lives in the world.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, textOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import { Refusal } from '../../../refusal';
import { sha256 } from '../../../sha256';
import type { World } from '../../../world';
import { businesses } from '../../business/businesses';
import { fulfilments, portionAccessOf, portionDescribers, readingDomain } from '../../business/fulfilment/portions';
import { portraitWire } from '../../order_life/delivery/portrait';
import { orderLives } from '../../order_life/life';
import { conflict, missing, paramOf, requireSame } from '../../order_life/requests';
import { showCode } from '../codes';
import { playCollectors } from './played_collector';
import { collectorOf, packagesIn, releaseOf } from './release';
import { handOverPackages, takeSellerStep } from './release_steps';
import {
  courierBinding,
  courierPickupWire,
  handoverFacts,
  PORTRAIT_REVISION,
  releaseWire,
  shopperBinding,
} from './release_wire';

// A readback repeats the ids under these names.
const PROTOCOL = '/api/kelvo/protocol/seller-pickups/:portion_id/:role/:work_id';
const COURIER = '/api/kelvo/assignments/:assignment_id/pickup';
const SHOPPER = '/api/kelvo/zemra/tasks/:zemra_task_id/sourcing';

/** The seller's side only: the collectors are played. */
export function registerSellerHandover(app: FastifyInstance, world: World): void {
  const lives = orderLives(world);
  playCollectors(world);
  // Adds the handover's share to the descriptions of portions, computed whenever a portion is
  // described.
  portionDescribers(world).push((life, portion) => handoverFacts(world, releaseOf(world, life, portion)));

  // Gives the portion without asking who collects it; meetingOf adds that question.
  function counterOf(request: FastifyRequest, domain: string, ids: Fields) {
    const { life, portion, person, grant } = portionAccessOf(world, request, domain, ids);
    return { life, grant, release: releaseOf(world, life, portion), person: { id: person.id, name: person.fullName } };
  }

  function meetingOf(request: FastifyRequest, domain: string, ids: Fields, role: string, workId: string) {
    const counter = counterOf(request, domain, ids);
    const collector = collectorOf(counter.release);
    // Role and work id must both belong to the present collector. An address kept from an earlier
    // assignment is answered as not found, so a step can't land on somebody else's meeting.
    if (collector?.role !== role || collector.workId !== workId) throw missing('SELLER_PICKUP_NOT_FOUND');
    return { ...counter, collector };
  }

  function protocolOf(request: FastifyRequest, { business_id }: Fields, domain?: string) {
    // Without a given domain, the person's own grant decides which reading right is asked for.
    // business_id comes from the query on reads and from the body on writes.
    const grant = businesses(world).grantOf(passengerOf(world, request).id, String(business_id));
    const ids = { business_id, portion_id: paramOf(request, 'portion_id') };
    return meetingOf(
      request,
      domain ?? readingDomain(grant),
      ids,
      paramOf(request, 'role'),
      paramOf(request, 'work_id'),
    );
  }

  app.get(PROTOCOL, async (request) => {
    const { release, collector, grant } = protocolOf(request, fieldsOf(request.query));
    return releaseWire(world, release, collector, grant);
  });

  app.get(`${PROTOCOL}/portrait/:subject`, async (request) => {
    const { release, collector } = protocolOf(request, fieldsOf(request.query));
    const parties = { SELLER: release.claim?.holder, RECIPIENT: collector, CASHIER: release.cash?.cashier };
    // The subject is free text from the address. A Map knows these three keys only, while indexing
    // the object with "constructor" would find an inherited function and pass the check below.
    const party = new Map(Object.entries(parties)).get(paramOf(request, 'subject'));
    if (!party) throw missing('PORTRAIT_NOT_FOUND');
    return { user_id: party.id, portrait_revision: PORTRAIT_REVISION, ...portraitWire(party.name) };
  });

  // The pickup code is the collector's to show.
  app.get(`${PROTOCOL}/show`, async (request) => {
    const query = fieldsOf(request.query);
    const { life, release, person } = protocolOf(request, query, 'payments_manage');
    // Only the cashier who claimed the money may show the receipt code, and only for
    // MONEY_RECEIPT. In other cases showCode gets null, and the request ends in a 409.
    const isOwn = query.purpose === 'MONEY_RECEIPT' && release.cash?.cashier?.id === person.id;
    const shown = await showCode(world, isOwn ? release.cash?.code : null);
    lives.changed(life);
    return shown;
  });

  app.post(PROTOCOL, async (request) => {
    const body = fieldsOf(request.body);
    // Claiming money needs the payments right, and other steps need the fulfilment right.
    // WRONG_PERSON is the exception: it passes no domain, so the reading right is enough.
    const domain = body.action === 'MONEY_CLAIM' ? 'payments_manage' : 'fulfillment_manage';
    // Whoever may see the meeting may say that the wrong person came.
    const { life, release, collector, person } = protocolOf(
      request,
      body,
      body.action === 'WRONG_PERSON' ? undefined : domain,
    );
    const accepted = takeSellerStep(world, release, collector, person, body);
    lives.changed(life);
    return { accepted };
  });

  app.get(COURIER, async (request) => {
    // This read doesn't go through meetingOf, so the collector may be someone other than a
    // courier; courierPickupWire then lists no packages.
    const { life, release } = counterOf(request, 'fulfillment_manage', fieldsOf(request.query));
    if (life.assignment?.id !== paramOf(request, 'assignment_id')) throw missing('ASSIGNMENT_NOT_FOUND');
    return courierPickupWire(world, release);
  });

  // Shared frame of the courier's writes. The binding is compared before take runs, so a request
  // based on an outdated order, plan or price changes nothing. The answer is built after take and
  // carries the new package revisions, which the next write needs.
  function courierWrite(action: string, take: (meeting: ReturnType<typeof meetingOf>, body: Fields) => void): void {
    app.post(`${COURIER}/${action}`, async (request) => {
      const body = fieldsOf(request.body);
      const meeting = meetingOf(request, 'fulfillment_manage', body, 'COURIER', paramOf(request, 'assignment_id'));
      requireSame(body, courierBinding(meeting.release), 'PICKUP_MANIFEST_MATERIAL_CHANGED');
      take(meeting, body);
      lives.changed(meeting.life);
      return courierPickupWire(world, meeting.release);
    });
  }

  courierWrite('hand-over', ({ release, person }, body) =>
    handOverPackages(world, release, person, fieldsOf(body.package_revisions)),
  );

  courierWrite('evidence', ({ release }, body) => {
    const progress = packagesIn(world, release).find(({ id }) => id === body.package_id)?.progress;
    // An unknown package has no progress and fails the first half, so the second half can read its
    // revision.
    if (progress?.state !== 'HANDED_OVER' || progress.revision !== body.expected_revision)
      throw conflict('PICKUP_PACKAGE_BINDING_STALE');
    const photo = Buffer.from(textOf(body.content_base64), 'base64');
    // The digest covers the decoded bytes, not the base64 text.
    if (sha256(photo) !== body.sha256) throw new Refusal(422, { code: 'EVIDENCE_DIGEST_MISMATCH' });
    // Uses up the revision just sent: after a photo for revision 3 the package stands at 4, and
    // repeating the same request is refused.
    progress.revision += 1;
  });

  app.post(`${SHOPPER}/hand-over`, async (request) => {
    const body = fieldsOf(request.body);
    const task = paramOf(request, 'zemra_task_id');
    // The address names a task but no portion, so the portion is searched for: its collector must
    // work this task and it must hold the package. Rights are checked afterwards, in meetingOf,
    // against the portion found.
    const owning = [...fulfilments(world).values()].find(({ life, portion }) => {
      const release = releaseOf(world, life, portion);
      return (
        collectorOf(release)?.workId === task && packagesIn(world, release).some(({ id }) => id === body.package_id)
      );
    });
    const ids = { business_id: body.business_id, portion_id: owning?.portion.id };
    const { life, release, person } = meetingOf(request, 'fulfillment_manage', ids, 'ZEMRA', task);
    requireSame(body, shopperBinding(release), 'ZEMRA_TASK_REVISION_STALE');
    // The shopper's route hands over one package per request, so the map of expected revisions has
    // a single entry.
    handOverPackages(world, release, person, { [textOf(body.package_id)]: body.expected_revision });
    lives.changed(life);
    return handoverFacts(world, release);
  });
}
