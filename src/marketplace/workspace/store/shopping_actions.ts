/*
 * Carries the buyer from a venue through its catalogue to an offer and into the basket.
 * chooseSource first binds the basket to the source's venue and then opens the source; an offer
 * that can't be ordered skips the binding and is only shown. addSelectedProduct sends the addition
 * and, when it is refused over a revision or a business rule, opens the source again in its
 * present form. Since the buyer can move on during each request, results are checked against the
 * state before they are shown.
 */
import { type Fields, textOf } from '../../../toolkit/lenient_values';
import { type BuyerBasket, isMultiVenue } from '../../buyer/basket/basket_records';
import { isPricePossible, isQuantityPossible, startingQuantity } from '../../buyer/offer/offer_terms';
import { atFirstPage, type CatalogueView } from '../../discovery/catalogue/catalogue_view';
import { catalogueViewKey, type ShoppingScope } from '../../discovery/catalogue/offers_query';
import type { CommerceVenue } from '../../discovery/places/commerce_search';
import { publicOfferSchema, type SourceItem, sourceItemSchema } from '../../discovery/sources/public_offer';
import {
  type BasketContextRequest,
  browseSource,
  sourceAdd,
  sourceTypeOf,
} from '../../discovery/sources/source_binding';
import { reason } from '../../ui_kit/format/bindings';
import { pressFailure } from '../../ui_kit/format/error_code';
import { orderTotals } from '../../ui_kit/format/order_presentation';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { type BuyerState, basketOf, type Tab, viewOf } from './buyer_state';
import type { Workspace } from './buyer_store';
import { openTab } from './tabs';

const CONTEXT_CHANGED = 'KELVO_DISCOVERY_CONTEXT_CHANGED';
const KEPT_VIEWS = 8;

/**
 * An empty basket doesn't count, so it can still be bound to another venue.
 */
const isLegacy = (basket: BuyerBasket | null) =>
  basket?.status === 'EDITABLE' && !isMultiVenue(basket) && basket.data.lines.length > 0;

/** A filled basket of one venue is never bound to another. */
function keepsLegacyBasket({ get, set }: Workspace): boolean {
  const keeps = isLegacy(basketOf(get()));
  // The counter makes a second refusal a change of state even though the failure is the same text.
  if (keeps) set({ failure: 'KELVO_LEGACY_BASKET_PRESERVED', refusals: get().refusals + 1 });
  return keeps;
}

/** Opened anew a catalogue begins at its first page; "Back" from an offer leads to the page that was left. */
const tabOf = ({ kind }: ShoppingScope): Tab => (kind === 'STOREFRONT' ? 'storefront' : 'browse');

export function openCatalogue(workspace: Workspace, shopping: ShoppingScope, tab = tabOf(shopping)): void {
  const { session, catalogueViews } = workspace.get();
  // The session's generation is part of the key, so a view kept under an earlier generation isn't
  // matched.
  const key = catalogueViewKey(shopping, session.actor, session.generation);
  openTab(workspace, tab, {
    shopping,
    offset: 0,
    catalogueViews: catalogueViews.map((view) => (view.scopeKey === key ? atFirstPage(view) : view)),
  });
}

export function chooseMarket(workspace: Workspace, venue: CommerceVenue): void {
  if (keepsLegacyBasket(workspace)) return;
  // openCatalogue passes on the scope only, so the venue record has to be stored here.
  workspace.set({ market: venue });
  openCatalogue(workspace, {
    kind: 'VENUE',
    country: textOf(venue.country_code),
    city: textOf(venue.city_id),
    cityName: textOf(venue.city_name) || venue.city_code,
    venue: venue.venue_id,
    venueName: textOf(venue.name),
  });
}

export function keepCatalogueView({ get, set }: Workspace, view: CatalogueView): void {
  const others = get().catalogueViews.filter(({ scopeKey }) => scopeKey !== view.scopeKey);
  // Keeping a view again moves it to the end instead of doubling it. With eight views kept, a
  // ninth pushes out the first, which is the one kept longest ago.
  set({ catalogueViews: [...others, view].slice(-KEPT_VIEWS) });
}

async function sameOffer({ owner }: Workspace, source: SourceItem) {
  const fresh = publicOfferSchema.parse(await owner.api.offer(source.id));
  // The buyer decided on what was on screen, so an offer with a newer revision is refused rather
  // than quietly swapped in.
  if (fresh.id !== source.id || fresh.revision !== source.revision) throw new Error(CONTEXT_CHANGED);
  return fresh;
}

type SourceVenue = Fields & { venue_id: string };

