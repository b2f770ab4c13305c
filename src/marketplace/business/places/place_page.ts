/*
 * Builds the state and the commands of the place request page on top of the shared draft page.
 * list and readRequest return partial states for that page to take over, and writes go through
 * page.command, which supplies the leading ids of each API call. Choosing a market or searching
 * first stores the new values and then loads the first page of places, because loadPlaces takes
 * market and term from the state. Saving, submitting and withdrawing send the revision they are
 * based on.
 */
import { uuidv4 } from '../../../core_api/core_client';
import { DRAFT_FAMILIES, PAGE_SIZE, readPage, statementOf, WRONG_BINDING } from '../drafts/draft_families';
import {
  AT_START,
  createDraftPage,
  type DraftPage,
  type DraftScope,
  type DraftState,
  NOTHING_OPEN,
} from '../drafts/draft_page';
import type { BusinessPageProps } from '../seller_page';
import {
  type Address,
  addressOf,
  emptyAddress,
  isMarket,
  type Market,
  marketRecord,
  NO_PLACES,
  type PlaceRequest,
  type Places,
  placeDraft,
  placeRequestRecord,
  readPlaces,
} from './place_records';

export type PlaceState = DraftState<PlaceRequest> & {
  requests: PlaceRequest[];
  markets: Market[];
  /**
   * Markets are paged by offset, whereas requests and places go by cursor.
   */
  marketOffset: number;
  hasMoreMarkets: boolean;
  market: Market | null;
  places: Places;
  searchText: string;
  /** Of the last search: it holds for the further pages. */
  searchTerm: string;
  /** Empty for a place that is missing from the list. */
  existingPointId: string;
  address: Address;
  statement: string;
};

/**
 * The address object is created once and shared by every blank form, so an edit must replace it
 * with a copy and never write into it.
 */
const BLANK_FORM = { existingPointId: '', address: emptyAddress(), statement: '' };
const NO_SEARCH = { places: NO_PLACES, searchText: '', searchTerm: '' };

