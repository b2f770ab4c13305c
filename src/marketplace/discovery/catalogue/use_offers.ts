/*
 * Keeps the catalogue's view in state, reads the page of offers it asks for and reports the view
 * with its reading position to the parent. Searches, retries and commerce changes each raise a
 * counter of their own, which is how a repeat of the same question can still lead to a new read.
 */
import { useEffect, useState } from 'react';
import { useSteady, useViewRead } from '../../ui_kit/reading/use_part_read';
import { useCommerceChanges } from '../reads/commerce_changes';
import type { CatalogueProps, ChangeView } from './catalogue_view';
import { NEW_SELECTION, questionOf, startingView } from './catalogue_view';
import { acceptedOffers, catalogueQuery, itemsInScope } from './offers_query';
import { hasNothingNew } from './parts/arrivals';

/** The registered catalogue's view and the page of offers that answers it. */
export function useOffers(props: CatalogueProps) {
  const { api, scope, actor, generation } = props;
  const enabled = props.enabled && actor !== null;
  const [view, setView] = useState(() => startingView(props));
  // Merges into the latest state, so two calls in one handler both take effect.
  const change: ChangeView = (changed) => setView((before) => ({ ...before, ...changed }));
  const [changeCount, setChangeCount] = useState(0);
  const [retries, setRetries] = useState(0);
  const [searches, setSearches] = useState(0);
  const refreshVersion = props.refreshVersion + changeCount;
  const pageKey = questionOf(view);
  const offers = useViewRead({
    key: pageKey,
    enabled,
    refreshVersion,
    searches,
    resume: { cursor: view.cursor, generation: view.pageGeneration },
    // The request is kept in `asked` because the answer is checked against that very request.
    async read(cursor) {
      const asked = catalogueQuery(scope, view.category, view.query, cursor, view);
      return acceptedOffers(await api.offers(asked), scope, asked);
    },
    passesOver: ({ items }) => hasNothingNew(itemsInScope(items, scope, view.collection), view.arrival),
  });
  useCommerceChanges(
    api,
    { ...scope, actor, generation },
    enabled,
    () => setChangeCount((count) => count + 1),
    () => offers.reader.stop('KELVO_AUTH_CHANGED'),
  );

  // `report` is a dependency of the effect below, so its identity has to hold still; a new one
  // each render would report each render.
  const report = useSteady(props.onViewChange);
  const { cursor, generation: pageGeneration } = offers.position;
  useEffect(() => {
    if (enabled) report({ ...view, cursor, pageGeneration });
  }, [report, enabled, view, cursor, pageGeneration]);

  function search() {
    // `NEW_SELECTION` is spread first so that the trimmed draft has the last word on `query`.
    change({ ...NEW_SELECTION, query: view.draft.trim() });
    setSearches(searches + 1);
  }
  /** For what else the page reads, too. */
  function retry() {
    void offers.reader.retry();
    setRetries(retries + 1);
  }
  // Retries are added only here, since `reader.retry` already covers the offers. With a prop of 3,
  // one change and two retries, the offers read gets 4 and the rest of the page 6.
  return { view, change, offers, pageKey, refreshVersion: refreshVersion + retries, search, retry };
}
