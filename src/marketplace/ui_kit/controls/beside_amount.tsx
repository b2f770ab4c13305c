import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

type Props = { amount: string; strong?: boolean; children: ReactNode };

/** Words with an amount at their end. Where it would leave them too little room, it takes a line of its own. */
export function BesideAmount({ amount, strong = false, children }: Props) {
  return (
    <View style={styles.row}>
      <View style={styles.words}>{children}</View>
      <OrvaText style={[styles.amount, strong && styles.strong]}>{amount}</OrvaText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 2 },
  // The longest words of a seller's name just fit.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 140 },
  amount: { marginLeft: 'auto', fontSize: 15, lineHeight: 22, textAlign: 'right' },
  strong: { fontWeight: '600' },
});
