/*
 * Draws the passenger's four menu figures as two rows of two equal panels. The texts come ready
 * made from the menu rules, so nothing is formatted or decided here. Only the bonus panel reacts
 * to a press, which it hands to the caller.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { FittingText } from '../../platform/fitting_text';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import type { MenuFigure, menuFigures } from './menu_rules';

export function Figures({
  figures: { rating, cancelRate, rides, bonus },
  onOpenWallet,
}: {
  /**
   * Taken from the rule's return type, so a figure renamed or dropped there fails to compile here.
   */
  figures: ReturnType<typeof menuFigures>;
  onOpenWallet: () => void;
}) {
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Figure {...rating} />
        </View>
        <View style={styles.half}>
          <Figure {...cancelRate} />
        </View>
      </View>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Figure {...rides} />
        </View>
        <Pressable
          role="button"
          aria-label={bonus.label}
          accessibilityHint={bonus.value}
          onPress={onOpenWallet}
          style={({ pressed }) => [styles.half, pressed && styles.pressed]}
        >
          <Figure {...bonus} accent />
        </Pressable>
      </View>
    </>
  );
}

function Figure({ label, value, note, accent }: MenuFigure & { accent?: boolean }) {
  return (
    <OrvaPanel accent={accent} style={styles.figure}>
      <Text style={orvaText.label}>{label}</Text>
      <FittingText smallest={0.6} style={styles.value}>
        {value}
      </FittingText>
      <Text style={[orvaText.detail, styles.note]}>{note}</Text>
    </OrvaPanel>
  );
}

/**
 * Equal flex gives both halves of a row the same width, and the growing panel fills the height
 * when its neighbour's note is longer. Notes are capitalised only in display: "temporarily
 * blocked" stays lower case in the data.
 */
const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 12 },
  half: { flex: 1 },
  pressed: { opacity: 0.75 },
  figure: { flexGrow: 1, gap: 4, padding: 14 },
  value: { color: orvaTheme.text, fontSize: 22, fontWeight: '900' },
  note: { fontSize: 12, lineHeight: 16, textTransform: 'capitalize' },
});
