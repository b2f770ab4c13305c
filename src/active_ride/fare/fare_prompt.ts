/*
 * Puts a proposed fare before the passenger as a card in the ride state and returns the answer as
 * a promise. promptPassengerFareReconsent stores the card's texts together with the promise's
 * resolver, so whoever empties the slot must also settle the promise; resolveFarePrompt does both.
 * There is a single slot: opening a card, or reaching the expiry of its price, first withdraws the
 * open one with the answer RECONCILE.
 */
import { passengerFareInstantMs } from '../../core_api/fare/fare_forms';
import type { PassengerRouteQuotePresentation } from '../../core_api/fare/prepared_presentation';
import { serverNow } from '../../core_api/server_clock';
import { formatBonusAmount } from '../../ride_request/payment/bonus_amount';
import { LONGEST_TIMER_MS } from '../../toolkit/back_off';
import { type ActiveRide, whenever } from '../active_ride';
import type { RideState } from '../ride_state';
import { formatText, translator } from '../texts';
import { fareAmountText } from './continuation_choices';
import type { FarePromptDecision } from './fare_state';

/**
 * The address wins over the label, and coordinates are the last resort. With none of them the text
 * is still built, around an empty place.
 */
function addressLineOf(s: RideState, { mutation_type, mutation_projection }: PassengerRouteQuotePresentation): string {
  const isDestination = mutation_type === 'CHANGE_DESTINATION';
  const { address, label, latitude, longitude } = mutation_projection[isDestination ? 'destination' : 'subject'];
  const place = address ?? label ?? (latitude && longitude ? `${latitude}, ${longitude}` : '');
  const key = isDestination ? 'activeRide.fareReconsent.destinationAddress' : 'activeRide.fareReconsent.stopAddress';
  return formatText(s, key, { place });
}

function fareLineOf(s: RideState, prepared: PassengerRouteQuotePresentation): string {
  const { proposed_quote: quote, payment_composition: payment } = prepared;
  const t = translator(s);
  const money = (amount: string) => fareAmountText(amount, quote.currency_code, t);
  const fare = formatText(s, 'activeRide.fareReconsent.newFare', { fare: money(quote.total_exact) });
  if (!payment.pilot) return fare;
  const bonus = formatBonusAmount(payment.next_bonus_units_exact);
  return [
    fare,
    `${t('pilot.autoBonus')}: ${bonus} (${money(payment.next_bonus_fiat_contribution_exact)})`,
    `${t('pilot.company')}: ${money(payment.next_amount_exact)}`,
    `${t('pilot.payable')}: ${money(payment.pilot.passenger_fiat)}`,
  ].join('\n');
}

/** An answer counts only for the card that is open. */
export function resolveFarePrompt(ride: ActiveRide, receiptId: string, decision: FarePromptDecision): void {
  const { farePrompt } = ride.get();
  // With no card open the left side is undefined, so a late or repeated answer stops here as well.
  if (farePrompt?.receiptId !== receiptId) return;
  // The slot is emptied before the promise settles, so the code awaiting it no longer finds this
  // card in the state.
  ride.set({ farePrompt: null });
  farePrompt.resolve(decision);
}

export function withdrawFarePrompt(ride: ActiveRide): void {
  const { farePrompt } = ride.get();
  if (farePrompt) resolveFarePrompt(ride, farePrompt.receiptId, 'RECONCILE');
}

export function promptPassengerFareReconsent(
  ride: ActiveRide,
  prepared: PassengerRouteQuotePresentation,
): Promise<FarePromptDecision> {
  // Without this the replaced card's resolver would be lost and its caller would wait forever.
  withdrawFarePrompt(ride);
  const s = ride.get();
  return new Promise((resolve) =>
    ride.set({
      farePrompt: {
        receiptId: prepared.prepared_receipt_id,
        mutationType: prepared.mutation_type,
        addressLine: addressLineOf(s, prepared),
        fareLine: fareLineOf(s, prepared),
        expiresAt: prepared.proposed_quote.expires_at,
        resolve,
      },
    }),
  );
}

/** A card never outlives the price that it shows. */
export const farePromptExpiry = whenever(
  (s) => [s.farePrompt],
  (ride) => {
    const { farePrompt } = ride.get();
    if (!farePrompt) return;
    // An expiry that gives no instant counts as 0, long past on the server's clock, so such a card
    // is withdrawn at once.
    const leftMs = (passengerFareInstantMs(farePrompt.expiresAt) ?? 0) - serverNow();
    if (leftMs <= 0) return withdrawFarePrompt(ride);
    const timer = setTimeout(() => withdrawFarePrompt(ride), Math.min(leftMs, LONGEST_TIMER_MS));
    // The timer withdraws whichever card is open when it fires, so one left over from an earlier
    // card could close its successor.
    return () => clearTimeout(timer);
  },
);
