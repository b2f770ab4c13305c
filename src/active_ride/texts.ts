import { fillText } from '../localisation/fill_text';
import type { TextKey } from '../localisation/text_keys';
import { translate } from '../localisation/translate';
import { formatPassengerDistanceMeters, resolvePassengerDistanceUnit } from '../ride_request/distance_units';
import { formatEtaMinutes } from './record/formatters';
import { derived, type RideState } from './ride_state';

export const translator = derived(
  (s) => [s.language],
  (language) => (key: TextKey) => translate(language, key),
);

export const formatText = (s: RideState, key: TextKey, values: Record<string, string | number> = {}): string =>
  fillText(translate(s.language, key), values);

export const distanceUnit = derived(
  (s) => [s.rideRecord, s.context],
  (record, mobileContext) => resolvePassengerDistanceUnit({ record, mobileContext }),
);

export const formatDistance = (s: RideState, meters: number | null | undefined): string | null =>
  formatPassengerDistanceMeters(meters, distanceUnit(s));

export const formatDuration = (s: RideState, seconds: number | null | undefined): string | null =>
  seconds == null ? null : formatEtaMinutes(seconds / 60, translator(s));
