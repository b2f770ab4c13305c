/*
 * Carries a listing from the choice of a product to a saved offer, and finds out what became of a
 * save whose answer was lost. The functions take the page, read its state and write back through
 * set, while a save goes through page.command, which gets the write and then what to do with its
 * result. A save notes what it sends in sent before the request leaves, and findSent later looks
 * for those facts on the server. That order keeps a repeated save from making a second listing.
 */
import { z } from 'zod';
import { isDefiniteRefusal } from '../../../../core_api/api_failure';
import { fieldsOf, textOf } from '../../../../toolkit/lenient_values';
import { errorCode } from '../../../ui_kit/format/error_code';
import { rows } from '../../../ui_kit/format/reads';
import { holdsSent } from '../../sent_facts';
import { type ListingDraft, listingFacts } from '../listing_draft';
import {
  type CatalogueCategory,
  type CatalogueProduct,
  categoryRecord,
  type ListingPolicy,
  offerRecord,
  productName,
  productRecord,
  type SellerOffer,
} from '../offer_records';
import type { ScanLink } from './scan_session';
import { blankEditor, editorClosed, isDisabled, listingPolicy, PAGE_SIZE } from './storefront_state';
import type { Storefront } from './storefront_store';

export type EditorPage = Storefront & { scan: ScanLink | null };

export const idOfReply = (reply: unknown): string => z.object({ id: z.string() }).parse(reply).id;

export function catalogPage(page: EditorPage, offset = page.get().catalogOffset): Promise<void> {
  const { api, place, get, set } = page;
  const isOpen = page.liveness();
  return page.whileBusy(async () => {
    try {
      if (!place.isInOwnCountry) throw new Error('SELLER_POINT_GEOGRAPHY_REQUIRED');
      const query = { ...place.geography, limit: PAGE_SIZE, offset };
      // A scan asks for its one product by id and leaves the search text out. Otherwise the text
      // is sent, and an empty one becomes undefined.
      const id = page.scan?.session().productId;
      const [productRows, categoryRows] = await Promise.all([
        api.catalog('products', { ...query, ...(id ? { id } : { q: get().searchText || undefined }) }),
        api.catalog('categories', query),
      ]);
      if (!isOpen() || get().accessLost) return;
      const products = productRecord.array().parse(rows(productRows));
      const categories = categoryRecord.array().parse(rows(categoryRows));
      const offered = [...categories, ...products].find((row) => row.currency_code)?.currency_code;
      // The draft is read again after the requests, so what was typed meanwhile is kept. A
      // currency already in it wins, then that of the first row that has one, categories before
      // products.
      const draft = { ...get().draft, currency_code: get().draft.currency_code || offered || '' };
      set({ products, categories, catalogOffset: offset, draft });
    } catch (failure) {
      if (isOpen()) set({ error: errorCode(failure), refusals: get().refusals + 1 });
    }
  });
}

export async function start(page: EditorPage): Promise<void> {
  if (page.get().dirty) return page.set({ error: 'SELLER_UNSAVED_LISTING' });
  page.set({ ...blankEditor(), choosing: true, editorOpen: true });
  await catalogPage(page, 0);
}

export function edit(page: EditorPage, change: Partial<ListingDraft>): void {
  const state = page.get();
  if (!state.accessLost && !isDisabled(state)) page.set({ draft: { ...state.draft, ...change }, dirty: true });
}

/**
 * A title equal to the former product's name gives way to the new name, while any other title
 * stays: after Milk, picking Bread turns "Milk" into "Bread" but keeps "Farm milk". Attributes are
 * emptied, so a caller that has some must put them in afterwards.
 */
export function draftForProduct(page: EditorPage, product: CatalogueProduct): ListingDraft {
  const { draft, product: before } = page.get();
  // The name of a product that was picked by mistake goes with it.
  const ownTitle = draft.title === productName(before, page.language()) ? '' : draft.title;
  return {
    ...draft,
    title: ownTitle || productName(product, page.language()),
    currency_code: product.currency_code || draft.currency_code,
    attributes: {},
  };
}

export function selectProduct(page: EditorPage, product: CatalogueProduct): void {
  const draft = draftForProduct(page, product);
  page.set({ product, category: null, template: null, draft, dirty: true, choosing: false });
}

export function selectTemplate(page: EditorPage, category: CatalogueCategory, template: string): void {
  const { draft } = page.get();
  const currency_code = category.currency_code || draft.currency_code;
  page.set({ category, template, draft: { ...draft, currency_code, attributes: {} }, dirty: true });
}

