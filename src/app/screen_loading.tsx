/*
 * Draws a centred spinner for two waits: a screen that is still loading, and the start of the app
 * before it has a page. Each wrapper asks the splash state whether to draw at all, so the spinner
 * gives way to the splash cover or to the first page.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isKelvoBuyer } from '../core_api/edition_profile';
import { useLanguagePreference } from '../localisation/language_preference';
import { useHasPage, useSplashCover } from '../toolkit/screen/splash_cover';
import { orvaColors } from '../visual_kit/shop/design_tokens';
import { orvaTheme } from '../visual_kit/theme';

export function ScreenLoading() {
  const { t } = useLanguagePreference();
  return !useSplashCover() && <Loading label={t('menu.loading')} />;
}

/** Stands behind the whole app until that draws a page: seen when the start outlasts the splash picture. */
export function StartLoading() {
  return !useHasPage() && <Loading />;
}

/**
 * Without a label the spinner is hidden from screen readers instead of being read out nameless.
 */
function Loading({ label }: { label?: string }) {
  return (
    <View style={styles.loading}>
      <ActivityIndicator
        size="large"
        color={isKelvoBuyer() ? orvaColors.text : orvaTheme.accent}
        aria-label={label}
        aria-hidden={!label}
      />
    </View>
  );
}

/**
 * Fills its parent but lets touches through to what lies beneath.
 */
const styles = StyleSheet.create({
  loading: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
});
