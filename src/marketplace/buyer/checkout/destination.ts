import { z } from 'zod';
import { canonicalJson } from '../../../toolkit/canonical_json';
import type { DestinationForm } from '../../ui_kit/format/bindings';
import { manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

// Its other fields stay, and none is changed: the server takes only an exact copy of an address as the destination.
export const deliveryAddressSchema = z.looseObject({
  id: z.string(),
  label: maybeText,
  country_code: maybeText,
  city_id: maybeText,
  street_or_area: maybeText,
  house_or_building: maybeFigure,
  landmark: maybeText,
  instructions: maybeText,
  floor: maybeFigure,
  lat: maybeFigure,
  lon: maybeFigure,
});
export type DeliveryAddress = z.infer<typeof deliveryAddressSchema>;

/** What the checkout reads of the buyer's onboarding record. */
export const checkoutProfileSchema = z.object({
  actor_user_id: z.string(),
  phone: z.object({ verified: maybeFlag }).nullish(),
  profile: z
    .object({
      data: z
        .object({ full_name: maybeText, phone: maybeText, saved_addresses: manyOf(deliveryAddressSchema) })
        .nullish(),
    })
    .nullish(),
});
export type CheckoutProfile = z.infer<typeof checkoutProfileSchema>;

export function readCheckoutProfile(reply: unknown, actor: string): CheckoutProfile {
  const profile = checkoutProfileSchema.parse(reply);
  if (profile.actor_user_id !== actor) throw new Error('BUYER_PROFILE_ACTOR_SCOPE_INVALID');
  return profile;
}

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
  country_code: saved.country_code ?? undefined,
  city_id: saved.city_id ?? undefined,
  saved_address_id: saved.id,
  destination: { ...saved },
});

export const withoutSavedAddress = ({ saved_address_id, destination, ...entry }: DestinationEntry): DestinationEntry =>
  entry;

/** A comment that was typed for the order stays when the chosen address brings none. */
export function chosenDestination(saved: DeliveryAddress, entry: DestinationEntry): DestinationEntry {
  const chosen = savedAddressDestination(saved, entry);
  const isTyped = entry.instructions !== (entry.destination?.instructions ?? '');
  return isTyped && !chosen.instructions ? { ...chosen, instructions: entry.instructions } : chosen;
}

/** False once the chosen address was edited or removed in the profile. */
export function selectedAddressCurrent(profile: CheckoutProfile | null | undefined, entry: DestinationEntry): boolean {
  const saved = savedAddressesOf(profile).find(({ id }) => id === entry.saved_address_id);
  return (
    !!saved &&
    canonicalJson(saved) === canonicalJson(entry.destination) &&
    deliveryAddressLabel(saved) === entry.address
  );
}
