import { getActiveMobileAppContextBrandLabel } from '../../app_context/active_context';
import { findOpenedThread } from '../../communication/thread/arrived_message';
import { isRefusal } from '../../core_api/api_failure';
import { type CommunicationThread, communicationAPI } from '../../core_api/endpoints/communication_api';
import { ridePlaces } from '../../core_api/endpoints/ride';
import { serverNow } from '../../core_api/server_clock';
import { within } from '../../core_api/session/mobile_session';
import { showAlert } from '../../platform/dialogs';
import { shareText } from '../../platform/share';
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
  const keys = { title: 'safety.sendSosTitle', body: 'safety.sendSosBody', action: 'safety.sendSosAction' };
  askFirst(ride, keys, sendPassengerSos);
}

/** The SOS check that this press has opened although no answer came. An alarm in an older one leaves no such trace. */
async function findOpenedSosCheck(rideId: string, pressedAtMs: number): Promise<string | null> {
  const isOwn = (thread: CommunicationThread) =>
    getPassengerRideCheckChannel(thread.thread_key) === 'sos' && isOpenRideCheckOf(rideId, thread);
  // Whoever may be in danger doesn't wait long for it.
  return within(LOOK_UP_MS, findOpenedThread(pressedAtMs, isOwn)).catch(() => null);
}

async function sendPassengerSos(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.phase !== 'in_progress' || s.sosBusy) return;
  if (!s.screenRideId) return tell(ride, 'safety.sosUnavailableTitle', 'safety.sosUnavailableBody');
  const pressedAtMs = serverNow();
  ride.set({ sosBusy: true });
  try {
    const report = {
      subject: 'Passenger SOS - Ride check',
      body: sosReportBody(s),
      category: 'emergency',
      emergency: true,
      related_ride_id: s.screenRideId,
    };
    const caseId = await communicationAPI.createSupportReport(report).catch(async (error) => {
      const opened = isRefusal(error) ? null : await findOpenedSosCheck(s.screenRideId, pressedAtMs);
      if (!opened) throw error;
      return opened;
    });
    const t = translator(ride.get());
    showAlert(t('safety.sosSentTitle'), t('safety.sosSentBody') + (caseId ? `\nCase: ${caseId}` : ''));
  } catch {
    tell(ride, 'safety.sosFailedTitle', 'safety.sosFailedBody');
  } finally {
    ride.set({ sosBusy: false });
  }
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
