/*
 * Keeps offers of a new fare from pricing to their end and builds the replies that describe them.
 * `offer` stores a priced proposal tied to the ride's version; `accept` and `decline` find it by
 * receipt, bring it up to date, check the consent and settle it. Nothing runs on a timer: an offer
 * expires or fails only when somebody next looks it up. Settled offers stay in the list, so a
 * repeated question gets the same outcome.
 */
import { bonusPortion, settlementOf } from '../../payments/settlement';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { exactMoney } from '../fares';
import type { Ride } from '../ride';
import { rides } from '../rides';

const OPEN_MS = 2 * 60_000;

export type FareChangeFamily = 'CLASS_REBIND' | 'ROUTE_QUOTE' | 'CONTINUATION';
/**
 * PREPARED is the one open state, and an offer never returns to it. An agreed route quote ends as
 * ACCEPTED, the other families as EXECUTED.
 */
type Outcome = 'PREPARED' | 'EXECUTED' | 'ACCEPTED' | 'DECLINED' | 'FAILED' | 'EXPIRED';

/** A change that the passenger is asked to agree to. */
export type Proposal = {
  family: FareChangeFamily;
  /** In hundredths. */
  total: number;
  /** What only this family's replies say. */
  fields: object;
  /** Carries it out; the total is changed with it. */
  apply: () => Partial<Ride>;
};

type FareChange = Proposal & {
  rideId: string;
  expectedVersion: number;
  key: string;
  receipt: { id: string; hash: string };
  quote: { id: string; hash: string; termsHash: string };
  expiresAt: number;
  /**
   * Taken at the offer, because accepting overwrites the ride's total and quote while replies go
   * on showing the old ones.
   */
  previous: { total: number; quote: Ride['quote'] };
  /** Of the time of the offer: whoever pays differently later hasn't agreed to this. */
  payment: object;
  currency: string;
  outcome: Outcome;
  /**
   * Null as long as the offer is PREPARED. `version` is filled only for an agreed change, `reason`
   * only for one that came to nothing.
   */
  settled: { id: string; hash: string; reason: string | null; version: number | null } | null;
};

/** The identities that a consent must repeat, as the app sends them. */
export type Consent = {
  expected_version?: number;
  prepared_receipt_hash?: string;
  accepted_quote_hash?: string;
  accepted_total_exact?: string;
};

/** Offers of a new fare and what became of them. */
class FareChanges {
  private readonly held: FareChange[] = [];
  /**
   * Keys whose latest prepare threw. They aren't tied to a ride, unlike the offers.
   */
  private readonly refusedKeys = new Set<unknown>();

  constructor(private readonly world: World) {}

  /** `propose` prices the change or refuses it; a refusal is remembered under the key too. */
  offer(ride: Ride, key: string, expectedVersion: unknown, propose: () => Proposal): FareChange {
    // Noted before pricing and removed only after the version check, so a throw from either leaves
    // the key marked without a catch.
    this.refusedKeys.add(key);
    const proposal = propose();
    // Strict comparison: a missing version, or one sent as text, is refused like an outdated one.
    if (expectedVersion !== ride.version) {
      throw new Refusal(409, { code: 'ride_version_changed', ride_id: ride.id, current_version: ride.version });
    }
    this.refusedKeys.delete(key);
    const { random, clock } = this.world;
    const change: FareChange = {
      ...proposal,
      rideId: ride.id,
      expectedVersion: ride.version,
      key,
      receipt: { id: random.uuid(), hash: random.hex(64) },
      quote: { id: random.uuid(), hash: random.hex(64), termsHash: random.hex(64) },
      expiresAt: clock.now() + OPEN_MS,
      previous: { total: ride.total, quote: ride.quote },
      payment: paymentComposition(this.world, ride, proposal),
      currency: ride.town.currency.code,
      outcome: 'PREPARED',
      settled: null,
    };
    this.held.push(change);
    return change;
  }

  /** The offer of a receipt, brought up to date: one that ran out or was overtaken is over. */
  ofReceipt(ride: Ride, receiptId: unknown): FareChange {
    const change = this.held.find((held) => held.receipt.id === receiptId && held.rideId === ride.id);
    if (!change) throw new Refusal(404, { code: 'fare_reconsent_receipt_not_found' });
    return this.upToDate(ride, change);
  }

  /**
   * Null, not a refusal, when the key is unknown, so that a status route can answer that in its
   * own words.
   */
  ofKey(ride: Ride, key: unknown): FareChange | null {
    const change = this.held.find((held) => held.key === key && held.rideId === ride.id);
    return change ? this.upToDate(ride, change) : null;
  }

