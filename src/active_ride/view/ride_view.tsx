import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LocationRecovery } from '../../gates/location_recovery';
import { useOfflineVectorMapPackStyleUrl } from '../../map_clients/style/use_offline_map_style';
import { RideGuidanceBanner } from '../guidance/ride_guidance_banner';
import { RideMapControls } from '../map/view/map_controls';
import { MissingMap } from '../map/view/missing_map';
import { RideMap } from '../map/view/ride_map';
import { useActiveRide, useRideValue } from '../ride_context';
import { EmergencyRideCheckPanel } from '../safety/emergency_ride_check_panel';
import { countryCode } from '../selectors';
import { isSheetShown, locationRecoveryTopPx, rideCheckBottomPx, sheetTopPx } from './cards/card_places';
import { EarlyCompleteCard } from './cards/early_complete_card';
import { RideToast } from './cards/ride_toast';
import { RouteEditPanel } from './cards/route_edit_panel';
import { RouteFarePrompt } from './cards/route_fare_prompt';
import { SearchFoot } from './cards/search_foot';
import { SearchWindow } from './cards/search_window';
import { WalkCards } from './cards/walk_cards';
import { layer } from './ride_look';
import { ActiveRideBottomSheet } from './sheet/bottom_sheet';

/** All that the screen draws, from the map upwards. Each part reads what it needs and draws nothing when it isn't due. */
export function RideView() {
  const [questionPx, setQuestionPx] = useState(0);
  return (
    <>
      <LocationStrip />
      <MapOrDownload />
      <Panels questionPx={questionPx} />
      <RideToast />
      <SearchWindow />
      <SearchFoot />
      <RouteFarePrompt />
      <RideGuidanceBanner />
      <WalkCards />
      <SheetWithQuestion questionPx={questionPx} onQuestionHeight={setQuestionPx} />
    </>
  );
}

/** Empty while the country isn't known or its map is being looked for. */
function MapOrDownload() {
  const ride = useActiveRide();
  const country = useRideValue(countryCode);
  const { ready, styleURL } = useOfflineVectorMapPackStyleUrl(country || undefined);
  const isMissing = country !== '' && ready && !styleURL;
  useEffect(() => {
    if (isMissing) ride.navigation.onActiveMapHandoffResolved('unavailable');
  }, [isMissing, ride]);
  if (isMissing) return <MissingMap country={country} />;
  if (!styleURL) return null;
  return (
    <>
      <RideMap mapStyle={styleURL} />
      <RideMapControls />
    </>
  );
}

/** Not under the panel of a route edit, which would leave its edge in sight and its button out of reach. */
function LocationStrip() {
  const top = useRideValue((s) => (s.routeEditMode ? null : locationRecoveryTopPx(s)));
  if (top === null) return null;
  return (
    <View style={[styles.recovery, { top }]}>
      <LocationRecovery compact />
    </View>
  );
}

function Panels({ questionPx }: { questionPx: number }) {
  const { mode, bottomPx } = useRideValue((s) => ({
    mode: s.routeEditMode,
    bottomPx: rideCheckBottomPx(s, questionPx),
  }));
  return (
    <>
      {mode && <RouteEditPanel mode={mode} />}
      <EmergencyRideCheckPanel bottomPx={bottomPx} />
    </>
  );
}

function SheetWithQuestion({
  questionPx,
  onQuestionHeight,
}: {
  questionPx: number;
  onQuestionHeight: (px: number) => void;
}) {
  const isShown = useRideValue(isSheetShown);
  const topPx = useRideValue((s) => sheetTopPx(s, questionPx));
  return (
    <>
      <EarlyCompleteCard onHeight={onQuestionHeight} />
      {isShown && <ActiveRideBottomSheet topPx={topPx} />}
    </>
  );
}

const styles = StyleSheet.create({ recovery: { ...layer(45), left: 12, right: 12 } });
