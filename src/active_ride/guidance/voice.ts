import { useRideCallStore } from '../../communication/calls/ride_call_store';
import { serverNow } from '../../core_api/server_clock';
import { clock } from '../../platform/clock';
import { showAlert } from '../../platform/dialogs';
import { VeskNavigationSpeech } from '../../platform/navigation_speech';
import { computePassengerRouteProgressMeters } from '../../route_guidance/geometry/prepared_route';
import { isFallbackRouteResult } from '../../route_guidance/route_result';
import { type ActiveRide, whenever } from '../active_ride';
import { derived, type RideState } from '../ride_state';
import { dropoffNavigationClosed } from '../room/presence';
import { selectReportedSpeedMps } from '../route/driver_on_route';
import { selectDropoffArrival } from '../route/proximity';
import { OFF_ROUTE_THRESHOLD_M } from '../route/rules/off_route';
import { selectActiveRouteSource, selectRideRouteRevision, selectRouteSourceRevision } from '../route/shown_route';
import { acceptedDriverId, countryCode, isMapSeen } from '../selectors';
import { formatText } from '../texts';
import { selectBannerShown } from './banner_inputs';
import type { VoiceStatus } from './guidance_state';
import { NavigationSpeechDispatcher } from './speech_dispatcher';
import { isSpeechPermitted, type NavigationSpeechFrame } from './speech_planner';

let ownerCount = 0;

const speechScope = derived(
  (s) => [
    s.signInGeneration,
    countryCode(s),
    s.screenRideId,
    acceptedDriverId(s),
    s.phase,
    selectRideRouteRevision(s),
    selectRouteSourceRevision(s),
  ],
  (...parts) => {
    const [, country, rideId, , , routeRevision] = parts;
    return country && rideId && routeRevision ? JSON.stringify(parts) : null;
  },
);

const narrationLanguage = (s: RideState) => s.driverOnRoute.route?.narrationLanguage ?? null;

function speechFrameOf(s: RideState): NavigationSpeechFrame {
  const { route, upcoming, point } = s.driverOnRoute;
  const onLine = computePassengerRouteProgressMeters({
    coordinates: route?.geometry.coordinates,
    driverLocation: point,
  });
  const isOnRoute = s.locationLive && onLine !== null && onLine.snapDistanceMeters <= OFF_ROUTE_THRESHOLD_M;
  const routeManeuvers = route?.maneuvers ?? [];
  return {
    scope: speechScope(s),
    language: narrationLanguage(s),
    lineRevision: route?.activeNavigationRevision ?? null,
    maneuver: upcoming?.maneuver ?? null,
    routeManeuvers,
    routeProgressMeters: isOnRoute ? onLine.progressMeters : null,
    arrivalConfirmed: selectDropoffArrival(s),
    maneuverIndex: upcoming && routeManeuvers.indexOf(upcoming.maneuver),
    distanceAheadMeters: upcoming?.distanceAheadMeters ?? null,
    speedMetersPerSecond: selectReportedSpeedMps(s),
    evidenceAtMs: s.lastDriverFrame && s.lastDriverFrame.ts * 1000,
    focused: s.screenFocused,
    callIdle: s.rideCallIdle,
    locationLive: s.locationLive,
    routeUsable: route !== null && !isFallbackRouteResult(route) && s.phase === 'in_progress',
  };
}

