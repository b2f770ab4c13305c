import { getActiveMobileAppContextBrandLabel } from '../../app_context/active_context';
import { findOwnMessage, type IsNew, newerThan } from '../../communication/thread/arrival';
import { type CommunicationThread, communicationAPI } from '../../core_api/endpoints/communication_api';
import { ridePlaces } from '../../core_api/endpoints/ride';
import { settleWrite } from '../../core_api/settle_write';
import { showAlert } from '../../platform/dialogs';
import { shareText } from '../../platform/share';
import { within } from '../../toolkit/time_limit';
import type { ActiveRide } from '../active_ride';
import { navigationTarget } from '../places';
import type { RideState } from '../ride_state';
import { driverName } from '../room/ride_chat';
import { formatText, translator } from '../texts';
import { askFirst, tell } from './alerts';
import { getPassengerRideCheckChannel, isOpenRideCheckOf } from './ride_check_rules';

const LOOK_UP_MS = 3000;

const destinationOf = (s: RideState) => ridePlaces(s.rideRecord ?? {}).dropoff;

/** For the operators, who read English. */
function sosReportBody(s: RideState): string {
  const target = navigationTarget(s);
  const driver = driverName(s);
  const destination = target?.kind === 'stop' ? `Stop: ${target.label || 'Passenger stop'}` : destinationOf(s);
  return [
    'Passenger pressed SOS / Ride check from the active ride screen.',
    `Ride ID: ${s.screenRideId}`,
    `Ride status: ${s.rideRecord?.status || s.phase}`,
    driver && `Driver: ${driver}`,
    destination && `Current destination: ${destination}`,
    'Please review this ride immediately and contact the passenger or driver if needed.',
  ]
    .filter(Boolean)
    .join('\n');
}

export function confirmPassengerSos(ride: ActiveRide): void {
  const s = ride.get();
  if (s.phase !== 'in_progress' || s.sosBusy) return;
  const keys = { title: 'safety.sendSosTitle', body: 'safety.sendSosBody', action: 'safety.sendSosAction' } as const;
  askFirst(ride, keys, sendPassengerSos);
}

const isSosCheckOf = (rideId: string, thread: CommunicationThread) =>
  getPassengerRideCheckChannel(thread.thread_key) === 'sos' && isOpenRideCheckOf(rideId, thread);

/** The SOS check that the alarm has opened, or the one open before, if the alarm's report is in it. */
async function findAlarm(rideId: string, body: string, isNew: IsNew): Promise<string | null> {
  const { threads } = await communicationAPI.getInbox();
  const check = threads.find((thread) => isSosCheckOf(rideId, thread));
  if (!check?.id || isNew(check)) return check?.id ?? null;
  const report = await findOwnMessage(check.id, 'message', (message) => isNew(message) && message.body === body);
  return report && check.id;
}

/** Also when the driver has ended the ride while the question stood open: whoever answers it needs help. */
async function sendPassengerSos(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.sosBusy) return;
  if (!s.screenRideId) return tell(ride, 'safety.sosUnavailableTitle', 'safety.sosUnavailableBody');
  const { emergencyThread, emergencyMessages } = s;
  ride.set({ sosBusy: true });
  const report = {
    subject: 'Passenger SOS - Ride check',
    body: sosReportBody(s),
    category: 'emergency',
    emergency: true,
    related_ride_id: s.screenRideId,
  };
  const isNew = newerThan(emergencyThread ? [emergencyThread, ...emergencyMessages] : []);
  const outcome = await settleWrite(
    () => communicationAPI.createSupportReport(report),
    // Whoever may be in danger doesn't wait long for it.
    () => within(LOOK_UP_MS, findAlarm(s.screenRideId, report.body, isNew)),
    { refusalIsFinal: true },
  );
  if (outcome.isDone) {
    const t = translator(ride.get());
    const caseLine = outcome.result ? `\nCase: ${outcome.result}` : '';
    showAlert(t('safety.sosSentTitle'), t('safety.sosSentBody') + caseLine);
  } else tell(ride, 'safety.sosFailedTitle', 'safety.sosFailedBody');
  ride.set({ sosBusy: false });
}

export async function sharePassengerRide(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.phase !== 'in_progress' || !s.screenRideId) return;
  const t = translator(s);
  const message = formatText(s, 'safety.shareRideMessage', {
    brand: getActiveMobileAppContextBrandLabel() || 'VESK',
    rideId: s.screenRideId,
    driver: driverName(s) || t('activeRide.driver'),
    destination: destinationOf(s) || t('home.dropoff'),
  });
  try {
    await shareText({ title: t('safety.shareRide'), message });
  } catch {
    tell(ride, 'safety.shareRideFailedTitle', 'safety.shareRideFailedBody');
  }
}
