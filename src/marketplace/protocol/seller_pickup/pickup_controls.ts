import { useState } from 'react';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import { serverNow } from '../../../core_api/server_clock';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { errorCode } from '../../ui_kit/format/error_code';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import type { RecoveryKind } from '../../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { useCodePanel } from '../codes/code_panel';
import { showReplySchema } from '../codes/purpose_code';
import { useShownCode } from '../codes/shown_code';
import { pickupReadRecovery } from './pickup_freshness';
import { usePickupPortraits } from './pickup_portraits';
import {
  bindingDigest,
  type PickupPackage,
  type PickupScope,
  packagesToHandOver,
  readPickupView,
  type SellerPickupView,
} from './pickup_view';

export type SellerPickupInputs = PickupScope & {
  api: KelvoAPI;
  context?: number | null;
  actor: string | null;
  generation: number | null;
  /** The page allows protocol work. */
  enabled: boolean;
  /** The page reads or writes for itself. */
  blocked?: boolean;
  language: AppLanguage;
  t: Translate;
  onChanged(): void;
  watchProtocol?: ProtocolWatch;
  /** The page already says that it couldn't read. */
  parentStatusVisible?: boolean;
  /** The page already explains these blockers. */
  parentFreshnessCodes?: readonly string[];
  /** Leads to the buyer's transfer, where the page lets the seller confirm it. */
  onOpenPayment?(): void;
  /** Sends the physical handover. Somebody who only takes the money has none. */
  onHandOver?(packages: PickupPackage[]): Promise<unknown>;
};

type PickupAction =
  | 'CLAIM'
  | 'VISUAL_ATTEST'
  | 'ISSUE'
  | 'VERIFY'
  | 'MONEY_SENT'
  | 'MONEY_RECONCILE_PRIOR'
  | 'MONEY_CLAIM'
  | 'MONEY_VERIFY'
  | 'WRONG_PERSON';

/** A refusal that has an explanation takes the view's place; any other failure leaves the view where it is. */
type Answer = { view: SellerPickupView; refusal?: never } | { view?: never; refusal: string };

export const pickupIdentity = ({
  actor,
  generation,
  portion,
  role,
  work,
  business,
  context,
}: SellerPickupInputs): string => JSON.stringify([actor, generation, portion, role, work, business, context]);

function useSelection(view: SellerPickupView | null) {
  const digest = view && bindingDigest(view);
  const [held, setHeld] = useState<{ digest: string | null; ids: string[] }>({ digest, ids: [] });
  const clear = () => setHeld({ digest, ids: [] });
  if (held.digest !== digest) clear();
  useLeavingForeground(clear);
  return {
    ids: held.ids,
    clear,
    set: (id: string, isOn: boolean) =>
      setHeld((now) => ({ ...now, ids: [...now.ids.filter((one) => one !== id), ...(isOn ? [id] : [])] })),
  };
}