/** The voice is prepared whether or not it is on, so that it can speak from the moment it is switched on. */
function holdSpeechOwner(ride: ActiveRide, isCurrent: () => boolean) {
  const s = ride.get();
  const wasRetried = s.voiceRetries !== ride.work.voiceRetriesSeen;
  ride.work.voiceRetriesSeen = s.voiceRetries;
  if (!selectBannerShown(s)) {
    ride.work.speechPlanner.reset();
    return ride.set({ voiceEnabled: false, voiceStatus: 'preparing' });
  }
  const giveUp = (why: 'missingGuidance' | 'prepareFailed') => {
    ride.set({ voiceStatus: 'unavailable' });
    if (!wasRetried) return;
    showAlert(formatText(s, 'activeRide.nav.voice.unavailable'), formatText(s, `activeRide.nav.voice.${why}`));
  };
  const [scope, language] = [speechScope(s), narrationLanguage(s)];
  if (!scope || !language) return giveUp('missingGuidance');
  if (!s.appActive || !s.screenFocused) return giveUp('prepareFailed');

  const owner = `${++ownerCount}:${clock.now()}:${scope}`;
  const dispatcher = new NavigationSpeechDispatcher(
    {
      stop: () => VeskNavigationSpeech.stop(owner),
      speak: ({ id, text, expiresAtMs }) =>
        VeskNavigationSpeech.speak(owner, id, text, clock.now() + expiresAtMs - serverNow()),
    },
    serverNow,
  );
  ride.work.speechDispatcher = dispatcher;
  ride.set({ voiceStatus: 'preparing' });
  void VeskNavigationSpeech.prepare(owner, language)
    .catch(() => false)
    .then((isReady) => {
      if (!isCurrent()) return;
      if (isReady) ride.set({ voiceStatus: 'ready' });
      else giveUp('prepareFailed');
    });
  return () => {
    ride.work.speechDispatcher = null;
    dispatcher.dispose();
    VeskNavigationSpeech.release(owner);
  };
}

function speakWhatIsDue(ride: ActiveRide): void {
  const s = ride.get();
  if (!selectBannerShown(s)) return;
  const { speechPlanner, speechDispatcher, lastSpeechFrame: last } = ride.work;
  const frame = { ...speechFrameOf(s), enabled: s.voiceEnabled && s.voiceStatus === 'ready', foreground: s.appActive };
  const permitted = isSpeechPermitted(frame);
  const utterance = speechPlanner.update({ ...frame, enabled: permitted, nowMs: serverNow() });
  const { maneuverIndex, arrivalConfirmed } = frame;
  const isOutdated =
    (last?.permitted && !permitted) ||
    last?.maneuverIndex !== maneuverIndex ||
    last.arrivalConfirmed !== arrivalConfirmed;
  ride.work.lastSpeechFrame = { permitted, maneuverIndex, arrivalConfirmed };
  if (utterance || isOutdated) void speechDispatcher?.replace(utterance);
}

function followRideCall(ride: ActiveRide) {
  const take = () => ride.set({ rideCallIdle: useRideCallStore.getState().phase === 'idle' });
  take();
  return useRideCallStore.subscribe(take);
}

/**
 * As the button says it. Until the car's own route has come, and while nobody sees the ride, a missing voice may still
 * come by itself.
 */
export function selectVoiceStatus(s: RideState): VoiceStatus {
  const isAwaited = selectActiveRouteSource(s) !== 'live_online' || !isMapSeen(s);
  return s.voiceStatus === 'unavailable' && isAwaited ? 'preparing' : s.voiceStatus;
}

/** A voice that is unavailable is tried again; any other is switched. */
export function pressVoiceButton(ride: ActiveRide): void {
  const { voiceStatus, voiceEnabled, voiceRetries } = ride.get();
  if (voiceStatus === 'unavailable') ride.set({ voiceEnabled: true, voiceRetries: voiceRetries + 1 });
  else ride.set({ voiceEnabled: !voiceEnabled });
}

export const voiceReactions = [
  whenever(() => [], followRideCall),
  whenever(
    (s) => [selectBannerShown(s), speechScope(s), narrationLanguage(s), s.screenFocused, s.appActive, s.voiceRetries],
    holdSpeechOwner,
  ),
  whenever(
    (s) => [dropoffNavigationClosed(s)],
    (ride) => dropoffNavigationClosed(ride.get()) || ride.work.speechPlanner.forgetArrival(),
  ),
  whenever(
    (s) => [
      s.driverOnRoute,
      s.lastDriverFrame,
      selectDropoffArrival(s),
      s.voiceEnabled,
      s.voiceStatus,
      s.appActive,
      s.screenFocused,
      s.rideCallIdle,
    ],
    speakWhatIsDue,
  ),
];
