/*
 * Draws the driver's card: photo or initial, name, rating and trips, car and plate. Its texts come
 * from the info object and every part that is empty is left out, so a card for a barely known
 * driver just gets shorter. The plate and the avatar keep state of their own: the plate blinks
 * while highlighted, and the avatar remembers a failed photo and whether its viewer is open. The
 * height of the bottom panel is passed down only to size and place the large photo.
 */
import { useEffect, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { FittingText } from '../../../platform/fitting_text';
import { Modal } from '../../../platform/tap_guard';
import { CorePicture } from '../../../visual_kit/core_picture';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { rideLook } from '../ride_look';
import { type ActiveRideDriverInfo, vehicleTexts } from './driver_info';

/**
 * The length of one fade. The highlight makes six of them, so it blinks for 6 × 520 = 3120 ms.
 */
const BLINK_HALF_MS = 520;
/**
 * The height assumed for the viewer's zone while the panel's height is 0.
 */
const UNMEASURED_PANEL_PX = 320;

export function DriverInfoCard({
  driver,
  bottomPanelHeightPx = 0,
  highlightPlate = false,
  isTrustedAssignment = false,
}: {
  driver: ActiveRideDriverInfo;
  /**
   * The large photo is centred in a zone of this height at the bottom of the screen.
   */
  bottomPanelHeightPx?: number;
  highlightPlate?: boolean;
  isTrustedAssignment?: boolean;
}) {
  const { t } = useLanguagePreference();
  const { car, color, plate } = vehicleTexts(driver);
  const vehicle = [car, color].filter(Boolean).join(' • ');
  // A rating of 0 gives false and is filtered out, and so are unknown trips. A count of 0 trips is
  // known and stays, because its text isn't empty. A rating of 4.86 reads as 4.9.
  const metrics = [
    driver.rating > 0 && `★ ${driver.rating.toFixed(1)}`,
    driver.completedTrips !== null && fillText(t('activeRide.driverTripsCount'), { count: driver.completedTrips }),
  ]
    .filter(Boolean)
    .join(' · ');
  return (
    <View style={[rideLook.panel, styles.card]}>
      {isTrustedAssignment && (
        <FittingText smallest={0.78} style={styles.trusted}>
          {t('activeRide.yourTrustedDriver')}
        </FittingText>
      )}
      <View style={styles.row}>
        <Avatar key={driver.avatarUrl} driver={driver} panelHeightPx={bottomPanelHeightPx} />
        <View style={styles.details}>
          <View style={styles.line}>
            <Text numberOfLines={1} style={styles.name}>
              {driver.fullName}
            </Text>
            {metrics !== '' && <Text style={styles.metrics}>{metrics}</Text>}
          </View>
          <View style={styles.line}>
            {vehicle !== '' && (
              <Text numberOfLines={1} style={styles.vehicle}>
                {vehicle}
              </Text>
            )}
            {plate !== '' && <Plate plate={plate} isHighlighted={highlightPlate} />}
          </View>
        </View>
      </View>
    </View>
  );
}

/**
 * Shows the plate in a frame that blinks three times when the highlight is switched on. The
 * highlighted colours last as long as the highlight itself, not just for the blinking.
 */
function Plate({ plate, isHighlighted }: { plate: string; isHighlighted: boolean }) {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    // A plate that isn't highlighted starts no animation and needs no cleanup.
    if (!isHighlighted) return;
    const fade = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: BLINK_HALF_MS, useNativeDriver: true });
    // Each pair dims to 0.35 and returns to 1, so the plate stays readable throughout and the
    // sequence ends at full opacity.
    const blinks = Animated.sequence([0.35, 1, 0.35, 1, 0.35, 1].map(fade));
    blinks.start();
    // Stopping leaves the opacity wherever the fade had got to. Without setting it back to 1, a
    // highlight that ends halfway would leave a dimmed plate.
    return () => {
      blinks.stop();
      opacity.setValue(1);
    };
  }, [isHighlighted, opacity]);
  return (
    <Animated.View style={[styles.plate, isHighlighted && styles.plateHighlighted, { opacity }]}>
      <Text numberOfLines={1} style={styles.plateText}>
        {plate}
      </Text>
    </Animated.View>
  );
}

