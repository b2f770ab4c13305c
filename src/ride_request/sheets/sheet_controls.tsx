import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { type ComponentProps, createContext, type ReactNode, use } from 'react';
import { ActivityIndicator, Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { UNSEEN_MS } from '../../platform/double_tap';
import { useJustChanged } from '../../toolkit/screen/just_changed';
import { orvaTheme } from '../../visual_kit/theme';

export type MaterialIconName = ComponentProps<typeof MaterialIcons>['name'];

const inks = { primary: orvaTheme.accentInk, quiet: orvaTheme.text, link: orvaTheme.accent } as const;

const MeaningJustChanged = createContext(false);

/** For a moment after `meaning` has changed, the buttons inside take no press: it was meant for the one that stood there. */
export function SheetMeaning({ meaning, children }: { meaning: string; children: ReactNode }) {
  const hasJustChanged = useJustChanged(meaning, false, UNSEEN_MS);
  return <MeaningJustChanged value={hasJustChanged}>{children}</MeaningJustChanged>;
}

/** The sheets' buttons: the step's main one, an outlined one, and a small one inside a row. */
export function SheetButton({
  label,
  name = label,
  variant = 'quiet',
  icon,
  disabled = false,
  busy = false,
  onPress,
  style,
}: {
  label: string;
  /** What screen readers call it, when not the label. */
  name?: string;
  variant?: keyof typeof inks;
  icon?: MaterialIconName;
  disabled?: boolean;
  busy?: boolean;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
}) {
  const isOff = disabled || !onPress;
  const isGreyed = isOff && variant === 'primary';
  const isDeaf = use(MeaningJustChanged);
  const ink = isGreyed ? orvaTheme.textSecondary : inks[variant];
  return (
    <Pressable
      role="button"
      aria-label={name}
      aria-disabled={isOff || isDeaf}
      aria-busy={busy}
      disabled={isOff || isDeaf}
      // A finger that was down already is heard in spite of "disabled".
      onPress={isDeaf ? undefined : onPress}
      style={({ pressed }) => [
        styles.button,
        styles[variant],
        pressed && styles.pressed,
        isOff && (isGreyed ? styles.greyed : styles.off),
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={ink} aria-hidden />
      ) : (
        icon && <MaterialIcons name={icon} size={20} color={ink} aria-hidden />
      )}
      <Text style={[styles.label, variant === 'primary' && styles.primaryLabel, { color: ink }]}>{label}</Text>
    </Pressable>
  );
}

/** Looks like a switch; the row around it is the control. */
export function SwitchDrawing({ on, dimmed = false }: { on: boolean; dimmed?: boolean }) {
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.track, on && styles.trackOn, dimmed && styles.trackDimmed]}
    >
      <View style={[styles.knob, on && styles.knobOn]} />
    </View>
  );
}

/** The round picture at the start of a row. */
export function RowIcon({
  name,
  color = orvaTheme.textSecondary,
  fill = 'rgba(145, 160, 178, 0.12)',
}: {
  name: MaterialIconName;
  color?: string;
  fill?: string;
}) {
  return (
    <View aria-hidden style={[styles.disc, { backgroundColor: fill }]}>
      <MaterialIcons name={name} size={20} color={color} />
    </View>
  );
}

export const sheetCard: ViewStyle = {
  borderRadius: orvaTheme.radius.md,
  borderWidth: 1,
  borderColor: orvaTheme.border,
  backgroundColor: orvaTheme.surfaceSoft,
};

export const highlighted: ViewStyle = {
  borderColor: orvaTheme.accent,
  backgroundColor: 'rgba(10, 52, 40, 0.9)',
};

const styles = StyleSheet.create({
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 6,
    borderRadius: 14,
    borderWidth: 1,
  },
  primary: { minHeight: 48, backgroundColor: orvaTheme.accent, borderColor: orvaTheme.accent },
  quiet: { backgroundColor: orvaTheme.surfaceSoft, borderColor: orvaTheme.outline },
  link: { minWidth: 44, marginRight: -8, paddingHorizontal: 8, borderColor: 'transparent' },
  pressed: { opacity: 0.78 },
  greyed: { backgroundColor: '#1B2B39', borderColor: orvaTheme.outline },
  off: { opacity: 0.55 },
  label: { flexShrink: 1, fontSize: 14, lineHeight: 18, fontWeight: '700', textAlign: 'center' },
  primaryLabel: { fontSize: 16, lineHeight: 20, fontWeight: '800' },
  track: {
    width: 44,
    height: 26,
    padding: 2,
    borderRadius: 13,
    borderWidth: 1,
    borderColor: 'rgba(145, 160, 178, 0.5)',
    backgroundColor: 'rgba(145, 160, 178, 0.18)',
  },
  trackOn: { borderColor: orvaTheme.accent, backgroundColor: orvaTheme.accent },
  trackDimmed: { opacity: 0.6 },
  knob: { width: 20, height: 20, borderRadius: 10, backgroundColor: '#C9D3DD' },
  knobOn: { backgroundColor: orvaTheme.accentInk, transform: [{ translateX: 18 }] },
  disc: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
});
