import { uuidv4 } from '../../../core_api/core_client';
import {
  addressStart,
  type BuyerLocation,
  MOST_ADDRESSES,
  newAddress,
  type SavedAddress,
} from '../records/saved_address';
import type { OnboardingPage } from './onboarding_page';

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
