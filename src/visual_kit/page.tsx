/*
 * The frame of a page: background, safe area, scrolling column and loading states. `OrvaPage` and
 * `OrvaLoadingScreen` both build on `OrvaScreen`, so the room for the phone's bars is kept in one
 * place.
 */
import type { ReactNode, Ref } from 'react';
import { ActivityIndicator, ScrollView, type ScrollViewProps, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useLanguagePreference } from '../localisation/language_preference';
import { OrvaBackgroundLayer } from './background_layer';
import { orvaText } from './text_styles';
import { orvaTheme } from './theme';

/** The background and the room between the phone's bars. A long list goes in here, with `orvaPageContent`. */
export function OrvaScreen({ children, plain = false }: { children: ReactNode; plain?: boolean }) {
  // The insets are margins of the inner view only, so the background still reaches under the bars
  // while the content stays between them.
  const { top, bottom } = useSafeAreaInsets();
  return (
    <View style={styles.fill}>
      {!plain && <OrvaBackgroundLayer />}
      <View style={[styles.fill, { marginTop: top, marginBottom: bottom }]}>{children}</View>
    </View>
  );
}

/** A screen that is one scrolling column of cards. `overlay` lies over it and doesn't scroll. */
export function OrvaPage({
  children,
  overlay,
  refreshControl,
  scrollRef,
  plain,
}: {
  children: ReactNode;
  /** Without the picture behind it. */
  plain?: boolean;
  overlay?: ReactNode;
  refreshControl?: ScrollViewProps['refreshControl'];
  scrollRef?: Ref<ScrollView>;
}) {
  // `overlay` comes after the scroll view, so it is drawn above it and stays inside the insets. It
  // must position itself absolutely, or it takes height from the column.
  return (
    <OrvaScreen plain={plain}>
      <ScrollView
        ref={scrollRef}
        contentContainerStyle={orvaPageContent}
        keyboardShouldPersistTaps="handled"
        refreshControl={refreshControl}
      >
        {children}
      </ScrollView>
      {overlay}
    </OrvaScreen>
  );
}

/** A spinner among a page's cards. */
export function OrvaLoading({ text }: { text?: string }) {
  // Without `text` the spinner stands alone, and a screen reader gets the translated word for
  // loading.
  const { t } = useLanguagePreference();
  return (
    <View style={styles.loading}>
      <ActivityIndicator size="large" color={orvaTheme.accent} aria-label={text ?? t('menu.loading')} />
      {text ? <Text style={[orvaText.detail, styles.centred]}>{text}</Text> : null}
    </View>
  );
}

export function OrvaLoadingScreen({ text }: { text: string }) {
  return (
    <OrvaScreen>
      <View style={[styles.fill, styles.middle]}>
        <OrvaLoading text={text} />
      </View>
    </OrvaScreen>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  middle: { justifyContent: 'center' },
  content: { width: '100%', maxWidth: 640, alignSelf: 'center', padding: 16, paddingBottom: 28, gap: 12 },
  loading: { alignItems: 'center', gap: 12, padding: 24 },
  centred: { textAlign: 'center' },
});

/**
 * For the content container of a list that scrolls itself. On a screen 360 wide the cards get 328;
 * at 700 the column stops at 640 and is centred.
 */
export const orvaPageContent = styles.content;
