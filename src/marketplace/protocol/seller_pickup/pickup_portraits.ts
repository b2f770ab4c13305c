import { useEffect, useEffectEvent, useState } from 'react';
import { verifiedPortraitUri } from '../codes/portrait';
import { cardOf, type PickupCard, type SellerPickupRole, type SellerPickupView } from './pickup_view';

const ROLES = ['SELLER', 'RECIPIENT', 'CASHIER'] as const;

const keyOf = (card: PickupCard | null | undefined): string => JSON.stringify([card?.user_id, card?.portrait_revision]);

/** Asks after each read for the portraits that are missing, one at a time. A picture stays as long as its card does. */
export function usePickupPortraits(view: SellerPickupView | null, read: (role: SellerPickupRole) => Promise<unknown>) {
  const [pictures, setPictures] = useState<Record<string, string>>({});
  const load = useEffectEvent(async (shown: SellerPickupView, isWanted: () => boolean) => {
    const known = new Set(Object.keys(pictures));
    for (const role of ROLES) {
      const card = cardOf(shown, role);
      if (!card || known.has(keyOf(card)) || !isWanted()) continue;
      const asked = { user_id: card.user_id, portrait_revision: card.portrait_revision };
      const uri = verifiedPortraitUri(await read(role).catch(() => null), asked);
      if (!uri) continue;
      known.add(keyOf(card));
      setPictures((held) => ({ ...held, [keyOf(card)]: uri }));
    }
  });
  useEffect(() => {
    let isWanted = true;
    if (view) void load(view, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [view]);
  return (card: PickupCard | null | undefined): string | undefined => pictures[keyOf(card)];
}
