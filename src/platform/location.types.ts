export type PhoneCoordinates = {
  latitude: number;
  longitude: number;
  accuracy: number | null;
  altitude: number | null;
  altitudeAccuracy: number | null;
  heading: number | null;
  speed: number | null;
  mocked?: boolean;
};

/** One answer of the location service; `timestamp` is in milliseconds since the epoch. */
export type PhonePosition = { coords: PhoneCoordinates; timestamp?: number; mocked?: boolean };

export type LocationPermission = {
  status: 'granted' | 'denied' | 'undetermined';
  canAskAgain: boolean;
  /** The person allowed only the approximate place: fixes are kilometres wide until that is changed in the settings. */
  isApproximate: boolean;
};

export type LocationAccuracy = 'balanced' | 'high';

export type PositionWatch = { remove(): void };

export interface LocationService {
  getForegroundPermission(): Promise<LocationPermission>;
  requestForegroundPermission(): Promise<LocationPermission>;
  areServicesEnabled(): Promise<boolean>;
  getLastKnownPosition(): Promise<PhonePosition | null>;
  getCurrentPosition(options: { accuracy: LocationAccuracy }): Promise<PhonePosition>;
  watchPosition(
    options: { accuracy: LocationAccuracy; timeIntervalMs: number; distanceIntervalM: number },
    onPosition: (position: PhonePosition) => void,
  ): Promise<PositionWatch>;
}