/** An offer names its venue in one language; the home's list knows the others. */
function venueOf({ market, markets }: BuyerState, offer: SourceItem): SourceVenue {
  const venue_id = textOf(offer.market_id ?? offer.venue_id);
  // The venue opened last is matched by venue_id, the home's venues by id. What the offer says of
  // revision, country, city and name wins over the known record, which fills the gaps and adds its
  // remaining fields.
  const known = market?.venue_id === venue_id ? market : markets.find(({ id }) => id === venue_id);
  return {
    ...known,
    venue_id,
    venue_revision: offer.venue_revision ?? known?.venue_revision,
    country_code: offer.country_code ?? known?.country_code,
    city_id: offer.city_id ?? known?.city_id,
    name: offer.venue_name ?? known?.name,
  };
}

function showSource(workspace: Workspace, selected: Fields, market: SourceVenue): void {
  const { venue_id: venue, country_code, city_id, name } = market;
  const ofVenue = { kind: 'VENUE', country: textOf(country_code), city: textOf(city_id), venue } as const;
  // A scope that is already there is kept, so the way back leads to the catalogue the buyer came
  // from. Only without one is a scope made from the offer's venue.
  const shopping = workspace.get().shopping ?? { ...ofVenue, venueName: textOf(name) };
  // Typed values never carry over from one source to the next; chooseAgain, which needs them, puts
  // them back afterwards.
  const typed = { requested_quantity: startingQuantity(selected), maximum: '', description: '' };
  openTab(workspace, 'offer', { selected, market, shopping, ...typed });
}

/** An offer that can't be bought is only looked at: the basket isn't touched. */
async function presentOffer(workspace: Workspace, venue: SourceVenue, source: SourceItem): Promise<void> {
  const { get, set } = workspace;
  // This path doesn't go through workspace.run, so it checks for a running write and raises and
  // lowers the writing flag itself.
  if (get().writing || !workspace.isBound()) return;
  const view = viewOf(get());
  set({ writing: true, failure: null });
  try {
    const fresh = await sameOffer(workspace, source);
    // Anything but an explicit false means the offer may have become orderable meanwhile, and
    // showing it without binding the basket would no longer fit.
    if (fresh.orderable !== false) throw new Error(CONTEXT_CHANGED);
    // Fresh fields win over the listed ones. The mark makes isAddDisabled refuse the source
    // whatever else holds.
    const shown = { ...source, ...fresh, _presentation_only: true };
    if (viewOf(get()) === view) showSource(workspace, shown, venue);
  } catch (error) {
    // A buyer who has gone to another view gets neither the offer nor its failure.
    if (viewOf(get()) === view) set({ failure: pressFailure(workspace.owner.api, error) });
  } finally {
    set({ writing: false });
  }
}

export const chooseOffer = (workspace: Workspace, offer: SourceItem): Promise<void> =>
  chooseSource(workspace, venueOf(workspace.get(), offer), offer, sourceTypeOf(offer));

/** Binds the basket to the source's venue, then opens the source. */
export async function chooseSource(
  workspace: Workspace,
  venue: SourceVenue,
  source: SourceItem,
  type: ReturnType<typeof sourceTypeOf>,
): Promise<void> {
  // Only an explicit false leads to mere viewing; a seller's offer that doesn't say goes through
  // the binding.
  if (type === 'REGISTERED_SELLER' && source.orderable === false) return presentOffer(workspace, venue, source);
  if (keepsLegacyBasket(workspace)) return;
  await workspace.run(
    async () => {
      // Read inside the run and not before it, so that the expected generation and revision are
      // those of the basket at that moment. Without a basket both are sent as null.
      const basket = basketOf(workspace.get());
      const bound = await workspace.owner.api.context({
        reason,
        market_id: venue.venue_id,
        expected_generation: basket?.context_generation ?? null,
        expected_revision: basket?.current_revision ?? null,
        composition: 'MULTI_VENUE_V2',
      } satisfies BasketContextRequest);
      try {
        // A registered seller's offer is fetched again after the binding and must have kept its
        // revision; other sources are used as they were listed.
        return browseSource(
          bound,
          venue,
          type === 'REGISTERED_SELLER' ? await sameOffer(workspace, source) : source,
          type,
        );
      } catch (error) {
        // The basket has moved on all the same: without a read the next choice would be refused too.
        await workspace.refresh();
        throw error;
      }
    },
    (selected) => showSource(workspace, selected, venue),
    false,
    'selection',
    () => !keepsLegacyBasket(workspace),
  );
}

