/*
 * Links an editor page to a host that keeps a record of a scanned listing between starts. Changes
 * from the page or from a save are merged into one record, which is handed whole to the host's
 * onDraft. The same record later decides whether a pending write belongs to this scan. restart has
 * to run before the first change, or the host's stored values would be missing from what is handed
 * back.
 */
import type { KelvoPendingIntent } from '../../../runtime/core/scope';
import type { ListingDraft } from '../listing_draft';
import type { Attributes } from '../offer_records';
import type { EditorContent } from './storefront_state';
import type { Storefront } from './storefront_store';

export type ScanRecord = Partial<Omit<EditorContent, 'draft'>> & {
  offer_id?: string | null;
  draft?: Partial<ListingDraft>;
  point_id?: string | null;
  market_id?: string | null;
  create_body?: object;
};

/** A listing that a host began from a scanned code, and keeps between starts. */
export type ScanSession = {
  /** Another key starts the editor afresh. */
  key: string;
  initial?: ScanRecord;
  productId?: string;
  attributes?: Attributes;
  hints?: { items: Array<{ product_id: string; name: string }> };
  /** Rejects when the record can't be kept. `exists` says that the record's offer is on the server. */
  onDraft: (record: ScanRecord, exists?: boolean) => Promise<unknown>;
};

const OFFER_COMMANDS = ['', '/state', '/freshness', '/primary-photo', '/supplemental-photo'];

/** Keeps the host's record in step with the page. */
export function linkScan(page: Storefront, session: () => ScanSession) {
  let scanRecord: ScanRecord = {};
  const base = `/businesses/${page.place.businessId}/offers`;
  const offerId = () => page.get().offer?.id ?? scanRecord.offer_id ?? null;

  function hand(change: ScanRecord, exists?: true): Promise<unknown> {
    // Merging keeps create_body through later mirror calls, which don't mention it. The record
    // changes before the host is told, so it holds the change even if onDraft rejects.
    scanRecord = { ...scanRecord, ...change };
    return session().onDraft(scanRecord, exists);
  }

  return {
    session,
    restart(): void {
      scanRecord = session().initial ?? {};
    },
    mirror(): Promise<unknown> {
      const { draft, product, category, template } = page.get();
      const { pointId: point_id, marketId: market_id } = page.place;
      return hand({ offer_id: offerId(), draft, product, category, template, point_id, market_id });
    },
    recordCreate: (create_body: object) => hand({ create_body }),
    recordScan: (offer_id: string) => hand({ offer_id }, true),
    // A create must match the recorded body exactly, including key order, because both are
    // compared as JSON text. For offer o7, a path ending in /offers/o7/state passes, while one for
    // o8 throws, and so does a null intent.
    requireOwnIntent(intent: KelvoPendingIntent | null): void {
      const { create_body } = scanRecord;
      const isCreate =
        intent?.path === base &&
        intent.method === 'POST' &&
        create_body !== undefined &&
        JSON.stringify(intent.body) === JSON.stringify(create_body);
      const isCommand = offerId() && OFFER_COMMANDS.some((end) => intent?.path === `${base}/${offerId()}${end}`);
      if (!isCreate && !isCommand) throw new Error('SCANNED_OFFER_ORIGINAL_RESULT_REQUIRED');
    },
  };
}
export type ScanLink = ReturnType<typeof linkScan>;
