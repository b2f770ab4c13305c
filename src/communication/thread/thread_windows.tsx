import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { formatIsoOrDash } from '../../localisation/dates';
import { useLanguagePreference } from '../../localisation/language_preference';
import { Modal } from '../../platform/tap_guard';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaButton } from '../../visual_kit/button';
import { CorePicture } from '../../visual_kit/core_picture';
import { PopupWindow } from '../../visual_kit/popup_window';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { isPilotThread } from '../inbox/inbox_rules';
import { chooseRide, type InboxThread } from './inbox_thread';

export function RidePicker({ open }: { open: InboxThread }) {
  const { t, language } = useLanguagePreference();
  const { isOpen, rides, chosenId } = useScreenValue(open, (state) => ({
    isOpen: state.ridePickerOpen,
    rides: state.pilotRides,
    chosenId: state.relatedRideId,
  }));
  if (!isOpen) return null;
  const close = () => open.set({ ridePickerOpen: false });
  const rows = [
    { id: null, title: t('pilot.evidence.noRide'), way: null },
    ...(rides ?? []).map(({ id = null, ride_number, created_at, from_address: from, to_address: to }) => ({
      id,
      title: [ride_number, created_at && formatIsoOrDash(created_at, language)].filter(Boolean).join(' · '),
      way: from || to ? `${from || '—'} → ${to || '—'}` : null,
    })),
  ];
  return (
    <PopupWindow label={t('pilot.evidence.changeRide')} onClose={close} style={styles.picker}>
      <Text role="heading" style={orvaText.section}>
        {t('pilot.evidence.changeRide')}
      </Text>
      <ScrollView keyboardShouldPersistTaps="handled">
        <View role="radiogroup" style={styles.rides}>
          {rows.map(({ id, title, way }) => (
            <Pressable
              key={id ?? 'none'}
              role="radio"
              aria-checked={id === chosenId}
              onPress={() => chooseRide(open, id)}
              style={[styles.ride, id === chosenId && styles.chosen]}
            >
              <Text style={orvaText.body}>{title}</Text>
              {way ? <Text style={orvaText.detail}>{way}</Text> : null}
            </Pressable>
          ))}
        </View>
      </ScrollView>
      <OrvaButton tone="quiet" label={t('pilot.back')} onPress={close} />
    </PopupWindow>
  );
}

export function ImageViewer({ open }: { open: InboxThread }) {
  const { t } = useLanguagePreference();
  const { top, bottom } = useSafeAreaInsets();
  const address = useScreenValue(open, (state) => state.viewerImage);
  const isPilot = useScreenValue(open, (state) => isPilotThread(state.thread));
  if (!address) return null;
  const close = () => open.set({ viewerImage: null });
  return (
    <Modal
      aria-label={t('safety.photo')}
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={close}
    >
      <View style={[styles.viewer, { paddingTop: top, paddingBottom: bottom }]}>
        <OrvaButton tone="quiet" label={t('pilot.back')} onPress={close} style={styles.back} />
        <CorePicture
          uri={address}
          withBearer={isPilot}
          accessibilityLabel={t('safety.photo')}
          resizeMode="contain"
          style={styles.picture}
        />
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  picker: { gap: 12 },
  rides: { gap: 8 },
  ride: {
    minHeight: 48,
    justifyContent: 'center',
    padding: 12,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
  },
  chosen: { borderColor: orvaTheme.accent },
  viewer: { flex: 1, backgroundColor: orvaTheme.canvas },
  back: { alignSelf: 'flex-start', minWidth: 96, margin: 16 },
  picture: { flex: 1 },
});
