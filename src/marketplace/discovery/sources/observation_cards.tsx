/*
 * Draws a market observation in two ways: as a tile for a grid and as the full run of its facts.
 * Both take an observation that is already parsed and leave amounts, units and dates to the shared
 * formatters; neither keeps state. The tile works out whether the observation may be opened and
 * reports a tap through `onOpen`, while its thumbnail gets the api and the scope. The facts drop
 * most optional rows that have no value, but price, quantity, dates and place keep theirs.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { DiscoveryLabels } from '../../ui_kit/controls/discovery_labels';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { buyerAmount, shoppingUnit } from '../../ui_kit/format/amounts';
import { businessDate } from '../../ui_kit/format/business_dates';
import { dotted } from '../../ui_kit/format/dotted';
import { amount } from '../../ui_kit/format/reads';
import { SourceThumbnail } from '../photos/source_thumbnail';
import { foodText } from '../shopping/food_text';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { MarketObservation } from './observation';
import {
  observationDetailKeys,
  observationDetailTitle,
  observationDetailValue,
  observedQuantity,
  sourceSessionTitle,
} from './observation';

export function BuyerObservedCard({
  item,
  api,
  scope,
  enabled,
  stale,
  language,
  t,
  onOpen,
  children,
}: {
  item: MarketObservation;
  api: KelvoAPI;
  scope: string;
  enabled: boolean;
  /**
   * Closes the way to the details and holds the thumbnail, while the texts and the price stay on
   * screen.
   */
  stale: boolean;
  language: AppLanguage;
  t: Translate;
  onOpen: () => void;
  /**
   * Stands at the very bottom of the tile, under the note about limited use.
   */
  children?: ReactNode;
}) {
  // All three must hold, and a missing or null `usable_source` counts as no. The one flag locks
  // the button, fades it and brings up the note below, so the look and the reason agree.
  const canOpen = enabled && !stale && item.usable_source === true;
  // `||` also passes over empty names, which `??` would keep. The name in the person's language
  // goes first, then the product's name, the plain name and a general word. The thumbnail, the
  // heading and the button's label all use the result.
  const name = item.names?.[language] || item.product_name || item.name || t('kelvo.product');
  // The plus only opens the details, so its spoken label says that, together with the name that
  // tells one tile from the next.
  return (
    <View style={[shoppingStyles.tile, styles.card]}>
      {item.discovery_labels.length > 0 && <DiscoveryLabels source={item} language={language} stale={stale} />}
      <SourceThumbnail
        api={api}
        source={{ ...item, name }}
        kind="ZEMRA_OBSERVED"
        scopeKey={scope}
        enabled={enabled}
        held={stale}
        t={t}
        thumbnailHeight={112}
        tileFrame
        compact
      />
      <OrvaText style={[shoppingStyles.name, styles.name]}>{name}</OrvaText>
      {Boolean(item.observer_name) && <OrvaText style={kitStyles.muted}>{item.observer_name}</OrvaText>}
      {Boolean(item.source_place_label) && <OrvaText style={kitStyles.muted}>{item.source_place_label}</OrvaText>}
      <View style={shoppingStyles.priceRow}>
        <OrvaText style={shoppingStyles.price}>
          {[buyerAmount(item.observed_price, item.currency_code, language), shoppingUnit(item.unit, language)].join(
            ' / ',
          )}
        </OrvaText>
        <Pressable
          role="button"
          aria-label={dotted(t('kelvo.details'), name)}
          disabled={!canOpen}
          onPress={() => onOpen()}
          style={[shoppingStyles.add, !canOpen && shoppingStyles.faded]}
        >
          <OrvaIcon name="plus" size={20} />
        </Pressable>
      </View>
      {!canOpen && <OrvaText style={kitStyles.muted}>{shoppingCopy(language, 'limited')}</OrvaText>}
      {children}
    </View>
  );
}

export function ObservationFacts({
  value,
  language,
  t,
  stale = false,
}: {
  value: MarketObservation;
  language: AppLanguage;
  t: Translate;
  /**
   * Reaches only the labels; the other facts look the same when stale.
   */
  stale?: boolean;
}) {
  const { wholesale, safety, location_hint: hint } = value;
  const unit = shoppingUnit(value.unit, language);
  // Wholesale tiers go through this too, so a tier's price is shown for the same unit as the
  // observed price.
  const perUnit = (price: unknown) => `${amount(price, value.currency_code)} / ${unit}`;
  // Used twice: as the title of the least quantity and as the start of each tier's title, before
  // its number and unit.
  const from = foodText(language, 'minimum');
  // The test looks at the raw value and not at the text to show, because a text such as 'undefined
  // kg' would pass as known. Zero is known: a temperature of 0 gets its row, which a plain truth
  // test would drop. The title is also the key, so mapped rows are told apart by it, the tiers by
  // their least quantity.
  const whenKnown = (title: string, known: unknown, shown = known) =>
    known !== null && known !== undefined && known !== '' && <Value key={title} title={title} value={shown} />;
  // A missing packaging or condition becomes an empty string, for which `whenKnown` draws nothing.
  // The place falls back from its label to sector and row, and then to the word for unknown. A
  // tier passes its finished price text as the known value; that text is never empty, so each tier
  // gets a row.
  return (
    <>
      <DiscoveryLabels source={value} language={language} stale={stale} />
      <Value title={t('kelvo.market.observedPrice')} value={perUnit(value.observed_price)} />
      <Value title={foodText(language, 'quantitySeen')} value={observedQuantity(value, language)} />
      <Notice text={foodText(language, 'quantityHelp')} />
      {observationDetailKeys.map((field) =>
        whenKnown(observationDetailTitle(language, field), observationDetailValue(language, field, value[field] ?? '')),
      )}
      {Boolean(value.unit_definition) && <Notice text={value.unit_definition} />}
      <Value title={t('kelvo.map.observedAt')} value={businessDate(value.observed_at, language)} />
      <Value title={t('kelvo.expires')} value={businessDate(value.expires_at, language)} />
      <Value
        title={foodText(language, 'sourcePlace')}
        value={value.source_place_label || dotted(hint?.sector, hint?.row) || foodText(language, 'unknown')}
      />
      {whenKnown(
        sourceSessionTitle(language),
        value.source_session_until,
        businessDate(value.source_session_until, language),
      )}
      {whenKnown(from, wholesale?.minimum_quantity, `${wholesale?.minimum_quantity} ${unit}`)}
      {whenKnown(foodText(language, 'step'), wholesale?.step, `${wholesale?.step} ${unit}`)}
      {wholesale?.tiers.map((tier) => whenKnown(`${from} ${tier.minimum_quantity} ${unit}`, perUnit(tier.unit_price)))}
      {whenKnown(foodText(language, 'label'), safety?.label_reference)}
      {whenKnown(foodText(language, 'temperature'), safety?.temperature_c)}
      <Notice text={foodText(language, 'safetyHelp')} />
    </>
  );
}

/**
 * The name's margin of 4 adds to the card's gap of 2, so it stands 6 points under the picture and
 * the smaller texts follow closely.
 */
const styles = StyleSheet.create({ card: { gap: 2 }, name: { marginTop: 4 } });
