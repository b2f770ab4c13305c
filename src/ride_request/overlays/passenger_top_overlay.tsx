import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useAvatarPicture } from '../../visual_kit/avatar_picture';
import { orvaTheme } from '../../visual_kit/theme';
import { PassengerSearchCard } from './passenger_search_card';

/** The passenger's own card over the map; touches beside what it draws reach the map. */
export function PassengerTopOverlay({
  passengerName,
  ratingText = '★ —',
  avatarUrl,
  showSearch = true,
  onPressSearch,
  children,
}: {
  passengerName: string;
  ratingText?: string | null;
  avatarUrl?: string | null;
  showSearch?: boolean;
  onPressSearch?: () => void;
  children?: ReactNode;
}) {
  const { t } = useLanguagePreference();
  const insets = useSafeAreaInsets();
  const picture = useAvatarPicture(avatarUrl?.trim() ?? '').source;
  return (
    <View style={[styles.place, { top: Math.max(12, insets.top + 10) }]}>
      <View accessible style={styles.profile}>
        <View style={styles.avatar} aria-hidden>
          {picture ? (
            <Image source={{ uri: picture }} style={styles.picture} accessible={false} />
          ) : (
            <Text maxFontSizeMultiplier={1.2} style={styles.initials}>
              {passengerInitials(passengerName)}
            </Text>
          )}
        </View>
        <Text numberOfLines={1} style={styles.name}>
          {passengerName}
        </Text>
        <View style={styles.rating}>
          <Text numberOfLines={1} style={styles.ratingText}>
            {ratingText}
          </Text>
        </View>
      </View>
      {showSearch && <PassengerSearchCard title={t('home.chooseDestination')} onPress={onPressSearch} />}
      {children}
    </View>
  );
}

export function passengerInitials(name: string): string {
  const letters = name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0]?.toUpperCase());
  return letters.join('') || 'FI';
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 14, right: 14, zIndex: 1100, gap: 10, pointerEvents: 'box-none' },
  profile: {
    alignSelf: 'flex-start',
    maxWidth: 330,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 7,
    paddingRight: 10,
    borderRadius: orvaTheme.radius.pill,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceRaised,
    ...orvaTheme.shadow.card,
  },
  avatar: {
    width: 42,
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 21,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: '#0D2B2A',
  },
  picture: { width: '100%', height: '100%' },
  initials: { color: orvaTheme.accentStrong, fontSize: 15, fontWeight: '800' },
  name: { flexShrink: 1, color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '700' },
  rating: {
    minHeight: 28,
    minWidth: 28,
    justifyContent: 'center',
    paddingHorizontal: 10,
    borderRadius: orvaTheme.radius.pill,
    backgroundColor: 'rgba(247, 201, 72, 0.14)',
  },
  ratingText: { color: orvaTheme.warning, fontSize: 14, lineHeight: 18, fontWeight: '700' },
});
