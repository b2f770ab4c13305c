/*
 * Draws the pickup, destination and stop pins with their bubbles, and the passenger's live marker.
 * One table gives each pin its marker id, its body and the rule for its point. The same body can
 * be drawn twice: as a marker standing on the map, and in the middle of the screen while the pin
 * is held. During a hold the standing one turns invisible but stays mounted. Both copies take
 * their movement from the same PinMotion, so they are at the same height when one takes over from
 * the other.
 */
import type { ComponentType, ReactNode } from 'react';
import { Animated, StyleSheet, Text, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { ConfirmedMotionMarker } from '../../../map_motion/confirmed_motion_marker';
import { FittingText } from '../../../platform/fitting_text';
import { MapMarker } from '../../../platform/map';
import type { GeoPoint } from '../../../toolkit/points';
import { toMapPoint } from '../../../toolkit/points';
import { mapColors, orvaTheme } from '../../../visual_kit/theme';
import { OrvaPointPinImpl } from '../../overlays/point_pin';
import type { HomeState } from '../home_state';
import { heldPin, isDestinationChosen, isDestinationPinPlaced, isPreview, shownPickup } from '../selectors';
import { destinationText, destinationTitle, economyFareText, pickupText, routeText } from '../texts';
import { useHomeValue } from './home_context';
import type { PinMotion } from './pin_motion';

const PICKUP_PIN_SIZE_PX = 15;
const DESTINATION_PIN_SIZE_PX = 15.5;
const STOP_PIN_SIZE_PX = 15.5;
/** The phone cuts a marker off at its box, so the box holds all that a pin draws, around the point in its middle. */
const BOX = { width: 320, height: 400 };
/** Large letters would push the bubbles over half of the map; the sheet has the same addresses. */
const LARGEST_LETTERS = 1.3;

type Moving = { motion: PinMotion };
type PinName = HomeState['adjustMode'];

/**
 * The bodies are function declarations further down, so they already exist when this table is
 * built; as const arrow functions they would fail here. A place of null keeps the pin off the map.
 */
const pins: Record<PinName, { id: string; Body: ComponentType<Moving>; place: (s: HomeState) => GeoPoint | null }> = {
  pickup: {
    id: 'pickup',
    Body: PickupPin,
    // While the pickup follows the live location, it is shown only once that location is proved; a
    // pickup that doesn't follow it needs no proof.
    place: (s) => (s.provedLocation || !s.pickupFollowsLiveLocation ? shownPickup(s) : null),
  },
  destination: {
    id: 'destination',
    Body: DestinationPin,
    // While a stop is being placed, the destination is shown only if it has been chosen. In the
    // other modes of this stage its point is enough.
    place: (s) =>
      s.stage === 'destination' && (s.adjustMode !== 'stop' || isDestinationChosen(s)) ? s.destination : null,
  },
  stop: { id: 'passenger-stop', Body: StopPin, place: (s) => (s.stage === 'destination' ? s.stop : null) },
};

/**
 * The table's keys are fixed, so each StandingPin keeps its name, and with it its selectors and
 * body, for as long as it is mounted.
 */
export function StandingPins({ motion }: Moving) {
  return (Object.keys(pins) as PinName[]).map((name) => <StandingPin key={name} name={name} motion={motion} />);
}

function StandingPin({ name, motion }: Moving & { name: PinName }) {
  const { id, Body, place } = pins[name];
  const point = useHomeValue(place);
  // Only hidden: taking it off the map would stop the animations that it shares with the held one.
  const isHeld = useHomeValue((s) => heldPin(s) === name);
  // The pin being adjusted lies over the others where they overlap, 31 against 30.
  const isActive = useHomeValue((s) => s.adjustMode === name);
  // This return has to come after the hooks, which must run in the same order at each render.
  if (!point) return null;
  return (
    <MapMarker id={id} coordinate={toMapPoint(point)} anchor="center" zIndex={isActive ? 31 : 30}>
      <View aria-hidden={isHeld} style={[styles.box, isHeld && styles.hidden]}>
        <Body motion={motion} />
      </View>
    </MapMarker>
  );
}

/** While a finger moves the map, the pin that is being placed stays in the middle and the map slides below it. */
export function HeldPin({ motion }: Moving) {
  const name = useHomeValue(heldPin);
  if (!name) return null;
  const { Body } = pins[name];
  return (
    <View style={styles.middle}>
      <View style={styles.box}>
        <Body motion={motion} />
      </View>
    </View>
  );
}

function PickupPin({ motion }: Moving) {
  const { t } = useLanguagePreference();
  const address = useHomeValue(pickupText);
  // The drop-off pin waits just where the bubble would be, and with a stop on the map it would cover that.
  const hasRoom = useHomeValue(
    (s) => s.adjustMode === 'pickup' || (!s.stop && (s.adjustMode === 'stop' || isDestinationPinPlaced(s))),
  );
  // While the pickup is being placed there is always a bubble. While a stop is being placed, or
  // beside a placed destination, there is one only as long as the state holds no stop.
  const bubble = hasRoom ? <Bubble tone={tones.pickup} title={t('home.youAreHere')} address={address} /> : null;
  return (
    <Animated.View style={[styles.foot, motion.pickup.style]}>
      <OrvaPointPinImpl variant="pickup" sizePx={PICKUP_PIN_SIZE_PX} addressBadge={bubble} />
    </Animated.View>
  );
}

function DestinationPin({ motion }: Moving) {
  // The route text is asked for only in the preview. The hint is off while a stop is being placed,
  // because the stop's pin carries it then.
  const { title, address, fare, route, hasHint, isPlaced } = useHomeValue((s) => ({
    title: destinationTitle(s),
    address: destinationText(s),
    fare: economyFareText(s),
    route: isPreview(s) ? routeText(s) : null,
    hasHint: s.adjustMode !== 'stop',
    isPlaced: isDestinationPinPlaced(s),
  }));
  // Fades in on the same reveal value that slides the pin into place. Fare and route are separate
  // lines, and each is left out when it has no text.
  const bubble = (
    <Animated.View style={{ opacity: motion.reveal }}>
      <Bubble tone={tones.destination} title={title} address={address}>
        {fare && (
          <Text
            testID="passenger-map-economy-fare"
            accessibilityLiveRegion="polite"
            numberOfLines={2}
            maxFontSizeMultiplier={LARGEST_LETTERS}
            style={styles.figure}
          >
            {fare}
          </Text>
        )}
        {route && (
          <Text numberOfLines={1} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.figure}>
            {route}
          </Text>
        )}
      </Bubble>
    </Animated.View>
  );
  // Two nested views, because both styles set a transform and on a single view the later one would
  // replace the earlier. The outer one brings the pin in: at reveal 0 it waits 58 to the right of
  // its point and 54 above it, at 0.95 of its size, and at 1 it stands on the point. The inner one
  // lifts and bounces it.
  return (
    <Animated.View style={[styles.foot, motion.entry]}>
      <Animated.View style={motion.destination.style}>
        {hasHint && <PanHint motion={motion} />}
        <OrvaPointPinImpl variant="dropoff" sizePx={DESTINATION_PIN_SIZE_PX} addressBadge={isPlaced ? bubble : null} />
      </Animated.View>
    </Animated.View>
  );
}

