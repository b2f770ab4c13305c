import { api } from '../core_client';

/** A missing value is no zero: that would put the passenger on the equator. */
const degrees = (value: unknown) => (value === null || value === '' ? Number.NaN : Number(value));

/** Tells the server where the passenger is during a ride. Never fails: the next position makes up for a lost one. */
export async function postPassengerLocation(position: {
  lat: unknown;
  lon: unknown;
  rideId?: string | null;
  ts?: number | null;
}): Promise<void> {
  const [lat, lon] = [degrees(position.lat), degrees(position.lon)];
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return;
  const body = { lat, lon, ride_id: position.rideId || null, ts: position.ts ?? null };
  await api.post('/passenger/location', body).catch(() => undefined);
}
