/*
 * Stacks a picture, a title, an optional text and the caller's own children in an `OrvaCard`.
 * `compact` reduces the padding and the picture's height but leaves the texts at their size.
 */
import type { ReactNode } from 'react';
import { Image, type ImageSourcePropType, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { OrvaCard } from './card';
import { orvaTheme } from './theme';

export function OrvaEmptyState({
  image,
  title,
  body,
  children,
  compact = false,
  style,
}: {
  image: ImageSourcePropType;
  title: string;
  /**
   * When it is missing or empty no `Text` is drawn, so its top margin takes no room either.
   */
  body?: string;
  children?: ReactNode;
  compact?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <OrvaCard style={[styles.card, compact && styles.compactCard, style]}>
      <Image
        source={image}
        style={[styles.image, compact && styles.compactImage]}
        resizeMode="contain"
        accessible={false}
        aria-hidden
      />
      <Text style={styles.title}>{title}</Text>
      {body ? <Text style={styles.body}>{body}</Text> : null}
      {children}
    </OrvaCard>
  );
}

/**
 * The negative margins pull the neighbours closer: the picture takes 190 - 6 - 10 = 174 of the
 * height, or 126 - 16 = 110 when compact.
 */
const styles = StyleSheet.create({
  card: { padding: 18, alignItems: 'center', overflow: 'hidden' },
  compactCard: { padding: 14 },
  image: { width: '100%', height: 190, marginTop: -6, marginBottom: -10 },
  compactImage: { height: 126 },
  title: { fontSize: 18, fontWeight: '900', textAlign: 'center', color: orvaTheme.text },
  body: {
    marginTop: 7,
    fontSize: 13,
    lineHeight: 19,
    fontWeight: '700',
    textAlign: 'center',
    color: orvaTheme.textSecondary,
  },
});
