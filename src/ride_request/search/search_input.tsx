/*
 * Draws the destination field with its icon, clear button and a border that lights up on focus.
 * The text belongs to the caller: keystrokes and the clear button both report through
 * `onChangeText`, and the field shows what comes back as `value`. Focus is followed here, by
 * fading an accent border laid over the plain one. A press target fills the row behind the input,
 * so a tap on the icon or the padding focuses the field too.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { type RefObject, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';

const BORDER_FADE_MS = 150;

export function SearchInput({
  value,
  onChangeText,
  placeholder,
  inputRef,
}: {
  value: string;
  onChangeText: (text: string) => void;
  placeholder?: string;
  inputRef?: RefObject<TextInput | null>;
}) {
  const { t } = useLanguagePreference();
  // Hooks must run on every render, so this ref is made even when the caller brings one, which
  // then takes its place.
  const ownRef = useRef<TextInput>(null);
  const field = inputRef ?? ownRef;
  // Kept in state so that one value lasts as long as the field; a new one on each render would
  // jump back to 0 and lose the fade.
  const [accent] = useState(() => new Animated.Value(0));
  // Starting on a value that is still moving takes over from where it stands, so quick focus and
  // blur do not make the border jump.
  const fadeBorder = (toValue: number) =>
    Animated.timing(accent, {
      toValue,
      duration: BORDER_FADE_MS,
      easing: Easing.out(Easing.quad),
      useNativeDriver: true,
    }).start();
  // Serves as placeholder and as spoken name, since the placeholder is gone from sight once
  // something is typed.
  const text = placeholder ?? t('search.enterDestination');
  return (
    <View style={styles.row}>
      {/* Beside the field and not around it: a screen reader takes a button for one thing, whatever it holds. */}
      <Pressable
        role="button"
        aria-label={t('search.destinationInput')}
        onPress={() => field.current?.focus()}
        style={StyleSheet.absoluteFill}
      />
      <Animated.View style={[styles.accent, { opacity: accent }]} />
      <View style={styles.untouchable} aria-hidden>
        <MaterialIcons name="search" size={24} color={orvaTheme.textSecondary} />
      </View>
      <TextInput
        ref={field}
        value={value}
        onChangeText={onChangeText}
        onFocus={() => fadeBorder(1)}
        onBlur={() => fadeBorder(0)}
        placeholder={text}
        placeholderTextColor={orvaTheme.textSecondary}
        aria-label={text}
        autoCorrect={false}
        autoCapitalize="none"
        returnKeyType="search"
        style={styles.field}
      />
      {value === '' ? (
        <View style={[styles.slot, styles.untouchable]} />
      ) : (
        <Pressable
          role="button"
          aria-label={t('search.clear')}
          onPress={() => onChangeText('')}
          style={({ pressed }) => [styles.slot, pressed && styles.pressed]}
        >
          <Text maxFontSizeMultiplier={1.3} style={styles.clear}>
            ×
          </Text>
        </Pressable>
      )}
    </View>
  );
}

/**
 * `accent` fills the row inside its border, and the margin of -1 brings it out over that border.
 * `slot` is as wide empty as with the clear button, so the text keeps its width at the first
 * letter. `untouchable` lets taps on the icon and the empty slot through to the press target
 * behind. The outline of width 0 leaves the accent border as the one sign of focus.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 14,
    paddingRight: 4,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceRaised,
  },
  accent: {
    ...StyleSheet.absoluteFill,
    margin: -1,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1.5,
    borderColor: orvaTheme.accent,
    pointerEvents: 'none',
  },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    paddingHorizontal: 10,
    paddingVertical: 8,
    color: orvaTheme.text,
    fontSize: 17,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  slot: { width: 46, height: 46, alignItems: 'center', justifyContent: 'center', borderRadius: 23 },
  untouchable: { pointerEvents: 'none' },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  clear: { color: orvaTheme.text, fontSize: 26, lineHeight: 30 },
});
