/*
 * Draws the entries of a catalogue as offer tiles, observed finds, full-width source cards or
 * seller rows. All but the seller row are memoised with one comparison that ignores the server
 * time, so reading unchanged goods again doesn't redraw them. That works only while the parent
 * passes the same callbacks and other props from render to render. A press hands the drawn item
 * back to the parent, which decides what opens.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { shallow } from 'zustand/shallow';
import type { AppLanguage } from '../../../../localisation/languages';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { uxText } from '../../../ui_kit/copy/ux_text';
import { dotted } from '../../../ui_kit/format/dotted';
import { shoppingLabel } from '../../../ui_kit/format/labels';
import { SourceThumbnail } from '../../photos/source_thumbnail';
import type { BrowsingProps } from '../../reads/commerce_changes';
import { BuyerCatalogueBlockers } from '../../shopping/catalogue_blockers';
import { foodText } from '../../shopping/food_text';
import { shoppingStyles } from '../../shopping/shopping_styles';
import type { MarketObservation } from '../../sources/observation';
import { BuyerObservedCard, ObservationFacts } from '../../sources/observation_cards';
import type { PublicOffer, SourceItem } from '../../sources/public_offer';
import { sourceName } from '../../sources/public_offer';
import { PublicOfferCard } from '../../sources/public_offer_card';
import type { MarketSource } from '../sources_query';
import { cataloguePresentationText, catalogueUnknownText } from './catalogue_copy';

/**
 * Everything here except item is compared shallowly, so a prop that is a new object or inline
 * function at each render makes the memo useless.
 */
export type TileProps<Item> = Pick<BrowsingProps, 'api' | 'language' | 't'> & {
  item: Item;
  scopeKey: string;
  enabled: boolean;
  stale: boolean;
  /** Must stay the same function, or every read redraws every tile. */
  onOpen: (item: SourceItem) => void;
};

/**
 * Compares by content, since each read parses new objects. The text follows the order of the
 * fields, so equal values in another order count as a change and cost one more draw.
 */
const termsOf = (item: SourceItem) => JSON.stringify({ ...item, server_time: null });

/** Each read brings new records with a new server time; a tile is drawn again only for more than that. */
const showsTheSame = ({ item: before, ...was }: TileProps<SourceItem>, { item, ...is }: TileProps<SourceItem>) =>
  shallow(was, is) && (before === item || termsOf(before) === termsOf(item));

/**
 * When a redraw is skipped, the press handler still holds the item last drawn, whose server_time
 * may be older than the latest read's.
 */
export const OfferTile = memo(function OfferTile({
  item,
  onOpen,
  ...card
}: TileProps<PublicOffer> & { showSeller: boolean; replacement?: boolean }) {
  // scopeKey stays among the card's props here, while ObservedTile takes it out and passes it
  // under the name scope.
  return (
    <PublicOfferCard
      {...card}
      source={item}
      tileImageHeight={112}
      tileImageFrame
      overlayLabels
      onOpen={() => onOpen(item)}
      style={shoppingStyles.tile}
    >
      {item.blockers.length > 0 && (
        <BuyerCatalogueBlockers values={item.blockers} language={card.language} t={card.t} />
      )}
    </PublicOfferCard>
  );
}, showsTheSame);

/**
 * The comparison sees the tile's own props, not the inline onOpen made below, so that new function
 * doesn't cause redraws by itself.
 */
export const ObservedTile = memo(function ObservedTile({
  item,
  onOpen,
  scopeKey,
  ...card
}: TileProps<MarketObservation>) {
  return (
    <BuyerObservedCard {...card} item={item} scope={scopeKey} onOpen={() => onOpen(item)}>
      {item.blockers.length > 0 && (
        <BuyerCatalogueBlockers values={item.blockers} language={card.language} t={card.t} />
      )}
    </BuyerObservedCard>
  );
}, showsTheSame);

/**
 * The last notice calls the source current only if the item is usable and the read is not stale:
 * usable_source true with stale true still gives the stale text. The thumbnail is held for as long
 * as the read is stale.
 */