/** The id of the listing that the last save has made or changed, unless that was read back or never arrived. */
async function findSent({ api, place, language, get }: EditorPage): Promise<string | null> {
  const state = get();
  const { sent, offer } = state;
  // With nothing sent there is nothing to look for, and an id that came back with the reply needs
  // no request.
  if (!sent || sent.id) return sent?.id ?? null;
  const { reason: _, ...facts } = listingFacts(sent.draft);
  const isSent = ({ data }: SellerOffer) => holdsSent(data, facts);
  // A changed offer is recognised by its facts on the server. If they don't match what was sent,
  // the change counts as not arrived and save sends it again.
  if (offer) return isSent(offerRecord.parse(await api.sellerOffer(place.businessId, offer.id))) ? offer.id : null;

  const kindOf = (policy?: ListingPolicy | null) => JSON.stringify([productName(policy, language()), policy?.unit]);
  const kind = kindOf(listingPolicy(state));
  // A page shorter than PAGE_SIZE is the last one. A last page that is exactly full costs one more
  // request, which finds nothing and ends the search.
  for (let offset = 0; ; offset += PAGE_SIZE) {
    const query = { ...place.named, status: 'UNPUBLISHED', limit: PAGE_SIZE, offset };
    const drafts = offerRecord.array().parse(rows(await api.sellerOffers(place.businessId, query)));
    const found = drafts.find(
      (one) => !sent.known.includes(one.id) && kindOf(one.current_policy) === kind && isSent(one),
    );
    if (found || drafts.length < PAGE_SIZE) return found?.id ?? null;
  }
}

/** Keeps what has been typed since the listing was sent. */
async function openSaved(page: EditorPage, id: string | null): Promise<void> {
  const { sent, draft } = page.get();
  if (id) {
    await page.scan?.recordScan(id);
    // The flag is true when the draft has changed since it was sent. It is worked out from the
    // values taken at the top, before recordScan is awaited.
    await page.detail(id, sent !== null && JSON.stringify(draft) !== JSON.stringify(sent.draft));
  }
  await page.load();
}

/** The saved offer's id, or null when what is on screen isn't saved. */
export async function save(page: EditorPage): Promise<string | null> {
  const { api, place, scan } = page;
  const { offer, draft, product, category, template } = page.get();
  if (!place.canEditListing) return null;

  async function send(): Promise<string> {
    // Comes before any write: if the last save did arrive, its offer is opened instead of being
    // sent twice.
    const earlier = await findSent(page);
    if (earlier) return earlier;
    const facts = listingFacts(draft);
    const sent = { id: null, draft, known: [...page.knownIds] };
    // Set before the request, so a lost answer leaves the facts and the ids known beforehand for
    // findSent. A definite refusal clears it again, because then nothing was stored.
    page.set({ sent });
    const forgetRefused = (failure: unknown) => {
      if (isDefiniteRefusal(failure)) page.set({ sent: null });
      throw failure;
    };
    if (offer) {
      const body = { ...facts, expected_revision: offer.current_revision };
      await api.updateOffer(place.businessId, offer.id, body).catch(forgetRefused);
      return offer.id;
    }
    const kind = product ? { product_id: product.id } : { category_id: category?.id, template_key: template };
    const body = { ...facts, ...place.named, ...kind };
    // Awaited before the request, so when the host can't keep the record the listing isn't
    // created.
    await scan?.recordCreate(body);
    const id = idOfReply(await api.createOffer(place.businessId, body).catch(forgetRefused));
    // From here a retry gets the id straight from sent, even if reading the new offer back fails.
    page.set({ sent: { ...sent, id } });
    return id;
  }

  const isSaved = await page.command(send, (id) => openSaved(page, id));
  const saved = page.get();
  // Text typed during the save leaves the page dirty, and the result is then null although the
  // request succeeded.
  return (isSaved && !saved.dirty && saved.offer?.id) || null;
}

export function discard(page: EditorPage): void {
  const { offer } = page.get();
  page.set({ error: null });
  if (offer) page.install(offer);
  else page.set(editorClosed(page.get()));
  // The edits may have been refused because the offer has moved on.
  void page.wake();
}

export function closeEditor(page: Storefront): Promise<void> {
  page.set(editorClosed(page.get()));
  return page.load();
}

export async function reconcileScan({ api, scan }: EditorPage): Promise<unknown> {
  // Throws when the pending write isn't this scan's own, which stops the reconcile below. A page
  // without a scan goes straight on.
  scan?.requireOwnIntent(await api.pending());
  return api.reconcile();
}

/**
 * Reads what has become of the page once the write whose result was unknown has left the journal. A save that had arrived
 * opens its listing: saved again, a new one would be there twice, and a changed one would be called out of date.
 */
export function afterSettling(page: EditorPage, reply: unknown): Promise<boolean> {
  const { offer, dirty } = page.get();
  const scannedId = page.scan && textOf(fieldsOf(reply).id);
  // The order matters: the id in a scan's reply is the surest, then a match for the last save,
  // then the open offer. That last one is skipped while there are unsaved edits, so they aren't
  // replaced by a fresh read.
  const find = async () => scannedId || (await findSent(page)) || (!dirty && offer ? offer.id : null);
  return page.command(find, (id) => openSaved(page, id), true);
}
