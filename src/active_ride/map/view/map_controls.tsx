/*
 * Lays the road badge and the round buttons over the ride's map. One button opens the route
 * overview and, once inside, leads back to the car; the compass button joins it only in the
 * overview. Taps go to the camera's overview functions, which get the ride itself, and the new
 * look comes back through the ride's state. All positions are measured from the bottom edge.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { onFirstTap } from '../../../platform/double_tap';
import { FittingText } from '../../../platform/fitting_text';
import {
  ACTIVE_RIDE_MAP_OVERLAY_Z_INDEX,
  resolveActiveRideFixedOverlayLayout,
} from '../../../route_guidance/presentation/active_map_layout';
import { mapColors } from '../../../visual_kit/theme';
import { mapControlsInsetPx, walkCardRoomPx } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import { selectRouteControlsShown } from '../../route/shown_route';
import { earlyCompletePrompt } from '../../truth/early_complete';
import { leaveRouteOverview, openRouteOverview, toggleOverviewCompass } from '../camera/overview';
import { roadBadgeText } from '../map_selectors';
import { CompassToggleIcon, NavigationArrowOutlineIcon, RouteOverviewIcon } from './control_icons';

export function RideMapControls() {
  const ride = useActiveRide();
  const { t } = useLanguagePreference();
  // The inset and the walking card's room are added together, so the controls rise with whatever
  // covers the lower edge.
  const layout = useRideValue((s) => resolveActiveRideFixedOverlayLayout(mapControlsInsetPx(s) + walkCardRoomPx(s)));
  // The two flags differ in reach: isCovered removes everything, the badge included, while isShown
  // governs the buttons alone.
  const { isCovered, isShown, inOverview, compassMode } = useRideValue((s) => ({
    isCovered: earlyCompletePrompt(s) !== null,
    isShown: selectRouteControlsShown(s),
    inOverview: s.routeOverviewActive,
    compassMode: s.compassMode,
  }));
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (isCovered) return null;
  return (
    <>
      <RoadBadge bottom={layout.roadBadgeBottomPx} />
      {isShown && inOverview && (
        <Control
          bottom={layout.compassBottomPx}
          label={t(
            compassMode === 'north_up' ? 'activeRide.map.compassNorthUp' : 'activeRide.map.compassFollowHeading',
          )}
          onPress={onFirstTap(() => toggleOverviewCompass(ride))}
        >
          <CompassToggleIcon mode={compassMode} />
        </Control>
      )}
      {isShown && (
        <Control
          bottom={layout.controlsBottomPx}
          label={t(inOverview ? 'activeRide.map.centerMap' : 'activeRide.map.routeOverview')}
          onPress={onFirstTap(() => (inOverview ? leaveRouteOverview(ride) : openRouteOverview(ride)))}
        >
          {inOverview ? <NavigationArrowOutlineIcon /> : <RouteOverviewIcon />}
        </Control>
      )}
    </>
  );
}

/**
 * The label is what a screen reader says, as the icon inside is hidden. For the overview button it
 * names what a tap will do, for the compass the mode now in force. The pressed style comes last,
 * so that it can override the others.
 */
function Control(props: { bottom: number; label: string; onPress: () => void; children: ReactNode }) {
  return (
    <Pressable
      role="button"
      aria-label={props.label}
      onPress={props.onPress}
      style={({ pressed }) => [styles.floating, styles.control, { bottom: props.bottom }, pressed && styles.pressed]}
    >
      {props.children}
    </Pressable>
  );
}

/**
 * Reads the road by itself, so a change of road name need not render the buttons again.
 */
function RoadBadge({ bottom }: { bottom: number }) {
  const road = useRideValue(roadBadgeText);
  // With no road to name, the badge goes away entirely and leaves no empty pill.
  if (!road) return null;
  return (
    <View testID="driver-road-badge" style={[styles.floating, styles.badge, { bottom }]}>
      <FittingText smallest={0.72} maxFontSizeMultiplier={1.3} style={styles.road}>
        {road}
      </FittingText>
    </View>
  );
}

/**
 * Badge and buttons share the floating base and add their own place: buttons keep 16 px from the
 * right, the badge is centred. The badge takes no touches, so a drag that starts on it reaches the
 * map. Its width is bounded at 224 px, which keeps a long road name from spreading across the map.
 */
const styles = StyleSheet.create({
  floating: {
    position: 'absolute',
    zIndex: ACTIVE_RIDE_MAP_OVERLAY_Z_INDEX,
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: mapColors.panel,
    boxShadow: '0 2px 8px rgba(15,23,42,0.28)',
  },
  control: { right: 16, width: 44, height: 44, alignItems: 'center' },
  pressed: { opacity: 0.82, transform: [{ scale: 0.97 }] },
  badge: { alignSelf: 'center', height: 32, minWidth: 86, maxWidth: 224, paddingHorizontal: 14, pointerEvents: 'none' },
  road: { color: '#111827', fontSize: 14, lineHeight: 18, fontWeight: '700', textAlign: 'center' },
});
