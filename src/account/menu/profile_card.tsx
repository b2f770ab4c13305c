/*
 * Shows who the passenger is: photo or initials, name, phone and a badge once verified. The
 * summary and the loading flag come from the parent, so the card reads nothing itself and also has
 * to draw with a null summary. A photo is handed to ViewablePhoto, which keeps its own open state
 * and shows the same picture enlarged in a modal.
 */
import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { communicationMediaUrl } from '../../core_api/addresses';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import { useLanguagePreference } from '../../localisation/language_preference';
import { Modal } from '../../platform/tap_guard';
import { trimmed } from '../../toolkit/lenient_values';
import { OrvaBadge, OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { AvatarLetters, PassengerAvatarImage } from '../passenger_avatar_image';
import { getInitials } from './menu_rules';

/**
 * Shared by the letters and the photo, so the texts beside them stay in place when one replaces
 * the other.
 */
const AVATAR_SIZE = 64;

export function ProfileCard({ summary, loading }: { summary: PassengerProfileSummary | null; loading: boolean }) {
  const { t } = useLanguagePreference();
  const photo = communicationMediaUrl(summary?.profile_photo_url);
  // The fallback is chosen with ||, so an empty name gets it as well as a missing one. The phone
  // line below goes further: without a summary it shows a dash, and "not set" appears only when a
  // summary has come without a phone.
  const name = trimmed(summary?.full_name) || t('menu.passengerFallback');
  return (
    <OrvaPanel accent style={styles.card}>
      {photo ? (
        <ViewablePhoto uri={photo} name={name} />
      ) : (
        <AvatarLetters letters={getInitials(summary?.full_name, summary?.phone)} size={AVATAR_SIZE} />
      )}
      <View style={styles.texts}>
        <Text role="heading" numberOfLines={1} style={orvaText.section}>
          {name}
        </Text>
        <Text numberOfLines={1} style={orvaText.detail}>
          {trimmed(summary?.phone) || (summary ? t('menu.phoneNotSet') : '—')}
        </Text>
        {summary?.passenger_verified ? <OrvaBadge tone="success" text={`✓ ${t('menu.verifiedPassenger')}`} /> : null}
      </View>
      {loading && <ActivityIndicator color={orvaTheme.accent} aria-label={t('menu.loading')} style={styles.spinner} />}
    </OrvaPanel>
  );
}

function ViewablePhoto({ uri, name }: { uri: string; name: string }) {
  const { t } = useLanguagePreference();
  // Read from the hook so that the enlarged picture follows rotation. Its side is the smaller of
  // width - 80 and height / 2: a 400 by 800 window gives min(320, 400) = 320, and the same window
  // turned gives min(720, 200) = 200, which leaves room for the texts below.
  const { width, height } = useWindowDimensions();
  const [isOpen, setOpen] = useState(false);
  // Shared by the backdrop, the panel and the system's close request. The panel lies over the
  // backdrop and would otherwise swallow the tap, so it has a Pressable of its own; that one is
  // hidden from accessibility, which leaves the labelled backdrop as the one close button
  // announced.
  const close = () => setOpen(false);
  return (
    <>
      <PassengerAvatarImage
        uri={uri}
        size={AVATAR_SIZE}
        action={{ label: t('menu.openPassengerPhoto'), onPress: () => setOpen(true) }}
      />
      <Modal
        aria-label={name}
        transparent
        visible={isOpen}
        animationType="fade"
        statusBarTranslucent
        navigationBarTranslucent
        onRequestClose={close}
      >
        <View style={styles.viewer}>
          <Pressable role="button" aria-label={t('menu.closePassengerPhoto')} onPress={close} style={styles.backdrop} />
          <Pressable accessible={false} focusable={false} onPress={close}>
            <OrvaPanel style={styles.frame}>
              <PassengerAvatarImage uri={uri} size={Math.min(width - 80, height / 2)} radius={orvaTheme.radius.md} />
              <Text numberOfLines={1} style={orvaText.section}>
                {name}
              </Text>
              <Text style={orvaText.detail}>{t('menu.tapAnywhereClose')}</Text>
            </OrvaPanel>
          </Pressable>
        </View>
      </Modal>
    </>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  texts: { flex: 1, gap: 4 },
  spinner: { position: 'absolute', top: 12, right: 12 },
  viewer: { flex: 1, justifyContent: 'center', padding: 20 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(1, 5, 10, 0.9)' },
  frame: { alignItems: 'center' },
});