/**
 * Uses the motion for its hint only: unlike the other two pins, this one has no lift or bounce.
 */
function StopPin({ motion }: Moving) {
  const { t } = useLanguagePreference();
  // An address of blanks counts as none after the trim, and the bubble then shows the text for a
  // pinned stop.
  const { address, isPlacing } = useHomeValue((s) => ({
    address: s.stopAddressLabel.trim(),
    isPlacing: s.adjustMode === 'stop',
  }));
  // Beside the drop-off there is room for its number only.
  const bubble = isPlacing ? (
    <Bubble tone={tones.stop} title={t('home.requestStop')} address={address || t('home.pinnedStop')} />
  ) : null;
  // The inner view wraps the pin, and the hint and the number are positioned against it. The outer
  // one is as wide as the whole box and would put them at the box's edges.
  return (
    <View style={styles.foot}>
      <View>
        {isPlacing && <PanHint motion={motion} />}
        <OrvaPointPinImpl variant="stop" sizePx={STOP_PIN_SIZE_PX} addressBadge={bubble} />
        <View style={styles.number} aria-hidden>
          <Text allowFontScaling={false} style={styles.numberText}>
            1
          </Text>
        </View>
      </View>
    </View>
  );
}

/**
 * Read only when a pin is rendered, after the module has loaded, so it may stand below the
 * functions that use it.
 */
const tones = {
  pickup: { border: 'rgba(85,232,58,0.72)', title: mapColors.greenTitle },
  destination: { border: 'rgba(251,146,60,0.72)', title: '#FDBA74' },
  stop: { border: 'rgba(250,204,21,0.78)', title: mapColors.yellowTitle },
};

