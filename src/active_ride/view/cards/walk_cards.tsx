/*
 * Draws the card that guides a passenger on foot, with the walk to the car taking precedence over
 * the walk to the airport's pickup zone. The outer component measures whichever card is shown,
 * decides whether it fits between banner and sheet, and reports the covered height to the ride's
 * layout. The two inner cards only turn ride state into texts, leaving out a distance or time that
 * is null. The card for the car also blinks when it appears.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { routeSummaryFromRouteResult } from '../../../route_guidance/stored_route';
import { reportHeight } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import {
  airportPickupWalkVisible,
  passengerDriverDistanceM,
  passengerPickupDistanceM,
  vehicleRendezvousNearby,
  vehicleRendezvousVisible,
} from '../../room/presence';
import { formatDistance, formatDuration } from '../../texts';
import { vehicleSummaryText } from '../driver/driver_info';
import { layer, rideLook } from '../ride_look';
import { belowBannerPx, walkCardBottomPx } from './card_places';

/**
 * Tells a passenger on foot where to go: to the waiting car, or to the airport's pickup zone. On a short screen it
 * waits for the sheet to collapse, or it would lie under the banner.
 */
export function WalkCards() {
  // Stays 0 until the first layout, so the fit below is first judged without the card's own height
  // and again once it is measured.
  const [heightPx, setHeightPx] = useState(0);
  // The card fits when the space down to the banner's lower edge, its own height and its distance
  // from the bottom add up to no more than the screen. With 120 + 150 + 300 = 570 on a height of
  // 640 it shows; with a bottom of 400 the sum is 670 and it doesn't. The window's height stands
  // in until the root layout has been measured.
  const { toCar, toZone, bottom, fits } = useRideValue((s) => ({
    toCar: vehicleRendezvousVisible(s),
    toZone: airportPickupWalkVisible(s),
    bottom: walkCardBottomPx(s),
    fits: belowBannerPx(s) + heightPx + walkCardBottomPx(s) <= (s.rootLayout?.height ?? s.windowHeight),
  }));
  // The camera keeps the passenger and the car above the card.
  const ride = useActiveRide();
  // The space between the sheet's top and the card. It counts as covered too, since the card
  // floats that far above the sheet.
  const gapPx = useRideValue((s) => walkCardBottomPx(s) - s.bottomSheetHeightPx);
  const coveredPx = (toCar || toZone) && fits ? heightPx + gapPx : 0;
  // This has to stand before the early return: when the walk ends or the card no longer fits, the
  // effect still runs and reports 0, so no room stays reserved for a card that isn't seen.
  useEffect(() => reportHeight(ride, 'walkCardHeightPx', coveredPx), [ride, coveredPx]);

  if (!toCar && !toZone) return null;
  // A card that doesn't fit is made transparent instead of being removed. It goes on being laid
  // out, so its height stays known and it can appear as soon as there is room.
  return (
    <View
      style={[styles.place, { bottom, opacity: fits ? 1 : 0 }]}
      onLayout={(event) => setHeightPx(event.nativeEvent.layout.height)}
    >
      {toCar ? <VehicleRendezvousCard /> : <AirportPickupWalkCard />}
    </View>
  );
}

/**
 * Gives an opacity that starts at 0, rises and falls three times and then stays at 1. It runs once
 * for each mount, so the card blinks again only after it has been away.
 */
function useThreeBlinks(): Animated.Value {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // Fading in slows towards its end and fading out speeds up towards its end; the delay is
    // waited out before the fade begins.
    const fade = (toValue: number, delay: number, duration = 180) => {
      const easing = toValue ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic);
      return Animated.timing(opacity, { toValue, delay, duration, easing, useNativeDriver: true });
    };
    // Each pause makes a pair: fade in after the pause, hold for 350 ms, fade out. The first pair
    // takes 0 + 180 + 350 + 180 = 710 ms, the other two 830 ms each.
    const blinks = [0, 120, 120].flatMap((pause) => [fade(1, pause), fade(0, 350)]);
    // The closing step has no duration: 120 ms after the last fade-out the card jumps to full
    // opacity. Without it the card would end invisible.
    const blinking = Animated.sequence([...blinks, fade(1, 120, 0)]);
    blinking.start();
    return () => blinking.stop();
  }, [opacity]);
  return opacity;
}

function VehicleRendezvousCard() {
  const { t } = useLanguagePreference();
  const opacity = useThreeBlinks();
  // The walking route's length is preferred, and the distance between passenger and driver stands
  // in when the route has none. The time has no such substitute, so without a route's duration its
  // line is left out. Once the car is nearby, neither is shown.
  const { isNearby, vehicle, distance, eta } = useRideValue((s) => {
    const walk = routeSummaryFromRouteResult(s.rendezvousWalkRoute);
    return {
      isNearby: vehicleRendezvousNearby(s),
      vehicle: vehicleSummaryText(s),
      distance: formatDistance(s, walk.distanceMeters ?? passengerDriverDistanceM(s)),
      eta: formatDuration(s, walk.durationSeconds),
    };
  });
  return (
    <Animated.View style={[rideLook.card, styles.card, { opacity }]}>
      <Text role="heading" style={rideLook.title}>
        {t(isNearby ? 'activeRide.vehicleRendezvousNearby' : 'activeRide.vehicleRendezvousTitle')}
      </Text>
      <Text style={rideLook.body}>{t('activeRide.vehicleRendezvousBody')}</Text>
      {vehicle !== '' && (
        <Text numberOfLines={2} style={rideLook.accent}>
          {vehicle}
        </Text>
      )}
      {!isNearby && (
        <View style={styles.walk}>
          {distance !== null && (
            <Text style={rideLook.accent}>{fillText(t('activeRide.vehicleRendezvousDistance'), { distance })}</Text>
          )}
          {eta !== null && (
            <Text style={rideLook.accent}>{fillText(t('activeRide.vehicleRendezvousEta'), { eta })}</Text>
          )}
        </View>
      )}
    </Animated.View>
  );
}

function AirportPickupWalkCard() {
  const { t } = useLanguagePreference();
  const distance = useRideValue((s) => formatDistance(s, passengerPickupDistanceM(s)));
  return (
    <View style={[rideLook.card, styles.card]}>
      <Text role="heading" style={rideLook.title}>
        {t('activeRide.airportPickupWalkTitle')}
      </Text>
      <Text style={rideLook.body}>{t('activeRide.airportPickupWalkBody')}</Text>
      {distance !== null && (
        <Text style={rideLook.accent}>{fillText(t('activeRide.airportPickupWalkDistance'), { distance })}</Text>
      )}
    </View>
  );
}

/**
 * The place takes no touches, so whatever lies beneath the card can still be pressed, also while
 * the card is transparent.
 */
const styles = StyleSheet.create({
  place: { ...layer(34), left: 14, right: 14, pointerEvents: 'none' },
  card: { gap: 2, paddingVertical: 10 },
  walk: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
});
