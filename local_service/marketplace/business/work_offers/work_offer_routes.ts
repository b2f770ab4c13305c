/*
 * Lets people list, acknowledge, accept and decline the work offered to them, and lets a business
 * owner offer the work of an order portion. Accepting and declining share their paths between two
 * stores: decide tries the executor offers first and turns to portion offers only when none
 * matches. Answering or making a portion offer ends by reporting the order's life as changed.
 * Registration also hooks the offers up to orders and to the description of portions.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { membershipRecord } from '../../../../src/marketplace/business/business_records';
import { mayBeAssigned } from '../../../../src/marketplace/business/staff/staff_grant';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { orderLives } from '../../order_life/life';
import { acceptPortion } from '../../order_life/moves';
import { preparationBlockers } from '../../order_life/recipient/roles';
import { conflict, missing, paramOf, requireSame } from '../../order_life/requests';
import { membershipWire } from '../business_routes';
import { accessTo, businesses } from '../businesses';
import { portionAccessOf, portionDescribers } from '../fulfilment/portions';
import { decideExecutorOffer, executorOffersWire, registerExecutorOffers } from './executor_offers';
import {
  awaitsWork,
  currentOffer,
  expire,
  type Family,
  followOrders,
  makeOffer,
  moveOffer,
  offerWire,
  portionOffersWire,
  type WorkOffer,
  workOffers,
} from './work_offers';

const OFFER = '/api/kelvo/work-offers/:offer';
const PORTION = '/api/kelvo/businesses/:business/portions/:portion';

function ownOffer(world: World, request: FastifyRequest): WorkOffer {
  const offer = workOffers(world).find(({ id }) => id === paramOf(request, 'offer'));
  // An unknown id leaves offer undefined, which never equals the caller's id, so it gives the same
  // answer as an offer made to somebody else.
  if (offer?.personId !== passengerOf(world, request).id) throw missing('WORK_OFFER_NOT_FOUND');
  // Runs for the visibility route too, so that request must also name the generation.
  requireSame(fieldsOf(request.body), { generation: offer.generation }, 'WORK_OFFER_GENERATION_STALE');
  return offer;
}

function decide(world: World, request: FastifyRequest, state: 'ACCEPTED' | 'DECLINED') {
  // A conflict thrown in here ends the request; only undefined leads on to the portion offers.
  const ofExecutor = decideExecutorOffer(world, request, 'PERSONAL', state);
  if (ofExecutor) return ofExecutor;
  const offer = ownOffer(world, request);
  const { life, portion } = offer;
  // Being the addressee is not enough: the permission for this point is asked for again when the
  // answer comes in.
  accessTo(world, request, portion.point.businessId, 'fulfillment_manage', portion.point.id);
  if (offer.state !== 'OFFERED') throw conflict('WORK_OFFER_NOT_OPEN');
  // Blockers hold up acceptance only, so an offer can be declined whatever state the order's
  // preparation is in. The first blocker becomes the conflict code.
  const [blocker] = state === 'ACCEPTED' ? preparationBlockers(life) : [];
  if (blocker) throw conflict(blocker);
  moveOffer(world, offer, state);
  // Accepting a staff offer changes the offer but does not accept the portion here.
  if (state === 'ACCEPTED' && offer.family === 'SELLER') acceptPortion(world, life, portion);
  orderLives(world).changed(life);
  return offerWire(world, offer);
}

/** Only the owner offers work, and only while no offer of this family is open or taken. */
function offerAnew(world: World, request: FastifyRequest, family: Family) {
  const { life, portion, person, business } = portionAccessOf(world, request, 'fulfillment_manage');
  if (person.id !== business.ownerId) throw new Refusal(403, { code: 'business_permission_denied' });
  const body = fieldsOf(request.body);
  const last = currentOffer(world, portion, family);
  // No earlier offer counts as generation 0, so the first request sends expected_generation 0;
  // when the last offer is generation 2, it sends 2.
  requireSame(body, { expected_generation: last?.generation ?? 0 }, 'WORK_OFFER_GENERATION_STALE');
  if (last?.state === 'OFFERED' || last?.state === 'ACCEPTED' || !awaitsWork(life, portion, family))
    throw conflict('WORK_OFFER_STATE_CONFLICT');

  // A SELLER offer is addressed to the owner who makes it; for staff the addressee is replaced by
  // the chosen member below.
  let personId = person.id;
  if (family === 'MERCHANT_FULFILLMENT_STAFF') {
    // A left-out id becomes the text 'undefined', matches no membership and ends as
    // MEMBERSHIP_NOT_FOUND.
    const member = businesses(world).memberships.get(String(body.membership_id));
    if (member?.businessId !== business.id) throw missing('MEMBERSHIP_NOT_FOUND');
    // The eligibility rule works on the parsed wire record, not on the stored member, hence the
    // conversion first.
    if (!mayBeAssigned(membershipRecord.parse(membershipWire(world, member)), portion.point.id, world.clock.now()))
      throw conflict('MEMBERSHIP_NOT_ELIGIBLE');
    personId = member.personId;
  }
  const offer = makeOffer(world, life, portion, family, personId);
  orderLives(world).changed(life);
  return offerWire(world, offer);
}

export function registerWorkOffers(app: FastifyInstance, world: World): void {
  registerExecutorOffers(app, world);
  followOrders(world);
  portionDescribers(world).push((_life, portion) => portionOffersWire(world, portion));

  app.get('/api/kelvo/work-offers', async (request) => {
    const { id } = passengerOf(world, request);
    const own = workOffers(world).filter(({ personId }) => personId === id);
    const ofExecutor = executorOffersWire(world, request, 'PERSONAL');
    // Executor offers come first, then the portion offers with the latest added on top. The filter
    // above made a new array, so reversing it in place does not disturb the store.
    return [...ofExecutor, ...own.reverse().map((offer) => offerWire(world, offer))];
  });

  app.post(`${OFFER}/visibility`, async (request) => {
    const { receipts } = ownOffer(world, request);
    const { stage } = fieldsOf(request.body);
    // DELIVERED is accepted at any time, also twice; SHOWN only after it. Any other stage is a
    // conflict.
    if (stage !== 'DELIVERED' && !(stage === 'SHOWN' && receipts.has('DELIVERED')))
      throw conflict('WORK_OFFER_DELIVERY_REQUIRED');
    receipts.add(stage);
    return { stage };
  });

  app.post(`${OFFER}/accept`, async (request) => decide(world, request, 'ACCEPTED'));
  app.post(`${OFFER}/decline`, async (request) => decide(world, request, 'DECLINED'));
  app.post(`${PORTION}/seller-work-offers`, async (request) => offerAnew(world, request, 'SELLER'));
  app.post(`${PORTION}/merchant-staff-offers`, async (request) =>
    offerAnew(world, request, 'MERCHANT_FULFILLMENT_STAFF'),
  );

  world.operations.add('work_offers_expire', 'The time runs out for every open work offer', {}, () => {
    // Loops over a copy, so the walk stays steady even if the list changes while offers expire.
    for (const offer of [...workOffers(world)]) expire(world, offer);
  });
}