/**
 * The address is cut after two lines. Children come below it, which the destination uses for its
 * fare and route.
 */
function Bubble(props: {
  tone: (typeof tones)[keyof typeof tones];
  title: string;
  address: string;
  children?: ReactNode;
}) {
  const { tone, title, address, children } = props;
  return (
    <View style={[styles.bubble, { borderColor: tone.border }]}>
      <FittingText
        smallest={0.72}
        maxFontSizeMultiplier={LARGEST_LETTERS}
        style={[styles.title, { color: tone.title }]}
      >
        {title}
      </FittingText>
      <Text numberOfLines={2} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.address}>
        {address}
      </Text>
      {children}
    </View>
  );
}

/**
 * Drawn around (26, 26) in a box of 52 by 52: the top chevron runs from (19, 10) over (26, 3) to
 * (33, 10), and the others are the same shape turned. The path is stroked twice, 5 wide and then 3
 * wide on top, which leaves a dark edge of 1 on each side.
 */
const CHEVRONS = 'M19 10l7-7 7 7M42 19l7 7-7 7M19 42l7 7 7-7M10 19l-7 7 7 7';

/** Four chevrons say that it is the map that moves. */
function PanHint({ motion }: Moving) {
  return (
    <Animated.View aria-hidden style={[styles.hint, motion.hint]}>
      <Svg width={52} height={52} fill="none" strokeLinecap="round" strokeLinejoin="round">
        <Path d={CHEVRONS} stroke="#5B3A00" strokeWidth={5} />
        <Path d={CHEVRONS} stroke="#F7C948" strokeWidth={3} />
      </Svg>
    </Animated.View>
  );
}

/**
 * The large circle's centre, y 12.5, is the middle of the drawing's height of 25, so the centred
 * anchor puts the circle on the point and the small tail below it. At zIndex 4 the marker lies
 * beneath the pins, which have 30 and 31.
 */
export function LiveMarker() {
  const point = useHomeValue((s) => s.visualLocation);
  if (!point) return null;
  return (
    <ConfirmedMotionMarker id="passenger-location" coordinate={toMapPoint(point)} anchor="center" zIndex={4}>
      <Svg width={17} height={25} aria-hidden>
        <Circle cx={8.5} cy={12.5} r={8.5} fill={mapColors.passenger} />
        <Path d="M7 21h3l-1.5 4z" fill={mapColors.passenger} />
        <Circle cx={8.5} cy={9.5} r={2} fill={mapColors.sign} />
        <Path d="M5 17v-2a3 3 0 0 1 3-3h1a3 3 0 0 1 3 3v2z" fill={mapColors.sign} />
      </Svg>
    </ConfirmedMotionMarker>
  );
}

/**
 * The foot ends at half the box's height, 200 of 400, and both the marker and the held view align
 * the middle of the box, so the pin's lower edge meets the point. The hint is centred on a pin
 * 15.5 wide by (15.5 - 52) / 2 = -18.25; the stop pin shares that offset, which fits only while
 * both sizes are equal.
 */
const styles = StyleSheet.create({
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  box: { ...BOX, pointerEvents: 'none' },
  hidden: { opacity: 0 },
  foot: { position: 'absolute', left: 0, right: 0, bottom: BOX.height / 2, alignItems: 'center' },
  bubble: {
    minWidth: 104,
    maxWidth: 186,
    gap: 1,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 12,
    borderWidth: 1.5,
    backgroundColor: mapColors.bubble,
  },
  title: { fontSize: 11, lineHeight: 14, fontWeight: '800', textAlign: 'center' },
  address: { color: orvaTheme.text, fontSize: 12, lineHeight: 15, fontWeight: '600', textAlign: 'center' },
  figure: {
    marginTop: 2,
    color: orvaTheme.accentStrong,
    fontSize: 13,
    lineHeight: 16,
    fontWeight: '800',
    textAlign: 'center',
  },
  hint: { position: 'absolute', left: (DESTINATION_PIN_SIZE_PX - 52) / 2, top: (DESTINATION_PIN_SIZE_PX - 52) / 2 },
  number: {
    position: 'absolute',
    top: -3,
    right: -4,
    width: 8.5,
    height: 8.5,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 5,
    borderWidth: 0.75,
    borderColor: mapColors.stop,
    backgroundColor: mapColors.bubble,
  },
  numberText: { color: orvaTheme.textStrong, fontSize: 5, lineHeight: 6, fontWeight: '800' },
});
