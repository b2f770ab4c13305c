/*
 * Draws the rows of a search, found or chosen earlier, or a message in their place when nothing
 * was found. Which of these applies is decided by the caller, and a pressed row is handed back to
 * it whole. The style of the message is exported, so that other notices of the search look alike.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { FlatList, Pressable, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';
import type { SearchRow } from './destination_search';

/** Stands in place of the rows, on a ground of its own: the screen's background is too lively to read from. */
export const searchMessage: TextStyle = {
  padding: 16,
  borderRadius: orvaTheme.radius.md,
  borderWidth: 1,
  borderColor: orvaTheme.border,
  backgroundColor: orvaTheme.surface,
  color: orvaTheme.textSoft,
  fontSize: 15,
  lineHeight: 21,
  textAlign: 'center',
};

/**
 * With `handled`, a tap on a row counts while the keyboard is up; by default the first tap would
 * merely close it. Dragging the list puts the keyboard away.
 */
export function ResultsList({
  results,
  showEmpty,
  onPressItem,
}: {
  /**
   * Ids must differ within the list, as they are its keys.
   */
  results: SearchRow[];
  /**
   * Not the same as having no rows: a search that waits or has failed has none either and must not
   * claim that nothing was found.
   */
  showEmpty: boolean;
  onPressItem: (row: SearchRow) => void;
}) {
  if (showEmpty) return <EmptyState />;
  return (
    <FlatList
      data={results}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <ResultItem item={item} onPress={onPressItem} />}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      style={styles.list}
      contentContainerStyle={styles.rows}
    />
  );
}

export function EmptyState() {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.empty}>
      <Text accessibilityLiveRegion="polite" style={searchMessage}>
        {t('search.noResults')}
      </Text>
    </View>
  );
}

/**
 * Both texts are cut to one line, while the spoken label carries them in full.
 */
export function ResultItem({ item, onPress }: { item: SearchRow; onPress: (row: SearchRow) => void }) {
  return (
    <Pressable
      role="button"
      aria-label={`${item.title}, ${item.subtitle}`}
      onPress={() => onPress(item)}
      style={({ pressed }) => [styles.item, pressed && styles.pressed]}
    >
      <MaterialIcons name="place" size={24} color={orvaTheme.accent} aria-hidden />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.title}>
          {item.title}
        </Text>
        <Text numberOfLines={1} style={styles.subtitle}>
          {item.subtitle}
        </Text>
      </View>
    </Pressable>
  );
}

/**
 * `texts` takes the width that the icon leaves over, which gives long lines an edge to be cut at.
 * The space between rows is a gap of the content container, so none is added before the first.
 */
const styles = StyleSheet.create({
  list: { flex: 1 },
  rows: { gap: 8, paddingBottom: 12 },
  empty: { flex: 1 },
  item: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  pressed: { backgroundColor: orvaTheme.surfacePressed, transform: [{ scale: 0.98 }] },
  texts: { flex: 1, gap: 2 },
  title: { color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '700' },
  subtitle: { color: orvaTheme.textSecondary, fontSize: 14, lineHeight: 19 },
});
