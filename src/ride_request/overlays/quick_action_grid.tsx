import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useEffect, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, View } from 'react-native';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';
import type { QuickActionIcon, QuickActionKey } from './quick_action_entries';

export const QUICK_ACTION_LONG_PRESS_MS = 650;

export type QuickAction = {
  key: QuickActionKey;
  icon: QuickActionIcon;
  label: string;
  isActive: boolean;
  onPress?: () => void;
  onLongPress?: () => void;
};

const pulseSteps = [
  { toValue: 1, duration: 220, easing: Easing.out(Easing.cubic) },
  { toValue: 0, duration: 260, easing: Easing.inOut(Easing.cubic) },
  { toValue: 1, duration: 220, easing: Easing.out(Easing.cubic) },
  { toValue: 0, duration: 300, easing: Easing.inOut(Easing.cubic) },
];

export function QuickActionGrid({ actions, attention }: { actions: QuickAction[]; attention: boolean }) {
  const [pulse] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!attention) return;
    const run = Animated.sequence(pulseSteps.map((step) => Animated.timing(pulse, { ...step, useNativeDriver: true })));
    run.start();
    return () => {
      run.stop();
      pulse.setValue(0);
    };
  }, [attention, pulse]);

  const scale = pulse.interpolate({ inputRange: [0, 1], outputRange: [1, 1.045] });
  const translateY = pulse.interpolate({ inputRange: [0, 1], outputRange: [0, -2] });
  return (
    <View style={styles.grid}>
      {actions.map(({ key, icon, label, isActive, onPress, onLongPress }) => (
        <Animated.View key={key} style={[styles.cell, { transform: [{ translateY }, { scale }] }]}>
          <Pressable
            role="button"
            aria-label={label}
            aria-selected={isActive}
            onPress={onPress}
            onLongPress={onLongPress}
            delayLongPress={QUICK_ACTION_LONG_PRESS_MS}
            style={({ pressed }) => [styles.button, isActive && styles.active, pressed && onPress && styles.pressed]}
          >
            <MaterialIcons name={icon} size={18} color={isActive ? orvaTheme.accent : orvaTheme.textSoft} aria-hidden />
            <FittingText
              smallest={0.72}
              maxFontSizeMultiplier={1.3}
              style={[styles.label, isActive && styles.activeLabel]}
            >
              {label}
            </FittingText>
          </Pressable>
        </Animated.View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  cell: { flexGrow: 1, flexBasis: '30%' },
  button: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 6,
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  active: { borderColor: orvaTheme.accent, backgroundColor: orvaTheme.accentSoft },
  pressed: { opacity: 0.78, transform: [{ scale: 0.98 }] },
  label: { flexShrink: 1, color: orvaTheme.text, fontSize: 14, lineHeight: 19, fontWeight: '600' },
  activeLabel: { color: orvaTheme.accent },
});
