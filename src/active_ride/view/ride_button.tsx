import { createContext, type ReactNode, use } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { FittingText } from '../../platform/fitting_text';
import { untouchable, useJustChanged } from '../../toolkit/screen/just_changed';
import { orvaTheme, rideColors } from '../../visual_kit/theme';

const TONES = {
  green: { fill: orvaTheme.accent, edge: orvaTheme.accent, ink: rideColors.surface },
  grey: { fill: rideColors.raised, edge: rideColors.line, ink: orvaTheme.text },
  muted: { fill: 'transparent', edge: rideColors.line, ink: '#AEB9C7' },
  dark: { fill: rideColors.surface, edge: rideColors.edge, ink: orvaTheme.text },
  light: { fill: rideColors.light, edge: rideColors.light, ink: rideColors.surface },
  blue: { fill: '#1565C0', edge: '#1565C0', ink: orvaTheme.textStrong },
  red: { fill: '#C62828', edge: '#C62828', ink: orvaTheme.textStrong },
  redTint: { fill: '#33161D', edge: '#8F2D33', ink: '#FFB4B4' },
} as const;

type Feel = { pressed: ViewStyle; disabled: ViewStyle };

const IN_SHEET: Feel = { pressed: { opacity: 0.92, transform: [{ scale: 0.97 }] }, disabled: { opacity: 0.45 } };
export const onCard = (disabledOpacity: number): Feel => ({
  pressed: { opacity: 0.84 },
  disabled: { opacity: disabledOpacity },
});

/** Changes whenever the buttons inside may move by themselves. */
export const ButtonsPlace = createContext('');

export function RideButton({
  label,
  name = label,
  onPress,
  tone = 'grey',
  disabled = false,
  costs = false,
  oneLine = false,
  feel = IN_SHEET,
  style,
  children,
}: {
  label: string;
  /** For screen readers, where the label isn't enough. */
  name?: string;
  onPress: () => unknown;
  tone?: keyof typeof TONES;
  disabled?: boolean;
  /** Money or the ride, and asks nothing: it takes no press before anybody can have seen that it stands there. */
  costs?: boolean;
  /** The letters shrink until the label fits. */
  oneLine?: boolean;
  feel?: Feel;
  style?: StyleProp<ViewStyle>;
  /** Stands after the label. */
  children?: ReactNode;
}) {
  const { fill, edge, ink } = TONES[tone];
  const place = use(ButtonsPlace);
  const isUnseen = useJustChanged(costs ? place : '', costs);
  const letters = [styles.label, { color: ink }];
  return (
    <Pressable
      role="button"
      aria-label={name}
      disabled={disabled}
      onPress={(event) => {
        // Android ends a touch on the view that it began on: it was meant for what stood there. A screen reader has none.
        if (!isUnseen || !event?.nativeEvent.touches) void onPress();
      }}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: fill, borderColor: edge },
        style,
        disabled ? feel.disabled : pressed && feel.pressed,
        isUnseen && untouchable,
      ]}
    >
      {oneLine ? (
        <FittingText smallest={0.6} style={letters}>
          {label}
        </FittingText>
      ) : (
        <Text style={letters}>{label}</Text>
      )}
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 14,
    borderWidth: 1,
  },
  label: { flexShrink: 1, fontSize: 14, fontWeight: '800', textAlign: 'center' },
});