  hasRefused(key: unknown): boolean {
    return this.refusedKeys.has(key);
  }

  accept(ride: Ride, receiptId: unknown, consent: Consent): FareChange {
    const change = this.ofReceipt(ride, receiptId);
    // All four must repeat the offer, the total as the exact text that `exactMoney` gives, so
    // nobody agrees to a sum other than the one shown.
    const agreed =
      consent.expected_version === change.expectedVersion &&
      consent.prepared_receipt_hash === change.receipt.hash &&
      consent.accepted_quote_hash === change.quote.hash &&
      consent.accepted_total_exact === exactMoney(change.total);
    if (!agreed) throw new Refusal(409, { code: 'fare_reconsent_quote_changed', ride_id: ride.id });
    // A repeated accept returns the settled offer and doesn't run `apply` twice. It still has to
    // carry the matching consent, being checked after it.
    if (change.outcome === 'EXECUTED' || change.outcome === 'ACCEPTED') return change;
    this.assertOpen(ride, change);
    // `apply` goes first, as its fields join the new total and quote in a single change. Only then
    // is `ride.version` read, so the settlement records the version that came out of it.
    const fields = change.apply();
    const quote = { id: change.quote.id, hash: change.quote.hash };
    const event = change.family === 'ROUTE_QUOTE' ? 'route' : 'offer';
    rides(this.world).change(ride, event, { ...fields, total: change.total, quote });
    this.settle(change, change.family === 'ROUTE_QUOTE' ? 'ACCEPTED' : 'EXECUTED', null, ride.version);
    return change;
  }

  decline(ride: Ride, receiptId: unknown, consent: Consent): FareChange {
    const change = this.ofReceipt(ride, receiptId);
    // Declining needs the receipt's hash alone, not the total or the quote, and a second decline
    // returns the first one's result.
    if (consent.prepared_receipt_hash !== change.receipt.hash) {
      throw new Refusal(409, { code: 'fare_reconsent_quote_changed', ride_id: ride.id });
    }
    if (change.outcome === 'DECLINED') return change;
    this.assertOpen(ride, change);
    this.settle(change, 'DECLINED', 'PASSENGER_DECLINED');
    return change;
  }

  /**
   * Relies on `ofReceipt` having just updated the outcome. Expiry has its own code; every other
   * closed outcome, such as accepting after a decline, is reported as a changed version.
   */
  private assertOpen(ride: Ride, change: FareChange): void {
    if (change.outcome === 'PREPARED') return;
    throw new Refusal(409, {
      code: change.outcome === 'EXPIRED' ? 'fare_reconsent_expired' : 'ride_version_changed',
      ride_id: ride.id,
      current_version: ride.version,
      prepared_receipt_id: change.receipt.id,
      expires_at: new Date(change.expiresAt).toISOString(),
    });
  }

  private upToDate(ride: Ride, change: FareChange): FareChange {
    if (change.outcome !== 'PREPARED') return change;
    // The version is tested before the time: an offer made at version 7 and looked up at version 8
    // after three minutes is FAILED, not EXPIRED. Settled offers were returned above, so the
    // version change that an accept itself causes doesn't turn it into a failure.
    if (ride.version !== change.expectedVersion) {
      const arrived = change.family === 'ROUTE_QUOTE' && ride.status === 'driver_arrived';
      // An arrived driver gets a reason of its own, for route quotes only.
      this.settle(change, 'FAILED', arrived ? 'RIDE_DRIVER_ARRIVAL_SUPERSEDED_ROUTE_QUOTE' : 'RIDE_VERSION_CHANGED');
    } else if (this.world.clock.now() >= change.expiresAt) this.settle(change, 'EXPIRED', 'PREPARED_EXPIRED');
    return change;
  }

  /**
   * The terminal receipt's id and hash are drawn here, once per offer, since callers settle only
   * what is still PREPARED.
   */
  private settle(change: FareChange, outcome: Outcome, reason: string | null, version: number | null = null): void {
    const { random } = this.world;
    change.outcome = outcome;
    change.settled = { id: random.uuid(), hash: random.hex(64), reason, version };
  }
}

const create = (world: World) => new FareChanges(world);

export const fareChanges = (world: World): FareChanges => world.part(create);

/** The offer as the passenger is shown it. */
export function offerReply(change: FareChange): object {
  // The status is written out as PREPARED, so this suits only an offer that `offer` has just
  // returned; later states need `outcomeReply`.
  return { status: 'PREPARED', ...identity(change), ...offerFields(change) };
}

