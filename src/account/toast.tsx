/*
 * Holds one short message in state and returns the functions that show it together with the
 * element that displays it. Showing a message sets the text and starts a timer that sets it back
 * to null. While the text is null, bar is false, which React renders as nothing.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { fillText } from '../localisation/fill_text';
import { useLanguagePreference } from '../localisation/language_preference';
import type { TextKey } from '../localisation/text_keys';
import { orvaText } from '../visual_kit/text_styles';
import { orvaTheme } from '../visual_kit/theme';

const TOAST_MS = 1800;

/** A short word at the bottom of a page: hand `bar` to the page as its overlay. */
export function useToast() {
  const { t } = useLanguagePreference();
  const [text, setText] = useState<string | null>(null);
  // Made once by the lazy initialiser and never replaced, so the effect below cleans up only on
  // unmount.
  const [timers] = useState(() => new Set<ReturnType<typeof setTimeout>>());
  useEffect(() => () => timers.forEach(clearTimeout), [timers]);

  function show(shown: string): void {
    setText(shown);
    timers.add(setTimeout(() => setText(null), TOAST_MS));
  }

  return {
    show,
    // The label is translated first and then put into the sentence.
    showComingSoon: (labelKey: TextKey) => show(fillText(t('settings.comingSoon'), { label: t(labelKey) })),
    bar: text !== null && (
      <View style={styles.bar}>
        <Text role="alert" accessibilityLiveRegion="polite" style={[orvaText.body, styles.text]}>
          {text}
        </Text>
      </View>
    ),
  };
}

/**
 * With pointerEvents set to none, touches pass through the bar to what lies beneath.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: 16,
    right: 16,
    bottom: 20,
    padding: 14,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: '#132D3D',
    pointerEvents: 'none',
    ...orvaTheme.shadow.card,
  },
  text: { fontWeight: '700', textAlign: 'center' },
});
