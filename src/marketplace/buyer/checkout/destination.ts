import { canonicalJson } from '../../../toolkit/canonical_json';
import type { DestinationForm } from '../../ui_kit/format/bindings';

/** What the checkout reads of a profile's address. It is copied and compared whole, with its other fields. */
export type DeliveryAddress = {
  id: string;
  label?: string | null;
  country_code: string;
  city_id: string;
  street_or_area?: string | null;
  house_or_building?: string | null;
  landmark?: string | null;
  instructions?: string | null;
  floor?: number | string | null;
  lat?: string | number | null;
  lon?: string | number | null;
};

/** What the checkout reads of the buyer's onboarding record. */
export type CheckoutProfile = {
  phone?: { verified?: boolean | null } | null;
  profile?: {
    data?: {
      full_name?: string | null;
      phone?: string | null;
      saved_addresses?: readonly DeliveryAddress[] | null;
    } | null;
  } | null;
};

/** A saved address brings its place and a copy of itself. */
export type DestinationEntry = DestinationForm & {
  country_code?: string;
  city_id?: string;
  destination?: DeliveryAddress;
};

export const initialDestination: DestinationEntry = {
  address: '',
  instructions: '',
  lat: '',
  lon: '',
  floor: '1',
  suitable_working_elevator: false,
  required_stair_trips: '1',
};

export const savedAddressesOf = (profile: CheckoutProfile | null | undefined): readonly DeliveryAddress[] =>
  profile?.profile?.data?.saved_addresses ?? [];

export const deliveryAddressLabel = (saved: DeliveryAddress): string =>
  [saved.street_or_area, saved.house_or_building, saved.landmark].filter(Boolean).join(', ');

export const savedAddressDestination = (saved: DeliveryAddress, entry: DestinationEntry): DestinationEntry => ({
  ...entry,
  address: deliveryAddressLabel(saved),
  instructions: saved.instructions ?? '',
  lat: String(saved.lat ?? ''),
  lon: String(saved.lon ?? ''),
  floor: String(saved.floor ?? ''),
  country_code: saved.country_code,
  city_id: saved.city_id,
  saved_address_id: saved.id,
  destination: { ...saved },
});

/** False once the chosen address was edited or removed in the profile. */
export function selectedAddressCurrent(profile: CheckoutProfile | null | undefined, entry: DestinationEntry): boolean {
  const saved = savedAddressesOf(profile).find(({ id }) => id === entry.saved_address_id);
  return (
    !!saved &&
    canonicalJson(saved) === canonicalJson(entry.destination) &&
    deliveryAddressLabel(saved) === entry.address
  );
}
