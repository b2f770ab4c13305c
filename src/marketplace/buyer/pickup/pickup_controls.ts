import { useEffect, useEffectEvent, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, fieldsOf } from '../../../toolkit/lenient_values';
import { isAwaiting } from '../../protocol/codes/purpose_code';
import { useShownCode } from '../../protocol/codes/shown_code';
import { useOwnedMutation } from '../../runtime/pages/owned_mutation';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { type PickupTextKey, pickupText } from '../../ui_kit/copy/pickup_copy';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { useAnswerFoundElsewhere } from '../../ui_kit/reading/use_part_read';
import { type PickupReadInputs, useBuyerPickupRead } from './pickup_read';
import { type BuyerPickupTask, type CodeKind, pickupShowSchema } from './pickup_task';

export type PickupInputs = PickupReadInputs & {
  disabled: boolean;
  /** Goods by order line, in the buyer's language; the pickup itself has them in one language only. */
  lineNames?: Readonly<Record<string, string>>;
  /** By the plain name, which the server gives in one language only. */
  placeNames?: Readonly<Record<string, string>>;
  language: AppLanguage;
  t: Translate;
  /** The page's write runner: it may decline to start, and it catches and shows a failure itself. */
  run(operation: () => Promise<unknown>): Promise<unknown>;
  /** The order is cancelled, or another place of it says already that the goods are still being collected. */
  isToldElsewhere?: boolean;
  /** Hears of each state that was read. */
  onTask?(task: BuyerPickupTask): void;
};

/** Each has a tick of its own: having met somebody says nothing about the goods. */
export type Statement = 'seen' | 'acceptTerms' | 'sent' | 'moneyReceived' | 'goods';

type Entries = {
  ticks: Partial<Record<Statement, boolean>>;
  codes: Partial<Record<CodeKind, string>>;
  amount: string;
  problem: string;
  isWindowOpen: boolean;
  isCameraOpen: boolean;
  isNotConfirmed: boolean;
};

const NO_ENTRIES: Entries = {
  ticks: {},
  codes: {},
  amount: '',
  problem: '',
  isWindowOpen: false,
  isCameraOpen: false,
  isNotConfirmed: false,
};
const ISSUED_KINDS: Record<string, CodeKind> = { PAIR_ISSUE: 'pair', MONEY_ISSUE: 'money', GOODS_ISSUE: 'goods' };
const LONGEST_SHOWING_MS = 300_000;

/** What a pickup's panel holds and does. */
export function usePickupControls(inputs: PickupInputs) {
  const { api, order, task, actor, enabled, language, t } = inputs;
  const read = useBuyerPickupRead(inputs);
  const { value, identity } = read;
  useAnswerFoundElsewhere(api, read.reader, !inputs.disabled);
  const scopeKey = value?.scope?.scope_key;
  const { busy, run: alone } = useOwnedMutation(identity);
  const shown = useShownCode(JSON.stringify([identity, enabled, scopeKey, value?.state]), LONGEST_SHOWING_MS);
  const [shownKind, setShownKind] = useState<CodeKind | null>(null);
  const [entries, setEntries] = useState(NO_ENTRIES);
  const set = (changes: Partial<Entries>) => setEntries((before) => ({ ...before, ...changes }));
  const disabled = inputs.disabled || busy || !read.fresh;

  // Without a value, as after a trip to the background, the stage is not known to have changed.
  const stageNow = value && JSON.stringify([identity, scopeKey, value.state, value.payment?.revision]);
  const [stage, setStage] = useState(stageNow);
  if (stageNow && stageNow !== stage) {
    setStage(stageNow);
    setEntries(NO_ENTRIES);
  }
  useLeavingForeground(() => set({ ticks: {}, codes: {}, isWindowOpen: false, isCameraOpen: false }));

  const isSpent = !disabled && shownKind !== null && !isAwaiting(value?.challenges?.[shownKind]);
  useEffect(() => {
    if (isSpent) shown.hide();
  }, [isSpent, shown.hide]);

  /** False when no code that is still valid came. */
  async function fetchCode(kind: CodeKind, draw: ReturnType<typeof shown.expect>): Promise<boolean> {
    try {
      const answer = pickupShowSchema.parse(await api.buyerPickupShow(order, task, kind));
      if (answer.actor_user_id !== actor || answer.scope.scope_key !== scopeKey) return false;
      setShownKind(kind);
      return draw(answer.showing_party_secret);
    } catch {
      return false;
    }
  }

  function setWindow(isWindowOpen: boolean): void {
    shown.hide();
    set({ isWindowOpen });
  }
  // The window shows the code that is open. The way to the next one lies under it.
  const isWindowOver = entries.isWindowOpen && value !== null && !isAwaiting(value.challenges?.goods);
  const closeWindow = useEffectEvent(() => setWindow(false));
  useEffect(() => {
    if (isWindowOver) closeWindow();
  }, [isWindowOver]);

  async function action(name: string, fields: Fields): Promise<void> {
    if (disabled || !scopeKey) return;
    await alone(async () => {
      const draw = shown.expect();
      // Emptied now, not at the end: by then a wake may have brought the next step, and its code may be half typed.
      set({ isNotConfirmed: false, ticks: {}, codes: {} });
      let isAccepted = false;
      await inputs.run(async () => {
        const body = { action: name, scope_key: scopeKey, reason: 'EXPLICIT_BUYER_PICKUP_DEVICE_ACTION', ...fields };
        isAccepted = fieldsOf(await api.buyerPickupAction(order, task, body)).accepted !== false;
        if (!isAccepted) set({ isNotConfirmed: true });
      });
      const kind = ISSUED_KINDS[name];
      if (isAccepted && kind && !(await fetchCode(kind, draw))) set({ isNotConfirmed: true });
      await read.reader.refresh();
    });
  }

  async function show(kind: CodeKind): Promise<void> {
    if (disabled || !scopeKey) return;
    await alone(async () => {
      if (!(await fetchCode(kind, shown.expect()))) await read.reader.refresh();
    });
  }

  const text = (key: PickupTextKey) => pickupText(language, key);
  const { lineNames, placeNames } = inputs;
  const label = read.value?.scope?.point.label ?? '';
  const place = placeNames?.[label] ?? label;
  return { ...entries, read, shown, disabled, lineNames, place, language, t, text, set, action, show, setWindow };
}

export type PickupControls = ReturnType<typeof usePickupControls>;