/** Keyed by the photo's address, so that a new one is tried again after a failure. */
function Avatar({ driver, panelHeightPx }: { driver: ActiveRideDriverInfo; panelHeightPx: number }) {
  const { t } = useLanguagePreference();
  // Once set, it stays set for the life of this instance. Only a changed address, which makes a
  // new instance through the key, clears it.
  const [avatarFailed, setAvatarFailed] = useState(false);
  const [photoViewerOpen, setPhotoViewerOpen] = useState(false);
  const uri = driver.avatarUrl;
  // No photo and a failed photo look the same: the first letter of the name, or the dash if there
  // is no name. Spreading the string splits it by code points, so a character made of two code
  // units isn't cut in half.
  if (!uri || avatarFailed) {
    return (
      <View style={styles.avatar} aria-hidden>
        <Text allowFontScaling={false} style={styles.initial}>
          {[...driver.fullName][0]?.toUpperCase()}
        </Text>
      </View>
    );
  }

  // Shared by the small and the large picture. Either failure leads to the early return above,
  // which also takes the open viewer off the screen.
  const fail = () => setAvatarFailed(true);
  const close = () => setPhotoViewerOpen(false);
  // A height below 1 rounds down to 0, so the assumed height is used in its place.
  const zonePx = Math.floor(panelHeightPx) || UNMEASURED_PANEL_PX;
  // The zone less 40 px, held between 160 and 240. A zone of 230 gives 190; the assumed 320 would
  // give 280 and is cut to 240.
  const size = Math.max(160, Math.min(240, zonePx - 40));
  return (
    <>
      <Pressable role="button" aria-label={t('activeRide.openDriverPhoto')} onPress={() => setPhotoViewerOpen(true)}>
        <CorePicture uri={uri} style={styles.avatar} onError={fail} />
      </Pressable>
      {photoViewerOpen && (
        <Modal
          aria-label={t('activeRide.openDriverPhoto')}
          transparent
          animationType="fade"
          statusBarTranslucent
          navigationBarTranslucent
          onRequestClose={close}
        >
          <Pressable role="button" aria-label={t('activeRide.closeDriverPhoto')} onPress={close} style={styles.viewer}>
            <View style={[styles.zone, { height: zonePx }]}>
              <CorePicture uri={uri} style={{ width: size, height: size, borderRadius: size / 2 }} onError={fail} />
            </View>
          </Pressable>
        </Modal>
      )}
    </>
  );
}

/**
 * The viewer fills the screen and pushes the zone to its bottom edge, so that the photo appears
 * where the panel lies.
 */
const styles = StyleSheet.create({
  card: { gap: 6, paddingVertical: 10 },
  trusted: { color: orvaTheme.accentStrong, fontSize: 12, fontWeight: '800', textTransform: 'uppercase' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  avatar: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: '#1B4327',
  },
  initial: { color: orvaTheme.accentStrong, fontSize: 19, fontWeight: '800' },
  details: { flex: 1, gap: 3 },
  // What doesn't fit beside its neighbour goes below it: neither car nor plate may be cut short.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 3 },
  name: { flexShrink: 1, color: orvaTheme.text, fontSize: 17, lineHeight: 22, fontWeight: '800' },
  metrics: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18, fontWeight: '600' },
  vehicle: { flexShrink: 1, color: orvaTheme.textSoft, fontSize: 14, lineHeight: 19 },
  plate: { paddingHorizontal: 6, paddingVertical: 1, borderRadius: 7, borderWidth: 1, borderColor: rideColors.edge },
  plateHighlighted: { borderColor: rideColors.alert, backgroundColor: 'rgba(239, 68, 68, 0.3)' },
  plateText: { color: orvaTheme.textStrong, fontSize: 14, lineHeight: 19, fontWeight: '800' },
  viewer: { flex: 1, justifyContent: 'flex-end', backgroundColor: 'rgba(1, 5, 10, 0.74)' },
  zone: { alignItems: 'center', justifyContent: 'center' },
});
