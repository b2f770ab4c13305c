/*
 * Carries out what a person at a seller's counter does with a release, from claiming it to giving
 * out the packages. takeSellerStep handles the meeting and the money, handOverPackages the goods,
 * and both change the release that the collector's side reads. The order is claim, sight of the
 * collector, pickup code, payment, packages. Steps out of this order throw a conflict that names
 * what is lacking.
 */
import { quantityValue } from '../../../../src/marketplace/buyer/basket/quantities';
import { type Fields, trimmed } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { portionAmount } from '../../order_life/money/payments';
import { conflict, requireSame } from '../../order_life/requests';
import { enterCode, isOpen, issueCode } from '../codes';
import {
  beginMeeting,
  bindingKey,
  type Collector,
  isAuthorized,
  isPaid,
  type Party,
  packagesIn,
  type Release,
  releaseBlockers,
} from './release';
import { PORTRAIT_REVISION } from './release_wire';

function need(holds: unknown, code: string): asserts holds {
  if (!holds) throw conflict(code);
}

/**
 * A portion that was handed over has no blockers, so the status check is still needed to refuse
 * it.
 */
function requireOpen(release: Release): void {
  const [blocker] = releaseBlockers(release);
  need(!blocker, blocker ?? '');
  need(release.portion.status === 'READY', 'PICKUP_ALREADY_COMPLETED');
}

const requireHolder = ({ claim }: Release, person: Party) =>
  need(claim?.holder.id === person.id, 'ACTUAL_RELEASE_PERSON_MUST_CLAIM_PICKUP');

function claimMoney(world: World, release: Release, person: Party, body: Fields): void {
  const { life, portion, cash } = release;
  // The collector has to open a cash attempt first. A code that is still open isn't replaced by a
  // second claim.
  need(
    cash && isAuthorized(release) && !isPaid(release) && !isOpen(world, cash.code),
    'PICKUP_PAYMENT_ATTEMPT_REQUIRED',
  );
  const isExact = quantityValue(body.amount) === quantityValue(exactMoney(portionAmount(life, portion)));
  need(isExact && body.currency === life.town.currency.code, 'PICKUP_PAYMENT_AMOUNT_MISMATCH');
  Object.assign(cash, { cashier: person, code: issueCode(world, 'MONEY_RECEIPT') });
}

/** A step of somebody at the point. False for a wrong code. */
export function takeSellerStep(
  world: World,
  release: Release,
  collector: Collector,
  person: Party,
  body: Fields,
): boolean {
  const { claim, seenBy } = release;
  requireOpen(release);
  // Ties the step to the claim that the client saw. CLAIM and WRONG_PERSON raise the revision, so
  // once it goes from 1 to 2, a request that names 1 is stale. The key changes too, as the claim
  // is part of its digest.
  requireSame(
    body,
    { release_revision: claim?.revision, binding_key: bindingKey(release) ?? undefined },
    'SELLER_PICKUP_BINDING_STALE',
  );
  switch (body.action) {
    case 'CLAIM':
      // Also lets another person take over from the present holder. The sightings and the pickup
      // code are dropped, so both have to be repeated.
      beginMeeting(release, person, collector);
      return true;
    case 'VISUAL_ATTEST':
      requireHolder(release, person);
      requireSame(
        body,
        { person_seen: true, counterpart_portrait_revision: PORTRAIT_REVISION },
        'PORTRAIT_REVISION_STALE',
      );
      seenBy.add(person.id);
      return true;
    case 'VERIFY':
      requireHolder(release, person);
      need(seenBy.has(person.id), 'VISUAL_ATTESTATION_REQUIRED');
      return enterCode(world, release.pickupCode, body.challenge_id, body.code);
    case 'MONEY_CLAIM':
      claimMoney(world, release, person, body);
      return true;
    case 'WRONG_PERSON':
      need(claim && trimmed(body.reason).length >= 3, 'REASON_REQUIRED');
      beginMeeting(release, claim.holder, collector);
      return true;
    default:
      throw conflict('SELLER_PICKUP_ACTION_NOT_ALLOWED');
  }
}

/** All of these packages leave the counter, or none. `revisions` is by package. */
export function handOverPackages(world: World, release: Release, person: Party, revisions: Fields): void {
  requireOpen(release);
  requireHolder(release, person);
  need(isAuthorized(release), 'PICKUP_AUTHORIZATION_REQUIRED');
  need(isPaid(release), 'PICKUP_PAYMENT_REQUIRED');
  const meant = packagesIn(world, release).filter(
    ({ id, progress }) => progress.state === 'EXPECTED' && revisions[id] === progress.revision,
  );
  // Compares counts before any state changes. With three packages named and one revision outdated,
  // two are left, 2 isn't 3, and nothing is handed over. An empty request is refused as well.
  need(meant.length > 0 && meant.length === Object.keys(revisions).length, 'PICKUP_PACKAGE_BINDING_STALE');
  for (const { progress } of meant) Object.assign(progress, { state: 'HANDED_OVER', revision: progress.revision + 1 });
}
