/*
 * Builds the page object for one trading point's place in its market. The shared draft page does
 * the reading, commands and store; this code supplies how to list, present and empty a
 * participation, and adds the location's own actions. A save or submit takes the revision from the
 * current state and goes through `page.command`. The delayed resync works beside that and replaces
 * nothing but the record's current location.
 */
import { uuidv4 } from '../../../core_api/core_client';
import type { TradingPoint } from '../business_records';
import { DRAFT_FAMILIES, evidenceOf, PAGE_SIZE, readPage, statementOf } from '../drafts/draft_families';
import { AT_START, createDraftPage, type DraftPage, type DraftScope, type DraftState } from '../drafts/draft_page';
import { type Market, marketRecord, NO_PLACES, type Places, readPlaces } from '../places/place_records';
import {
  type Participation,
  participationRecord,
  participationRow,
  staleLocation,
  type ValidityWindow,
} from './participation';

export type LocationState = DraftState<Participation> & {
  market: Market | null;
  kind: Participation['placement_kind'];
  placeId: string;
  validFrom: string;
  validUntil: string;
  statement: string;
  places: Places;
  /** Counts the discards: a date field that has the focus keeps its own copy of the text. */
  discards: number;
};

/**
 * Listing, saving and matching replies use this one id. A point without a source stands for
 * itself.
 */
export const subjectOf = (point: TradingPoint): string => point.source_point_id ?? point.id;

export function createLocationPage(scope: DraftScope & { point: TradingPoint }) {
  const { api, business, point } = scope;
  const subjectId = subjectOf(point);
  const subject = { commercial_subject_point_id: subjectId };
  // A fixed placement stands at the subject point itself, so choosing it also overwrites a movable
  // place picked earlier.
  const fixed = { kind: 'FIXED', placeId: subjectId } as const;
  const blankForm = { ...fixed, validFrom: '', validUntil: '', statement: '' };

  // `page` is declared further down. That works because it is touched here only after the first
  // await, when the declaration has long run.
  async function list({ cursor, dirty, historyAt, history, historyCursor, nextRevision }: LocationState) {
    const [reply, market] = await Promise.all([
      api.marketParticipations(business.id, { limit: PAGE_SIZE, after: cursor ?? undefined, ...subject }),
      point.market_id ? api.market(point.market_id).then(marketRecord.parse) : null,
    ]);
    const { items, next } = readPage(participationRow, reply);
    const listed = { market, nextCursor: next };
    const found = items.find((one) => one.commercial_subject_point_id === subjectId);
    // Unsaved edits win: only the market and the next cursor are renewed, and the record with its
    // form fields stays as it is.
    if (dirty) return listed;
    if (!found) return { ...listed, record: null };
    const opened = await page.readOpened(found.id);
    // If `historyAt` is unchanged, the history page the user had turned to overrides the one just
    // read. Otherwise `false` spreads to nothing and the fresh history stands.
    return { ...listed, ...opened, ...(opened.historyAt === historyAt && { history, historyCursor, nextRevision }) };
  }

  const page: DraftPage<Participation, LocationState> = createDraftPage<Participation, LocationState>(scope, {
    family: DRAFT_FAMILIES.placement,
    schema: participationRecord,
    subject,
    initial: { ...AT_START, ...blankForm, market: null, places: NO_PLACES, discards: 0 },
    list,
    // An automatic read, or one with unsaved edits, leaves the screen as it is; other reads clear
    // the record and the market.
    emptied: (_, isAutomatic) => (isAutomatic || page.get().dirty ? {} : { record: null, market: null }),
    // Missing dates become empty strings, since the form fields work with text.
    present: ({ placement_kind, data }) => ({
      kind: placement_kind,
      placeId: data.point_id,
      validFrom: data.valid_from ?? '',
      validUntil: data.valid_until ?? '',
      statement: statementOf(data.evidence),
    }),
  });
  const { get, set } = page;

  return {
    ...page,
    setUp: () => page.show({ draftId: uuidv4() }),
    chooseFixed: () => page.edit(fixed),

    loadPlaces(cursor: string | null): Promise<void> {
      const query = { market_id: point.market_id, limit: PAGE_SIZE, after: cursor ?? undefined };
      return page.read(async () =>
        readPlaces(await api.marketAssociatedPlaces(business.id, query), point.market_id, cursor),
      );
    },

    save(window: ValidityWindow): Promise<void> {
      const { record, kind, placeId, statement } = get();
      // Built before the command starts, so later edits can't get into it. A record at revision 3
      // sends 3, and a first save sends 0.
      const body = {
        expected_revision: record?.current_revision ?? 0,
        market_id: point.market_id,
        ...subject,
        placement_kind: kind,
        point_id: placeId,
        ...window,
        evidence: evidenceOf(statement),
        reason: 'OWNER_CURRENT_MARKET_PLACE_PROPOSAL',
      };
      return page.command((...ids) => api.saveMarketPlacement(...ids, body));
    },

    submit(): Promise<void> {
      // No form fields are sent: the stored revision is what gets submitted, so edits have to be
      // saved first.
      const body = { expected_revision: get().record?.current_revision, reason: 'OWNER_MARKET_LOCATION_SUBMISSION' };
      return page.command((...ids) => api.submitMarketPlacement(...ids, body));
    },

    discard(): Promise<void> {
      const { record, discards } = get();
      // `dirty` must be false before the load, because `list` would otherwise keep the old record.
      // With no record the form goes back to blank and fixed.
      page.show({ ...(record ? page.presented(record) : blankForm), dirty: false, discards: discards + 1 });
      return page.load();
    },

    /** Reads the current location alone, once, after the delay. The returned function calls it off. */
    resyncAfter(id: string, delayMs: number): () => void {
      // Clearing the timer can't stop a request that has already begun, so this flag makes its
      // late answer count for nothing.
      let isWanted = true;
      async function resync(): Promise<void> {
        // A failed request or an unreadable reply becomes null, which marks the location as stale
        // below.
        const fresh = await api
          .marketParticipation(business.id, id)
          .then(participationRecord.parse)
          .catch(() => null);
        // Read after the await, since the record may have been replaced or dropped in the
        // meantime.
        const { record } = get();
        if (!isWanted || record?.id !== id || !record.current_location) return;
        // A reply about another participation or another subject is dropped without marking
        // anything stale.
        if (fresh && (fresh.id !== id || fresh.commercial_subject_point_id !== subjectId)) return;
        const current_location = fresh ? fresh.current_location : staleLocation(record.current_location);
        // The form fields, `dirty` and the revision are left alone, so a resync can't disturb an
        // edit in progress.
        set({ record: { ...record, current_location } });
      }
      const timer = setTimeout(resync, delayMs);
      return () => {
        isWanted = false;
        clearTimeout(timer);
      };
    },
  };
}

export type LocationPage = ReturnType<typeof createLocationPage>;
