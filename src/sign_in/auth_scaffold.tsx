/*
 * Draws the frame of a sign-in screen: a picture dimmed by a veil and, over it, a scroll view with
 * a header row and the caller's content. The picture layer lies outside the safe area and the
 * scroll view, so it reaches the edges of the screen and stays still while the content moves. It
 * takes no touches and is hidden from screen readers. The component keeps no state.
 */
import type { ReactNode } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { ORVA_AUTH_COLORS } from './auth_colors';

/**
 * The path has to stay a literal string, because the bundler resolves image requires at build
 * time.
 */
const background = require('../../assets/design/orva-passenger-v2/orva-midnight-background.png');
const mark = require('../../assets/splash.png');

/** A whole screen between the start and the home screen. What doesn't fit, on a small phone or in large text, scrolls. */
export function OrvaAuthScaffold({
  title = '',
  centered = false,
  children,
}: {
  /**
   * Without a title no heading is drawn; the header row still keeps its minimum height of 72.
   */
  title?: string;
  /** Puts short content in the middle of the room below the header. */
  centered?: boolean;
  children: ReactNode;
}) {
  // Centring works because both the scroll content and the form grow. In a room 700 high the
  // header takes 72 and the bottom padding 18, so the form gets 610 and short content sits in the
  // middle of that. Taller content makes the form grow past it, and the page scrolls.
  return (
    <View style={styles.screen}>
      <View style={styles.background} aria-hidden importantForAccessibility="no-hide-descendants">
        <Image source={background} style={styles.picture} resizeMode="cover" accessible={false} />
        <View style={styles.veil} />
      </View>
      <SafeAreaView style={styles.screen}>
        <ScrollView
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
          overScrollMode="never"
          bounces={false}
          showsVerticalScrollIndicator={false}
        >
          <View style={styles.header}>
            <Image source={mark} style={styles.mark} resizeMode="contain" accessible={false} aria-hidden />
            {title !== '' && (
              <Text role="heading" style={styles.title}>
                {title}
              </Text>
            )}
          </View>
          <View style={[styles.form, centered && styles.centered]}>{children}</View>
        </ScrollView>
      </SafeAreaView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  background: { ...StyleSheet.absoluteFill, backgroundColor: ORVA_AUTH_COLORS.graphiteDeep, pointerEvents: 'none' },
  picture: { width: '100%', height: '100%' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.18)' },
  content: { flexGrow: 1, width: '100%', maxWidth: 480, alignSelf: 'center', paddingHorizontal: 18, paddingBottom: 18 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 72 },
  mark: { width: 64, height: 64, marginLeft: -12 },
  title: {
    flexShrink: 1,
    color: ORVA_AUTH_COLORS.gold,
    fontSize: 28,
    lineHeight: 36,
    textShadowColor: 'rgba(0, 0, 0, 0.6)',
    textShadowOffset: { width: 0, height: 2 },
    textShadowRadius: 8,
  },
  form: { flexGrow: 1, gap: 12 },
  centered: { justifyContent: 'center' },
});
