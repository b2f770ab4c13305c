/*
 * Holds the state of the screen that follows a ride and carries out its work: reading the ride,
 * confirming cash, sending the rating and leaving. All of it meets in one store, whose state the
 * functions of rating_rules judge before and after each step. Reads are numbered so that a late
 * answer cannot undo newer knowledge, and reactions to the ride on screen fetch the trusted list,
 * notice a rating that arrived unseen and drop outdated errors. Until start is called, nothing is
 * read.
 */
import { failureStatus, isRefusal } from '../../core_api/api_failure';
import { uuidv4 } from '../../core_api/core_client';
import { type Ride, readRideRecord } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { readUntilAnswered } from '../../core_api/read_until_answered';
import { settleWrite } from '../../core_api/settle_write';
import { fillText } from '../../localisation/fill_text';
import type { TranslateText } from '../../localisation/text_keys';
import type { PassengerRoutes } from '../../navigation/routes';
import { appState } from '../../platform/app_state';
import { clearPassengerRequestRideDraft } from '../../ride_request/create/request_ride_draft_file';
import { trimmed } from '../../toolkit/lenient_values';
import { reactionsOf, startReactions } from '../../toolkit/screen/reactions';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import { createTimers } from '../../toolkit/screen/timers';
import { upperWord } from '../ride_words';
import { passengerCashHandoverErrorMessage, reportPassengerCashHandoverWithReconciliation } from './cash_handover';
import {
  addRequestDetails,
  canSubmit,
  cashDue,
  mergeCompletedRidePaymentSnapshot,
  needsAnotherRead,
  type RatingState,
  ratingDecision,
  relationshipResultKey,
  rideStage,
  trustChoice,
} from './rating_rules';

/**
 * The tests find this timer by its length, so a change here must be made there too.
 */
const READ_AGAIN_MS = 5000;
/**
 * The longest that leaving waits for the ride draft to be cleared.
 */
const DRAFT_PATIENCE_MS = 750;

/** What became of the driver, only the reply to the rating would have told. */
const WITHOUT_REPLY = { trusted_relationship_result: {} };

const whenever = reactionsOf<ScreenStore<RatingState>, RatingState>();

/**
 * Runs again when the ride or its completion changes. Without a completed ride, a country and a
 * city there is no list to ask for, and an old one is dropped.
 */
const readTrustedList = whenever(
  (s) => [s.ride, rideStage(s).completed],
  ({ get, set }, isCurrent) => {
    const [country, city] = [upperWord(get().ride?.country_code), trimmed(get().ride?.city_id)];
    if (!rideStage(get()).completed || !country || !city) return set({ trustedList: null, trustedListLoading: false });
    set({ trustedListLoading: true });
    // Without the list a driver can't be added, and only this screen offers it.
    return readUntilAnswered(
      async () => {
        const list = await trustedDriverAPI.listRelationships(country, city);
        // The ride has changed since the request. Returning true ends the attempts, and the newer
        // run sets the state.
        if (!isCurrent()) return true;
        // A list for another place is not shown, though the loading still ends.
        const isOfHere = list.country_code === country && list.city_id === city;
        set({ trustedListLoading: false, ...(isOfHere && { trustedList: list }) });
        return true;
      },
      () => set({ trustedListLoading: false, trustedList: null }),
    );
  },
);

const noticeEarlierRating = whenever(
  (s) => [s.ride?.has_passenger_rated],
  ({ get, set }) => {
    const s = get();
    if (s.ride?.has_passenger_rated !== true) return;
    // The passenger had asked to add the driver in an attempt whose reply was lost, so the outcome
    // of that wish is unknown and is told as such.
    const wasLost = s.mayBeRated && trustChoice(s).adding;
    set({
      rated: true,
      error: null,
      ...(wasLost && { relationshipResult: relationshipResultKey(WITHOUT_REPLY, true) }),
    });
  },
);

/** What failed belongs to the page that it was pressed on, and a confirmation may have arrived all the same. */
const forgetErrorAtCashGate = whenever(
  (s) => [rideStage(s).cashGate],
  ({ set }) => set({ error: null }),
);

