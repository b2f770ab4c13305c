import { checkOldPickup } from '../../active_ride/fare/old_pickup';
import { isAcceptedOrActivePhase, statusToPhase } from '../../active_ride/record/phases';
import { getPassengerActiveRideForPassengerScreen } from '../../active_ride/record/ride_read';
import { failureStatus, isRefusal } from '../../core_api/api_failure';
import { normalizedRideStatus, type Ride, ridePlaces } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { readUntilAnswered } from '../../core_api/read_until_answered';
import { serverNow } from '../../core_api/server_clock';
import { isTrustedDriverFallbackState, isTrustedDriverPendingState } from '../../core_api/trusted_driver_states';
import { failureText } from '../../localisation/failure_text';
import type { AppLanguage } from '../../localisation/languages';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import type { HomeRouteParams, PassengerRoutes } from '../../navigation/routes';
import { appState } from '../../platform/app_state';
import { clock } from '../../platform/clock';
import { showAlert } from '../../platform/dialogs';
import { lowerWord } from '../../post_ride/ride_words';
import {
  stabilizeTrustedDriverOptions,
  trustedDriverErrorCode,
} from '../../ride_request/trusted_drivers/trusted_driver_rules';
import { type Fields, isRecord, trimmed } from '../../toolkit/lenient_values';
import { readAgain } from '../../toolkit/once_online';
import { reactionsOf, startReactions } from '../../toolkit/screen/reactions';
import { createScreenStore } from '../../toolkit/screen/screen_store';
import { cancelRideOnce } from '../cancel_ride';
import {
  isOfferPending,
  readOffer,
  readOptions,
  type TrustedDriverOffer,
  type TrustedDriverOption,
} from './offer_records';
import { errorKeyOf } from './trusted_list';

const POLL_MS = 2000;
const COUNTDOWN_MS = 1000;
const QUOTED_STATES: unknown[] = ['pre_ride_ready', 'options_presented', 'terminal_choice'];
const AVAILABILITIES = ['free', 'busy', 'already_next', 'offline', 'unavailable'];

export const SKIP = 'skip';

export type OfferFlowState = {
  /** The last offer state or quote: what a request or a skip is decided on. */
  bindings: Fields | null;
  options: TrustedDriverOption[];
  optionsGeneration: number;
  isLocked: boolean;
  offer: TrustedDriverOffer | null;
  /** The driver who was asked last has declined, or let the time run out. */
  notAccepted: boolean;
  optionsLoading: boolean;
  /** The relationship whose button is at work, or `SKIP`. One action runs at a time. */
  busyKey: string | null;
  errorKey: PassengerTextKey | null;
  /** How the ride stands couldn't be read, or may have changed since: a driver may have taken it. */
  isUnheard: boolean;
  now: number;
};

type Wording = { t: TranslateText; language: AppLanguage };

export type OfferFlowExits = {
  toActiveRide(rideId: string): void;
  toHome(): void;
  toReservation(params: HomeRouteParams): void;
};

function reservationParams(ride: Ride, next: NonNullable<TrustedDriverOption['next_action']>, t: TranslateText) {
  const { pickup, dropoff } = ridePlaces(ride);
  const place = (lat: unknown, lon: unknown, label: string) => ({ lat: Number(lat), lon: Number(lon), label });
  const nonce = `trusted-reservation:${clock.now()}`;
  return {
    prefillPickup: place(ride.from_lat, ride.from_lon, pickup ?? t('trusted_driver.pickup')),
    prefillDestination: place(ride.to_lat, ride.to_lon, dropoff ?? t('trusted_driver.destination')),
    openRoutePreview: true,
    startReservation: true,
    prefillNonce: nonce,
    reservationLaunchNonce: nonce,
    trustedReservation: {
      reservationSource: 'trusted_driver',
      requestedDriverId: next.requested_driver_id,
      trustedRelationshipId: next.trusted_relationship_id,
      requestEpoch: next.request_epoch,
    },
  } satisfies HomeRouteParams;
}