/**
 * Falls back from the source to the basket's totals. The result is empty when neither names a
 * currency, which keeps a find request from being added.
 */
export const findCurrency = (state: BuyerState): string =>
  textOf(state.selected?.currency_code) || textOf(orderTotals(basketOf(state)).currency_code);

export function isAddDisabled(state: BuyerState): boolean {
  const { selected, stale, pending, writing, session } = state;
  // A basket must have been read for the present view, so the button stays disabled until that
  // read is in.
  if (!selected || !basketOf(state) || selected._presentation_only) return true;
  if (stale || pending || writing || !session.active) return true;
  if (!isQuantityPossible(selected, state.requested_quantity)) return true;
  const type = sourceTypeOf(selected);
  if (type === 'REGISTERED_SELLER') return !selected.orderable;
  if (type === 'ZEMRA_OBSERVED') return !selected.usable_source;
  // What is left are find requests. They need a description that isn't only spaces, a possible
  // price and a known currency.
  return !(state.description.trim() && isPricePossible(state.maximum) && findCurrency(state));
}

/**
 * Joined into a string so that two readings of the same basket compare equal although they are
 * different objects.
 */
const revisionOf = (basket: BuyerBasket | null) =>
  JSON.stringify([basket?.id, basket?.current_revision, basket?.context_generation]);

const typedOf = ({ requested_quantity, maximum, description }: BuyerState) =>
  JSON.stringify([requested_quantity, maximum, description]);

/**
 * Opens a source as it is now in place of one that was refused: it has another price, is sold out, or was bound to an older
 * basket. Each further press would be refused, too.
 */
async function chooseAgain(workspace: Workspace, refused: Fields, failure: string): Promise<void> {
  const { get, set, owner } = workspace;
  // Taken before the source is opened again, because showSource resets all three.
  const { requested_quantity, maximum, description } = get();
  const type = sourceTypeOf(refused);
  // Compares the object itself, not its id: the same offer opened afresh is another object and no
  // longer counts as the refused one.
  const isShown = () => get().tab === 'offer' && get().selected === refused;
  const source = sourceItemSchema.parse(refused);
  // A failed request gives null, and the refused source then stays on screen with its failure.
  // Sources of other types aren't fetched again; for them the new binding to the basket is what
  // matters.
  const now =
    type === 'REGISTERED_SELLER' ? await owner.api.offer(source.id).then(publicOfferSchema.parse, () => null) : source;
  if (!now || !isShown() || !workspace.isBound()) return;
  await chooseSource(workspace, venueOf(get(), now), now, type);
  // Goes on only if the same source was really opened anew. If the buyer picked another one, or
  // the refused one is still shown, the old input must not be written over it.
  if (get().selected?.id !== source.id || isShown()) return;
  // A buyer who had typed 3 finds 3 again instead of the starting quantity, together with the
  // reason for the refusal, which reopening would otherwise hide.
  set({ requested_quantity, maximum, description, failure });
}

export async function addSelectedProduct(workspace: Workspace): Promise<void> {
  const { get, set, owner } = workspace;
  const state = get();
  const { selected, maximum, description } = state;
  const basket = basketOf(state);
  // Repeats the button's own test, since the state may have changed between the last drawing and
  // the press.
  if (!selected || !basket || isAddDisabled(state)) return;

  // Compares the present with the moment of the press. Another source or changed input ends the
  // addition without a word, while a basket that has moved on or is no longer editable also leaves
  // a failure.
  function isStillMeant(): boolean {
    const now = get();
    if (now.selected !== selected || typedOf(now) !== typedOf(state)) return false;
    const isSame = revisionOf(basketOf(now)) === revisionOf(basket) && basketOf(now)?.status === 'EDITABLE';
    if (!isSame) set({ failure: 'BASKET_REVISION_STALE' });
    return isSame;
  }

  const add = sourceTypeOf(selected) === 'REGISTERED_SELLER' ? owner.api.add : owner.api.addSource;
  const find = { maximum, description, currency: findCurrency(state) };
  const isAdded = await workspace.run(
    () => add(basket.id, sourceAdd(basket, selected, state.requested_quantity, find)),
    () => openTab(workspace, 'basket', { addedNotice: true }),
    false,
    undefined,
    isStillMeant,
  );
  // Read anew, because the state taken at the press is older than the run. While a write is
  // pending its outcome is open, so the source isn't opened again.
  const { failure, pending } = get();
  if (isAdded || pending || !failure) return;
  if (['revision', 'business'].includes(recoveryKind(failure))) await chooseAgain(workspace, selected, failure);
}
