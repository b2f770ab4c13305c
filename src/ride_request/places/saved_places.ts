import { z } from 'zod';
import { clock } from '../../platform/clock';
import { phoneCrypto } from '../../platform/crypto';
import { secureStore } from '../../platform/secure_store';
import { readRecordText, secureChunkStorage } from '../../toolkit/secure_chunk_storage';
import { createTurns } from '../../toolkit/turns';
import type { SavedPlace } from '../records';

const KEY = 'saved_places_v1';
const KINDS = ['home', 'work', 'custom'];

/** Every confirmed destination is remembered, which soon outgrows one entry of the phone's store. */
const storage = secureChunkStorage(secureStore, phoneCrypto.uuidv4);
const inTurn = createTurns();

const text = z
  .unknown()
  .optional()
  .transform((value) => (value == null ? '' : String(value)));
const storedPlace = z
  .object({
    id: text,
    kind: text,
    label: text,
    lat: z.coerce.number(),
    lon: z.coerce.number(),
    address: text,
    updatedAt: text,
  })
  .transform(
    ({ address, updatedAt, ...place }): SavedPlace => ({
      ...place,
      ...(address && { address }),
      updatedAt: updatedAt || now(),
    }),
  );
const record = z.object({ places: z.array(z.unknown()) });

const now = () => new Date(clock.now()).toISOString();

/** Rejects when the store fails: what can't be seen must not be written over. A damaged record holds no places. */
async function readPlaces(): Promise<SavedPlace[]> {
  const stored = await readRecordText(storage, KEY);
  if (!stored) return [];
  try {
    const places = record.safeParse(JSON.parse(stored)).data?.places ?? [];
    return places.flatMap((place) => storedPlace.safeParse(place).data ?? []);
  } catch {
    return [];
  }
}

function ordered(places: SavedPlace[]): SavedPlace[] {
  const rank = ({ kind }: SavedPlace) => (KINDS.includes(kind) ? KINDS.indexOf(kind) : KINDS.length);
  const writtenAt = ({ updatedAt }: SavedPlace) => Date.parse(updatedAt) || 0;
  return [...places].sort((a, b) => rank(a) - rank(b) || writtenAt(b) - writtenAt(a) || a.label.localeCompare(b.label));
}

function change(edit: (places: SavedPlace[]) => SavedPlace[]): Promise<SavedPlace[]> {
  return inTurn(KEY, async () => {
    const places = edit(await readPlaces());
    await storage.setItem(KEY, JSON.stringify({ version: 1, places }));
    return ordered(places);
  });
}

/** Home, work, then the others, the latest first; an unreadable record gives none. */
export async function getSavedPlaces(): Promise<SavedPlace[]> {
  return ordered(await readPlaces().catch(() => []));
}

export function upsertSavedPlace(place: Omit<SavedPlace, 'updatedAt'>): Promise<SavedPlace[]> {
  const { address, ...rest } = place;
  const written: SavedPlace = { ...rest, ...(address && { address }), updatedAt: now() };
  return change((places) =>
    places.some(({ id }) => id === place.id)
      ? places.map((kept) => (kept.id === place.id ? written : kept))
      : [...places, written],
  );
}

export const deleteSavedPlace = (id: string): Promise<SavedPlace[]> =>
  change((places) => places.filter((place) => place.id !== id));

export const clearSavedPlaces = (): Promise<void> => inTurn(KEY, () => storage.deleteItem(KEY));

export const makeFixedPlaceId = (key: string): string => `fixed:${key}`;

/** The same name at the same spot is the same place. */
export function makeCustomPlaceId(label: string, lat: number, lon: number): string {
  const name = (label || 'place').trim().toLowerCase().replace(/\s+/g, '-');
  return `custom:${name}:${lat.toFixed(6)},${lon.toFixed(6)}`;
}
