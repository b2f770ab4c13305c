/*
 * Fills the map's space with an offer to download the country's map pack, and with progress once a
 * download runs. The space is worked out from the ride state, and nothing is drawn when too little
 * is left. Progress comes from the shared install store, so a download begun elsewhere for the
 * same country shows here too. A local flag covers the time before the store has an entry, and a
 * failure ends in an alert.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { downloadBootstrapMapPack } from '../../../map_packs/download/map_pack_download';
import { downloadFailureText } from '../../../map_packs/gate/map_install_copy';
import { installReportOf, MapInstallProgress } from '../../../map_packs/gate/map_install_progress';
import { mapInstallActivity } from '../../../map_packs/install_activity';
import { requireConnectedOrThrow } from '../../../map_packs/map_pack_catalog';
import { showAlert } from '../../../platform/dialogs';
import { NoMapState } from '../../../ride_request/overlays/no_map_state';
import { isPhoneAlmostFull } from '../../../toolkit/phone_room';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { useRideValue } from '../../ride_context';
import { mapRoom } from '../../view/cards/card_places';

const LEAST_ROOM_PX = 200;
const colors = { text: orvaTheme.text, track: rideColors.raised, fill: orvaTheme.accent };

/** In place of the map of a country that isn't on this phone: the ride goes on without it. */
export function MissingMap({ country }: { country: string }) {
  const { language, t } = useLanguagePreference();
  const { top, bottom, fits } = useRideValue((s) => {
    const room = mapRoom(s);
    // Until the root layout has been measured, the window's height stands in for it.
    const roomPx = (s.rootLayout?.height ?? s.windowHeight) - room.top - room.bottom;
    // Larger letters need more room: with 350 px left, a font scale of 1 asks for 200 and fits,
    // while a scale of 2 asks for 400 and doesn't.
    return { ...room, fits: roomPx >= LEAST_ROOM_PX * s.fontScale };
  });
  const activity = useStore(mapInstallActivity, (all) => all[country]);
  const [isAsked, setAsked] = useState(false);

  async function download(): Promise<void> {
    setAsked(true);
    try {
      // Inside the try, so that being offline reaches the same alert and no download is started.
      await requireConnectedOrThrow();
      await downloadBootstrapMapPack({ countryCode: country });
    } catch (failure) {
      // Whatever else is thrown, even something that is no Error, counts as a failed download.
      const isOffline = failure instanceof Error && failure.message === 'not_connected';
      const problem = isOffline ? 'noConnection' : 'downloadFailed';
      const message = t(`map.offlineGate.${problem}Message`);
      showAlert(
        t(`map.offlineGate.${problem}Title`),
        downloadFailureText(language, message, await isPhoneAlmostFull()),
      );
    }
    // Reached after success and failure alike, because the catch doesn't throw again; from here on
    // the store alone decides whether progress is shown.
    setAsked(false);
  }

  // An open sheet leaves no room for it on a small screen.
  if (!fits) return null;
  return (
    <View style={[styles.place, { top, bottom }]} testID="ride-without-map">
      {activity || isAsked ? (
        <View style={styles.progress}>
          <MapInstallProgress
            language={language}
            progress={activity ? installReportOf(activity) : { stage: 'catalog' }}
            colors={colors}
            detail="bytes"
          />
        </View>
      ) : (
        <NoMapState onPressDownload={download} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 0, right: 0, overflow: 'hidden' },
  progress: { flex: 1, justifyContent: 'center', padding: 28 },
});
