import { useRef } from 'react';
import { failureStatus } from '../../../core_api/api_failure';
import { phoneCrypto } from '../../../platform/crypto';
import { errorCode } from '../../ui_kit/format/error_code';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { acceptedSearch } from '../places/commerce_search';
import type { PlaceQuestion } from '../places/use_place_search';
import { type BrowsingProps, useCommerceChanges } from '../reads/commerce_changes';
import { discoveredVenueSchema } from './discovered_venue';

const LOST_SCOPE = ['KELVO_AUTH_CHANGED', 'KELVO_CONTEXT_INACTIVE', 'COMMERCE_CHANGE_SCOPE_INVALID'];

/** Each first page is a search of its own; later pages go on under its epoch. */
export function useCitySearch(
  { api, actor, generation, enabled, refreshVersion, searches }: BrowsingProps & { searches: number },
  question: PlaceQuestion,
) {
  const scopeKey = JSON.stringify([actor, generation, question]);
  const epoch = useRef('');
  const search = useViewRead({
    key: scopeKey,
    enabled,
    refreshVersion,
    searches,
    movedCode: 'KELVO_MAP_GENERATION_CHANGED',
    forbids: (failure) =>
      [401, 403, 404].includes(failureStatus(failure) ?? 0) || LOST_SCOPE.includes(errorCode(failure)),
    async read(cursor) {
      if (!cursor) epoch.current = phoneCrypto.uuidv4();
      const request = { ...question, search_epoch: epoch.current, cursor: cursor ?? undefined };
      const page = acceptedSearch(await api.commerceSearch(request), request);
      return { ...page, results: page.results.map((venue) => discoveredVenueSchema.parse(venue)) };
    },
  });
  const watched = { actor, generation, country: question.country_code, city: question.city_id };
  useCommerceChanges(api, watched, enabled, search.reader.refresh, () => search.reader.stop('KELVO_AUTH_CHANGED'));
  return { ...search, scopeKey };
}
