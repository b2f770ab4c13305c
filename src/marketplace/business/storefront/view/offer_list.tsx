/*
 * Shows a seller's offers one page at a time, with search, status filters, a button for a new
 * offer and paging. The views read the shared storefront store through selectors, and a reload
 * goes through page.load with a query that holds an offset, a search text or a status. Filters and
 * paging use the show callback built in OfferList, which loads first and then scrolls, while the
 * search field calls page.load itself. Two looks are drawn from the same state, chosen by
 * hasBusinessLook.
 */
import { useContext, useRef } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { WholeWord } from '../../../../visual_kit/shop/whole_word';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { InlineSearch } from '../../../ui_kit/controls/inline_search';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { VisibleActions } from '../../../ui_kit/controls/visible_actions';
import { businessRefinementText } from '../../../ui_kit/copy/business/business_review_copy';
import { uxText } from '../../../ui_kit/copy/ux_text';
import { dotted } from '../../../ui_kit/format/dotted';
import { amount } from '../../../ui_kit/format/reads';
import { statusText } from '../../../ui_kit/format/status_text';
import { FrameRevealContext, FrameScrollContext } from '../../../ui_kit/frame/frame_scroll';
import { BusinessSearch } from '../../../ui_kit/looks/business/business_search';
import { businessStyles } from '../../../ui_kit/looks/business/business_styles';
import { BusinessPill, BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { offerTitle } from '../listing_draft';
import type { SellerOffer } from '../offer_records';
import { start } from '../store/listing_editor';
import { isDisabled, isWaiting, PAGE_SIZE, primaryIntent, shownError } from '../store/storefront_state';
import type { Storefront } from '../store/storefront_store';
import { BuyerPreview } from './buyer_preview';
import { useStorefront, useStorefrontState } from './storefront_context';

/**
 * Typing only stores the text in state.searchText; the list is reloaded when the search is
 * submitted or cleared. The product catalogue's search field reads and writes that same state
 * value.
 */
function ListSearch() {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const value = useStorefrontState((state) => state.searchText);
  const disabled = useStorefrontState(isWaiting);
  const onChange = (searchText: string) => page.set({ searchText });
  // A new search starts at offset 0, because a later offset kept from the previous list could skip
  // its first matches. Typing " milk " sends "milk".
  const submitSearch = () => page.load({ listOffset: 0, listQuery: value.trim() });
  // The empty query is passed outright. After onChange(''), the value captured by this render is
  // still the old text, so calling submitSearch here would repeat the old search.
  function clearSearch() {
    onChange('');
    void page.load({ listOffset: 0, listQuery: '' });
  }
  const search = { label: t('kelvo.search'), value, disabled, onChange, onSearch: submitSearch };
  if (!hasBusinessLook) return <InlineSearch {...search} />;
  return (
    <BusinessSearch
      {...search}
      placeholder={businessRefinementText(language, 'search')}
      clearLabel={businessRefinementText(language, 'clearSearch')}
      onClear={clearSearch}
    />
  );
}

/**
 * The query type is taken from the store's load method, so a change to its first parameter is
 * checked here too. The unknown result lets an async function be passed while the buttons ignore
 * its promise.
 */
type Show = (query: Parameters<Storefront['load']>[0]) => unknown;

/**
 * A null status stands for the unfiltered list and needs an explicit title, since the default
 * would look up the key "kelvo.state.null".
 */
function Filter({ status, title, show }: { status: string | null; title?: string; show: Show }) {
  const { t } = useStorefront();
  const checked = useStorefrontState((state) => state.statusFilter === status);
  // Text that was typed but not yet submitted goes along with the filter, so pressing one also
  // applies the search.
  const listQuery = useStorefrontState((state) => state.searchText.trim());
  const disabled = useStorefrontState(isWaiting);
  return (
    <BusinessPill>
      <Button
        title={title ?? t(`kelvo.state.${status}`)}
        checked={checked}
        disabled={disabled}
        onPress={() => show({ listOffset: 0, listQuery, statusFilter: status })}
      />
    </BusinessPill>
  );
}

/**
 * Creating needs both a store that isn't disabled and a place with canEditListing set.
 */
function CreateButton() {
  const { page, hasBusinessLook, primaryActive, language, t } = useStorefront();
  const intent = useStorefrontState(primaryIntent);
  const disabled = useStorefrontState(isDisabled);
  return (
    <BusinessPrimaryAction active={primaryActive} intent={intent}>
      <Button
        title={hasBusinessLook ? uxText(language, 'add') : t('kelvo.newOffer')}
        disabled={disabled || !page.place.canEditListing}
        onPress={() => start(page)}
      />
    </BusinessPrimaryAction>
  );
}

function OfferRow({ offer }: { offer: SellerOffer }) {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const disabled = useStorefrontState(isWaiting);
  // An offer with no title in this language gets the general word for an offer, so neither the row
  // nor its spoken label is left without a name.
  const title = offerTitle(offer, language) || t('kelvo.offer');
  const price = amount(offer.data.unit_price, offer.data.currency_code);
  const status = statusText(offer.status, t);
  // A missing checklist counts as having no blockers.
  const blockers = offer.checklist?.blockers ?? [];
  // The detail request is handed over as a function, so page.command decides when it starts.
  const open = () => page.command(() => page.detail(offer.id), undefined, true);
  // The plain look shows this line directly, while the business look hands it to BuyerPreview as
  // its privateFallback.
  const summary = (
    <View style={styles.line}>
      <WholeWord numberOfLines={2} style={[styles.title, businessStyles.filling]}>
        {title}
      </WholeWord>
      <OrvaText style={styles.title}>{price}</OrvaText>
    </View>
  );
  if (!hasBusinessLook) {
    return (
      <Card>
        <Status value={offer.status} t={t} />
        {summary}
        <Blockers values={blockers} t={t} />
        <Button title={t('kelvo.editOffer')} secondary compact disabled={disabled} onPress={open} />
      </Card>
    );
  }
  // The whole card is one button, and its aria-label takes the place of the texts inside for a
  // screen reader. That is why title, price and status are repeated in the label.
  return (
    <Pressable
      role="button"
      aria-label={dotted(uxText(language, 'edit'), title, price, status)}
      disabled={disabled}
      onPress={open}
      style={[businessStyles.card, styles.row]}
    >
      <BuyerPreview offer={offer} privateFallback={summary} />
      <View style={styles.line}>
        <OrvaText style={kitStyles.muted}>{status}</OrvaText>
        {blockers.length > 0 && <OrvaIcon name="circle-alert" size={18} color={orvaColors.warning} />}
      </View>
    </Pressable>
  );
}

export function OfferList() {
  const { page, hasBusinessLook, language, t } = useStorefront();
  const scrollToTop = useContext(FrameScrollContext);
  const reveal = useContext(FrameRevealContext);
  // Points at the View around the search field. That View sets collapsable={false}, so Android
  // keeps a native view that can be scrolled to.
  const head = useRef<View>(null);
  /** Some of the buttons for another list stand below the last offer. */
  const show: Show = async (query) => {
    // The load has to finish before the error is looked at, or the scroll would follow the outcome
    // of an earlier request.
    await page.load(query);
    // State is read afresh from the store because the values of this render predate the load. A
    // failure scrolls to the top; a success reveals the head, so that the new list is seen from
    // its start.
    if (shownError(page.get())) scrollToTop();
    else reveal(head.current);
  };
  // Until offers exist, neither rows nor the empty notice appear; the notice needs a loaded list
  // of length 0.
  const offers = useStorefrontState((state) => state.offers);
  const offset = useStorefrontState((state) => state.listOffset);
  const waiting = useStorefrontState(isWaiting);
  // Stepping back never goes below 0: with a page size of 20 and an offset of 10, the sum of -10
  // becomes 0.
  const turn = (by: number) => show({ listOffset: Math.max(0, offset + by) });
  // A page with fewer than PAGE_SIZE offers counts as the last one. If the size were 20 and there
  // were exactly 40 offers, the second page would be full, so the next button would still lead to
  // an empty page, from which the previous button leads back.
  return (
    <>
      <View ref={head} collapsable={false}>
        <ListSearch />
      </View>
      {hasBusinessLook ? (
        <VisibleActions style={styles.choices}>
          <Filter status={null} title={businessRefinementText(language, 'all')} show={show} />
          <Filter status="PUBLISHED" title={businessRefinementText(language, 'published')} show={show} />
          <Filter status="UNPUBLISHED" title={businessRefinementText(language, 'drafts')} show={show} />
        </VisibleActions>
      ) : (
        <VisibleActions style={styles.choices}>
          <Filter status={null} title={t('kelvo.store.all')} show={show} />
          <Filter status="UNPUBLISHED" show={show} />
          <Filter status="PUBLISHED" show={show} />
        </VisibleActions>
      )}
      <CreateButton />
      {offers?.length === 0 && <Notice text={t('kelvo.empty')} />}
      {offers?.map((offer) => (
        <OfferRow key={offer.id} offer={offer} />
      ))}
      <BusinessAdvanced>
        <VisibleActions style={styles.choices}>
          <Filter status="PAUSED" show={show} />
          <Filter status="ARCHIVED" show={show} />
        </VisibleActions>
        <VisibleActions style={styles.choices}>
          <Button
            title={t('kelvo.previous')}
            secondary
            disabled={waiting || offset === 0}
            onPress={() => turn(-PAGE_SIZE)}
          />
          <Button
            title={t('kelvo.more')}
            secondary
            disabled={waiting || (offers?.length ?? 0) < PAGE_SIZE}
            onPress={() => turn(PAGE_SIZE)}
          />
        </VisibleActions>
      </BusinessAdvanced>
    </>
  );
}

const styles = StyleSheet.create({
  row: { padding: 12, gap: 4, backgroundColor: orvaColors.surface },
  choices: { marginVertical: 5, columnGap: 6 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
});
