/*
 * Fetches one offer the way buyers get it and keeps the outcome in a small store that a view can
 * subscribe to. A read passes its reply to take, which checks the card against the seller's offer
 * and scope before showing it, and a card with a validity boundary sets a timer that marks it
 * stale and reads again. The functions share a counter and two timers. endRead must raise the
 * counter before a new read takes its number, or an older reply could overwrite a newer one.
 */
import { createStore } from 'zustand/vanilla';
import { failureStatus } from '../../../../core_api/api_failure';
import { instantOf } from '../../../../localisation/dates';
import { clock } from '../../../../platform/clock';
import { LONGEST_TIMER_MS } from '../../../../toolkit/back_off';
import { type PublicOffer, publicOfferSchema } from '../../../discovery/sources/public_offer';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { remainingValidity } from '../../../ui_kit/reading/validity';
import { isListed, type SellerOffer } from '../offer_records';

const PATIENCE_MS = 8000;

export type PreviewScope = Record<'country' | 'city' | 'venue' | 'business' | 'point', string | null | undefined>;
export type PreviewedOffer = Pick<SellerOffer, 'id' | 'status' | 'current_revision' | 'published_revision'>;

/**
 * Number.isInteger rejects null and undefined, so an offer with no published revision fails here,
 * as does revision 0.
 */
const hasPublishedRevision = ({ published_revision }: PreviewedOffer) =>
  Number.isInteger(published_revision) && Number(published_revision) > 0;

export const isPublished = (offer: PreviewedOffer): boolean => isListed(offer) && hasPublishedRevision(offer);

/** Whether the buyers' record is the published revision of this very offer, in the place where it should stand. */
export const exactPublicOffer = (shown: PublicOffer, own: PreviewedOffer, scope: PreviewScope): boolean =>
  shown.id === own.id &&
  shown.source_type === 'REGISTERED_SELLER' &&
  shown.business_id === scope.business &&
  shown.trading_point_id === scope.point &&
  shown.market_id === scope.venue &&
  shown.country_code === scope.country &&
  shown.city_id === scope.city &&
  hasPublishedRevision(own) &&
  shown.revision === own.published_revision &&
  isListed(shown) &&
  typeof shown.orderable === 'boolean' &&
  /^\d+(\.\d+)?$/.test(shown.unit_price ?? '') &&
  /^[A-Z]{3}$/.test(shown.currency_code ?? '') &&
  Boolean(shown.unit) &&
  [shown.name, shown.seller_name, shown.point_label].every((text) => typeof text === 'string') &&
  Number.isFinite(instantOf(shown.server_time));

type Result = { kind: 'loading' | 'current' | 'stale' | 'unavailable'; card: PublicOffer | null };

/** Reads an offer as buyers do. A card on screen outlasts a read that gets no answer, but not its own validity. */
export function createPublicReadback(api: KelvoAPI, offer: PreviewedOffer, scope: PreviewScope) {
  const store = createStore<Result>(() => ({ kind: 'loading', card: null }));
  let number = 0;
  let patience: ReturnType<typeof setTimeout> | undefined;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  // The old expiry timer goes with the old card, so a caller that wants a new timer must set it
  // after this call.
  function show(kind: Result['kind'], card: PublicOffer | null = null): void {
    clearTimeout(expiry);
    store.setState({ kind, card });
  }

  function endRead(): void {
    number += 1;
    clearTimeout(patience);
  }

  function unanswered(): void {
    endRead();
    if (!store.getState().card) show('unavailable');
  }

  function take(reply: unknown, spentMs: number): void {
    const card = publicOfferSchema.safeParse(reply).data;
    const valid_until = card?.next_validity_boundary;
    const remaining = valid_until ? remainingValidity({ valid_until, server_time: card.server_time }, spentMs) : null;
    if (!card || !exactPublicOffer(card, offer, scope)) show('unavailable');
    else if (remaining === 0) show('stale');
    else {
      show('current', card);
      // A card without a boundary gives null and gets no timer. With 5000 ms left it turns stale
      // after 5000 ms, while a boundary beyond LONGEST_TIMER_MS makes that happen at the cap, and
      // the read that follows fetches the card again.
      if (remaining) expiry = setTimeout(expire, Math.min(remaining, LONGEST_TIMER_MS));
    }
  }

  function expire(): void {
    show('stale');
    void read();
  }

  async function read(): Promise<void> {
    // Leaves the store as it is, so an offer that isn't published stays at loading and the view
    // has to give the reason itself.
    if (!isPublished(offer) || !Object.values(scope).every(Boolean)) return;
    endRead();
    const own = number;
    const startedAt = clock.monotonic();
    patience = setTimeout(unanswered, PATIENCE_MS);
    try {
      const reply = await api.offer(offer.id);
      if (own !== number) return;
      endRead();
      take(reply, clock.monotonic() - startedAt);
    } catch (failure) {
      if (own !== number) return;
      // A 404 clears the card. A 503, or a failure with no status, which counts as 500, leaves a
      // card that is already on screen.
      if ((failureStatus(failure) ?? 500) < 500) show('unavailable');
      unanswered();
    }
  }

  return {
    store,
    read,
    /** Reads until the returned function is called. */
    start(): () => void {
      void read();
      return () => {
        endRead();
        show('loading');
      };
    },
  };
}
