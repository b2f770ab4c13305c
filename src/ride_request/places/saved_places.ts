import { z } from 'zod';
import { getSessionPerson } from '../../core_api/session/session_person';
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

/** Several people may have places on one phone, each their own "fixed:home". */
type OwnedPlace = SavedPlace & { owner: string };

const text = z
  .unknown()
  .optional()
  .transform((value) => (value == null ? '' : String(value)));
const storedPlace = z
  .object({
    owner: text,
    id: text,
    kind: text,
    label: text,
    lat: z.coerce.number(),
    lon: z.coerce.number(),
    address: text,
    updatedAt: text,
  })
  .transform(
    ({ address, updatedAt, ...place }): OwnedPlace => ({
      ...place,
      ...(address && { address }),
      updatedAt: updatedAt || now(),
    }),
  );
const record = z.object({ places: z.array(z.unknown()) });

const now = () => new Date(clock.now()).toISOString();

/** Rejects when the store fails: what can't be seen must not be written over. A damaged record holds no places. */
async function readPlaces(): Promise<OwnedPlace[]> {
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

/** The places of whoever is signed in, after `edit`. Those of other people on this phone stay as they are. */
async function ownPlaces(edit?: (own: SavedPlace[]) => SavedPlace[]): Promise<SavedPlace[]> {
  const person = await getSessionPerson();
  if (!person) throw new Error('saved_places_without_owner');
  return inTurn(KEY, async () => {
    const places = await readPlaces();
    // Places from before they had an owner.
    const isUnowned = ({ owner }: OwnedPlace) => owner === '' && person.isEarlier;
    const isOwn = (place: OwnedPlace) => place.owner === person.id || isUnowned(place);
    const kept = places.filter(isOwn).map(({ owner: _, ...place }) => place);
    const own = edit ? edit(kept) : kept;
    if (edit || places.some(isUnowned)) {
      const all = [...places.filter((place) => !isOwn(place)), ...own.map((place) => ({ ...place, owner: person.id }))];
      await storage.setItem(KEY, JSON.stringify({ version: 1, places: all }));
    }
    return ordered(own);
  });
}

/** Home, work, then the others, the latest first; an unreadable record gives none. */
export const getSavedPlaces = (): Promise<SavedPlace[]> => ownPlaces().catch(() => []);

export function upsertSavedPlace(place: Omit<SavedPlace, 'updatedAt'>): Promise<SavedPlace[]> {
  const { address, ...rest } = place;
  const written: SavedPlace = { ...rest, ...(address && { address }), updatedAt: now() };
  return ownPlaces((places) =>
    places.some(({ id }) => id === place.id)
      ? places.map((kept) => (kept.id === place.id ? written : kept))
      : [...places, written],
  );
}

export const deleteSavedPlace = (id: string): Promise<SavedPlace[]> =>
  ownPlaces((places) => places.filter((place) => place.id !== id));

export const makeFixedPlaceId = (key: string): string => `fixed:${key}`;

/** The same name at the same spot is the same place. */
export function makeCustomPlaceId(label: string, lat: number, lon: number): string {
  const name = (label || 'place').trim().toLowerCase().replace(/\s+/g, '-');
  return `custom:${name}:${lat.toFixed(6)},${lon.toFixed(6)}`;
}