function ObservationBody({ item, api, scopeKey, enabled, stale, language, t }: TileProps<MarketObservation>) {
  return (
    <>
      <Notice text={uxText(language, 'found')} />
      <SourceThumbnail
        api={api}
        source={item}
        kind="ZEMRA_OBSERVED"
        scopeKey={scopeKey}
        enabled={enabled}
        held={stale}
        t={t}
      />
      <ObservationFacts value={item} language={language} t={t} stale={stale} />
      <Notice text={t('kelvo.map.observationHonesty')} />
      <Value title={t('kelvo.map.observer')} value={item.observer_name} />
      <Notice text={t(item.usable_source && !stale ? 'kelvo.map.sourceCurrent' : 'kelvo.map.sourceStale')} />
    </>
  );
}

/** A source with all its facts, across the whole width. */
export const SourceItemCard = memo(function SourceItemCard({
  onAuthor,
  ...props
}: TileProps<MarketSource> & { onAuthor?: (observerId: string | null) => void }) {
  // Checking source_type narrows item but not props, so the branches below pass item again after
  // spreading props.
  const { item, enabled, stale, language, t, onOpen } = props;
  // Registered sellers leave here, so what follows deals with just two cases: a request to find
  // something, and an observed find.
  if (item.source_type === 'REGISTERED_SELLER') {
    return (
      <View style={shoppingStyles.wide}>
        <Card title={sourceName(item, language, t)}>
          <Notice text={foodText(language, 'registered')} />
          <PublicOfferCard {...props} source={item} onOpen={() => onOpen(item)} />
          <Blockers values={item.blockers} t={t} />
        </Card>
      </View>
    );
  }
  const isRequest = item.source_type === 'FIND_FOR_ME';
  // Each kind has its own flag. The button compares the result with true, so a flag that is null
  // or missing leaves it disabled just as false does.
  const canBeTaken = isRequest ? item.request_available : item.usable_source;
  // The author button appears for finds only, and only if the parent gave a handler; a find
  // without an observer id passes null to it.
  return (
    <View style={shoppingStyles.wide}>
      <Card title={sourceName(item, language, t)}>
        {isRequest ? (
          <>
            <Notice text={foodText(language, 'find')} />
            <Notice text={t('kelvo.map.findHonesty')} />
          </>
        ) : (
          <>
            <ObservationBody {...props} item={item} />
            {onAuthor && (
              <Button
                secondary
                title={foodText(language, 'author')}
                disabled={!enabled || stale}
                onPress={() => onAuthor(item.observer_id ?? null)}
              />
            )}
          </>
        )}
        <Blockers values={item.blockers} t={t} />
        <Button
          title={t(isRequest ? 'kelvo.source.FIND_FOR_ME' : 'kelvo.details')}
          disabled={!enabled || stale || canBeTaken !== true}
          onPress={() => onOpen(item)}
        />
      </Card>
    </View>
  );
}, showsTheSame);

/**
 * Draws a seller from a single offer, whose names and location stand for the whole storefront.
 */
export function SellerRow({
  item,
  disabled,
  onOpen,
  language,
  t,
}: {
  item: PublicOffer;
  disabled: boolean;
  onOpen: () => void;
  language: AppLanguage;
  t: Translate;
}) {
  const seller = shoppingLabel(item.seller_name, language, null, 'seller');
  // Without a point label the row has no second line, and no label text is looked up.
  const point = item.point_label && shoppingLabel(item.point_label, language, null, 'point');
  // The spoken label joins the action, the seller and the point, so rows of one seller's different
  // points can be told apart. The notice on the location shows only when the offer has neither a
  // position nor a geometry.
  return (
    <Pressable
      role="button"
      aria-label={dotted(t('kelvo.scope.openStorefront'), seller, point)}
      disabled={disabled}
      onPress={onOpen}
      style={[shoppingStyles.listRow, shoppingStyles.wide]}
    >
      <View style={shoppingStyles.badge}>
        <OrvaIcon name="store" size={20} />
      </View>
      <View style={shoppingStyles.fill}>
        <OrvaText style={shoppingStyles.name}>{seller}</OrvaText>
        {point && <OrvaText style={kitStyles.muted}>{point}</OrvaText>}
        <OrvaText style={kitStyles.muted}>{cataloguePresentationText(language, 'separateSeller')}</OrvaText>
        {!item.position && !item.geometry && (
          <OrvaText style={kitStyles.muted}>{catalogueUnknownText(language, 'geometry')}</OrvaText>
        )}
      </View>
      <OrvaIcon name="chevron-right" size={20} />
    </Pressable>
  );
}
