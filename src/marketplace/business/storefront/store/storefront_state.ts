import type { TradingPoint } from '../../business_records';
import { empty, type ListingDraft } from '../listing_draft';
import type {
  CatalogueCategory,
  CatalogueProduct,
  HistoryRow,
  ListingPolicy,
  SellerOffer,
  SellerPreview,
  Subscription,
} from '../offer_records';

export const PAGE_SIZE = 20;

export type StorefrontPage = 'products' | 'chooseProduct' | 'addProduct' | 'editProduct';

export type EditorContent = {
  draft: ListingDraft;
  product: CatalogueProduct | null;
  category: CatalogueCategory | null;
  template: string | null;
};

/** An editor with nothing in it. */
export const blankEditor = () => ({
  ...({ draft: empty(), product: null, category: null, template: null } as EditorContent),
  offer: null as SellerOffer | null,
  preview: null as SellerPreview | null,
  history: [] as HistoryRow[],
  /** The last save, until it is read back: the next one mustn't repeat it. `known` are the offers from before it. */
  sent: null as { id: string | null; draft: ListingDraft; known: string[] } | null,
  dirty: false,
});

/** All that only a member may see. */
export const nothingRead = () => ({
  ...blankEditor(),
  offers: null as SellerOffer[] | null,
  subscription: null as Subscription | null,
  /** Null until the catalogue has been read. */
  products: null as CatalogueProduct[] | null,
  categories: [] as CatalogueCategory[],
  /** Where an unplaced offer may go; null until that was asked. */
  places: null as TradingPoint[] | null,
  editorOpen: false,
  cameraOpen: false,
});

export const initialStorefront = (scanReady: boolean) => ({
  ...nothingRead(),
  searchText: '',
  listQuery: '',
  statusFilter: null as string | null,
  listOffset: 0,
  catalogOffset: 0,
  choosing: true,
  scanReady,
  /** Reads that the person waits for. Those that nobody asked for aren't counted. */
  reading: 0,
  commandInFlight: false,
  unresolved: false,
  accessLost: false,
  /** Why the last press came to nothing. It stays until the next one. */
  error: null as string | null,
  /** Why the last read failed. */
  readError: null as string | null,
  /** Counts what the person tried in vain, so that the page can bring its error into view. */
  refusals: 0,
});
export type StorefrontState = ReturnType<typeof initialStorefront>;

/** The field was also that of the catalogue's search. */
export const editorClosed = ({ listQuery }: StorefrontState) => ({
  ...blankEditor(),
  editorOpen: false,
  places: null,
  searchText: listQuery,
});

export const shownError = ({ error, readError }: StorefrontState): string | null => error ?? readError;

export const isBusy = (state: StorefrontState): boolean => state.reading > 0 || state.commandInFlight;

/** Reading, leaving and discarding are off. */
export const isWaiting = (state: StorefrontState): boolean => isBusy(state) || !state.scanReady;

/** Writing is off. */
export const isDisabled = (state: StorefrontState): boolean => isWaiting(state) || state.unresolved;

/** Commands on the saved offer are off. */
export const isHeld = (state: StorefrontState): boolean => isDisabled(state) || state.dirty;

export const listingPolicy = ({ offer, product, category, template }: StorefrontState): ListingPolicy | null =>
  offer?.current_policy ?? product ?? category?.listing_templates[template ?? ''] ?? null;

/** Saved and complete, a draft lacks nothing but its publication. */
export const awaitsPublication = ({ offer, dirty, preview }: StorefrontState): boolean =>
  offer?.status === 'UNPUBLISHED' && !dirty && preview?.blockers.length === 0;

export const knowsWhatIsListed = ({ offer, product, category, template }: StorefrontState): boolean =>
  Boolean(offer || product || (category && template));

export function presentationTitle(state: StorefrontState, hasBusinessLook: boolean): StorefrontPage {
  if (!state.editorOpen) return 'products';
  if (state.offer) return 'editProduct';
  return (hasBusinessLook && state.choosing) || !listingPolicy(state) ? 'chooseProduct' : 'addProduct';
}

export const primaryIntent = (state: StorefrontState): string =>
  JSON.stringify([
    state.offer?.id,
    state.offer?.current_revision,
    state.draft,
    state.statusFilter,
    state.listOffset,
    state.searchText,
    state.editorOpen,
    state.unresolved,
    listingPolicy(state)?.id,
  ]);
