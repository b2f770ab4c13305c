import type { ComponentType } from 'react';
import type { CommerceMapProps } from '../map/commerce_map_props';
import type { BrowsingProps } from '../reads/commerce_changes';
import type { SourceItem } from '../sources/public_offer';
import type { OffersOptions, ShoppingScope } from './offers_query';
import { catalogueViewKey } from './offers_query';
import type { Arrival } from './parts/arrivals';
import type { MarketSourcesView } from './sources_query';

/** What the workspace keeps of a catalogue, so that it opens again where it was left. */
export type CatalogueView = OffersOptions & {
  scopeKey: string;
  draft: string;
  query: string;
  category: string | null;
  cursor: string | null;
  pageGeneration: string | null;
  sourceView: MarketSourcesView | null;
  /** The sources are on screen, not the sellers' offers. */
  showsSources: boolean;
  arrival: Arrival;
};

export type CatalogueProps = BrowsingProps & {
  scope: ShoppingScope;
  MapComponent?: ComponentType<CommerceMapProps>;
  /** The catalogue serves the choice of a replacement for refused goods. */
  replacement?: boolean;
  initialView?: CatalogueView | null;
  onViewChange: (view: CatalogueView) => void;
  onOffer: (item: SourceItem) => void;
  onStorefront: (scope: ShoppingScope) => void;
  onMarket: () => void;
  onGlobal: () => void;
  onZemraProfiles?: () => void;
};

/** The same search, from its beginning. */
export const atFirstPage = ({ sourceView, ...view }: CatalogueView): CatalogueView => ({
  ...view,
  cursor: null,
  pageGeneration: null,
  sourceView: sourceView && { ...sourceView, cursor: null, pageGeneration: null },
});

export const NO_COMPARISON = { comparison: null, comparisonSpec: null, sort: 'ID' } as const;

/** What another search or category makes void. */
export const NEW_SELECTION = { ...NO_COMPARISON, facetAfter: null, comparisonAfter: null } as const;

export function startingView({ scope, actor, generation, initialView }: CatalogueProps): CatalogueView {
  const scopeKey = catalogueViewKey(scope, actor, generation);
  if (initialView?.scopeKey === scopeKey) return { ...initialView, showsSources: false };
  const place = { cursor: null, pageGeneration: null, sourceView: null, showsSources: false };
  return {
    ...NEW_SELECTION,
    ...place,
    scopeKey,
    draft: '',
    query: '',
    category: null,
    collection: 'OFFERS',
    arrival: null,
  };
}

/** What the server is asked, whatever else a view may filter by one day: the fields left out don't reach it. */
export const questionOf = ({
  draft,
  cursor,
  pageGeneration,
  sourceView,
  showsSources,
  arrival,
  ...question
}: CatalogueView): string => JSON.stringify(question);

export type ChangeView = (change: Partial<CatalogueView>) => void;
