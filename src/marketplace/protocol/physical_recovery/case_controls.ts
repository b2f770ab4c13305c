/*
 * Reads the caller's recovery lists and one chosen case, and hands a panel everything it shows and
 * sends. A read fetches the lists first and the chosen record second; the hook then returns both,
 * flattened together with what is being typed. Writes run through a single mutation and are
 * checked against the reading they were drawn from, so a press on an outdated screen sends
 * nothing. Photos take their own path: the camera entry remembers the case and package, and both
 * are compared again before the photo goes out.
 */
import { useRef, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useProtocolMutation } from '../../runtime/pages/protocol_mutation';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { useAnswerFoundElsewhere, usePanelRead } from '../../ui_kit/reading/use_part_read';
import type { RecoveryKind } from '../../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { type PhysicalRecoveryKey, physicalRecoveryText } from './physical_recovery_text';
import {
  type CaseAction,
  caseRequest,
  chooseItem,
  type HeldCase,
  type IncomingTransfer,
  incomingSchema,
  isSameReading,
  isTold,
  ownListSchema,
  type PhysicalRecoveryItem,
  type PhysicalRecoveryOwnList,
  type RecoveryPackage,
  type RecoveryTarget,
  recoveryCaseSchema,
} from './recovery_case';

export type PhysicalRecoveryInputs = {
  api: KelvoAPI;
  actor: string;
  generation: number | null;
  /** Shows only this order's cases. */
  orderId?: string | null;
  /**
   * Decides which case is shown until another one is picked: it is matched by task id for ZEMRA
   * and by assignment id for COURIER.
   */
  target?: RecoveryTarget | null;
  /** Offers a courier to open a case for the target. */
  requestOpen?: boolean;
  /** A courier's or market shopper's page: goods may be on their way to them. */
  work: boolean;
  enabled: boolean;
  /**
   * Closes the writes through `mayAct`, while reading depends on `enabled` alone.
   */
  disabled: boolean;
  onChanged?(): void;
  language: AppLanguage;
  t: Translate;
};

type Holdings = PhysicalRecoveryOwnList & { incoming: IncomingTransfer[]; held: HeldCase | null };

const NOTHING: Holdings = { items: [], candidates: [], incoming: [], held: null };

/**
 * The item decides the route: a task id leads to the accepted-duty call, anything else to the
 * last-mile call. Parsing happens here, so a malformed record fails the read instead of reaching
 * the panel.
 */
async function readCase(api: KelvoAPI, item: PhysicalRecoveryItem): Promise<HeldCase> {
  const answer = await (item.task_id
    ? api.acceptedDutyRecovery(item.task_id, item.case_id)
    : api.lastMileRecovery(item.assignment_id ?? '', item.case_id));
  return { item, record: recoveryCaseSchema.parse(answer) };
}

async function readLists(inputs: PhysicalRecoveryInputs): Promise<Omit<Holdings, 'held'>> {
  const { api, orderId } = inputs;
  // Both lists are asked for in parallel, and if either fails the whole read fails. Without `work`
  // the second call is skipped and counts as an empty list.
  const [own, incoming] = await Promise.all([
    api.physicalRecoveryOwn().then(ownListSchema.parse),
    inputs.work ? api.acceptedDutyIncoming().then(incomingSchema.parse) : { items: [] },
  ]);
  // Without an order id everything passes; with one, an entry whose order_id is null or absent is
  // dropped. Incoming transfers aren't filtered, as their schema keeps no order id.
  const isMeant = ({ order_id }: { order_id?: string | null }) => !orderId || order_id === orderId;
  return { items: own.items.filter(isMeant), candidates: own.candidates.filter(isMeant), incoming: incoming.items };
}

/**
 * `photosAsked` counts camera openings, so that a form filled in before a new photo can be emptied
 * by its key.
 */
const NO_ENTRIES = {
  reason: '',
  /** One place and one condition serve all packages of the case. */
  location: '',
  condition: 'PRESENT',
  /** A photo is for the case as it stood when the camera was opened. */
  camera: null as { held: HeldCase; one: RecoveryPackage } | null,
  photosAsked: 0,
};

