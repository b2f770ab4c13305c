/*
 * Runs one participant's side of the handoff, from reading the server's records to sending the
 * steps. Each reading joins the pair and, where there is one, the handoff; the package choice, the
 * revisions to send and the key for a shown code are derived from it. Writes pass through step,
 * which turns down a press made on an outdated reading before the mutation runs. Showing a code
 * makes the same check but does not go through the mutation. A definite refusal starts a new
 * reading and is still thrown on, so that the button can report it.
 */
import { useState } from 'react';
import { failureStatus, isDefiniteRefusal, isDefiniteStatus } from '../../../core_api/api_failure';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import { useCodePanel } from '../codes/code_panel';
import { shownSecretSchema, showReplySchema } from '../codes/purpose_code';
import { useShownCode } from '../codes/shown_code';
import {
  goodsBinding,
  type HandoffParticipant,
  handoffStateSchema,
  type ProtocolPair,
  pairSchema,
  revisionsOf,
  type ZemraHandoffState,
} from './handoff_records';

export type HandoffInputs = {
  api: KelvoAPI;
  assignment: string;
  /** The market shopper's task. */
  task: string;
  participant: HandoffParticipant;
  /** The order's context generation. */
  context?: number;
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  /** The page must not act now: the buttons are off, and what was entered stays. */
  blocked?: boolean;
  language: AppLanguage;
  t: Translate;
  onChanged(): void;
  watchProtocol?: ProtocolWatch;
};

type Meeting = { pair: ProtocolPair; handoff: ZemraHandoffState | null };
type PairAction = 'VISUAL_ATTEST' | 'WRONG_PERSON' | 'ISSUE' | 'VERIFY';
type ExchangeAction = 'payment-code' | 'goods-attest' | 'goods-code';
type ShownPurpose = 'PAIR_MEETING' | 'MONEY_RECEIPT' | 'GOODS_RECEIPT';

/**
 * Serves as the key of the reading and, in the workspace, as the React key. Language, enabled and
 * blocked are left out, so changing them keeps what was entered. JSON writes an undefined context
 * as null: ["u1",4,"a1","t1","COURIER",null].
 */
export const handoffIdentity = ({ actor, generation, assignment, task, participant, context }: HandoffInputs): string =>
  JSON.stringify([actor, generation, assignment, task, participant, context]);

/**
 * The pair comes first and must succeed; an error there fails the whole reading. The handoff may
 * be absent, and then the pair alone is returned, so the two can still identify each other. The
 * earlier value is needed only to decide what a failed handoff read means.
 */
async function readMeeting(inputs: HandoffInputs, before: Meeting | null): Promise<Meeting> {
  const { api, assignment, task, participant, context } = inputs;
  const pair = pairSchema.parse(await api.protocolPair(assignment, task, participant, context));
  // The reply must echo the request. Without this check, the records of another task or of the
  // other participant could be shown and acted on here.
  if (pair.assignment_id !== assignment || pair.zemra_task_id !== task || pair.participant !== participant) {
    throw new Error('PAIR_SCOPE_INVALID');
  }
  try {
    return { pair, handoff: handoffStateSchema.parse(await api.zemraHandoffCurrent(assignment, task, context)) };
  } catch (error) {
    // Only the server's word takes the two receipts away; a bad connection leaves them, with what was entered.
    if (before?.handoff && !isDefiniteStatus(failureStatus(error) ?? 0)) throw error;
    // Reached on a definite status, or on any failure when no handoff was held before. A reply
    // that doesn't fit the schema lands in the same catch.
    return { pair, handoff: null };
  }
}

/**
 * The meeting code has its own call and ignores the revisions; the two receipt codes share one
 * call. Its last argument is true here and the reply is parsed as a secret, whereas ShopperReceipt
 * passes false and takes a challenge from the reply.
 */
async function readSecret(inputs: HandoffInputs, purpose: ShownPurpose, revisions: Record<string, number>) {
  const { api, assignment, task, participant, context } = inputs;
  return purpose === 'PAIR_MEETING'
    ? showReplySchema.parse(await api.protocolPairShow(assignment, task, participant, context)).showing_party_secret
    : shownSecretSchema.parse(await api.zemraReceiptCode(assignment, task, purpose, context, revisions, true));
}

/** The chosen packages and the courier's mark. Both end with the terms that they were set on. */
function useGoodsDraft(binding: string | null) {
  const blank = { binding, selection: [] as string[], isChecked: false };
  const [draft, setDraft] = useState(blank);
  // Setting state during render makes React run the component again before its children render, so
  // they don't get a choice made on old terms. The new draft carries the new binding, which ends
  // the repetition.
  if (draft.binding !== binding) setDraft(blank);
  return {
    ...draft,
    setChecked: (isChecked: boolean) => setDraft((before) => ({ ...before, isChecked })),
    // Starting from blank takes the courier's mark away with every change of packages, because it
    // was given for another set. The id is filtered out before it is added, so it can't appear
    // twice: ['a','b'] with select('a', true) becomes ['b','a'].
    select: (id: string, isOn: boolean) =>
      setDraft(({ selection }) => ({
        ...blank,
        selection: selection.filter((one) => one !== id).concat(isOn ? id : []),
      })),
  };
}

