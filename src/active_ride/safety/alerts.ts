import type { TextKey } from '../../localisation/text_keys';
import { showAlert } from '../../platform/dialogs';
import type { ActiveRide } from '../active_ride';
import { translator } from '../texts';

/** Also when the ride has ended meanwhile: whoever asked for help must hear that it didn't arrive. */
export function tell(ride: ActiveRide, titleKey: TextKey, bodyKey: TextKey): void {
  const t = translator(ride.get());
  showAlert(t(titleKey), t(bodyKey));
}

export function askFirst(
  ride: ActiveRide,
  keys: { title: TextKey; body: TextKey; action: TextKey },
  act: (ride: ActiveRide) => Promise<void>,
): void {
  const t = translator(ride.get());
  showAlert(t(keys.title), t(keys.body), [
    { text: t('safety.cancel'), style: 'cancel' },
    { text: t(keys.action), style: 'destructive', onPress: () => void act(ride) },
  ]);
}