const phaseOf = (ride: Ride) => statusToPhase(normalizedRideStatus(ride.status), 'searching', ride);

export type OfferFlow = ReturnType<typeof createOfferFlow>;

/** The step between a ride's order and its search, in which the passenger may ask one of their own drivers. */
export function createOfferFlow(params: Partial<PassengerRoutes['TrustedDriverFlowScreen']>, exits: OfferFlowExits) {
  const rideId = trimmed(params.preRideId);
  const vehicleClass = lowerWord(params.vehicleClass || 'ECONOMY');
  const screen = createScreenStore<OfferFlowState>({
    bindings: isRecord(params.initialBindings) ? params.initialBindings : null,
    options: [],
    optionsGeneration: 0,
    isLocked: false,
    offer: null,
    notAccepted: false,
    optionsLoading: true,
    busyKey: null,
    errorKey: null,
    isUnheard: false,
    now: serverNow(),
  });
  const { get, set } = screen;
  const recorded = new Set<string>();
  let isOpen = false;
  let epoch = 0;
  let runningLoads = 0;
  let isActing = false;
  /** A quote was asked for, so that the drivers on screen may be outdated. */
  let isQuoteOwed = false;
  /** Null until it has been read. */
  let preRide: Ride | null = null;

  function record(event: string, bindings: Fields | null, option?: TrustedDriverOption): void {
    if (recorded.has(event)) return;
    recorded.add(event);
    const details = {
      country_code: bindings?.country_code,
      city_id: bindings?.city_id,
      vehicle_class: bindings?.vehicle_class || vehicleClass,
      currency_code: option?.pricing?.currency_code,
      free_busy: AVAILABILITIES.find((word) => word === lowerWord(option?.availability)),
    };
    trustedDriverAPI.recordAnalytics(event, details).catch(() => undefined);
  }

  function fail(failure: unknown, bindings: Fields | null): void {
    const needsVerification = trustedDriverErrorCode(failure).includes('verification');
    if (needsVerification) record('trusted_modal_locked_unverified', bindings);
    set({ errorKey: errorKeyOf(failure), optionsLoading: false, ...(needsVerification && { isLocked: true }) });
  }

  /** Null when there is no telling. */
  const readPhase = () =>
    getPassengerActiveRideForPassengerScreen(rideId, trimmed(params.passengerId)).then(
      (ride) => (ride ? phaseOf(ride) : 'completed'),
      (failure) => ([404, 410].includes(failureStatus(failure) ?? 0) ? ('completed' as const) : null),
    );

  /** Tells whether the server has answered, as the next two do. */
  async function quote(own: number, state: Fields): Promise<boolean> {
    set({ optionsLoading: true, errorKey: null });
    try {
      const binding = { ...state, pre_ride_id: trimmed(state.pre_ride_id) || rideId };
      isQuoteOwed = true;
      const reply = await trustedDriverAPI.quoteOptions(binding, vehicleClass);
      if (own !== epoch) return true;
      isQuoteOwed = false;
      if (reply.request_epoch !== state.request_epoch) {
        set({ optionsLoading: false });
        return true;
      }
      const options = readOptions(reply.options);
      record('trusted_modal_eligible', reply, options[0]);
      set({
        bindings: reply,
        options: stabilizeTrustedDriverOptions(get().options, options),
        optionsGeneration: Number(reply.options_generation ?? 0),
        offer: null,
        optionsLoading: false,
      });
      return true;
    } catch (failure) {
      if (own === epoch) fail(failure, state);
      return isRefusal(failure);
    }
  }

  /** The screen has no close button, so it must notice a ride that ended or found its driver elsewhere. */
  async function leaveWithRide(own: number): Promise<boolean> {
    const phase = await readPhase();
    // An action cancels the ride itself, and leads on to where it belongs.
    if (own !== epoch || isActing) return true;
    if (phase === 'completed') exits.toHome();
    else if (phase && isAcceptedOrActivePhase(phase)) exits.toActiveRide(rideId);
    return phase !== null;
  }

  async function readState(own: number, answer: Promise<Fields>, keepsOptions: boolean): Promise<boolean> {
    // After a failed read nobody knows yet whether there are drivers.
    set({ errorKey: null, optionsLoading: get().optionsLoading || get().errorKey !== null });
    let state: Fields;
    try {
      state = await answer;
    } catch (failure) {
      if (own !== epoch) return true;
      fail(failure, null);
      return [404, 409, 410].includes(failureStatus(failure) ?? 0) ? leaveWithRide(own) : isRefusal(failure);
    }
    if (own !== epoch) return true;
    const offer = readOffer(state.offer);
    const wasPending = isOfferPending(get().offer);
    set({ bindings: state, offer, isLocked: false });
    if (state.state === 'assigned' || isTrustedDriverFallbackState(state.state)) {
      exits.toActiveRide(rideId);
      return true;
    }
    if (wasPending) set({ notAccepted: !isOfferPending(offer) });
    if (isOfferPending(offer)) set({ optionsLoading: false });
    else if (QUOTED_STATES.includes(state.state)) {
      // A new quote takes back a request that has just been sent.
      const areCurrent = state.state === 'options_presented' && !isQuoteOwed && get().options.length > 0;
      const staysAsItIs = isActing || (keepsOptions && areCurrent);
      if (staysAsItIs) set({ optionsLoading: false });
      return staysAsItIs || quote(own, state);
    }
    return isTrustedDriverPendingState(state.state) || leaveWithRide(own);
  }

  async function follow(answer: Promise<Fields>, keepsOptions = false): Promise<void> {
    const own = ++epoch;
    runningLoads += 1;
    const isHeard = await readState(own, answer, keepsOptions);
    runningLoads -= 1;
    if (own === epoch) set({ isUnheard: !isHeard });
  }

  async function load(): Promise<void> {
    if (rideId && isOpen) await follow(trustedDriverAPI.getOfferState(rideId));
  }

  /** With `reload`, a failure is told over the state as it is now. */
  async function act(busyKey: string, reload: boolean, action: () => Promise<void>): Promise<void> {
    if (get().busyKey !== null) return;
    // Before the first answer the card is all that the page has, and the way out stands with it.
    set({ busyKey, ...(get().bindings && { errorKey: null }) });
    isActing = true;
    const failure = await action().then(
      () => null,
      (reason: unknown) => ({ reason }),
    );
    isActing = false;
    if (failure && reload) await load();
    // The driver may have been asked all the same, and only the answer be lost.
    const isAsked = busyKey !== SKIP && isOfferPending(get().offer);
    set({ busyKey: null, ...(failure && !isAsked && { errorKey: errorKeyOf(failure.reason) }) });
  }

  /** With the generation of the options among which it was chosen, so that the service refuses an outdated one. */
  async function send(option: TrustedDriverOption, generation = get().optionsGeneration): Promise<void> {
    if (!get().bindings || !option.selectable) return;
    await act(option.relationship_id, true, async () => {
      set({ notAccepted: false });
      const reply = await trustedDriverAPI.sendOffer(rideId, generation, option);
      // A load from before the offer knows nothing of it.
      epoch += 1;
      set({ offer: readOffer(reply.offer), optionsLoading: false });
    });
  }

  async function skip(): Promise<void> {
    const { bindings } = get();
    if (!bindings) return;
    await act(SKIP, true, async () => {
      await trustedDriverAPI.skip(rideId, bindings.assignment_generation);
      if (isOpen) exits.toActiveRide(rideId);
    });
  }

  const cancel = ({ t, language }: Wording) =>
    act(SKIP, false, async () => {
      const outcome = await cancelRideOnce(rideId);
      if (outcome.isDone || (await readPhase()) === 'completed') {
        if (isOpen) exits.toHome();
        return;
      }
      set({ isUnheard: true });
      if (outcome.isKnown) {
        const message = failureText(outcome.failure, t('settings.tryAgain'), language);
        showAlert(t('reservations.unableToCancelTitle'), message);
      } else showAlert(t('activeRide.cancelRecoveryTitle'), t('activeRide.cancelRecoveryBody'));
    });

  /** The way out when there is nothing to skip, because the first read was refused. */
  const askToCancel = (wording: Wording) =>
    showAlert(wording.t('activeRide.cancelRide'), undefined, [
      { text: wording.t('reservations.no'), style: 'cancel' },
      { text: wording.t('activeRide.cancelRide'), style: 'destructive', onPress: () => isOpen && void cancel(wording) },
    ]);

  /** Before a car is sent. The page has no other way out, so the question offers one. */
  const checkPickup = (wording: Wording, goOn: () => Promise<void>) =>
    checkOldPickup(
      preRide,
      wording.t,
      {
        text: wording.t('activeRide.cancelRide'),
        style: 'destructive',
        onPress: () => isOpen && void cancel(wording),
      },
      async () => {
        if (isOpen) await goOn();
      },
    );

  async function schedule({ relationship_id, next_action }: TrustedDriverOption, t: TranslateText): Promise<void> {
    if (!next_action) return;
    await act(relationship_id, false, async () => {
      const ride = await ridesAPI.getRide(rideId);
      if (isAcceptedOrActivePhase(phaseOf(ride))) {
        if (isOpen) exits.toActiveRide(rideId);
        return;
      }
      if (normalizedRideStatus(ride.status) !== 'cancelled') {
        const outcome = await cancelRideOnce(rideId);
        if (!outcome.isDone) throw outcome.failure;
      }
      const passengerId = trimmed(params.passengerId) || trimmed(ride.passenger_id);
      if (isOpen) exits.toReservation({ passengerId, ...reservationParams(ride, next_action, t) });
    });
  }

  const watchOffer = reactionsOf<typeof screen, OfferFlowState>()(
    ({ offer }) => [isOfferPending(offer), offer?.id],
    () => {
      if (!isOfferPending(get().offer)) return;
      set({ now: serverNow() });
      const timers = [
        // A new load drops the reply of the one before it, so on a slow network none would ever count.
        setInterval(() => runningLoads === 0 && load(), POLL_MS),
        setInterval(() => set({ now: serverNow() }), COUNTDOWN_MS),
      ];
      return () => timers.forEach(clearInterval);
    },
  );

  const asksAgain = ({ isUnheard, offer }: OfferFlowState) => isUnheard && !isOfferPending(offer);

  /**
   * Loads only what it has heard: while a load waits it takes the card away, and the way out with it. Drivers that show
   * stay: they may be pressed at any moment, and a new quote would cross that request.
   */
  const watchUnheard = reactionsOf<typeof screen, OfferFlowState>()(
    (s) => [asksAgain(s)],
    () => {
      if (!asksAgain(get())) return;
      return readAgain(async () => {
        const own = epoch;
        const answer = trustedDriverAPI.getOfferState(rideId);
        const isNews = await answer.then(() => true, isRefusal);
        if (isNews && own === epoch) await follow(answer, true);
        return false;
      });
    },
  );

  /** Returns the function that ends it. */
  function start(): () => void {
    isOpen = true;
    const stops = [
      startReactions(screen, [watchOffer, watchUnheard]),
      appState.subscribe((state) => state === 'active' && load()),
      readUntilAnswered(async () => {
        preRide = rideId ? await ridesAPI.getRide(rideId) : null;
        return true;
      }),
    ];
    void load();
    return () => {
      isOpen = false;
      epoch += 1;
      for (const stop of stops) stop();
    };
  }

  const noteVerifyPressed = () => record('trusted_verification_cta_opened', get().bindings);
  return { ...screen, start, load, send, skip, checkPickup, askToCancel, schedule, noteVerifyPressed };
}
