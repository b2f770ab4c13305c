/*
 * Builds the request for a venue's offers and other sources, and checks the answer against what
 * was asked. The same `SourcesQuestion` must go into `marketSourcesQuery` and `acceptedSources`,
 * because the second compares the page's echoed scope, collection and query with it.
 */
import { z } from 'zod';
import { blockerCodes, maybeFlag } from '../../ui_kit/format/wire_values';
import { echoed, sameOrNone } from '../../ui_kit/reading/validity';
import { observationSchema } from '../sources/observation';
import { publicOfferSchema, sourceItemSchema } from '../sources/public_offer';
import type { ShoppingScope } from './offers_query';
import { listPageSchema, matchesScope, PAGE_SIZE } from './offers_query';

export type SourceCollection = 'ALL' | 'ZEMRA_OBSERVED' | 'FIND_FOR_ME';

/**
 * Besides the chosen filters this holds the place in the paging, as a cursor and the generation of
 * its page.
 */
export type MarketSourcesView = {
  scopeKey: string;
  kind: SourceCollection;
  cursor: string | null;
  pageGeneration: string | null;
  facetAfter: string | null;
  observerId: string | null;
};

export type SourcesQuestion = {
  scope: ShoppingScope;
  collection: SourceCollection;
  query: string;
  category: string | null;
  observerId: string | null;
  facetAfter: string | null;
  /**
   * Chooses between two request shapes: keyset paging with an optional observer, or `facet_after`
   * without either.
   */
  unified: boolean;
};

/**
 * Absent values go out as undefined, not null. With `unified` set and no observer, the request has
 * `paging` 'KEYSET_V1', an undefined `observer_id` and no `facet_after` key at all.
 */
export const marketSourcesQuery = (asked: SourcesQuestion, cursor: string | null) => ({
  country_code: asked.scope.country,
  city_id: asked.scope.city,
  venue_id: asked.scope.venue,
  collection: asked.collection,
  query: asked.query,
  category_id: asked.category ?? undefined,
  ...(asked.unified
    ? { paging: 'KEYSET_V1', observer_id: asked.observerId ?? undefined }
    : { facet_after: asked.facetAfter ?? undefined }),
  limit: PAGE_SIZE,
  cursor: cursor ?? undefined,
});

/** What `api.marketSources` sends. @public */
export type MarketSourcesQuery = ReturnType<typeof marketSourcesQuery>;

/**
 * Spread into the page and every kind of item, so an answer that claims to count towards price
 * statistics fails to parse.
 */
const outsideStatistics = { price_statistics_inclusion: z.literal(false) };

/**
 * `source_type` picks the schema, and an item of an unlisted type fails the whole page.
 */
const marketSourceSchema = z.discriminatedUnion('source_type', [
  publicOfferSchema.extend({ ...outsideStatistics, source_type: z.literal('REGISTERED_SELLER') }),
  observationSchema.extend({ ...outsideStatistics, source_type: z.literal('ZEMRA_OBSERVED') }),
  sourceItemSchema.extend({
    ...outsideStatistics,
    source_type: z.literal('FIND_FOR_ME'),
    request_available: maybeFlag,
  }),
]);
export type MarketSource = z.infer<typeof marketSourceSchema>;

const sourcesPageSchema = listPageSchema.extend({
  ...outsideStatistics,
  source_type: z.string(),
  items: z.array(marketSourceSchema).max(PAGE_SIZE),
  total_count: z.number().nullish(),
  blockers: blockerCodes,
});
export type MarketSourcesPage = z.infer<typeof sourcesPageSchema>;

/**
 * An empty query is expected back as null, hence `asked.query || null`. The observer is compared
 * only for unified questions.
 */
export function acceptedSources(answer: unknown, asked: SourcesQuestion): MarketSourcesPage {
  const { scope, collection, observerId } = asked;
  // One item from another venue, city or collection is enough to refuse the page. 'ALL' admits
  // every source type, and the observer is checked only when one was chosen.
  const belongs = (item: MarketSource) =>
    (collection === 'ALL' || item.source_type === collection) &&
    item.market_id === scope.venue &&
    item.country_code === scope.country &&
    item.city_id === scope.city &&
    (!observerId || item.observer_id === observerId);
  return echoed(
    sourcesPageSchema,
    answer,
    (page) =>
      matchesScope(page, scope) &&
      page.source_type === collection &&
      page.query_binding.q === (asked.query || null) &&
      page.query_binding.category_id === asked.category &&
      page.query_binding.collection === collection &&
      (!asked.unified || sameOrNone(page.query_binding.observer_id, observerId)) &&
      page.items.every(belongs),
  );
}