function ratingFailureText(failure: unknown, t: TranslateText): string {
  const status = failureStatus(failure);
  const message = t('rides.rating.submitFailed');
  // Without a status there is no number to name, so the plain message stands alone.
  if (status === null) return message;
  return fillText(t('rides.rating.failedWithStatus'), { status, message });
}

export type Rating = ReturnType<typeof createRating>;

/** What follows one ride: the cash, the stars, the way home. */
export function createRating(params: Partial<PassengerRoutes['PassengerRatingScreen']>, resetToHome: () => void) {
  const rideId = trimmed(params.rideId);
  const snapshot = readRideRecord(params.initialRideSnapshot);
  // An empty ride id starts with loading off, because no read would ever end it.
  const screen = createScreenStore<RatingState>({
    rideId,
    openedFromCompletedRide: params.openedFromCompletedRide === true,
    ride: snapshot,
    loading: !snapshot && rideId !== '',
    reads: 0,
    readFailed: false,
    stars: 5,
    submitting: false,
    rated: false,
    hasFailed: false,
    mayBeRated: false,
    confirmingCash: false,
    error: null,
    trustedList: null,
    trustedListLoading: false,
    addTicked: false,
    replacementId: null,
    relationshipResult: null,
  });
  const { get, set } = screen;
  const timers = createTimers<'read' | 'draft'>();
  let lastRead = 0;
  /** The read that the ride on screen comes from, 0 for none: an answer to an older one has nothing to say. */
  let shownRead = 0;
  let isOpen = false;
  let isGoingHome = false;

  async function readRide(): Promise<Ride | null> {
    if (!rideId || !isOpen) return null;
    // A read from a press or from the foreground replaces the one that was planned, so two pauses
    // don't run side by side.
    timers.cancel('read');
    const read = ++lastRead;
    let readFailed = false;
    const fresh = await ridesAPI.getRide(rideId).catch((failure) => {
      // A refusal is an answer, so only other failures count as a failed read.
      readFailed = !isRefusal(failure);
      return null;
    });
    // Suppose read 1 is slow and a handover has meanwhile set shownRead to 2: answer 1 still goes
    // to its caller but leaves the screen alone.
    if (!isOpen || read < shownRead) return fresh;
    // A failed read does not move the mark, so an older one still under way may yet be shown.
    if (fresh) shownRead = read;
    // The ride on screen is fetched after the wait, since it may have changed during it.
    const ride = mergeCompletedRidePaymentSnapshot(fresh, get().ride);
    set({ ride, loading: false, reads: get().reads + 1, readFailed });
    if (needsAnotherRead(get())) timers.start('read', READ_AGAIN_MS, readRide);
    return fresh;
  }

  async function submit(): Promise<void> {
    if (!canSubmit(get())) return;
    set({ submitting: true, error: null, relationshipResult: null });
    if (!rideStage(get()).isPaymentKnown) {
      // There may be cash to hand over first, and after a rating nobody is asked for it.
      await readRide();
      // Lets the reactions see the ride just read, so that a rating found in it counts before the
      // next check.
      screen.react();
      // The flag set by this very press is masked, as it would otherwise make the check fail.
      if (!canSubmit({ ...get(), submitting: false })) return set({ submitting: false });
    }
    // Taken before sending, so mayBeRated below speaks of earlier presses and not of this one.
    const s = get();
    const decision = ratingDecision(s, uuidv4());
    if (decision) {
      const details = addRequestDetails(s.ride ?? {});
      // A lost analytics event must not stop the rating.
      trustedDriverAPI.recordAnalytics('trusted_relationship_add_requested', details).catch(() => undefined);
    }
    const withoutReply = decision ? WITHOUT_REPLY : {};
    const outcome = await settleWrite<unknown>(
      () => ridesAPI.rateRide(rideId, s.stars, decision),
      async () => {
        const ride = await readRide();
        // An unread ride is not an unrated one. Throwing keeps the two apart, while null below
        // says that the ride was read and has no rating.
        if (!ride) throw new Error('ride_not_read');
        return ride.has_passenger_rated === true ? withoutReply : null;
      },
    );
    // A second rating is refused because the first one counts.
    const isRatedAlready =
      !outcome.isDone && !outcome.isKnown && s.mayBeRated && failureStatus(outcome.failure) === 409;
    // A 409 counts as success only when an earlier press may have arrived and the ride could not
    // settle the question.
    if (outcome.isDone || isRatedAlready) {
      const reply = outcome.isDone ? outcome.result : withoutReply;
      return set({ submitting: false, rated: true, relationshipResult: relationshipResultKey(reply, !!decision) });
    }
    // An earlier press has turned out to count.
    if (get().rated) return set({ submitting: false });
    const { failure } = outcome;
    // Once a press may have arrived, a later refusal does not take that back.
    const mayBeRated = s.mayBeRated || !isRefusal(failure);
    set({ submitting: false, hasFailed: true, mayBeRated, error: (t) => ratingFailureText(failure, t) });
  }

  async function confirmCashPaid(): Promise<void> {
    if (!rideId || get().confirmingCash) return;
    const { ready, amount, currency } = cashDue(get());
    if (!ready) return set({ error: (t) => t('activeRide.fareReconsent.amountUnavailable') });
    // Set before the first wait, so a second press finds it and returns.
    set({ confirmingCash: true, error: null });
    try {
      const { projection, proofSource } = await reportPassengerCashHandoverWithReconciliation({
        rideId,
        expectedAmount: amount,
        expectedCurrency: currency,
        request: () => ridesAPI.confirmPassengerCashPaid(rideId),
        // Asks the service directly, because the proof needs the raw answer and readRide would
        // merge it into the screen.
        readRide: () => ridesAPI.getRide(rideId),
      });
      // A slow read from before the handover would ask for the cash again.
      shownRead = ++lastRead;
      // A proving read is merged like other reads, while a reply is laid over the ride on screen
      // and may lack an id, which is then taken from that ride or from the route.
      const held = get().ride;
      const ride =
        proofSource === 'RIDE_READ'
          ? mergeCompletedRidePaymentSnapshot(projection, held)
          : { ...held, ...projection, id: String(projection.id ?? held?.id ?? rideId) };
      set({ ride, confirmingCash: false });
    } catch (failure) {
      const error = (t: TranslateText) =>
        passengerCashHandoverErrorMessage(failure, t('rides.rating.cashConfirmFailed'));
      // An earlier press may have arrived, and the page gone on.
      set({ ...(rideStage(get()).cashGate && { error }), confirmingCash: false, hasFailed: true });
      // The confirmation may have arrived despite the failure. If this read shows it, the gate
      // closes and the error goes.
      void readRide();
    }
  }

  async function goHome(): Promise<void> {
    // Not reset afterwards, so one store leads home at most once.
    if (isGoingHome) return;
    isGoingHome = true;
    // Ends with whichever comes first, the cleared draft or the end of the patience, so slow
    // storage cannot keep the passenger here.
    await new Promise<void>((resolve) => {
      timers.start('draft', DRAFT_PATIENCE_MS, resolve);
      void clearPassengerRequestRideDraft(trimmed(params.passengerId)).then(resolve);
    });
    timers.cancel('draft');
    // If the screen was closed during the wait, navigation is left alone.
    if (isOpen) resetToHome();
  }

  /** Returns the function that ends it. */
  function start(): () => void {
    // Must come before the first read, which gives up at once on a closed screen.
    isOpen = true;
    const stopReactions = startReactions(screen, [noticeEarlierRating, forgetErrorAtCashGate, readTrustedList]);
    const stopListening = appState.subscribe((state) => state === 'active' && needsAnotherRead(get()) && readRide());
    void readRide();
    return () => {
      // Answers still under way check this flag and no longer touch the state.
      isOpen = false;
      timers.cancelAll();
      stopReactions();
      stopListening();
    };
  }

  return {
    ...screen,
    start,
    submit,
    confirmCashPaid,
    goHome,
    // Adding the driver goes with five stars, so a lower choice clears the tick and the
    // replacement.
    chooseStars: (stars: number) =>
      set({ stars, error: null, ...(stars !== 5 && { addTicked: false, replacementId: null }) }),
    toggleAdd: () => set({ addTicked: !get().addTicked, replacementId: null }),
    chooseReplacement: (replacementId: string) => set({ replacementId }),
  };
}
