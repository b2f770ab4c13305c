/*
 * Draws the ride's fixed points on the map: the route's end, the pickup, the destination, the
 * passenger's stop and the point being edited. Each component selects its own point from the ride
 * state. Apart from the edit marker, they keep their map marker mounted and hide its content when
 * there is no point, waiting at the initial camera's center. The stop and the edited point share
 * one bubble drawing and take their colors and widths from a table of looks.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { FittingText } from '../../../platform/fitting_text';
import { MapMarker } from '../../../platform/map';
import type { MapMarkerProps, MapPoint } from '../../../platform/map.types';
import { INITIAL_CAMERA } from '../../../ride_request/overlays/initial_camera';
import { OrvaPointPinImpl } from '../../../ride_request/overlays/point_pin';
import { type GeoPoint, toMapPoint } from '../../../toolkit/points';
import { mapColors, orvaTheme } from '../../../visual_kit/theme';
import { activeStopLabel, activeStopPoint, dropoffPoint, pickupPoint } from '../../places';
import { useRideValue } from '../../ride_context';
import { selectRouteLineEnds } from '../../route/shown_route';
import { passengerMarkerSizes } from '../map_selectors';

/** Large letters would push a bubble over half of the map; the sheet has the same words. */
const LARGEST_LETTERS = 1.3;

/**
 * A missing point stays null, which is what tells StandingMarker to hide its content.
 */
const placeOf = (point: GeoPoint | null) => point && toMapPoint(point);

/**
 * The children stay mounted while hidden, and aria-hidden keeps screen readers away from them as
 * well. When shown, the style is false, which React Native ignores.
 */
export const Unseen = ({ when, children }: { when: boolean; children: ReactNode }) => (
  <View aria-hidden={when} style={when && styles.unseen}>
    {children}
  </View>
);

/** Without a place it stays on the map, unseen: the phone's map is slow to take in a new marker. */
function StandingMarker({
  place,
  children,
  ...marker
}: Omit<MapMarkerProps, 'coordinate'> & { place: MapPoint | null }) {
  // The anchor stands before the spread, so a caller's own anchor replaces "bottom". The
  // coordinate stands after it and falls back to the initial camera's center, since a marker needs
  // some coordinate even while unseen.
  return (
    <MapMarker anchor="bottom" {...marker} coordinate={place ?? INITIAL_CAMERA.center}>
      <Unseen when={!place}>{children}</Unseen>
    </MapMarker>
  );
}

export function RouteEndMarker() {
  // The end is passed on as it is, without placeOf; a missing route becomes null, as the place
  // prop doesn't take undefined.
  const end = useRideValue((s) => selectRouteLineEnds(s)?.end ?? null);
  // The square is centered on the route's end, where the other markers stand on their point with
  // their bottom edge.
  return (
    <StandingMarker id="route-end" place={end} anchor="center">
      <View style={styles.routeEnd} />
    </StandingMarker>
  );
}

function PointPin({ id, variant, point }: { id: string; variant: 'pickup' | 'dropoff'; point: GeoPoint | null }) {
  const sizePx = useRideValue((s) => passengerMarkerSizes(s).pointPinPx);
  // Where markers overlap, the z-indexes rank them: pickup and destination at 6, the passenger's
  // stop at 7 and the point being edited at 8, on top.
  return (
    <StandingMarker id={id} place={placeOf(point)} zIndex={6}>
      <OrvaPointPinImpl variant={variant} sizePx={sizePx} />
    </StandingMarker>
  );
}

export const PickupPin = () => <PointPin id="pickup" variant="pickup" point={useRideValue(pickupPoint)} />;

export const DestinationPin = () => <PointPin id="destination" variant="dropoff" point={useRideValue(dropoffPoint)} />;

export function PassengerStopMarker() {
  const { t } = useLanguagePreference();
  const point = useRideValue(activeStopPoint);
  // With no open stop this still gives the pinned-stop text, but the point is then null and the
  // bubble stays unseen.
  const label = useRideValue(activeStopLabel);
  return (
    <StandingMarker id="passenger-stop" place={placeOf(point)} zIndex={7}>
      <BubblePin look={looks.stop} title={t('home.requestStop')} text={label} />
    </StandingMarker>
  );
}