/** What became of an offer: the reply to a decision and to every later question. */
export function outcomeReply(change: FareChange): object {
  const { outcome, settled } = change;
  return {
    status: outcome,
    payment_adjustment_status: ADJUSTMENTS[outcome],
    ...identity(change),
    ...offerFields(change),
    quote_snapshot_id: change.quote.id,
    quote_hash: change.quote.hash,
    economic_terms_hash: change.quote.termsHash,
    accepted_total_exact: exactMoney(change.total),
    currency_code: change.currency,
    resulting_version: settled?.version ?? null,
    terminal_receipt_id: settled?.id ?? null,
    terminal_receipt_hash: settled?.hash ?? null,
    reason_code: settled?.reason ?? null,
    safe_next: outcome === 'PREPARED' ? 'WAIT_FOR_RECONCILIATION' : null,
  };
}

const ADJUSTMENTS: Record<Outcome, string | null> = {
  PREPARED: null,
  EXECUTED: 'SUCCEEDED',
  ACCEPTED: 'SUCCEEDED',
  DECLINED: 'NOT_REQUIRED',
  FAILED: 'FAILED',
  EXPIRED: 'EXPIRED',
};

function identity({ rideId, expectedVersion, receipt }: FareChange) {
  return {
    ride_id: rideId,
    expected_version: expectedVersion,
    prepared_receipt_id: receipt.id,
    prepared_receipt_hash: receipt.hash,
  };
}

function offerFields(change: FareChange) {
  const { previous, quote, currency, total } = change;
  const proposed = {
    snapshot_id: quote.id,
    quote_hash: quote.hash,
    economic_terms_hash: quote.termsHash,
    total_exact: exactMoney(total),
    currency_code: currency,
    expires_at: new Date(change.expiresAt).toISOString(),
  };
  // Continuation replies carry the same figures a second time at the top level, under flat names.
  const flat = {
    proposed_quote_snapshot_id: proposed.snapshot_id,
    proposed_quote_hash: proposed.quote_hash,
    economic_terms_hash: proposed.economic_terms_hash,
    proposed_total_exact: proposed.total_exact,
    current_total_exact: exactMoney(previous.total),
    previous_total_exact: exactMoney(previous.total),
    currency_code: currency,
    expires_at: proposed.expires_at,
  };
  return {
    proposed_quote: proposed,
    previous_quote: {
      snapshot_id: previous.quote.id,
      quote_hash: previous.quote.hash,
      total_exact: exactMoney(previous.total),
      currency_code: currency,
    },
    payment_composition: change.payment,
    ...(change.family === 'CONTINUATION' ? flat : {}),
    ...change.fields,
  };
}

/** Bonus pays what was agreed at the order, and a change falls on the ride's own payment method. */
function paymentComposition(world: World, ride: Ride, { family, total }: Proposal): object {
  const settlement = settlementOf(world, ride);
  // The portion is taken on the smaller of the two totals and used for both sides. With totals of
  // 2000 and 2600 and a portion of 500, the other method pays 1500 before and 2100 after, so the
  // whole 600 falls on it.
  const bonus = bonusPortion({ ...ride, total: Math.min(ride.total, total) }, settlement);
  // The name becomes the prefix of each key, so the two calls below don't overwrite one another.
  const side = (name: 'previous' | 'next', amount: number) => ({
    [`${name}_amount_exact`]: exactMoney(amount - bonus),
    [`${name}_bonus_units_exact`]: bonus ? exactMoney(bonus) : '0',
    [`${name}_bonus_platform_fee_units_exact`]: '0',
    [`${name}_bonus_fiat_contribution_exact`]: exactMoney(bonus),
    [`${name}_bonus_conversion_rate`]: '1',
    [`${name}_bonus_conversion_revision`]: 'bonus-rate-1',
    [`${name}_bonus_hold_id`]: bonus ? ride.paymentId : null,
    [`${name}_bonus_composition_revision`]: bonus ? 'split-1' : 'no-bonus-1',
  });
  return {
    payment_method: ride.paymentMethod,
    payment_id: ride.paymentId,
    currency_code: ride.town.currency.code,
    bonus_unit_code: 'BONUS',
    ...side('previous', ride.total),
    ...side('next', total),
    non_bonus_delta_exact: exactMoney(total - ride.total),
    bonus_mode: family === 'ROUTE_QUOTE' ? 'FROZEN_POST_LOCK' : 'REPLACED_PRE_LOCK',
    ...(settlement.isPilot && {
      pilot: {
        schema: 'pilot_successor_composition_v2',
        admission_intent_id: world.random.uuid(),
        policy_revision_id: world.random.uuid(),
        passenger_fiat: exactMoney(0),
        non_bonus_payer: 'ORVA',
      },
    }),
  };
}
