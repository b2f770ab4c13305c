/*
 * Shows the selected source and, apart from it, the button that adds it to the basket. The page
 * picks its presentation by source type: a find request gets a form with the typed quantity,
 * maximum and description, the others get a product view with blockers, facts and related offers.
 * What the buyer types goes into the buyer state, and AddButton works out its title and its
 * disabled state from there, so the two components need no props from each other. Without a
 * selected source neither draws anything.
 */
import { listOf, textOf } from '../../../toolkit/lenient_values';
import { cartCopy } from '../../buyer/basket/cart_copy';
import { estimateCartMoney } from '../../buyer/basket/quantities';
import { BuyerFindProductPresentation } from '../../buyer/offer/find_presentation';
import { buyerFindText } from '../../buyer/offer/offer_copy';
import { termsOf } from '../../buyer/offer/offer_terms';
import { ProductFacts } from '../../buyer/offer/product_facts';
import { BuyerProductPresentation } from '../../buyer/offer/product_presentation';
import { BuyerRelatedProducts } from '../../discovery/catalogue/related_products';
import { venueName } from '../../discovery/places/commerce_search';
import { placeRefineText } from '../../discovery/shopping/place_copy';
import { sourceTypeOf } from '../../discovery/sources/source_binding';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { businessDate } from '../../ui_kit/format/business_dates';
import { isBlocked } from '../store/buyer_state';
import { addSelectedProduct, chooseOffer, findCurrency, isAddDisabled } from '../store/shopping_actions';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { useBrowsingProps } from './browsing_pages';

export function OfferPage() {
  const { workspace, language, t } = useWorkspace();
  const browsing = useBrowsingProps();
  const source = useBuyerState((state) => state.selected);
  const typed = useBuyerState(({ requested_quantity, maximum, description }) => ({
    requested_quantity,
    maximum,
    description,
  }));
  const currency = useBuyerState(findCurrency);
  // True while loading, writing, pending or stale, and without an active session. It governs the
  // product view only; AddButton has its own, stricter test in isAddDisabled.
  const unsettled = useBuyerState(isBlocked);
  const place = useBuyerState((state) => venueName(state.market, language));
  // Has to stay below the hooks: selected can turn null while the page is mounted, as after a
  // denied read, and an earlier return would change the number of hooks between renders.
  if (!source) return null;
  const type = sourceTypeOf(source);
  // The form hands partial states straight to workspace.set, so the names of its fields must be
  // those of the buyer state.
  if (type === 'FIND_FOR_ME') {
    return (
      <BuyerFindProductPresentation
        {...typed}
        language={language}
        source={source}
        currency={currency}
        t={t}
        onChange={workspace.set}
      />
    );
  }
  // The opened venue's name replaces the one in the source unless it comes out empty. The scope
  // holds the revision as well as the id, so the same source at a new revision counts as another
  // scope. Media follow browsing.enabled and don't stop merely because the basket is unsettled.
  return (
    <BuyerProductPresentation
      source={{ ...source, market_name: place || source.market_name }}
      quantity={typed.requested_quantity}
      onQuantity={(requested_quantity) => workspace.set({ requested_quantity })}
      language={language}
      api={browsing.api}
      scope={JSON.stringify([browsing.actor, browsing.generation, source.id, source.revision])}
      enabled={!unsettled}
      mediaEnabled={browsing.enabled}
      t={t}
    >
      {type === 'ZEMRA_OBSERVED' && (
        <>
          <Notice text={t('kelvo.map.observationHonesty')} />
          <Value title={t('kelvo.map.observer')} value={textOf(source.observer_name)} />
          <Value title={t('kelvo.map.observedAt')} value={businessDate(source.observed_at, language)} />
        </>
      )}
      <Blockers values={listOf(source.blockers)} language={language} t={t} />
      <ProductFacts source={source} language={language} />
      <BuyerRelatedProducts {...browsing} source={source} onOffer={(offer) => void chooseOffer(workspace, offer)} />
    </BuyerProductPresentation>
  );
}

export function AddButton() {
  const { workspace, language } = useWorkspace();
  const disabled = useBuyerState(isAddDisabled);
  // A null title hides the whole component, the added notice included. For a registered seller the
  // title carries the estimated amount after a dot, and shrinks to the plain label when no
  // estimate can be made from the typed quantity; other types have no amount to show.
  const title = useBuyerState(({ selected, requested_quantity }) => {
    if (!selected) return null;
    if (sourceTypeOf(selected) !== 'REGISTERED_SELLER') return buyerFindText(language, 'add');
    const estimate = estimateCartMoney(termsOf(selected), requested_quantity);
    const add = placeRefineText(language, 'add');
    return estimate === null ? add : `${add} · ${buyerAmount(estimate, selected.currency_code, language)}`;
  });
  // Usually set while the basket opens. It can also appear here, when an addition whose answer had
  // been lost turns out to have taken effect and the buyer is still on the offer.
  const wasAdded = useBuyerState((state) => state.addedNotice);
  return title ? (
    <>
      {wasAdded && <Notice text={cartCopy(language, 'added')} />}
      <Button presentation="primary" title={title} disabled={disabled} onPress={() => addSelectedProduct(workspace)} />
    </>
  ) : null;
}
