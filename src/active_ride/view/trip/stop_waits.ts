/*
 * Turns the wait at a stop into one line of text with a tone. A running wait is worked out from
 * its start and the caller's `nowMs`: free time counts down, then paid time counts up with its fee
 * until a maximum. A wait that no longer runs shows the charged time and amount found on the stop
 * instead. Nothing is kept between calls, so the line moves on only when the caller passes a later
 * time.
 */
import { instantOf } from '../../../localisation/dates';
import { formatExactDecimalAmount } from '../../../localisation/exact_money';
import { fillText } from '../../../localisation/fill_text';
import type { TranslateText } from '../../../localisation/text_keys';
import { fieldsOf, numberOrNull, sizeOrNull, textOf, trimmed } from '../../../toolkit/lenient_values';
import { isPassengerStopWaitingForRendezvous, stopStatusOf } from '../../places';
import { formatTimerClock } from '../../record/formatters';
import type { PassengerRideStop } from '../../record/ride_record';

export type StopWaitLine = { text: string; tone: 'free' | 'paid' };

/** When the driver began to wait at this stop; null unless the wait still runs. */
export function runningWaitStartMs(stop: PassengerRideStop): number | null {
  if (!isPassengerStopWaitingForRendezvous(stopStatusOf(stop))) return null;
  // The arrival stands in only when the start has no text.
  return numberOrNull(instantOf(textOf(stop.wait_started_at) || textOf(stop.arrived_at)));
}

/** Ten-thousandths, so that minutes times a rate is exact. */
const UNITS = 10_000;

function waitTerms(stop: PassengerRideStop) {
  // Terms in the summary go before the stop's own. `??` lets a zero there count, so 0 included
  // seconds beat 500 on the stop.
  const summary = fieldsOf(stop.wait_summary);
  const rate = sizeOrNull(summary.paid_wait_rate_per_full_minute ?? stop.paid_wait_rate_tjs_per_min) ?? 1;
  const maxMinutes = Math.floor(sizeOrNull(summary.paid_wait_max_minutes) ?? 30);
  // Without a named cap the limit is the full paid time, 30 at the default terms, so it lowers
  // nothing.
  const cap = sizeOrNull(summary.paid_wait_fee_cap ?? stop.paid_wait_fee_cap_tjs) ?? rate * maxMinutes;
  return {
    includedS: Math.floor(sizeOrNull(summary.included_wait_seconds ?? stop.included_wait_seconds) ?? 120),
    maxMinutes,
    rateUnits: Math.round(rate * UNITS),
    capUnits: Math.round(cap * UNITS),
    currency: (trimmed(summary.currency) || trimmed(stop.currency)).toUpperCase(),
    chargedS: numberOrNull(summary.paid_wait_seconds ?? stop.paid_wait_seconds) ?? 0,
    charged: summary.paid_wait_amount_tjs ?? stop.paid_wait_amount_tjs,
  };
}

/** The wait at a stop as it runs, or what it has cost; null when it cost nothing. Only full minutes are billed. */
export function formatStopWait(stop: PassengerRideStop, nowMs: number, t: TranslateText): StopWaitLine | null {
  const { includedS, maxMinutes, rateUnits, capUnits, currency, chargedS, charged } = waitTerms(stop);
  const paid = (time: string, fee: unknown, remark = ''): StopWaitLine => {
    const amount = [formatExactDecimalAmount(fee) ?? '0.00', currency, remark].filter(Boolean).join(' ');
    return { tone: 'paid', text: fillText(t('activeRide.paidWaitingAmount'), { time, amount }) };
  };

  const startMs = runningWaitStartMs(stop);
  if (startMs === null) {
    const time = { minutes: Math.floor(chargedS / 60), seconds: Math.round(chargedS % 60) };
    return chargedS > 0 ? paid(fillText(t('activeRide.minutesSeconds'), time), charged) : null;
  }

  // A clock behind the start would give negative seconds; they count as zero, which leaves the
  // whole free time.
  const elapsedS = Math.max(0, Math.floor((nowMs - startMs) / 1000));
  if (elapsedS < includedS) {
    const time = formatTimerClock(includedS - elapsedS);
    return { tone: 'free', text: fillText(t('activeRide.freeWaitLeft'), { time }) };
  }
  // With 120 free seconds, 299 elapsed leave 179 paid, which is two full minutes and a fee of 2.00
  // at rate 1.
  const paidS = Math.min(elapsedS - includedS, maxMinutes * 60);
  const feeUnits = Math.min(Math.floor(paidS / 60) * rateUnits, capUnits);
  // With no paid minutes both sides are 0, and the remark would show from the first paid second
  // without the first test.
  const isAtMaximum = maxMinutes > 0 && paidS === maxMinutes * 60;
  return paid(formatTimerClock(paidS), feeUnits / UNITS, isAtMaximum ? t('activeRide.maxReached') : '');
}
