/*
 * Hands an offer to the seller's public preview together with the place it is seen from, taken
 * from the storefront context.
 */
import type { ReactNode } from 'react';
import type { SellerOffer } from '../offer_records';
import { SellerPublicPreview } from '../preview/seller_public_preview';
import { useStorefront, useStorefrontState } from './storefront_context';

export function BuyerPreview(shown: { offer: SellerOffer; privateFallback?: ReactNode }) {
  const { page, scopeKey, language, t } = useStorefront();
  // The preview stays disabled while the state is unresolved, and turns on by itself once that
  // clears.
  const enabled = useStorefrontState((state) => !state.unresolved);
  const { geography, marketId, businessId, pointId } = page.place;
  const scope = {
    country: geography.country_code,
    city: geography.city_id,
    venue: marketId,
    business: businessId,
    point: pointId,
  };
  return (
    <SellerPublicPreview
      {...shown}
      api={page.api}
      scope={scope}
      identity={scopeKey}
      enabled={enabled}
      language={language}
      t={t}
    />
  );
}
