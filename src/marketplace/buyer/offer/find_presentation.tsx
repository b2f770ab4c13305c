/*
 * Draws a controlled form: it keeps no state, shows the typed texts it is given and hands edits to
 * onChange. The product comes from source, which gives the heading, the unit and the basis of the
 * quantity hint. Quantity and price pass through withDecimalPoint on their way up, while the
 * description goes up as typed. A price that can't be used brings a message but doesn't stop the
 * typing.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, textOf } from '../../../toolkit/lenient_values';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingUnit, withDecimalPoint } from '../../ui_kit/format/amounts';
import { buyerFindText, offerDetailText } from './offer_copy';
import { isPricePossible, productName } from './offer_terms';
import { QuantityHint } from './quantity_hint';

/**
 * Texts rather than numbers, so that a half-typed amount or an empty field can be held as it is.
 */
type Typed = { description: string; requested_quantity: string; maximum: string };
type Props = Typed & {
  language: AppLanguage;
  /** The product to find. */
  source: Fields;
  currency: string;
  t: Translate;
  /**
   * Receives just the field that was edited, for example { maximum: '20' }, so the owner has to
   * merge it with the other two.
   */
  onChange: (change: Partial<Typed>) => void;
};

/** Asks a market shopper for one of a product's kinds, up to a price. The description doesn't choose another product. */
export function BuyerFindProductPresentation({ language, source, currency, t, onChange, ...typed }: Props) {
  // The single option of the disabled select below: the request stays in the product's own unit,
  // which can't be changed here.
  const unit = textOf(source.unit);
  const unitTitle = buyerFindText(language, 'unit');
  // An empty maximum shows no error, because nothing has been entered yet.
  return (
    <View style={styles.form}>
      <OrvaText role="heading" style={kitStyles.title}>
        {productName(source, language, t)}
      </OrvaText>
      <Field
        multiline
        title={buyerFindText(language, 'description')}
        value={typed.description}
        onChange={(description) => onChange({ description })}
      />
      <Field
        number
        title={offerDetailText(language, 'quantity')}
        value={typed.requested_quantity}
        onChange={(text) => onChange({ requested_quantity: withDecimalPoint(text) })}
      />
      <QuantityHint source={source} quantity={typed.requested_quantity} language={language} />
      <CompactSelect
        enabled={false}
        title={unitTitle}
        placeholder={unitTitle}
        value={unit}
        options={[{ value: unit, label: shoppingUnit(unit, language) }]}
        onChange={() => {}}
      />
      <Field
        number
        title={buyerFindText(language, 'maximum')}
        value={typed.maximum}
        onChange={(text) => onChange({ maximum: withDecimalPoint(text) })}
      />
      {typed.maximum !== '' && !isPricePossible(typed.maximum) && (
        <OrvaText accessibilityLiveRegion="polite" style={kitStyles.error}>
          {buyerFindText(language, 'price')}
        </OrvaText>
      )}
      <OrvaText style={[kitStyles.muted, styles.currency]}>{currency}</OrvaText>
      <Notice text={buyerFindText(language, 'notice')} />
    </View>
  );
}

const styles = StyleSheet.create({ form: { gap: 10 }, currency: { textAlign: 'right' } });
