/*
 * Shows what was ordered in one portion: a row for each line with its title, requested quantity
 * and goods subtotal, then a total below. The rows and the total take their money from the same
 * helper, so both rest on the same amount and currency. The component keeps no state and works
 * anew from the lines at each render. The total row is exported because the cards of the order
 * list end with it as well.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { portionText } from './portion_copy';
import { exactTotal, lineTitle, quantityText } from './portion_display';
import type { PortionLine, SellerPortion } from './portion_records';

/**
 * Both parts may be undefined, since each level of the snapshot is optional. One line without a
 * subtotal is enough for exactTotal to give null.
 */
const shareOf = ({ snapshot }: PortionLine) => ({
  amount: snapshot?.quantity?.goods_subtotal,
  currency: snapshot?.snapshot?.currency_code,
});

type Props = { portion: Pick<SellerPortion, 'lines'>; language: AppLanguage; t: Translate };

export function BusinessPortionProducts({ portion: { lines }, language, t }: Props) {
  // Null when the lines have different currencies, when there are no lines or when a subtotal
  // isn't a string. The rows still appear then, and only the total row is left out.
  const total = exactTotal(lines.map(shareOf), language);
  return (
    <View>
      {lines.map((line) => (
        <View key={line.id} style={styles.line}>
          <OrvaIcon name="package" size={24} />
          <View style={businessStyles.filling}>
            <OrvaText style={styles.strong}>{lineTitle(line, language, t)}</OrvaText>
            <OrvaText style={businessStyles.label}>
              {quantityText(line.snapshot?.quantity?.requested_quantity, line.snapshot?.snapshot?.unit, language)}
            </OrvaText>
          </View>
          <OrvaText style={styles.strong}>
            {buyerAmount(shareOf(line).amount, shareOf(line).currency, language)}
          </OrvaText>
        </View>
      ))}
      {total ? <TotalRow title={portionText(language, 'total')} total={total} /> : null}
    </View>
  );
}

/**
 * Expects a total that is already formatted; callers check for null before they render it.
 */
export function TotalRow({ title, total }: { title: string; total: string }) {
  return (
    <View style={[businessStyles.value, styles.totalRow]}>
      <OrvaText style={[businessStyles.label, businessStyles.valueTitle]}>{title}</OrvaText>
      <OrvaText style={styles.total}>{total}</OrvaText>
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderColor: orvaColors.border,
  },
  strong: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
  totalRow: { paddingTop: 10 },
  total: { fontSize: 20, lineHeight: 28, fontWeight: '700' },
});