export function RouteEditMarker() {
  const { t } = useLanguagePreference();
  const { mode, point } = useRideValue((s) => ({ mode: s.routeEditMode, point: s.routeEditPoint }));
  // Unlike the standing markers, this one is taken off the map when editing ends. It needs both
  // values: a mode without a point has nowhere to stand, and a point without a mode has no title.
  if (!mode || !point) return null;
  return (
    <MapMarker id="route-edit-marker" coordinate={toMapPoint(point)} anchor="bottom" zIndex={8}>
      <BubblePin
        look={mode === 'dropoff' ? looks.newDropoff : looks.newStop}
        title={t(mode === 'dropoff' ? 'activeRide.newDropoff' : 'activeRide.newStop')}
        text={t('activeRide.moveMapToAdjust')}
      />
    </MapMarker>
  );
}

const editing = { minWidth: 126, maxWidth: 190 };
/**
 * The color paints the dot's ring and the stem, while the bubble brings a border color of its own:
 * the existing stop has an accent border over a stem in the stop color.
 */
const looks = {
  stop: {
    bubble: { minWidth: 124, maxWidth: 214, borderColor: orvaTheme.accent },
    title: mapColors.greenTitle,
    color: mapColors.stop,
    dotPx: 7,
  },
  newStop: {
    bubble: { ...editing, borderColor: mapColors.stop },
    title: mapColors.yellowTitle,
    color: mapColors.stop,
    dotPx: 7.5,
  },
  newDropoff: {
    bubble: { ...editing, borderColor: mapColors.dropoff },
    title: '#93C5FD',
    color: mapColors.dropoff,
    dotPx: 7.5,
  },
};

/**
 * Stacks the bubble, the dot and the stem from top to bottom. The markers around it are anchored
 * at the bottom, so the foot of the stem marks the place, and a bubble that grows to a second line
 * of text grows upwards.
 */
function BubblePin({ look, title, text }: { look: (typeof looks)[keyof typeof looks]; title: string; text: string }) {
  const { color, dotPx } = look;
  return (
    <View style={styles.bubblePin}>
      <View style={[styles.bubble, look.bubble]}>
        <FittingText
          smallest={0.72}
          maxFontSizeMultiplier={LARGEST_LETTERS}
          style={[styles.title, { color: look.title }]}
        >
          {title}
        </FittingText>
        <Text numberOfLines={2} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.text}>
          {text}
        </Text>
      </View>
      <View style={[styles.dot, { width: dotPx, height: dotPx, borderColor: color }]}>
        <View style={styles.core} />
      </View>
      <View style={[styles.stem, { backgroundColor: color }]} />
    </View>
  );
}

/**
 * Opacity and scale don't take part in layout, so unseen content keeps its measured size and needs
 * no new layout when it appears.
 */
const styles = StyleSheet.create({
  unseen: { opacity: 0, transform: [{ scale: 0.001 }] },
  routeEnd: {
    width: 12,
    height: 12,
    borderRadius: 2,
    borderWidth: 2,
    borderColor: mapColors.sign,
    backgroundColor: mapColors.ink,
  },
  bubblePin: { alignItems: 'center' },
  bubble: {
    gap: 1,
    marginBottom: 4,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 12,
    borderWidth: 1.5,
    backgroundColor: mapColors.bubble,
  },
  title: { fontSize: 11, lineHeight: 14, fontWeight: '800', textAlign: 'center' },
  text: { color: orvaTheme.text, fontSize: 12, lineHeight: 15, fontWeight: '600', textAlign: 'center' },
  dot: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 4,
    borderWidth: 1.25,
    backgroundColor: mapColors.bubble,
  },
  core: { width: 2, height: 2, borderRadius: 1, backgroundColor: orvaTheme.text },
  stem: { width: 1, height: 3.5 },
});
