import type { FastifyInstance } from 'fastify';
import { ratingOf } from '../accounts/people';
import { Refusal } from '../refusal';
import { exactMoney, hundredthsOf } from '../rides/fares';
import { preRideSessions } from '../rides/ordering/pre_ride_sessions';
import { rides } from '../rides/rides';
import { sha256 } from '../sha256';
import type { World } from '../world';
import { walletOwnerOf } from './bonus_routes';
import { bonusFeeOf, settlementOf, usableBonus } from './settlement';

type Question = {
  total_ride_fare?: unknown;
  requested_bonus_portion?: unknown;
  pre_ride_session_id?: unknown;
  pre_ride_route_revision?: unknown;
  pre_ride_route_hash?: unknown;
  metadata?: { minimum_fare_applied?: unknown };
};

/** Bonus pays for at most this many per cent of a fare. */
const CAP_PERCENT = 50;

/** Reasons against Bonus that a person has set by hand, and the split last shown to each passenger. */
const create = () => ({ reasons: [] as string[], shown: new Map<string, { snapshot: string; allowed: number }>() });

export function registerBonusSplit(app: FastifyInstance, world: World): void {
  const state = world.part(create);

  app.post<{ Body: Question }>('/api/passenger/bonus/split-preview', async (request) => {
    const person = walletOwnerOf(world, request);
    const { body } = request;
    const session = preRideSessions(world).of(person, body.pre_ride_session_id);
    if (body.pre_ride_route_revision !== session.revision || body.pre_ride_route_hash !== session.hash) {
      throw new Refusal(409, { code: 'bonus_valuation_reconsent_required' });
    }
    const total = hundredthsOf(body.total_ride_fare);
    const requested = hundredthsOf(body.requested_bonus_portion);
    if (!total || requested === null) throw new Refusal(422, { code: 'bonus_amount_invalid' });

    const balance = usableBonus(world, person);
    const forbidden = body.metadata?.minimum_fare_applied === true;
    const reasons = [
      ...state.reasons,
      ...(forbidden ? ['minimum_fare_bonus_forbidden'] : []),
      ...(balance > 0 ? [] : ['insufficient_bonus']),
    ];
    const usable = reasons.length === 0;
    const allowed = usable ? Math.min(requested, balance, Math.floor((total * CAP_PERCENT) / 100)) : 0;
    const fee = bonusFeeOf(allowed);
    const split = {
      country: session.town.countryCode,
      total_ride_fare: exactMoney(total),
      requested_bonus_portion: exactMoney(requested),
      allowed_bonus_portion: exactMoney(allowed),
      cash_card_portion: exactMoney(total - allowed),
      driver_bonus_credit: exactMoney(allowed - fee),
      platform_bonus_fee: exactMoney(fee),
      passenger_bonus_debit: exactMoney(allowed),
      rating_cap_percent: String(CAP_PERCENT / 100),
      composition_revision: 'split-1',
      policy_version_id: 'bonus-2026.1',
      source_currency: session.town.currency.code,
      bonus_per_local_currency: '1.00',
      minimum_fare_bonus_forbidden: forbidden || reasons.includes('minimum_fare_bonus_forbidden'),
    };
    const snapshot = sha256(JSON.stringify(split));
    state.shown.set(person.id, { snapshot, allowed });
    return {
      ...split,
      bonus_valuation_snapshot_hash: snapshot,
      can_use_bonus: usable,
      unavailable_reasons: reasons,
      passenger_bonus_balance: exactMoney(balance),
      passenger_rating: ratingOf(person),
      pre_ride_session_id: session.id,
      pre_ride_route_revision: session.revision,
      pre_ride_route_hash: session.hash,
    };
  });

  rides(world).orderChecks.push((person, body) =>
    body.use_bonus && body.bonus_valuation_snapshot_hash !== state.shown.get(person.id)?.snapshot
      ? new Refusal(409, { code: 'bonus_valuation_reconsent_required' })
      : null,
  );

  rides(world).afterOrder.push((person, ride, body) => {
    if (body.use_bonus) settlementOf(world, ride).authorizedBonus = state.shown.get(person.id)?.allowed ?? 0;
  });

  world.operations.add(
    'bonus_reasons',
    "What speaks against Bonus, for everybody: 'passenger_rating_below_bonus_payment_threshold', 'active_bonus_authorization_exists', 'minimum_fare_bonus_forbidden'",
    { reasons: ['passenger_rating_below_bonus_payment_threshold'] },
    ({ reasons = [] }) => {
      state.reasons = reasons.map(String);
    },
  );
}
