import { useRef } from 'react';
import { failureStatus } from '../../../core_api/api_failure';
import { phoneCrypto } from '../../../platform/crypto';
import type { BrowsingProps } from '../reads/commerce_changes';
import { useCommerceChanges } from '../reads/commerce_changes';
import { useViewRead } from '../reads/use_view_read';
import type { CommerceSearchQuery } from './commerce_search';
import { acceptedSearch } from './commerce_search';

export type PlaceQuestion = Omit<CommerceSearchQuery, 'search_epoch' | 'cursor'>;

/** One search keeps its epoch over its pages and re-reads; only a refused cursor begins another. */
export function usePlaceSearch(
  { api, actor, generation, enabled, refreshVersion }: BrowsingProps,
  question: PlaceQuestion,
) {
  const key = JSON.stringify([actor, generation, question]);
  const search = useRef({ key: '', epoch: '' });
  const isOn = enabled && actor !== null;
  const places = useViewRead({
    key,
    enabled: isOn,
    refreshVersion,
    restartsNextPage: true,
    forbids: (failure) => [401, 403, 404].includes(failureStatus(failure) ?? 0),
    async read(cursor, restarted) {
      if (restarted || search.current.key !== key) search.current = { key, epoch: phoneCrypto.uuidv4() };
      const request = { ...question, search_epoch: search.current.epoch, cursor: cursor ?? undefined };
      return acceptedSearch(await api.commerceSearch(request), request);
    },
  });
  const watched = { actor, generation, country: question.country_code, city: question.city_id };
  useCommerceChanges(api, watched, isOn, places.view.refresh, () => places.view.stop('KELVO_AUTH_CHANGED'));
  return places;
}