export function createPlacePage(scope: DraftScope & Pick<BusinessPageProps, 'grantScope'>, onAccepted: () => unknown) {
  const { api, business } = scope;
  const grantMarket = scope.grantScope?.market_id;
  const readMarket = async (id: string) => marketRecord.parse(await api.market(id));

  async function readMarkets(offset: number) {
    // A grant for one market offers that market alone, whatever the offset. A reply with another
    // id, or a venue that is no market, is an error and not an empty list.
    if (grantMarket) {
      const market = await readMarket(grantMarket);
      if (market.id !== grantMarket || !isMarket(market)) throw new Error(WRONG_BINDING);
      return { markets: [market], hasMoreMarkets: false };
    }
    const reply = await api.markets({ country_code: business.country_code, limit: PAGE_SIZE, offset });
    const { items } = readPage(marketRecord, reply);
    // Counted before the filter: a full page still has a next one even if some of its venues are
    // not markets and drop out.
    return { markets: items.filter(isMarket), hasMoreMarkets: items.length === PAGE_SIZE };
  }

  async function readRequest({ id, market_id }: PlaceRequest): Promise<Partial<PlaceState>> {
    const [opened, market] = await Promise.all([page.readOpened(id), readMarket(market_id)]);
    // The search is cleared only when the request lies in another market, so reopening one in the
    // same market keeps the places on screen. Spreading false adds nothing.
    return { ...opened, market, ...(market.id !== page.get().market?.id && NO_SEARCH) };
  }

  async function list({ cursor, marketOffset, record, historyAt, dirty }: PlaceState): Promise<Partial<PlaceState>> {
    const [reply, markets] = await Promise.all([
      api.placeRequests(business.id, { limit: PAGE_SIZE, after: cursor ?? undefined }),
      readMarkets(marketOffset),
    ]);
    const { items: requests, next } = readPage(placeRequestRecord, reply);
    // The opened request follows its own write and the reviewer's decision.
    const newest = requests.find(({ id }) => id === record?.id) ?? record;
    // Reads the opened request again when its revision differs from historyAt: with historyAt 3, a
    // listed revision 4 is read and a 3 is not. Unsaved edits prevent the read, which would
    // otherwise replace them.
    const opened = newest && !dirty && newest.current_revision !== historyAt ? await readRequest(newest) : {};
    return { ...markets, ...opened, requests, nextCursor: next };
  }

  const page: DraftPage<PlaceRequest, PlaceState> = createDraftPage<PlaceRequest, PlaceState>(scope, {
    family: DRAFT_FAMILIES.place,
    schema: placeRequestRecord,
    initial: {
      ...AT_START,
      ...BLANK_FORM,
      ...NO_SEARCH,
      requests: [],
      markets: [],
      marketOffset: 0,
      hasMoreMarkets: false,
      market: null,
    },
    list,
    // An automatic read leaves both lists as they are.
    emptied: (_, isAutomatic) => (isAutomatic ? {} : { requests: [], markets: [] }),
    present: (request) => ({
      address: addressOf(request),
      statement: statementOf(request.data.evidence),
      existingPointId: request.data.existing_point_id ?? '',
    }),
    onWritten: ({ state }) => state === 'APPROVED' && onAccepted(),
  });
  const { get, set } = page;

  // Does nothing without a market. An empty term is left undefined, and a null cursor asks for the
  // first page.
  async function loadPlaces(cursor: string | null): Promise<void> {
    const { market, searchTerm } = get();
    if (!market) return;
    const query = { q: searchTerm || undefined, limit: PAGE_SIZE, after: cursor ?? undefined };
    await page.read(
      async () => readPlaces(await api.marketPlaces(business.id, market.id, query), market.id, cursor),
      () => ({ places: NO_PLACES }),
    );
  }

  // The id is made here, so a draft has one before its first save.
  const newDraft = () => page.show({ ...NOTHING_OPEN, ...BLANK_FORM, draftId: uuidv4() });

  // With unsaved edits this resolves without reading anything.
  const open = async (request: PlaceRequest) => (get().dirty ? undefined : page.read(() => readRequest(request)));

  // Returns the handler for a button. The revision is looked up when the handler's command runs,
  // so it is that of the record then open and not of the one present at creation.
  const decide = (send: typeof api.submitPlaceRequest, reason: string) => () =>
    page.command((...ids) => send(...ids, { expected_revision: get().record?.current_revision, reason }));

  return {
    ...page,
    loadPlaces,
    newDraft,
    open,

    async chooseMarket(market: Market): Promise<void> {
      if (get().dirty || get().writing) return;
      // The chosen place belongs to the former market, so it goes together with the search. The
      // new market must be set before loadPlaces reads it.
      set({ ...NO_SEARCH, market, existingPointId: '' });
      await loadPlaces(null);
    },

    search(): Promise<void> {
      set({ searchTerm: get().searchText.trim() });
      return loadPlaces(null);
    },

    async save(): Promise<void> {
      const { market, address, existingPointId, statement, record } = get();
      // The market of a saved request wins over the picked one. Without either there is nothing to
      // save.
      const marketId = record?.market_id ?? market?.id;
      if (!marketId) return;
      // A draft that was never saved expects revision 0; a record at revision 3 sends 3.
      const body = placeDraft(marketId, address, existingPointId, statement, record?.current_revision ?? 0);
      await page.command((...ids) => api.savePlaceRequest(...ids, body));
    },

    submit: decide(api.submitPlaceRequest, 'OWNER_MARKET_PLACE_SUBMISSION'),
    withdraw: decide(api.withdrawPlaceRequest, 'OWNER_MARKET_PLACE_WITHDRAWAL'),

    async discard(): Promise<void> {
      const { record } = get();
      if (!record) return newDraft();
      // The record's own values have to be shown first, since open does nothing while the form is
      // dirty.
      page.show(page.presented(record));
      await open(record);
    },
  };
}

export type PlacePage = ReturnType<typeof createPlacePage>;
