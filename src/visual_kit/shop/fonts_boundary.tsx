import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { AppLanguage } from '../../localisation/languages';
import { loadFont } from '../../platform/fonts';
import { useSplashEnd } from '../../toolkit/screen/splash_cover';
import { type OrvaFace, orvaColors, orvaMetrics } from './design_tokens';
import { presentationText } from './presentation_texts';

const orvaFonts = (): Record<OrvaFace, number> => ({
  NotoSansRegular: require('@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf'),
  NotoSansMedium: require('@expo-google-fonts/noto-sans/500Medium/NotoSans_500Medium.ttf'),
  NotoSansSemiBold: require('@expo-google-fonts/noto-sans/600SemiBold/NotoSans_600SemiBold.ttf'),
  NotoSansBold: require('@expo-google-fonts/noto-sans/700Bold/NotoSans_700Bold.ttf'),
});

/** Draws nothing of its content before the shop's faces are there. */
export function OrvaFontsBoundary({
  children,
  enabled = true,
  language = 'en',
}: {
  children: ReactNode;
  enabled?: boolean;
  language?: AppLanguage;
}) {
  const [attempt, setAttempt] = useState(0);
  if (!enabled) return children;
  return (
    <FontLoad key={attempt} language={language} retry={() => setAttempt(attempt + 1)}>
      {children}
    </FontLoad>
  );
}

function FontLoad({ children, language, retry }: { children: ReactNode; language: AppLanguage; retry: () => void }) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  useEffect(() => {
    Promise.all(Object.entries(orvaFonts()).map(([family, file]) => loadFont(family, file))).then(
      () => setState('loaded'),
      () => setState('failed'),
    );
  }, []);
  if (state === 'loaded') return children;
  return (
    <SafeAreaView style={styles.page}>
      {state === 'loading' ? (
        <ActivityIndicator
          size="large"
          color={orvaColors.text}
          aria-label={presentationText(language, 'loadingPresentation')}
        />
      ) : (
        <Failure language={language} retry={retry} />
      )}
    </SafeAreaView>
  );
}

function Failure({ language, retry }: { language: AppLanguage; retry: () => void }) {
  useSplashEnd();
  const retryLabel = presentationText(language, 'retryPresentation');
  return (
    <>
      <Text role="alert" accessibilityLiveRegion="assertive" style={styles.text}>
        {presentationText(language, 'fontLoadFailed')}
      </Text>
      <Pressable role="button" aria-label={retryLabel} onPress={retry} style={styles.button}>
        <Text style={styles.text}>{retryLabel}</Text>
      </Pressable>
    </>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    justifyContent: 'center',
    gap: 16,
    padding: orvaMetrics.pageMargin,
    backgroundColor: orvaColors.canvas,
  },
  text: { color: orvaColors.text, fontSize: 16, textAlign: 'center' },
  button: {
    minHeight: orvaMetrics.control,
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: orvaColors.accent,
  },
});