export function useCaseControls(identity: string, inputs: PhysicalRecoveryInputs) {
  const { api, enabled, language } = inputs;
  const [entries, setEntries] = useState(NO_ENTRIES);
  const set = (changes: Partial<typeof entries>) => setEntries((before) => ({ ...before, ...changes }));
  const [writeFailure, setWriteFailure] = useState<RecoveryKind | null>(null);
  // A ref and not state: the next read looks the choice up, and changing it needs no render of its
  // own.
  const chosenCase = useRef<string | null>(null);
  const { reader, value, fresh, reading, failure } = usePanelRead<Holdings>({
    api,
    key: identity,
    enabled,
    keepsInBackground: true,
    async read() {
      const lists = await readLists(inputs);
      // Shown at once: one case that can't be read must not hide the others.
      reader.state.setState(({ value }) => ({ value: { ...lists, held: value?.held ?? null } }));
      // The last pick wins over the target, and the target over the first item. If the record
      // can't be read, the lists stored above stay, so another case can still be picked.
      const item = chooseItem(lists.items, chosenCase.current, inputs.target);
      return { ...lists, held: item ? await readCase(api, item) : null };
    },
    onRead() {
      // Pins the case just read, so that the next read looks for it first even if the order of the
      // list has changed.
      chosenCase.current = reader.state.getState().value?.held?.item.case_id ?? null;
      setWriteFailure(null);
    },
  });
  const mutation = useProtocolMutation(identity, enabled, {
    api,
    reader,
    changed: () => inputs.onChanged?.(),
    // Only an unresolved outcome invalidates the reading, because the case may or may not have
    // changed. A settled refusal leaves it as it is.
    failed: (isUnresolved) => isUnresolved && reader.invalidate(),
  });
  useAnswerFoundElsewhere(api, reader, !inputs.disabled);
  useLeavingForeground(() => set({ camera: null }));

  const { reason } = entries;
  const tell = (error: unknown) => setWriteFailure(recoveryKind(error));
  // The gate for `press` and `pressCase`. The reason must have three characters after trimming, so
  // "ab " keeps the buttons disabled and "ill" enables them.
  const mayAct = !inputs.disabled && fresh && !mutation.busy && !mutation.unknown && isTold(reason);

  function sendAction(held: HeldCase, action: CaseAction, one: RecoveryPackage | undefined, fields: object) {
    const { task_id, assignment_id, case_id } = held.item;
    // The body carries the revision of the `held` that was passed in, not of the newest reading,
    // so callers compare the two first. `fields` is spread last and would win over a body key of
    // the same name.
    const { word, body } = caseRequest(held, action, reason, one);
    return task_id
      ? api.acceptedDutyRecoveryAction(task_id, case_id, word, { ...body, ...fields })
      : api.lastMileRecoveryAction(assignment_id ?? '', case_id, word, { ...body, ...fields });
  }

  /** A press counts only for the reading that it was drawn from. */
  function press(operation: () => Promise<unknown>): void {
    const now = reader.state.getState();
    // Compared by object identity: once another value has replaced the drawn one, the press does
    // nothing and shows no message.
    if (mayAct && now.fresh && now.value === value) mutation.run(operation).catch(tell);
  }

  /** Refused before anything is sent, so that it isn't taken for a write whose outcome is unknown. */
  function pressCase(drawn: HeldCase, operation: () => Promise<unknown>): void {
    const now = reader.state.getState();
    // Compares case id and revision, not identity, so a background read that brings the same
    // revision doesn't cost the press. If revision 1 was drawn and 2 is current, `operation` isn't
    // called and a failure is shown. `mayAct` dates from the render, hence the second look at
    // `fresh`.
    if (mayAct && now.fresh && isSameReading(now.value?.held, drawn)) mutation.run(operation).catch(tell);
    else tell('RECOVERY_CURRENT_CASE_REQUIRED');
  }

  async function sendPhoto({ content_base64, sha256, app_capture }: CameraPhotoPayload): Promise<void> {
    // A read that happens to run is waited for: it mustn't cost the photo.
    if (!reader.state.getState().fresh) await reader.refresh();
    const { camera, condition, location } = entries;
    const now = reader.state.getState();
    // The camera entry is gone once the camera was cancelled or the app left the foreground. This
    // error is thrown before the try block, so it reaches the caller and not `tell`.
    if (!camera || !now.fresh || !isSameReading(now.value?.held, camera.held)) {
      throw new Error('RECOVERY_CAPTURE_SCOPE_CHANGED');
    }
    const photo = { content_base64, sha256, app_capture, condition, location_description: location };
    try {
      await mutation.run(() => sendAction(camera.held, 'evidence', camera.one, photo));
    } catch (error) {
      tell(error);
      // Thrown on so that the caller learns of it too. The camera entry is cleared only after
      // success, so the same capture can be tried again.
      throw error;
    }
    set({ camera: null });
  }

  // Before the first read the lists are empty and `held` is null, so callers can map over them
  // unchecked. A write failure takes precedence over a read failure.
  return {
    ...(value ?? NOTHING),
    ...entries,
    api,
    actor: inputs.actor,
    fresh,
    reading,
    mayAct,
    failure: writeFailure ?? failure,
    busy: mutation.busy,
    unknown: mutation.unknown,
    refresh: reader.refresh,
    text: (key: PhysicalRecoveryKey) => physicalRecoveryText(language, key),
    set,
    press,
    pressCase,
    sendAction,
    sendPhoto,
    select({ case_id }: PhysicalRecoveryItem): void {
      // Stored before the refresh, because the read takes its case from this ref.
      chosenCase.current = case_id;
      reader.invalidate();
      void reader.refresh();
    },
    wayOut: mutation.wayOut,
  };
}

export type CaseControls = ReturnType<typeof useCaseControls>;
