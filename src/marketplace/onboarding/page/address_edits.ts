import { uuidv4 } from '../../../core_api/core_client';
import { buyerProfileFactsMatch } from '../../runtime/records/draft_forms';
import {
  addressStart,
  type BuyerLocation,
  MOST_ADDRESSES,
  newAddress,
  type SavedAddress,
} from '../records/saved_address';
import type { OnboardingPage } from './onboarding_page';
import type { OnboardingState } from './onboarding_state';
import { saveProfile } from './profile_writes';

/** Appends an address and opens it. */
export function addAddress(
  page: OnboardingPage,
  here: BuyerLocation | null | undefined,
  shopCountry: string | null,
): void {
  const { saved_addresses, person_country_code } = page.get().form;
  if (saved_addresses.length >= MOST_ADDRESSES) return;
  const address = newAddress(uuidv4(), ...addressStart(here, [person_country_code, shopCountry]));
  page.edit('saved_addresses', [...saved_addresses, address]);
  page.set({ editedAddress: address.id });
}

export function changeAddress(
  page: OnboardingPage,
  id: string,
  changed: (address: SavedAddress) => SavedAddress,
): void {
  const before = page.get().form.saved_addresses;
  const after = before.map((address) => (address.id === id ? changed(address) : address));
  if (page.isLive() && after.some((address, index) => address !== before[index])) page.edit('saved_addresses', after);
}

export function removeAddress(page: OnboardingPage, id: string): void {
  page.edit(
    'saved_addresses',
    page.get().form.saved_addresses.filter((address) => address.id !== id),
  );
  page.set({ editedAddress: null });
}

const savedAddresses = ({ projection }: OnboardingState) => projection?.profile?.data.saved_addresses ?? [];

/** Addresses that the form no longer holds, and the server, which delivers to them, still does. */
export const unsavedRemovals = (state: OnboardingState): SavedAddress[] =>
  savedAddresses(state).filter(({ id }) => !state.form.saved_addresses.some((address) => address.id === id));

/** Whether the address's street goes with its pin. One stays that was typed on this visit and isn't saved yet. */
export function cameWithPin(page: OnboardingPage, { id, street_or_area }: SavedAddress): boolean {
  const saved = savedAddresses(page.get()).find((address) => address.id === id);
  return page.typedStreets.get(id) !== street_or_area || saved?.street_or_area === street_or_area;
}

/** The removal is saved at once, unless other edits wait to be saved with it. */
export async function forgetAddress(page: OnboardingPage, id: string): Promise<void> {
  removeAddress(page, id);
  function settle(): unknown {
    const state = page.get();
    const removed = unsavedRemovals(state);
    const kept = savedAddresses(state).filter((address) => !removed.includes(address));
    if (!buyerProfileFactsMatch(state.form, { ...state.projection?.profile?.data, saved_addresses: kept })) return;
    // While a pin is in doubt the removal waits for "Save address", which asks about it.
    if (removed.length > 0) return saveProfile(page, { askAboutPins: () => {} });
    // Sent again, a save that is still held would bring the address back.
    if (!state.unresolved) page.keepDraft(null);
  }
  const { unresolved } = page.get();
  // Only an address that was never sent needs no read: a save whose answer is lost may have brought it to the server.
  if (unresolved || unsavedRemovals(page.get()).length > 0) await page.afterRead(settle);
  else await settle();
}
