import type { TranslateText } from '../../../localisation/text_keys';
import { type GeoPoint, haversineMeters } from '../../../toolkit/points';
import type { QuickActionKey } from '../../overlays/quick_action_entries';
import { makeFixedPlaceId } from '../../places/saved_places';
import type { SavedPlace, SavedPlaceKind } from '../../records';

export const AIRPORT_PLACE_ID = 'fixed:airport';
export const QUICK_PLACE_1_ID = 'quick:place1';
export const QUICK_PLACE_2_ID = 'quick:place2';

export type QuickPlaceSlot = Exclude<QuickActionKey, 'recent'>;

export const quickPlaceSlots: Record<QuickPlaceSlot, { id: string; kind: SavedPlaceKind; english: string }> = {
  home: { id: makeFixedPlaceId('home'), kind: 'home', english: 'Home' },
  work: { id: makeFixedPlaceId('work'), kind: 'work', english: 'Work' },
  airport: { id: AIRPORT_PLACE_ID, kind: 'custom', english: 'Airport' },
  place1: { id: QUICK_PLACE_1_ID, kind: 'custom', english: 'Place 1' },
  place2: { id: QUICK_PLACE_2_ID, kind: 'custom', english: 'Place 2' },
};

const slots = Object.keys(quickPlaceSlots) as QuickPlaceSlot[];

export const quickPlaceDefaultLabel = (slot: QuickPlaceSlot, t: TranslateText): string => t(`savedPlaces.${slot}`);

/** A place saved under its English default name follows the language; any other name is the passenger's own. */
export function quickPlaceDisplayLabel(slot: QuickPlaceSlot, stored: string | undefined, t: TranslateText): string {
  const label = stored?.trim();
  return label && label !== quickPlaceSlots[slot].english ? label : quickPlaceDefaultLabel(slot, t);
}

export function findQuickPlace(places: readonly SavedPlace[], slot: QuickPlaceSlot): SavedPlace | undefined {
  const { id, kind } = quickPlaceSlots[slot];
  return places.find((place) => place.id === id || (kind !== 'custom' && place.kind === kind));
}

/** The server names one airport for a whole country, so a saved one that is merely far away stays. */
export const isAirportOfAnotherTown = (saved: GeoPoint, ofServer: GeoPoint, pickup: GeoPoint): boolean =>
  haversineMeters(pickup, saved) - haversineMeters(pickup, ofServer) > 100_000;

export const quickPlaceLabelsOf = (places: readonly SavedPlace[], t: TranslateText) =>
  Object.fromEntries(
    slots.map((slot) => [slot, quickPlaceDisplayLabel(slot, findQuickPlace(places, slot)?.label, t)]),
  ) as Record<QuickPlaceSlot, string>;

/** Saved by itself when a trip went there, not as a shortcut. */
export const isRememberedPlace = ({ id, kind }: SavedPlace): boolean =>
  kind === 'custom' && slots.every((slot) => quickPlaceSlots[slot].id !== id);

/** The place behind a shortcut. The store lists the newest first. */
export function findShortcutPlace(places: readonly SavedPlace[], key: QuickActionKey): SavedPlace | undefined {
  if (key === 'recent') return places.find(isRememberedPlace);
  if (key !== 'airport') return findQuickPlace(places, key);
  return places.find(({ id, label }) => id === AIRPORT_PLACE_ID || label.toLowerCase() === 'airport');
}
