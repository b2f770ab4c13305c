// What a card does by itself: it counts down, and tells the server that its offer has arrived and was seen.
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { clock } from '../../../platform/clock';
import { steadyAppState } from '../../../platform/system_dialogs';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { useOnScreen } from '../../ui_kit/frame/media_viewport';
import { type OfferVisibilityStage, offerCountdown, type WorkOffer } from './work_offer';

const TICK_MS = 1000;

export const isInFront = (): boolean => steadyAppState.current() === 'active';
export const useInFront = (): boolean => useSyncExternalStore(steadyAppState.subscribe, isInFront);

/** The monotonic clock, as of the last tick or the offer's arrival, whichever is later. */
export function useOfferClock(offer: WorkOffer, isInFront: boolean): number {
  const [tick, setTick] = useState(clock.monotonic);
  const now = Math.max(tick, offer.client_clock?.received_monotonic_ms ?? 0);
  const ticks = isInFront && (offerCountdown(offer, now) ?? 0) > 0;
  useEffect(() => {
    if (!ticks) return;
    const read = () => setTick(clock.monotonic());
    read();
    const timer = setInterval(read, TICK_MS);
    return () => clearInterval(timer);
  }, [ticks]);
  return now;
}

export type SendReceipt = (stage: OfferVisibilityStage) => Promise<unknown>;

/** For one generation of one offer. Returns the props of the box that must have been on screen. */
export function useOfferReceipts(send: SendReceipt | undefined, isInFront: boolean) {
  const [isDelivered, setDelivered] = useState(false);
  const { isOnScreen, attach, measure } = useOnScreen(isInFront && isDelivered);
  const isShownSent = useRef(false);
  const tell = useEffectEvent(async (stage: OfferVisibilityStage) => send?.(stage));

  useEffect(() => {
    tell('DELIVERED').then(
      (reply) => setDelivered(fieldsOf(reply).stage === 'DELIVERED'),
      () => undefined,
    );
  }, []);

  useEffect(() => {
    if (!isOnScreen || !isInFront || isShownSent.current) return;
    isShownSent.current = true;
    tell('SHOWN').catch(() => {
      isShownSent.current = false;
    });
  }, [isOnScreen, isInFront]);

  return { ref: attach, collapsable: false, onLayout: measure };
}
