/*
 * Sets a title and an amount on one baseline, with a strong variant for emphasis. The amount
 * arrives as a finished string, so rounding and currency are the caller's concern.
 */
import { StyleSheet, View } from 'react-native';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

export function MoneyRow({ title, value, strong = false }: { title: string; value: string; strong?: boolean }) {
  return (
    <View style={styles.row}>
      <OrvaText style={[styles.title, strong && styles.strongTitle]}>{title}</OrvaText>
      <OrvaText style={[styles.value, strong && styles.strongValue]}>{value}</OrvaText>
    </View>
  );
}

/**
 * The title takes the free width and the value stops at 58% of the row, so a long amount can't
 * push the title out.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  title: { flex: 1, fontSize: 14, lineHeight: 21 },
  value: { maxWidth: '58%', fontSize: 14, lineHeight: 21, fontWeight: '600', textAlign: 'right' },
  strongTitle: { fontWeight: '700' },
  strongValue: { fontSize: 18, lineHeight: 26, fontWeight: '700' },
});
