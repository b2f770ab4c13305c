/*
 * Lays out the sheet for picking a place on the map as one scrolling column whose upper rows
 * depend on the stage. The destination stage shows an optional saved-places message and a row that
 * leads back to the pickup; the pickup stage shows the subtitle lines instead. The primary button
 * and the shortcuts follow in both stages. Nothing is stored here: texts, flags and callbacks come
 * in as props, taps go out through the callbacks, and the parent is told the content height
 * whenever it changes.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';
import { type MaterialIconName, SheetButton, sheetCard } from './sheet_controls';

export type LocationSelectInputs = {
  stage: 'pickup' | 'destination';
  /**
   * Shown in the destination stage only; null, undefined and the empty text leave the row out.
   */
  savedPlacesMessage?: string | null;
  /**
   * Null, undefined or an empty text falls back to the wording for the current GPS position, both
   * in the row and in its accessibility hint.
   */
  pickupText?: string | null;
  /**
   * Without this callback the pickup row still shows in the destination stage, but it is disabled.
   */
  onEditPickup?: () => void;
  /**
   * The shortcuts stay visible and pressable without their callbacks; a tap then does nothing.
   */
  onReservationsPress?: () => void;
  onInboxPress?: () => void;
  onWalletPress?: () => void;
  onMenuPress?: () => void;
  inboxUnreadCount?: number;
};

/** Confirms the point under the map's pin, and leads to the passenger's other screens. */
export function PassengerLocationSelectSheet({
  stage,
  subtitleLines,
  primaryText,
  primaryEnabled,
  primaryLoading = false,
  onPrimaryPress,
  savedPlacesMessage,
  pickupText,
  onEditPickup,
  onReservationsPress,
  onInboxPress,
  onWalletPress,
  onMenuPress,
  inboxUnreadCount = 0,
  bottomInset,
  onContentHeight,
}: LocationSelectInputs & {
  /**
   * Drawn in the pickup stage only. Each line serves as its own React key, so the lines passed
   * together must differ from one another.
   */
  subtitleLines: readonly string[];
  primaryText: string;
  /**
   * Not enough by itself: the button is also disabled while primaryLoading is true.
   */
  primaryEnabled: boolean;
  primaryLoading?: boolean;
  onPrimaryPress?: () => void;
  /**
   * Becomes the padding below the shortcuts, with a floor of 8: an inset of 0 gives 8, one of 34
   * gives 34.
   */
  bottomInset: number;
  /**
   * Gets the height of the whole scrolled content, padding included, not that of the part in view.
   */
  onContentHeight?: (height: number) => void;
}) {
  const { t } = useLanguagePreference();
  // Tested from the top: 120 gives '99+', 7 gives '7', and 0 gives null, which takes the badge
  // away. 99 itself is still written out.
  const unread = inboxUnreadCount > 99 ? '99+' : inboxUnreadCount > 0 ? String(inboxUnreadCount) : null;
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.content, { paddingBottom: Math.max(bottomInset, 8) }]}
      onContentSizeChange={(_, height) => onContentHeight?.(height)}
    >
      {stage === 'destination' && !!savedPlacesMessage && (
        <View style={styles.hint} aria-live="polite" collapsable={false}>
          <Text style={styles.hintText} numberOfLines={4}>
            {savedPlacesMessage}
          </Text>
        </View>
      )}
      {stage === 'destination' && (
        <Pressable
          role="button"
          aria-label={t('home.editPickup')}
          accessibilityHint={pickupText || t('home.currentGpsPickup')}
          aria-disabled={!onEditPickup}
          disabled={!onEditPickup}
          onPress={onEditPickup}
          style={({ pressed }) => [styles.pickup, pressed && styles.pressed]}
        >
          <MaterialIcons name="my-location" size={20} color={orvaTheme.accent} aria-hidden />
          <View style={styles.pickupTexts}>
            <Text style={styles.caption} numberOfLines={1}>
              {t('home.pickupLocation')}
            </Text>
            <Text style={styles.address} numberOfLines={1}>
              {pickupText || t('home.currentGpsPickup')}
            </Text>
          </View>
          <MaterialIcons name="edit-location-alt" size={20} color={orvaTheme.textSecondary} aria-hidden />
        </Pressable>
      )}
      {stage === 'pickup' && subtitleLines.length > 0 && (
        <View style={[styles.hint, styles.stepHint]} aria-live="polite" collapsable={false}>
          {subtitleLines.map((line) => (
            <Text key={line} style={styles.hintText}>
              {line}
            </Text>
          ))}
        </View>
      )}
      <SheetButton
        variant="primary"
        label={primaryText}
        busy={primaryLoading}
        disabled={!primaryEnabled || primaryLoading}
        onPress={onPrimaryPress}
      />
      <View style={styles.shortcuts}>
        <Shortcut icon="event-note" label={t('home.reservations')} onPress={onReservationsPress} />
        <Shortcut icon="inbox" label={t('home.inbox')} badge={unread} onPress={onInboxPress} />
        <Shortcut icon="account-balance-wallet" label={t('home.wallet')} onPress={onWalletPress} />
        <Shortcut icon="menu" label={t('home.menu')} onPress={onMenuPress} />
      </View>
    </ScrollView>
  );
}

