/*
 * Keeps the state of one ride's phone transfer: it reads the settlement, sends the passenger's
 * report and holds on to that report until a settlement shows that it arrived or is outdated.
 * Starting looks into the store first and then reads; later reads come from callers, the app
 * becoming active, or a timer set after a failed read or a change of sign-in. Settlements from
 * reads and from reports both pass through hold, which keeps the newer one, and then settleIntent,
 * which judges the kept report by it. The variables beside the screen state are shared by these
 * paths and may change during an await, so several steps check again afterwards.
 */
import { failureDetail } from '../../core_api/api_failure';
import { getSignInGeneration, subscribeSignInGeneration, uuidv4 } from '../../core_api/core_client';
import { appState } from '../../platform/app_state';
import { passengerPaymentMethodsAPI } from '../../ride_request/payment/payment_methods_api';
import { fieldsOf, textOf, trimmed } from '../../toolkit/lenient_values';
import { createScreenStore } from '../../toolkit/screen/screen_store';
import { createTimers } from '../../toolkit/screen/timers';
import {
  buildPassengerPhoneTransferActionIntent,
  clearPassengerPhoneTransferActionIntent,
  discardOutdatedIntent,
  judgeIntent,
  loadPassengerPhoneTransferActionIntent,
  type PhoneTransferActionIntent,
  savePassengerPhoneTransferActionIntent,
} from './action_intent';
import {
  countryCode as countryCodeForm,
  normalizePassengerPhoneTransferSettlement,
  type PhoneTransferSettlement,
  shouldInvalidatePassengerPhoneTransferReadFailure,
} from './settlement_record';

const READ_AGAIN_MS = 5000;
const MISMATCH = 'phone_transfer_action_scope_mismatch';
const NO_MEMORY = 'phone_transfer_action_memory_unavailable';

export type TransferScope = { rideId: string; countryCode: string; passengerId: string };

type TransferState = {
  /** The last accepted settlement, and the sign-in under which it was read. */
  held: { settlement: PhoneTransferSettlement; generation: number } | null;
  /**
   * The current sign-in. A held settlement is shown only while its own number equals this one.
   */
  generation: number;
  loading: boolean;
  submitting: boolean;
  error: string | null;
  /**
   * False until the first look into the store has ended; meanwhile the transfer shows as loading
   * and a press does nothing.
   */
  intentReady: boolean;
  /** Why no report may be sent. */
  blocked: string | null;
};

/**
 * A settlement read under another sign-in is hidden but still held. Held under 3 with 4 current,
 * it gives no settlement and the generation code, whatever error or block is set.
 */
export function shownTransfer({ held, generation, loading, intentReady, submitting, error, blocked }: TransferState) {
  const isForeign = held !== null && held.generation !== generation;
  const settlement = held && !isForeign ? held.settlement : null;
  return {
    settlement,
    loading: loading || !intentReady,
    submitting,
    errorCode: isForeign ? 'phone_transfer_auth_generation_changed' : (error ?? blocked),
    unresolved: settlement !== null && !settlement.terminal,
  };
}

function failureCode(failure: unknown, fallback: string): string {
  const detail = failureDetail(failure);
  // The first text that isn't empty wins, so a detail with error_code SLOW_DOWN gives SLOW_DOWN.
  // An error thrown by send has its code in the message.
  return textOf(fieldsOf(detail).error_code) || textOf(detail) || textOf(fieldsOf(failure).message) || fallback;
}

