import { z } from 'zod';
import { numberOrNull } from '../../../toolkit/lenient_values';
import { isOnEarth } from '../../../toolkit/points';
import { serviceCountryAvailable } from '../../discovery/places/service_countries';

export const MOST_ADDRESSES = 10;
export const ADDRESS_LABELS = ['HOME', 'WORK', 'OTHER'] as const;

const text = z.string().catch('');
/** A number stays one until somebody types another. */
const figure = z.union([z.string(), z.number()]).catch('');
const degrees = z.union([z.string(), z.number().transform(String)]).catch('');

/** What the server keeps of an address besides goes back with the next save. */
export const savedAddressSchema = z.looseObject({
  id: z.string(),
  label: z.enum(ADDRESS_LABELS).catch('OTHER'),
  country_code: text,
  city_id: text,
  street_or_area: text,
  house_or_building: figure,
  landmark: text,
  apartment: figure,
  entrance: figure,
  floor: z.coerce.number().catch(0),
  intercom: figure,
  instructions: text,
  lat: degrees,
  lon: degrees,
  map_confirmed: z.boolean().catch(false),
  point_source: z.enum(['USER_ENTERED_COORDINATES', 'USER_SELECTED_MAP']).catch('USER_ENTERED_COORDINATES'),
});

export type SavedAddress = z.output<typeof savedAddressSchema>;

export const newAddress = (id: string, country_code: string, city_id: string): SavedAddress =>
  savedAddressSchema.parse({ id, label: 'HOME', country_code, city_id });

export type BuyerLocation = { country_code: string; city_id: string | null };

/** Where the phone is, else the first of `countries`; never a country in which no city could be chosen. */
export function addressStart(here: BuyerLocation | null | undefined, countries: readonly (string | null)[]) {
  if (here && serviceCountryAvailable(here.country_code)) return [here.country_code, here.city_id ?? ''] as const;
  return [countries.find(serviceCountryAvailable) ?? '', ''] as const;
}

export const addressLine = ({ street_or_area, house_or_building, landmark }: SavedAddress): string =>
  [street_or_area, house_or_building, landmark].filter(Boolean).join(', ');

export const namesBuilding = ({ street_or_area, house_or_building, landmark }: SavedAddress): boolean =>
  Boolean(street_or_area.trim() && (String(house_or_building).trim() || landmark.trim()));

export function completeBuyerAddress(address: SavedAddress): boolean {
  const lat = numberOrNull(address.lat);
  const lon = numberOrNull(address.lon);
  const hasPoint = address.map_confirmed && lat !== null && lon !== null && isOnEarth(lat, lon);
  return Boolean(address.city_id && address.country_code) && namesBuilding(address) && hasPoint;
}

/** Saving an address confirms the point that it got from the map. */
export const confirmedAtSave = (address: SavedAddress): SavedAddress =>
  address.point_source === 'USER_SELECTED_MAP' && address.lat.trim() && address.lon.trim()
    ? { ...address, map_confirmed: true }
    : address;

/** Those with the pin from before, which was set for another street or never confirmed: the courier will go there. */
export const withDoubtfulPin = (addresses: readonly SavedAddress[], before: readonly SavedAddress[]): SavedAddress[] =>
  addresses.filter(({ id, lat, lon, street_or_area }) =>
    before.some(
      (old) =>
        old.id === id &&
        old.lat === lat &&
        old.lon === lon &&
        (!old.map_confirmed || old.street_or_area.trim() !== street_or_area.trim()),
    ),
  );

const NO_POINT = { lat: '', lon: '', street_or_area: '', map_confirmed: false };

export const inCountry = (address: SavedAddress, country_code: string): SavedAddress =>
  country_code === address.country_code ? address : { ...address, ...NO_POINT, country_code, city_id: '' };

export const inCity = (address: SavedAddress, city_id: string): SavedAddress =>
  city_id === address.city_id ? address : { ...address, ...NO_POINT, city_id };

export const atPoint = (
  address: SavedAddress,
  point: { lat: string; lon: string; address?: string },
): SavedAddress => ({
  ...address,
  lat: point.lat,
  lon: point.lon,
  street_or_area: point.address ?? address.street_or_area,
  map_confirmed: false,
  point_source: 'USER_SELECTED_MAP',
});

/** A pin that nobody tapped shows where the phone stood: another street has to be found on the map. */
export const onTypedStreet = (address: SavedAddress, street_or_area: string, isTapped: boolean): SavedAddress =>
  isTapped || address.map_confirmed ? { ...address, street_or_area } : { ...address, street_or_area, lat: '', lon: '' };
