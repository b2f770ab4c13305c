/*
 * Builds the answers of the seller's handover routes out of a release, meaning one portion
 * together with its claim, its codes and its cash. The rules themselves come from ./release, and
 * the functions here read them afresh on each call, so an answer built after a step shows what
 * that step changed. courierBinding and shopperBinding serve in two directions: their values go
 * out in an answer, and the next write has to send the same ones back. handoverFacts gives a
 * smaller share, which is added to the portion's own record.
 */
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { grants, type Membership } from '../../business/businesses';
import { fulfilments } from '../../business/fulfilment/portions';
import { isPaidDirectly, portionAmount } from '../../order_life/money/payments';
import { orderOf } from '../../orders/orders';
import { collectionAt } from '../../shoppers/collections';
import { challengeRecord } from '../codes';
import { goodsOf } from '../goods_names';
import {
  bindingKey,
  type Collector,
  collectorOf,
  digestOf,
  isAuthorized,
  isPaid,
  type Party,
  packagesIn,
  type Release,
  releaseBlockers,
  transfersFor,
} from './release';

/**
 * Cards and the portrait route give this same number, and a VISUAL_ATTEST names the revision that
 * the seller looked at.
 */
export const PORTRAIT_REVISION = 1;

const cardOf = (party: Party | null | undefined) =>
  party ? { user_id: party.id, display_name: party.name, portrait_revision: PORTRAIT_REVISION } : null;

/**
 * For a portion that isn't paid directly, required stays true even after the money has arrived, so
 * ready is the field to watch. For a direct one, required drops to false once isPaid holds, and
 * payment_allowed is false from the start because nothing is collected at the counter.
 */
function moneyWire(world: World, release: Release) {
  const { life, portion, cash } = release;
  const isDirect = isPaidDirectly(life, portion);
  return {
    required: !isDirect || !isPaid(release),
    receipt_pending: cash !== null && !isPaid(release),
    ready: isPaid(release),
    amount: exactMoney(portionAmount(life, portion)),
    currency: life.town.currency.code,
    attempt_id: cash?.attemptId,
    payment_allowed: !isDirect,
    buyer_payment_pending: transfersFor(release).some(({ state }) => state === 'SENT' || state === 'PROBLEM'),
    challenge: challengeRecord(world, cash?.code),
    cashier: cardOf(cash?.cashier),
  };
}

export function releaseWire(world: World, release: Release, collector: Collector, grant: Membership) {
  const { life, portion, claim } = release;
  const blockers = releaseBlockers(release);
  // Taken from the real blockers alone. When nothing else stands in the way and nobody has
  // claimed, the answer lists ACTUAL_RELEASE_PERSON_MUST_CLAIM_PICKUP, and can_claim_release must
  // still be true then, or nobody could lift that blocker.
  const isOpen = blockers.length === 0 && portion.status === 'READY';
  // What was packed, keyed by line id. A line without a record counts as one package holding the
  // ordered quantity.
  const prepared = fulfilments(world).get(portion.id)?.prepared;
  return {
    portion_id: portion.id,
    work_id: collector.workId,
    recipient_role: collector.role,
    business_id: portion.point.businessId,
    binding_key: bindingKey(release),
    release_revision: claim?.revision,
    can_claim_release: isOpen && grants(grant, 'fulfillment_manage'),
    can_confirm_money: isOpen && grants(grant, 'payments_manage'),
    cards: { SELLER: cardOf(claim?.holder), RECIPIENT: cardOf(collector) },
    visually_confirmed_by: [...release.seenBy],
    blockers: isOpen && !claim ? ['ACTUAL_RELEASE_PERSON_MUST_CLAIM_PICKUP'] : blockers,
    challenge: challengeRecord(world, release.pickupCode),
    authorization: isAuthorized(release) ? { challenge_id: release.pickupCode?.id } : null,
    money: moneyWire(world, release),
    packages: packagesIn(world, release).map(({ id, label, line, progress }) => {
      const { product, unit } = goodsOf(world, life, line.id);
      return {
        package_id: id,
        revision: progress.revision,
        state: progress.state,
        label,
        product: {
          name: product,
          unit,
          package_count: prepared?.[line.id]?.package_count ?? 1,
          actual_quantity: prepared?.[line.id]?.actual_quantity ?? line.quantity,
          attributes: fieldsOf(orderOf(world, life)?.lines.find((one) => one.id === line.id)?.source.terms.attributes),
        },
      };
    }),
    order_id: life.id,
    venue_name: life.venues.find(({ id }) => id === portion.venueId)?.name,
    point_label: portion.point.label,
    server_as_of: world.clock.iso(),
    server_time: world.clock.iso(),
  };
}

/** What a write about a courier's packages has to repeat. */
export const courierBinding = (release: Release) => ({
  assignment_generation: release.life.assignment?.generation,
  order_revision: release.life.revision,
  mission_revision: release.life.assignment?.revision,
  plan_revision: release.life.plan?.revision ?? 0,
  stop_id: release.portion.point.id,
  ready_revision: release.portion.revision,
  payment_gate_sha256: digestOf([release.portion.id, portionAmount(release.life, release.portion)]),
});

/**
 * The binding is taken apart because the courier's answer uses other names: stop_id becomes
 * current_stop_id, and the two payment values move into the gate. The packages stay empty unless a
 * courier is the collector. A package in HANDED_OVER is handed_over but not yet collected;
 * ACCEPTED makes both true.
 */
export function courierPickupWire(world: World, release: Release) {
  const { stop_id, ready_revision, payment_gate_sha256, ...revisions } = courierBinding(release);
  const packages = collectorOf(release)?.role === 'COURIER' ? packagesIn(world, release) : [];
  return {
    ...revisions,
    current_stop_id: stop_id,
    payment_gates: [{ portion_id: release.portion.id, ready_revision, payment_gate_sha256 }],
    packages: packages.map(({ id, label, progress: { state, revision } }) => ({
      package_id: id,
      revision,
      binding: { package_label: label },
      pickup_outcome: state,
      handed_over: state !== 'EXPECTED',
      collected: state === 'ACCEPTED',
    })),
  };
}

/** What a write about a market shopper's package has to repeat. */
export function shopperBinding({ life, portion }: Release) {
  // Without a collection at this venue both values are undefined.
  const collection = collectionAt(life, portion.venueId);
  return { task_revision: collection?.revision, assignment_generation: collection?.generation };
}

/** The release's share of the portion's record. */
export function handoverFacts(world: World, release: Release) {
  const collector = collectorOf(release);
  // Only a ZEMRA collector gets source_handoffs; for others the list is empty. The ready_blockers
  // key is left out altogether when no fact is stale.
  const packages = collector?.role === 'ZEMRA' ? packagesIn(world, release) : [];
  return {
    ...(release.staleFacts.length > 0 && { ready_blockers: release.staleFacts }),
    source_handoffs: packages.map(({ id, label, progress }) => ({
      task_id: collector?.workId,
      package_id: id,
      package_label: label,
      state: progress.state,
      ...shopperBinding(release),
    })),
  };
}
