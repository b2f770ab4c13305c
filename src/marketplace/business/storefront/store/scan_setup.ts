/*
 * Opens the editor on a scanned session and keeps the host's record up to date while it runs.
 * setUp either loads the offer that the session already has, or starts a blank listing and fills
 * it with the stored draft and the scanned product. Mirroring waits for scanReady, which is set
 * once setUp has finished without failing.
 */
import { errorCode } from '../../../ui_kit/format/error_code';
import { rows } from '../../../ui_kit/format/reads';
import { productRecord } from '../offer_records';
import { draftForProduct, type EditorPage, start } from './listing_editor';
import type { ScanLink, ScanSession } from './scan_session';

async function setUp(page: EditorPage, session: ScanSession, isCurrent: () => boolean): Promise<void> {
  const { api, place, get, set } = page;
  const { offer_id, draft, product = null, category = null, template = null } = session.initial ?? {};
  if (offer_id) return page.detail(offer_id, false, isCurrent);
  await start(page);
  // The session may have ended during the wait, and its draft must not land in the page after
  // that.
  if (!isCurrent()) return;
  set({ draft: { ...get().draft, ...draft, attributes: draft?.attributes ?? {} }, dirty: draft !== undefined });
  const id = session.productId;
  if (!id) return set({ product, category, template });

  const found = rows(await api.catalog('products', { ...place.geography, id, limit: 1 }));
  const [scanned, other] = productRecord.array().parse(found);
  // The reply must hold exactly the product asked for. An empty reply, another id or a second row
  // ends the set-up with an error, and scanReady stays false.
  if (scanned?.id !== id || other) throw new Error('SCANNED_CANONICAL_PRODUCT_POINT_SCOPE_REQUIRED');
  const attributes = draft?.attributes ?? session.attributes ?? {};
  // draftForProduct empties the attributes, so they are put in after it.
  if (isCurrent()) set({ product: scanned, draft: { ...draftForProduct(page, scanned), attributes } });
}

/** Opens the editor on the session, then mirrors it to the host until the returned function is called. */
export function runScan(page: EditorPage, scan: ScanLink): () => void {
  let isRunning = true;
  const isCurrent = () => isRunning;
  const fail = (failure: unknown) => isRunning && page.set({ error: errorCode(failure) });
  page.set({ scanReady: false });
  scan.restart();
  setUp(page, scan.session(), isCurrent).then(() => isRunning && page.set({ scanReady: true }), fail);
  const stop = page.store.subscribe((now, before) => {
    const watched = ['scanReady', 'editorOpen', 'draft', 'product', 'category', 'template'] as const;
    const isChanged = watched.some((name) => now[name] !== before[name]) || now.offer?.id !== before.offer?.id;
    // During set-up the editor passes through blank states, and mirroring those would overwrite
    // the host's record. scanReady is itself watched, so the finished state is mirrored as soon as
    // it turns true.
    if (isChanged && now.scanReady && now.editorOpen) scan.mirror().catch(fail);
  });
  return () => {
    isRunning = false;
    stop();
  };
}