/**
 * The badge lies over the icon by absolute position, so it takes no room and the label below
 * doesn't move when it comes or goes.
 */
function Shortcut({
  icon,
  label,
  badge,
  onPress,
}: {
  icon: MaterialIconName;
  label: string;
  /**
   * Joined to the spoken label, so that the label 'Inbox' with the badge '7' is read as 'Inbox,
   * 7'; with null the label stands alone.
   */
  badge?: string | null;
  onPress?: () => void;
}) {
  return (
    <Pressable
      role="button"
      aria-label={badge ? `${label}, ${badge}` : label}
      onPress={onPress}
      style={({ pressed }) => [styles.shortcut, pressed && styles.pressed]}
    >
      <View>
        <MaterialIcons name={icon} size={22} color={orvaTheme.text} aria-hidden />
        {badge && (
          <View style={styles.badge}>
            <Text style={styles.badgeText} maxFontSizeMultiplier={1.2}>
              {badge}
            </Text>
          </View>
        )}
      </View>
      <FittingText style={styles.shortcutLabel} smallest={0.65} maxFontSizeMultiplier={1.3}>
        {label}
      </FittingText>
    </Pressable>
  );
}

/**
 * The saved-places message and the subtitle lines share hint, and stepHint only adds to it. The
 * shortcuts divide their row evenly through flex: 1, whatever the length of their labels.
 */
const styles = StyleSheet.create({
  content: { gap: 8, paddingHorizontal: 16, paddingTop: 12 },
  pressed: { opacity: 0.75 },
  hint: { paddingHorizontal: 12, paddingVertical: 7, borderRadius: 12, backgroundColor: 'rgba(85, 232, 58, 0.1)' },
  // As high as the next step's pickup row, so that the button stays under the finger.
  stepHint: { minHeight: 48, justifyContent: 'center' },
  hintText: { color: orvaTheme.text, fontSize: 13, lineHeight: 17, fontWeight: '600', textAlign: 'center' },
  pickup: {
    ...sheetCard,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 5,
  },
  pickupTexts: { flex: 1 },
  caption: {
    color: orvaTheme.textSecondary,
    fontSize: 11,
    lineHeight: 14,
    fontWeight: '700',
    textTransform: 'uppercase',
  },
  address: { color: orvaTheme.text, fontSize: 14, lineHeight: 19, fontWeight: '700' },
  shortcuts: { flexDirection: 'row', gap: 4 },
  shortcut: {
    flex: 1,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    paddingHorizontal: 2,
    borderRadius: 12,
  },
  shortcutLabel: {
    alignSelf: 'stretch',
    color: orvaTheme.textSecondary,
    fontSize: 12,
    lineHeight: 16,
    fontWeight: '600',
    textAlign: 'center',
  },
  badge: {
    position: 'absolute',
    top: -6,
    left: 12,
    minWidth: 18,
    alignItems: 'center',
    paddingHorizontal: 4,
    borderRadius: 9,
    backgroundColor: '#D92D3A',
  },
  badgeText: { color: orvaTheme.textStrong, fontSize: 11, lineHeight: 17, fontWeight: '800' },
});
