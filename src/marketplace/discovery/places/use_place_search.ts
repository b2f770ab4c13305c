/*
 * Reads pages of places for one question and ties them together with a search epoch. The ref holds
 * the last answered key with its epoch: read reuses it for the same key, while a refusal or a
 * denied watch clears it. Changes reported for the same country and city refresh the pages.
 */
import { useRef } from 'react';
import { failureStatus } from '../../../core_api/api_failure';
import { phoneCrypto } from '../../../platform/crypto';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import type { BrowsingProps } from '../reads/commerce_changes';
import { useCommerceChanges } from '../reads/commerce_changes';
import type { CommerceSearchQuery } from './commerce_search';
import { acceptedSearch } from './commerce_search';

export type PlaceQuestion = Omit<CommerceSearchQuery, 'search_epoch' | 'cursor'>;

const NO_SEARCH = { key: '', epoch: '' };

/**
 * A failure without a status counts as 0 and so is no refusal; a lost connection therefore keeps
 * the epoch and the selection.
 */
const isRefusal = (failure: unknown) => [401, 403, 404].includes(failureStatus(failure) ?? 0);

/**
 * An answered search keeps its epoch over its pages and re-reads. A refused cursor begins another, and so does a person
 * who may no longer see the places.
 */
export function usePlaceSearch(
  { api, actor, generation, enabled, refreshVersion, searches }: BrowsingProps & { searches: number },
  question: PlaceQuestion,
  onRefused: () => void,
) {
  const key = JSON.stringify([actor, generation, question]);
  const answered = useRef(NO_SEARCH);
  const isOn = enabled && actor !== null;
  const places = useViewRead({
    key,
    enabled: isOn,
    refreshVersion,
    searches,
    restartsNextPage: true,
    forbids(failure) {
      if (!isRefusal(failure)) return false;
      answered.current = NO_SEARCH;
      onRefused();
      return true;
    },
    async read(cursor, restarted) {
      const isNew = restarted || answered.current.key !== key;
      const search_epoch = isNew ? phoneCrypto.uuidv4() : answered.current.epoch;
      const request = { ...question, search_epoch, cursor: cursor ?? undefined };
      const page = acceptedSearch(await api.commerceSearch(request), request);
      // Stored only after the answer was accepted, so a failed first read leaves no epoch behind
      // for later ones.
      answered.current = { key, epoch: search_epoch };
      return page;
    },
  });
  const watched = { actor, generation, country: question.country_code, city: question.city_id };
  useCommerceChanges(api, watched, isOn, places.reader.refresh, () => {
    answered.current = NO_SEARCH;
    places.reader.stop('KELVO_AUTH_CHANGED');
  });
  return places;
}