/** The settlement of one ride and the passenger's report on it. Another scope needs another one. */
export function createPhoneTransfer({ rideId, countryCode, passengerId }: TransferScope) {
  const screen = createScreenStore<TransferState>({
    held: null,
    generation: getSignInGeneration(),
    loading: rideId !== '',
    submitting: false,
    error: null,
    intentReady: false,
    blocked: null,
  });
  const { get, set } = screen;
  const timers = createTimers<'read'>();
  // The number of the newest read. A read that finds another number after its request has been
  // overtaken, by a later read or by closing.
  let loads = 0;
  let isOpen = false;
  // The report in memory. It is set only from a stored record or after a successful save, and
  // dropped only after the record has been cleared.
  let pending: PhoneTransferActionIntent | null = null;
  // The stored record can't be used as a report. Only discardOutdatedIntent can lift this.
  let isStoredInvalid = false;
  // A successful read clears the shown error, so the failure is kept here for readAgain to put
  // back.
  let reportFailure: string | null = null;

  const refuse = (error: string | null) => {
    set({ held: null, error, loading: false });
    return null;
  };

  /** What is shown may be older than a report, and would ask for the money once more. */
  function readAgainIfOpen(): void {
    if (isOpen && rideId) timers.start('read', READ_AGAIN_MS, readAgain);
  }

  /** Nobody has asked: that a report failed stays told until it is known to have arrived. */
  async function readAgain(): Promise<void> {
    const settlement = await refresh();
    const isOpenReport = pending && settlement?.state === 'AWAITING_TRANSFER';
    // During a submission the new outcome isn't known yet, so the former failure isn't told.
    if (isOpenReport && !get().submitting) set({ error: reportFailure });
  }

  /** Null when there is none to show, undefined when the read was overtaken. */
  async function refresh(): Promise<PhoneTransferSettlement | null | undefined> {
    const generation = getSignInGeneration();
    const load = ++loads;
    timers.cancel('read');
    if (!rideId) return refuse(null);
    if (!countryCodeForm.safeParse(countryCode).success) return refuse('phone_transfer_country_required');
    set({ loading: true });
    // Failures become values too, so that the two checks below come before either outcome is used.
    const outcome = await passengerPaymentMethodsAPI.getRidePaymentState(rideId).then(
      (reply) => ({ reply: fieldsOf(reply) }),
      (failure: unknown) => ({ failure }),
    );
    // Loading is left alone, because it now belongs to the newer read.
    if (load !== loads) return undefined;
    if (generation !== getSignInGeneration()) {
      set({ loading: false });
      return undefined;
    }
    if ('failure' in outcome) {
      const error = failureCode(outcome.failure, 'phone_transfer_refresh_failed');
      if (shouldInvalidatePassengerPhoneTransferReadFailure(outcome.failure)) return refuse(error);
      set({ error, loading: false });
      readAgainIfOpen();
      return null;
    }
    const { ride_id, phone_transfer_settlement: sent } = outcome.reply;
    if (String(ride_id) !== rideId) return refuse('phone_transfer_wrong_ride_response');
    const settlement = normalizePassengerPhoneTransferSettlement(sent, rideId, countryCode);
    if (!settlement) {
      const blocker = trimmed(fieldsOf(sent).terminal_truth_blocker_code);
      // A blocker is shown only if it looks like a code. An empty one fails the pattern and gives
      // the general code.
      return refuse(/^[A-Z0-9_]+$/.test(blocker) ? blocker : 'phone_transfer_projection_invalid');
    }
    const held = hold(settlement, generation);
    set({ error: null, loading: false });
    await lookUpStore();
    // Judges by what is held, which may be newer than what this read brought.
    await settleIntent(held);
    return held;
  }

  /** A read from before a report may arrive after it, and would ask for the money again. Returns what is held then. */
  function hold(settlement: PhoneTransferSettlement, generation: number): PhoneTransferSettlement {
    const { held } = get();
    // With revision 2 held, a read of revision 1 is dropped. An equal revision, another settlement
    // or another sign-in replaces what is held.
    const isOlder =
      held?.generation === generation &&
      held.settlement.settlement_id === settlement.settlement_id &&
      held.settlement.revision > settlement.revision;
    if (isOlder) return held.settlement;
    set({ held: { settlement, generation } });
    return settlement;
  }

  async function settleIntent(settlement: PhoneTransferSettlement): Promise<void> {
    if (isStoredInvalid && (await discardOutdatedIntent(passengerId, settlement))) {
      isStoredInvalid = false;
      set({ blocked: null });
    }
    const intent = pending;
    if (!intent) return;
    const verdict = judgeIntent(intent, settlement, passengerId);
    if (verdict === 'open') return;
    if (verdict === 'mismatch') return set({ blocked: MISMATCH });
    const isCleared = await clearPassengerPhoneTransferActionIntent(intent);
    // Another report may have taken its place during the clearing, and must not be dropped with
    // the old one.
    if (pending !== intent) return;
    // The report stays in memory, so the next settlement tries the clearing again.
    if (!isCleared) return set({ error: NO_MEMORY });
    pending = null;
    set({ blocked: null });
  }

  /** The kept report for this settlement, made and stored now when there is none. Null when nothing may be sent. */
  async function intentFor(settlement: PhoneTransferSettlement): Promise<PhoneTransferActionIntent | null> {
    if (pending) await settleIntent(settlement);
    // A report still pending after settling is sent only if it is open. If settling removed it, a
    // new one is made below.
    if (pending) return judgeIntent(pending, settlement, passengerId) === 'open' ? pending : null;
    const intent = buildPassengerPhoneTransferActionIntent({
      passengerId,
      rideId,
      countryCode,
      settlementId: settlement.settlement_id,
      expectedRevision: settlement.revision,
      idempotencyKey: uuidv4(),
    });
    // Stored before it is sent: after a lost reply or a restart the same key must be at hand for
    // the next try.
    if (intent && (await savePassengerPhoneTransferActionIntent(intent))) pending = intent;
    else set({ blocked: NO_MEMORY });
    return pending;
  }

  async function send(seen: PhoneTransferSettlement, idempotencyKey: string): Promise<PhoneTransferSettlement> {
    const report = { rideId, expectedRevision: seen.revision, idempotencyKey };
    const reply = await passengerPaymentMethodsAPI.reportPhoneTransferSent(report);
    const settlement = normalizePassengerPhoneTransferSettlement(reply, rideId, countryCode);
    // Success needs a higher revision and another state. With revision 1 seen, a reply at 1 is
    // refused, and so is one at 2 that still awaits the transfer.
    if (!settlement || settlement.revision <= seen.revision || settlement.state === 'AWAITING_TRANSFER') {
      throw new Error('phone_transfer_stale_action_response');
    }
    return settlement;
  }

  async function report(seen: PhoneTransferSettlement, generation: number): Promise<void> {
    const intent = await intentFor(seen);
    if (!intent) return;
    // Cleared before the post, so that a timed read still under way has no old failure to put
    // back.
    reportFailure = null;
    set({ error: null });
    const outcome = await send(seen, intent.idempotency_key).then(
      (settlement) => ({ settlement }),
      (failure: unknown) => ({ failure }),
    );
    if (generation !== getSignInGeneration()) return;
    if ('settlement' in outcome) return settleIntent(hold(outcome.settlement, generation));
    // When closed, the failure is left untold; the stored report is there for the next opening.
    if (!isOpen) return;
    const after = await refresh();
    // A failed request may still have arrived, so the read decides. Null leaves it unproved and
    // counts as failed for now; an overtaken read says nothing.
    const isStillAwaited = after === null || after?.state === 'AWAITING_TRANSFER';
    if (!isStillAwaited) return;
    reportFailure = failureCode(outcome.failure, 'phone_transfer_report_failed');
    set({ error: reportFailure });
  }

  async function reportSent(): Promise<void> {
    const { held, intentReady, submitting } = get();
    if (held?.generation !== getSignInGeneration() || held.settlement.state !== 'AWAITING_TRANSFER') return;
    if (!intentReady || submitting) return;
    // Set before the first await, which is what stops a second tap.
    set({ submitting: true });
    await lookUpStore();
    if (!get().blocked) await report(held.settlement, held.generation);
    set({ submitting: false });
  }

  /** The receipt may have stored a report meanwhile, or the store failed only once. An invalid record stays what it is. */
  async function lookUpStore(): Promise<void> {
    if (isStoredInvalid) return;
    set({ blocked: null });
    await lookUpIntent();
  }

  async function lookUpIntent(): Promise<void> {
    if (!rideId) return;
    const found = await loadPassengerPhoneTransferActionIntent({ passengerId, rideId });
    if (found.status === 'PENDING') {
      // The stored report replaces the one in memory, since another screen may have sent that one
      // and stored a newer one.
      if (found.intent.country_code === countryCode) pending = found.intent;
      else set({ blocked: MISMATCH });
    } else if (found.status === 'UNREADABLE' && !pending) {
      // Reached only without a report in memory; with one, an unreadable store blocks nothing.
      isStoredInvalid = found.reason === 'INVALID_INTENT';
      set({ blocked: NO_MEMORY });
    }
  }

  async function begin(): Promise<void> {
    await lookUpIntent();
    // It may have been closed during the look into the store; then no read is begun.
    if (!isOpen) return;
    set({ intentReady: true });
    await refresh();
  }

  /** Returns the function that ends it. */
  function start(): () => void {
    isOpen = true;
    // The sign-in may have changed between creation and start.
    set({ generation: getSignInGeneration() });
    const stops = [
      subscribeSignInGeneration((generation) => {
        set({ generation });
        readAgainIfOpen();
      }),
      appState.subscribe((state) => state === 'active' && void refresh()),
    ];
    void begin();
    return () => {
      isOpen = false;
      // Makes a read still under way count as overtaken, so that it changes nothing after closing.
      loads += 1;
      timers.cancelAll();
      for (const stop of stops) stop();
    };
  }

  return { ...screen, start, refresh, reportSent };
}