export function usePickupControls(inputs: SellerPickupInputs) {
  const { api, portion, role, work, business, context, actor, enabled, blocked = false, onHandOver } = inputs;
  const identity = pickupIdentity(inputs);
  const scope = { ...(business ? { business_id: business } : {}), ...(context ? { context_generation: context } : {}) };
  const [reason, setReason] = useState('');
  const [stepFailure, setStepFailure] = useState<RecoveryKind | null>(null);
  const [refused, setRefused] = useState<{ code: string; meaning?: string } | null>(null);

  const { value, fresh, failure, reader } = usePanelRead<Answer>({
    api,
    key: identity,
    enabled: enabled && Boolean(actor) && inputs.generation !== null,
    // The page stops allowing work whenever a read of its own fails; what was typed must outlast that.
    keepsInBackground: true,
    read: () =>
      api.sellerPickup(portion, role, work, scope).then(
        (reply) => ({ view: readPickupView(reply, inputs, serverNow()) }),
        (error: unknown) => {
          if (!pickupReadRecovery('en', errorCode(error))) throw error;
          return { refusal: errorCode(error) };
        },
      ),
    onRead: () => setStepFailure(null),
  });
  const view = value?.view ?? null;
  const selection = useSelection(view);
  const portraitOf = usePickupPortraits(view, (subject) =>
    api.sellerPickupPortrait(portion, role, work, subject, scope),
  );
  const challenges = [view?.challenge?.challenge_id, view?.money?.challenge?.challenge_id];
  const shown = useShownCode(JSON.stringify(challenges));

  const mutation = useCodePanel(inputs, {
    identity,
    reader,
    shown,
    onFailed: () => setStepFailure((kind) => kind ?? 'read'),
    onLost: selection.clear,
  });

  const disabled = !enabled || blocked || !fresh || mutation.busy || mutation.unknown || !view;
  /** A press counts only on the very view that it was made on. */
  function isCurrent(): boolean {
    const now = reader.state.getState();
    return !disabled && reader.isVisible() && now.fresh && now.value === value;
  }

  async function step(operation: () => Promise<unknown>): Promise<unknown> {
    if (!isCurrent()) throw new Error('CURRENT_PICKUP_REQUIRED');
    setRefused(null);
    return mutation.run(operation).catch((error: unknown) => {
      if (isDefiniteRefusal(error)) {
        // The view would stay away until the next reading, half a minute with the other person at the counter.
        setStepFailure(null);
        void reader.refresh();
      }
      throw error;
    });
  }

  const act = (action: PickupAction, fields: object = {}) =>
    step(() =>
      api.sellerPickupAction(portion, role, work, {
        ...scope,
        action,
        ...(typeof view?.release_revision === 'number' && { release_revision: view.release_revision }),
        ...(view?.binding_key ? { binding_key: view.binding_key } : {}),
        reason: reason.trim() || 'CURRENT_INDIVIDUAL_REGISTERED_PICKUP',
        ...fields,
      }),
    );
  const tell = (meaning?: string) => (error: unknown) => {
    if (isDefiniteRefusal(error)) setRefused({ code: errorCode(error), meaning });
  };
  const chosen = view ? packagesToHandOver(view, actor, selection.ids) : [];

  return {
    ...inputs,
    view,
    isSeller: Boolean(business),
    refusal: failure ? undefined : value?.refusal,
    failure: failure ?? stepFailure,
    hasStepFailed: stepFailure !== null,
    busy: mutation.busy,
    unknown: mutation.unknown,
    disabled,
    reason,
    setReason,
    selection,
    shown,
    portraitOf,
    act,
    refused,
    /** For a button: a failure shows in the status, a refusal above the view, with this `meaning` if the page knows it. */
    press: (action: PickupAction, fields?: object, meaning?: string) => act(action, fields).catch(tell(meaning)),
    mayHandOver: !disabled && chosen.length > 0,
    handOver: () => onHandOver && chosen.length > 0 && step(() => onHandOver(chosen)).catch(tell()),
    async show(purpose: 'PICKUP_AUTHORIZATION' | 'MONEY_RECEIPT'): Promise<void> {
      if (!isCurrent()) return;
      setRefused(null);
      const draw = shown.expect();
      await api
        .sellerPickupShow(portion, role, work, purpose, scope)
        .then((reply) => (draw(showReplySchema.parse(reply).showing_party_secret) ? undefined : reader.refresh()))
        .catch((error: unknown) => {
          if (!isDefiniteRefusal(error)) return setStepFailure(recoveryKind(error));
          tell()(error);
          // What stands in the code's way shows at once, not half a minute later.
          return reader.refresh();
        });
    },
    wayOut: mutation.wayOut,
  };
}

/** What the parts of the screen get once there is a view. */
export type PickupPartProps = { pickup: ReturnType<typeof usePickupControls>; view: SellerPickupView };
