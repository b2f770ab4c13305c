/*
 * Keeps one recovery case in a store and runs its reads and writes. Until `start` is called, and
 * whenever the app isn't active, reading, opening and acting return at once. `open` and `act` send
 * through the context's `run` and then read the case again; full case answers enter the store
 * through `hold`. The counter `reads` is shared by all of this: raising it makes an earlier read's
 * answer out of date.
 */
import { createStore } from 'zustand';
import { failureStatus } from '../../../core_api/api_failure';
import { phoneCrypto } from '../../../platform/crypto';
import { steadyAppState } from '../../../platform/system_dialogs';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import {
  actionBody,
  type CaseAction,
  offeredActions,
  openBody,
  type RecoveryCase,
  type RecoverySource,
  recoveryCaseSchema,
} from './recovery_case';

export type CaseContext = {
  api: Pick<
    KelvoAPI,
    | 'paymentRecoveryCase'
    | 'openPreSentRecovery'
    | 'openParticipantReturn'
    | 'preSentRecoveryAction'
    | 'participantReturnAction'
  >;
  order: { id: string; current_revision: number };
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  disabled: boolean;
  /** The page's guarded runner: it reports a failure itself. */
  run: (write: () => Promise<unknown>) => Promise<unknown>;
};

export type CaseViewState = {
  caseId: string | null;
  held: RecoveryCase | null;
  reason: string;
  refund: string;
  checked: boolean;
  readFailed: boolean;
  writing: boolean;
};

/**
 * A failed read locks the case too, until `hold` accepts a later answer and clears the flag.
 */
export const isLocked = ({ enabled, disabled, actor }: CaseContext, { writing, readFailed }: CaseViewState): boolean =>
  disabled || !enabled || !actor || writing || readFailed;

export const canAct = (context: CaseContext, state: CaseViewState, action: CaseAction): boolean =>
  !isLocked(context, state) &&
  state.checked &&
  state.reason.trim() !== '' &&
  offeredActions(state.held).includes(action) &&
  (action !== 'claim' || state.refund !== '');

/** One clarification case, or the form that opens it, for one person and order. */
export function createCaseView(caseId: string | null, context: () => CaseContext) {
  const store = createStore<CaseViewState>(() => ({
    caseId,
    held: null,
    reason: '',
    refund: '',
    checked: false,
    readFailed: false,
    writing: false,
  }));
  const { getState, setState } = store;
  // Number of the newest read. If read 1 is pending when the app state changes, the counter goes
  // to 2 and a new read takes 3, so the answer to 1 no longer matches and is dropped.
  let reads = 0;
  let isStarted = false;
  /** The revision and state for which the tick and the amount were given. */
  let terms = '';
  const isAwake = () => isStarted && steadyAppState.current() === 'active';

  function hold(answer: unknown): void {
    // A malformed answer throws here, which `read` records as a failed read. An answer for another
    // case or order is ignored without touching the state.
    const held = recoveryCaseSchema.parse(answer);
    if (held.id !== getState().caseId || held.order_id !== context().order.id) return;
    const before = terms;
    // When revision 3 becomes 4, the tick is cleared and the amount returns to what remains; a
    // repeated answer with the same terms keeps both as the person left them.
    terms = `${held.revision} ${held.state}`;
    setState({
      held,
      readFailed: false,
      ...(terms !== before && { checked: false, refund: held.data?.remaining_return ?? '' }),
    });
  }

  async function read(): Promise<void> {
    const { api, order, actor } = context();
    const { caseId } = getState();
    if (!caseId || !actor || !isAwake()) return;
    const own = ++reads;
    try {
      const answer = await api.paymentRecoveryCase(order.id, caseId);
      if (own === reads) hold(answer);
    } catch (error) {
      // A refusal removes the case from view, while other failures keep it visible but locked.
      const isDenied = [401, 403].includes(failureStatus(error) ?? 0);
      if (own === reads) setState({ readFailed: true, ...(isDenied && { held: null }) });
    }
  }

  async function write(send: () => Promise<void>): Promise<void> {
    setState({ writing: true });
    try {
      await context().run(send);
    } finally {
      // Unlocks even when `run` rejects. The read below happens only if `run` resolves.
      setState({ writing: false });
    }
    await read();
  }

  return {
    store,
    read,
    /** While the session is active. */
    start(): () => void {
      isStarted = true;
      void read();
      const end = steadyAppState.subscribe((state) => {
        reads += 1;
        // Each change of app state withdraws the tick, and leaving the active state drops the case
        // as well. The read that follows does nothing unless the app is active.
        setState({ checked: false, ...(state !== 'active' && { held: null }) });
        void read();
      });
      return () => {
        isStarted = false;
        reads += 1;
        end();
      };
    },
    async open(source: RecoverySource): Promise<void> {
      const { api, order } = context();
      const { reason } = getState();
      if (!isAwake() || isLocked(context(), getState()) || !reason.trim()) return;
      const send = source.source_kind ? api.openParticipantReturn : api.openPreSentRecovery;
      await write(async () => {
        const answer = await send(order.id, openBody(source, order.current_revision, reason));
        // The id has to be stored before `write` reads again, since `read` returns at once without
        // one.
        setState({ caseId: recoveryCaseSchema.pick({ id: true }).parse(answer).id });
      });
    },
    async act(action: CaseAction): Promise<void> {
      const { api, order } = context();
      const { held, reason, refund } = getState();
      if (!held || !isAwake() || !canAct(context(), getState(), action)) return;
      const body = actionBody(held, action, { reason, refund, claimId: phoneCrypto.uuidv4() });
      if (!body) return;
      const send = held.family === 'PRE_SENT_PAYMENT' ? api.preSentRecoveryAction : api.participantReturnAction;
      await write(async () => {
        const answer = await send(order.id, held.id, action, body);
        // Outdates reads sent before this answer came, so an older revision can't replace the one
        // held next.
        reads += 1;
        if (isAwake()) hold(answer);
      });
    },
  };
}
