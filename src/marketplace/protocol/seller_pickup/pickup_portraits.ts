/*
 * Hands the portrait hook one read per card present in the view and returns a lookup from card to
 * portrait.
 */
import { usePortraits } from '../codes/portrait';
import { cardOf, type PickupCard, type SellerPickupRole, type SellerPickupView } from './pickup_view';

const ROLES = ['SELLER', 'RECIPIENT', 'CASHIER'] as const;

/**
 * User and revision identify a portrait, so a new display name alone asks for the same one.
 */
const askedOf = ({ user_id, portrait_revision }: PickupCard) => ({ user_id, portrait_revision });

export function usePickupPortraits(view: SellerPickupView | null, read: (role: SellerPickupRole) => Promise<unknown>) {
  const portraitOf = usePortraits(view, (shown) =>
    ROLES.flatMap((role) => {
      const card = cardOf(shown, role);
      return card ? { asked: askedOf(card), read: () => read(role) } : [];
    }),
  );
  return (card: PickupCard | null | undefined) => (card ? portraitOf(askedOf(card)) : undefined);
}
