import { StyleSheet, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { controlLabel, MISSING } from '../format/labels';

export type ValueProps = {
  title: string;
  value: unknown;
  /** For a text that must be copied exactly, such as an account or a payment's reference. */
  literal?: boolean;
  /** These five say what the value is; only the business look reads them. */
  date?: boolean;
  timeZone?: string | null;
  zone?: boolean;
  userText?: boolean;
  reason?: boolean;
};

export function Value({ title, value, literal }: ValueProps) {
  const shopping = useShoppingLanguage();
  const text = String(value ?? '') || MISSING;
  return (
    <View style={shopping ? [s.row, styles.buyerRow] : styles.column}>
      <OrvaText style={[s.muted, shopping && styles.buyerTitle]}>{title}</OrvaText>
      <OrvaText selectable style={[s.text, shopping && styles.buyerValue]}>
        {literal ? text : controlLabel(text, shopping)}
      </OrvaText>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { marginVertical: 3 },
  buyerRow: { alignItems: 'baseline', justifyContent: 'flex-end', marginVertical: 3, rowGap: 0 },
  buyerTitle: { flex: 1, minWidth: 110 },
  buyerValue: { maxWidth: '65%', fontSize: 15, lineHeight: 21, textAlign: 'right' },
});
