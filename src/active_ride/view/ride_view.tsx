import { Text } from 'react-native';
import type { MapStyle } from '../../platform/map.types';
import { useRideValue } from '../ride_context';

/** All that the screen draws, from the map upwards. */
export function RideView(_: { mapStyle: MapStyle | string }) {
  const { screenRideId, status } = useRideValue((s) => ({
    screenRideId: s.screenRideId,
    status: s.rideRecord?.status,
  }));
  return <Text testID="route-ActiveRide">{`${screenRideId} ${status ?? ''}`}</Text>;
}
