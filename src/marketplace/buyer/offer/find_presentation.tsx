import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { shoppingUnit, withDecimalPoint } from '../../ui_kit/format/amounts';
import { buyerFindText, offerDetailText } from './offer_copy';

type Typed = { description: string; requested_quantity: string; maximum: string };
type Props = Typed & {
  language: AppLanguage;
  unit: string;
  currency: string;
  onChange: (change: Partial<Typed>) => void;
};

/** Asks a market shopper to find something, up to a price. */
export function BuyerFindProductPresentation({ language, unit, currency, onChange, ...typed }: Props) {
  const unitTitle = buyerFindText(language, 'unit');
  return (
    <View style={styles.form}>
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
      <OrvaText style={[s.muted, styles.currency]}>{currency}</OrvaText>
      <Notice text={buyerFindText(language, 'notice')} />
    </View>
  );
}

const styles = StyleSheet.create({ form: { gap: 10 }, currency: { textAlign: 'right' } });
