import { useEffect, useState } from 'react';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { PassengerScreenProps } from '../../navigation/routes';
import { fieldsOf, textOf } from '../../toolkit/lenient_values';
import { RouteTitle } from '../route_title';

const POLL_MS = 3000;

/** Until the ride has a screen of its own: its id, and its status as the server names it. */
export default function ActiveRideRoute({ route }: PassengerScreenProps<'ActiveRide'>) {
  const rideId = route.params?.rideId ?? '';
  const [status, setStatus] = useState(textOf(route.params?.initialRide?.status));
  useEffect(() => {
    if (!rideId) return;
    let live = true;
    const read = async () => {
      const reply = fieldsOf(await ridesAPI.getRide(rideId).catch(() => null));
      const known = textOf(fieldsOf(reply.ride ?? reply).status);
      if (live && known) setStatus(known);
    };
    const timer = setInterval(read, POLL_MS);
    void read();
    return () => {
      live = false;
      clearInterval(timer);
    };
  }, [rideId]);
  return <RouteTitle route="ActiveRide" details={[rideId, status]} />;
}
