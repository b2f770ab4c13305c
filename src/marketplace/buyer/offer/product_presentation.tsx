/*
 * Draws the page of one product with its photo, price, origin, quantity and details. The kind of
 * source splits the path: an observation gets a plain quantity field and a notice, anything else
 * gets step buttons, a money estimate and the note on limits. The quantity is a text held by the
 * owner; typing and stepping both go up through onQuantity and come back as a prop.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, listOf, textOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { SourceThumbnail } from '../../discovery/photos/source_thumbnail';
import { sourceTypeOf } from '../../discovery/sources/source_binding';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Blockers } from '../../ui_kit/controls/blockers';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { buyerAmount, shoppingUnit, withDecimalPoint } from '../../ui_kit/format/amounts';
import { cartCopy } from '../basket/cart_copy';
import { estimateCartMoney, stepCartQuantity } from '../basket/quantities';
import { offerDetailText } from './offer_copy';
import { productName, termsOf } from './offer_terms';
import { QuantityHint } from './quantity_hint';

type Props = {
  source: Fields;
  /**
   * Text as typed, so it may be empty or unfinished; the step and estimate helpers are given it as
   * it stands.
   */
  quantity: string;
  onQuantity: (quantity: string) => void;
  language: AppLanguage;
  api: KelvoAPI;
  /**
   * Handed to the photo as its scope key and to the details section as its identity, so both
   * follow the same string.
   */
  scope: string;
  /**
   * When false, neither step button has a next quantity, so both are disabled and faded.
   */
  enabled: boolean;
  /** Apart from `enabled`, so that the photo stays while the page reads. */
  mediaEnabled: boolean;
  t: Translate;
  /**
   * Goes into the section about the product that closes the page.
   */
  children?: ReactNode;
};

function Stepper({ source, quantity, onQuantity, language, enabled, t }: Props) {
  const step = (direction: 1 | -1) => {
    // Worked out while drawing, so the quantity that a press sends is the one that decided whether
    // the button is enabled. With no next quantity in this direction the button fades and does
    // nothing.
    const next = enabled ? stepCartQuantity(termsOf(source), quantity, direction) : null;
    return (
      <Pressable
        role="button"
        aria-label={cartCopy(language, direction > 0 ? 'more' : 'less')}
        disabled={!next}
        onPress={() => next && onQuantity(next)}
        style={[styles.step, !next && styles.off]}
      >
        <OrvaIcon name={direction > 0 ? 'plus' : 'minus'} size={20} />
      </Pressable>
    );
  };
  return (
    <View style={styles.stepper}>
      {step(-1)}
      <OrvaTextInput
        aria-label={t('kelvo.quantity')}
        inputMode="decimal"
        value={quantity}
        onChangeText={(typed) => onQuantity(withDecimalPoint(typed))}
        style={styles.quantity}
      />
      <OrvaText style={kitStyles.muted}>{shoppingUnit(source.unit, language)}</OrvaText>
      {step(1)}
    </View>
  );
}

function OfferQuantity(props: Props) {
  const { source, quantity, language } = props;
  // Null when there is no sum to give for this quantity; the money row is then left out rather
  // than shown as zero.
  const estimate = estimateCartMoney(termsOf(source), quantity);
  return (
    <>
      <OrvaText style={kitStyles.text}>{offerDetailText(language, 'quantity')}</OrvaText>
      <Stepper {...props} />
      <QuantityHint source={source} quantity={quantity} language={language} />
      {source.unit === 'kg' && <OrvaText style={kitStyles.muted}>{offerDetailText(language, 'weight')}</OrvaText>}
      {estimate !== null && (
        <MoneyRow
          strong
          title={offerDetailText(language, 'estimate')}
          value={buyerAmount(estimate, source.currency_code, language)}
        />
      )}
      <OrvaText style={kitStyles.muted}>{offerDetailText(language, 'limits')}</OrvaText>
    </>
  );
}

/** A seller's offer, or what a market shopper saw at a stall. */
export function BuyerProductPresentation(props: Props) {
  const { source, quantity, onQuantity, language, api, scope, mediaEnabled, t, children } = props;
  const kind = sourceTypeOf(source);
  // Decides which price field, title and quantity control are used below. Any other kind is drawn
  // as a seller's offer.
  const observed = kind === 'ZEMRA_OBSERVED';
  // Also handed to the photo in place of the source's own name, so the two can't differ.
  const name = productName(source, language, t);
  const price = buyerAmount(observed ? source.observed_price : source.unit_price, source.currency_code, language);
  const perUnit = `${price} / ${shoppingUnit(source.unit, language)}`;
  const priceLine = observed ? `${perUnit} · ${offerDetailText(language, 'observation')}` : perUnit;
  // The person comes first, then the place. Blank parts are filtered out before joining, so with
  // only a market known the line is just its name, without a separator.
  const origin = [source.seller_name || source.observer_name, source.market_name || source.venue_name];
  return (
    <View style={styles.page}>
      <Blockers values={listOf(source.blockers)} language={language} t={t} />
      <SourceThumbnail
        hero
        thumbnailHeight={224}
        api={api}
        source={{ ...source, name }}
        kind={kind}
        scopeKey={scope}
        enabled={mediaEnabled}
        t={t}
      />
      {observed && <OrvaText style={kitStyles.title}>{name}</OrvaText>}
      <OrvaText style={kitStyles.heading}>{priceLine}</OrvaText>
      <OrvaText style={kitStyles.muted}>{origin.map(textOf).filter(Boolean).join(' · ')}</OrvaText>
      {observed ? (
        <>
          <Field
            number
            title={t('kelvo.quantity')}
            value={quantity}
            onChange={(typed) => onQuantity(withDecimalPoint(typed))}
          />
          <QuantityHint source={source} quantity={quantity} language={language} />
          <Notice text={t('kelvo.map.observationHonesty')} />
        </>
      ) : (
        <OfferQuantity {...props} />
      )}
      <DetailDisclosure title={shoppingCopy(language, 'aboutProduct')} identity={scope}>
        {children}
      </DetailDisclosure>
    </View>
  );
}

/**
 * The step buttons keep a fixed 52 by 52 while the input takes the rest of the row; its minWidth
 * of 0 lets it shrink when the row is narrow.
 */
const styles = StyleSheet.create({
  page: { gap: 10 },
  stepper: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
  },
  step: { width: 52, height: 52, alignItems: 'center', justifyContent: 'center' },
  off: { opacity: 0.35 },
  quantity: { flex: 1, minWidth: 0, minHeight: 48, textAlign: 'center', fontSize: 18, color: orvaColors.text },
});
