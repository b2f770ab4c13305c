/*
 * Works out what a driver's wait costs and shapes it into the fields that the app reads, for the
 * pickup and for a stop. Both take their numbers from `waitCharge`, so they follow the same free
 * time, rounding and cap.
 */
import type { TownCountry } from '../../town/countries';
import { exactMoney } from '../fares';
import type { Ride, Wait } from '../ride';

/** Short, so that a ride of two minutes shows both the free and the paid wait. */
const FREE_WAIT_S = 10;
const PAID_WAIT_MAX_MINUTES = 30;

/**
 * Rounded before it is multiplied, so a fee is an exact multiple of the rate shown.
 */
const ratePerMinute = (town: TownCountry) => Math.round(town.fare.perMinute * 100);
const iso = (ms: number) => new Date(ms).toISOString();
/** The wait's amounts are the only ones that the app takes as JSON numbers. */
const amount = (hundredths: number) => Number(exactMoney(hundredths));

/** What a wait costs by now, in hundredths. Only full minutes are billed. */
export function waitCharge(town: TownCountry, wait: Wait | null, nowMs: number) {
  // An ended wait is frozen at `endedAt`, an open one runs on to `nowMs`. After 195 seconds 185
  // are paid time, which bills 3 minutes.
  const waitedS = wait ? Math.floor(((wait.endedAt ?? nowMs) - wait.startedAt) / 1000) : 0;
  // The bounds keep the free time from counting as negative and stop at 1800 seconds, so the fee
  // can't pass `paid_wait_fee_cap`.
  const seconds = Math.min(Math.max(0, waitedS - FREE_WAIT_S), PAID_WAIT_MAX_MINUTES * 60);
  const minutes = Math.floor(seconds / 60);
  return { seconds, minutes, fee: minutes * ratePerMinute(town) };
}

const waitTerms = (town: TownCountry) => ({
  paid_wait_rate_per_full_minute: amount(ratePerMinute(town)),
  paid_wait_fee_cap: amount(ratePerMinute(town) * PAID_WAIT_MAX_MINUTES),
  currency: town.currency.code,
});

export function pickupWaitRecord({ id, town, pickupWait: wait }: Ride, nowMs: number) {
  const { seconds, minutes, fee } = waitCharge(town, wait, nowMs);
  return {
    ride_id: id,
    now: iso(nowMs),
    wait_state: wait && {
      arrived_at: iso(wait.startedAt),
      wait_started_at: iso(wait.startedAt),
      included_wait_seconds: FREE_WAIT_S,
    },
    paid_wait_started_at: wait && seconds > 0 ? iso(wait.startedAt + FREE_WAIT_S * 1000) : null,
    paid_wait_seconds: seconds,
    paid_wait_billable_minutes: minutes,
    paid_wait_fee: amount(fee),
    ...waitTerms(town),
  };
}

export function stopWaitFields(town: TownCountry, wait: Wait | null, nowMs: number) {
  // No wait yet means no fields at all, rather than fields with null.
  if (!wait) return {};
  const { seconds, fee } = waitCharge(town, wait, nowMs);
  return {
    arrived_at: iso(wait.startedAt),
    wait_started_at: iso(wait.startedAt),
    departed_at: wait.endedAt === null ? null : iso(wait.endedAt),
    wait_summary: {
      ...waitTerms(town),
      included_wait_seconds: FREE_WAIT_S,
      paid_wait_max_minutes: PAID_WAIT_MAX_MINUTES,
      paid_wait_seconds: seconds,
      paid_wait_amount_tjs: amount(fee),
    },
  };
}