export function useHandoffControls(inputs: HandoffInputs) {
  const { api, assignment, task, participant, context, enabled, blocked = false } = inputs;
  const identity = handoffIdentity(inputs);
  const [reason, setReason] = useState('');
  const [hasCodeFailed, setCodeFailed] = useState(false);
  /** A press was refused. It outlasts the reads, of which the first follows at once. */
  const [isRefused, setRefused] = useState(false);
  // Both must be known before anything is read. A generation of 0 counts as signed in, since only
  // null is ruled out.
  const isSignedIn = inputs.actor !== null && inputs.generation !== null;
  const { value, fresh, reading, failure, reader } = usePanelRead<Meeting>({
    api,
    key: identity,
    enabled: enabled && isSignedIn,
    // It uses the reader that this same statement assigns, so it may run only after the hook has
    // returned. The value is taken at the time of the read, not from the render that made the
    // callback.
    read: (): Promise<Meeting> => readMeeting(inputs, reader.state.getState().value),
    onRead: () => setCodeFailed(false),
  });
  const { pair = null, handoff = null } = value ?? {};
  // The binding is null until both records are there. When it changes, for instance because the
  // money receipt becomes current, the selection and the mark start again from blank.
  const goods = useGoodsDraft(pair && handoff && goodsBinding(pair, handoff));
  const revisions = revisionsOf(handoff, goods.selection);
  // Only the id and the state of each challenge go into the key, so other changes in a challenge
  // leave the key as it is.
  const challenges = [pair?.challenge, handoff?.protocol?.money_challenge].map((one) => [
    one?.challenge_id,
    one?.state,
  ]);
  const shown = useShownCode(JSON.stringify([enabled, challenges, goods.binding, goods.selection]));
  const mutation = useCodePanel(inputs, { identity, reader, shown });

  // A value that isn't fresh, a blocked page, a running write, a write with an unknown outcome and
  // a missing pair each shut the whole panel. Since isCurrent starts from this flag, a handler
  // called in spite of a disabled button is turned down too.
  const disabled = !fresh || blocked || mutation.busy || mutation.unknown || !pair;

  /** A press counts only for the reading that it was drawn from. */
  function isCurrent(): boolean {
    // The store is asked directly because the reading may have moved on since this render. Values
    // are compared as objects, so another value object outdates the press even if its contents are
    // equal.
    const now = reader.state.getState();
    return !disabled && now.fresh && now.value === value;
  }

  async function step(operation: () => Promise<unknown>): Promise<unknown> {
    if (!isCurrent()) throw new Error('CURRENT_PROTOCOL_REQUIRED');
    setRefused(false);
    // The new reading is only started, not awaited; the error goes on to press, which then sets
    // the refused flag.
    return mutation.run(operation).catch(readAfterRefusal);
  }

  /** The panel would stay closed until the next reading, half a minute with the other person waiting. */
  function readAfterRefusal(error: unknown): never {
    if (isDefiniteRefusal(error)) void reader.refresh();
    throw error;
  }

  return {
    ...inputs,
    pair,
    handoff,
    goods,
    revisions,
    shown,
    reason,
    setReason,
    fresh,
    disabled,
    /** A read that is merely under way is no fault. */
    hasFault: !isSignedIn || failure !== null || hasCodeFailed || isRefused || (pair !== null && !fresh && !reading),
    busy: mutation.busy,
    unknown: mutation.unknown,
    wayOut: mutation.wayOut,
    setCodeFailed,
    /** For a button: a code that is entered says for itself why it wasn't taken. */
    press: (sends: () => Promise<unknown>): Promise<unknown> =>
      sends().catch((error: unknown) => {
        // Set after step or show has cleared it, so the notice tells of the latest press. A
        // failure that is no definite refusal leaves it off.
        setRefused(isDefiniteRefusal(error));
        throw error;
      }),
    async pairAction(action: PairAction, fields?: object): Promise<unknown> {
      if (!pair) throw new Error('PAIR_REQUIRED');
      // The generations come from the reading on screen, which ties the action to the assignment
      // that the person saw. A reason of blanks only is trimmed to nothing and gives way to the
      // fixed text. The fields come last and would win over an equal name.
      const body = {
        participant,
        context_generation: context,
        assignment_generation: pair.assignment_generation,
        zemra_assignment_generation: pair.zemra_assignment_generation,
        action,
        reason: reason.trim() || 'CURRENT_ASSIGNED_PARTICIPANT_CONFIRMATION',
        ...fields,
      };
      return step(() => api.protocolPairAction(assignment, task, body));
    },
    async exchangeAction(action: ExchangeAction, fields: object): Promise<unknown> {
      if (!handoff?.command_binding) throw new Error('CURRENT_HANDOFF_STOP_REQUIRED');
      // The context is added only when it is defined: an explicit undefined would overwrite a
      // context_generation that the command binding brings along.
      const body = {
        ...handoff.command_binding,
        ...(context !== undefined && { context_generation: context }),
        reason: 'CURRENT_EXACT_HANDOFF_RECEIPT',
        ...fields,
      };
      return step(() => api.zemraHandoff(assignment, action, body));
    },
    async show(purpose: ShownPurpose): Promise<void> {
      if (!isCurrent()) return;
      setRefused(false);
      // Taken before the request, so that the answer is matched against what was on screen at the
      // press. If draw doesn't accept the secret, the panel is read again.
      const draw = shown.expect();
      try {
        if (!draw(await readSecret(inputs, purpose, revisions))) await reader.refresh();
      } catch (error) {
        // The next successful reading clears this flag. After a definite refusal that reading
        // starts at once, and the flag set by press keeps the notice up.
        setCodeFailed(true);
        readAfterRefusal(error);
      }
    },
  };
}

export type HandoffControls = ReturnType<typeof useHandoffControls>;
