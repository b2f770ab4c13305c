import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { routeSummaryFromRouteResult } from '../../../route_guidance/stored_route';
import { reportHeight } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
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

const walkCardBottomPx = (s: RideState) => Math.round(s.bottomSheetHeightPx + Math.max(16, s.bottomInset + 16));

/** Tells a passenger on foot where to go: to the waiting car, or to the airport's pickup zone. */
export function WalkCards() {
  const { toCar, toZone, bottom } = useRideValue((s) => ({
    toCar: vehicleRendezvousVisible(s),
    toZone: airportPickupWalkVisible(s),
    bottom: walkCardBottomPx(s),
  }));
  const ride = useActiveRide();
  // The camera keeps the passenger and the car above the card. Without one this view has no height.
  return (
    <View
      style={[styles.place, { bottom }]}
      onLayout={({ nativeEvent }) => reportHeight(ride, 'walkCardHeightPx', nativeEvent.layout.height)}
    >
      {toCar ? <VehicleRendezvousCard /> : toZone && <AirportPickupWalkCard />}
    </View>
  );
}

function useThreeBlinks(): Animated.Value {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const fade = (toValue: number, delay: number, duration = 180) => {
      const easing = toValue ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic);
      return Animated.timing(opacity, { toValue, delay, duration, easing, useNativeDriver: true });
    };
    const blinks = [0, 120, 120].flatMap((pause) => [fade(1, pause), fade(0, 350)]);
    const blinking = Animated.sequence([...blinks, fade(1, 120, 0)]);
    blinking.start();
    return () => blinking.stop();
  }, [opacity]);
  return opacity;
}

function VehicleRendezvousCard() {
  const { t } = useLanguagePreference();
  const opacity = useThreeBlinks();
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

const styles = StyleSheet.create({
  place: { ...layer(34), left: 14, right: 14, pointerEvents: 'none' },
  card: { gap: 2, paddingVertical: 10 },
  walk: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
});
