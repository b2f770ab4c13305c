import { clock } from '../../../platform/clock';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { type KelvoAPI, mayHoldWrite } from '../../runtime/api/kelvo_api';
import type { KelvoOwner } from '../../runtime/owner';
import { errorCode } from '../../ui_kit/format/error_code';
import { isInFront } from './offer_watch';
import {
  currentPromptOffer,
  type Decision,
  decisionBody,
  mayDecide,
  offerKey,
  type WorkOffer,
  workOffersOf,
} from './work_offer';

const POLL_MS = 5000;
const MOST_SEEN = 128;

export type InboxRole = 'SELLER' | 'ZEMRA' | 'COURIER';

/** The terms that a decision is made on. */
export const consentSignature = (offer: WorkOffer): string =>
  JSON.stringify([
    offer.id,
    offer.generation,
    offer.binding,
    offer.executor_detail,
    offer.policy_revision,
    offer.order_id,
    offer.group_id,
    offer.competition === true,
  ]);

export function sellerTermsMatch(portion: unknown, { id, generation, binding }: WorkOffer): boolean {
  const read = fieldsOf(portion);
  const offered = fieldsOf(read.work_offer);
  return (
    read.id === binding?.portion_id &&
    read.business_id === binding?.business_id &&
    read.order_revision === binding?.order_revision &&
    offered.id === id &&
    offered.generation === generation &&
    offered.state === 'OFFERED' &&
    listOf(read.lines).length > 0 &&
    !read.cashier_only
  );
}

async function readOffers(api: KelvoAPI, role: InboxRole): Promise<WorkOffer[]> {
  if (role === 'SELLER') return workOffersOf(await api.workOffers());
  if (role === 'COURIER') {
    const offers = workOffersOf(await api.courierOffers());
    return offers.filter((offer) => offer.executor_family === role).map((offer) => ({ ...offer, family: role }));
  }
  const [personal, competing] = await Promise.all([
    api.workOffers().then(workOffersOf),
    api.competingZemraOffers().then(workOffersOf),
  ]);
  if (personal.some(({ competition }) => competition) || !competing.every(({ competition }) => competition))
    throw new Error('WORK_OFFER_OWNER_MISMATCH');
  const offers = [...personal, ...competing];
  if (new Set(offers.map(offerKey)).size < offers.length) throw new Error('WORK_OFFER_OWNER_COLLISION');
  return offers;
}

const pollers = new WeakMap<object, object>();
const memories = new WeakMap<object, { identity: string; seen: Set<string> }>();

/** It outlives a page, so that a closed prompt doesn't come back with the next one. */
function seenOffers(runtime: object, identity: string): Set<string> {
  const kept = memories.get(runtime);
  const memory = kept?.identity === identity ? kept : { identity, seen: new Set<string>() };
  memories.set(runtime, memory);
  return memory.seen;
}

export type InboxSeat<Goods> = {
  owner: KelvoOwner;
  actor: string;
  generation: number | null;
  role: InboxRole;
  /** Reads the portion that a seller is offered. What it refuses can't be accepted. */
  goodsOf?: (portion: unknown) => Goods;
  onAccepted?: (offer: WorkOffer) => unknown;
};

type InboxState<Goods> = {
  offers: WorkOffer[];
  /** The last read failed. */
  stale: boolean;
  prompted: WorkOffer | null;
  /** A seller's, once they are known to be those of the prompted offer. */
  goods: Goods | null;
  deciding: boolean;
  /** Why the prompted offer's last decision was refused. Its window stays until the person closes it. */
  refusal: string | null;
  /** A write's result is unknown. Nothing can be decided until it is settled, and the window covers the page's ways out. */
  unsettled: boolean;
  /** The host's, as of now. */
  disabled: boolean;
  courierContext: number | null;
};

/** One person's offers in one role: it polls them, chooses the one to prompt, and sends the decision. */
export function createOfferInbox<Goods>({ owner, actor, generation, role, goodsOf, onAccepted }: InboxSeat<Goods>) {
  const { api, runtime } = owner;
  const store = createScreenStore<InboxState<Goods>>({
    offers: [],
    stale: false,
    prompted: null,
    goods: null,
    deciding: false,
    refusal: null,
    unsettled: false,
    disabled: false,
    courierContext: null,
  });
  const { get, set } = store;
  const seen = () => seenOffers(runtime, JSON.stringify([actor, generation, role]));
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isReading = false;
  /** The offer whose decision got no answer. An accepted one is offered no more, and its window has yet to tell. */
  let undecided: string | null = null;

  function isCurrent(): boolean {
    const scope = runtime.current();
    const isBound = scope?.actor === actor && scope.authGeneration === generation && scope.context === role;
    return pollers.get(runtime) === store && isInFront() && owner.authGeneration() === generation && isBound;
  }

  const isPrompted = (offer: WorkOffer) => {
    const { prompted } = get();
    return prompted !== null && consentSignature(prompted) === consentSignature(offer);
  };

  async function readGoods(offer: WorkOffer): Promise<void> {
    const { business_id, portion_id } = offer.binding ?? {};
    if (role !== 'SELLER' || !goodsOf || !business_id || !portion_id) return;
    const portion = await api.fulfillment(business_id, portion_id);
    if (isPrompted(offer) && sellerTermsMatch(portion, offer)) set({ goods: goodsOf(portion) });
  }

  function choosePrompt(): void {
    const { offers, stale, refusal, unsettled, prompted: before } = get();
    if (!isCurrent()) return;
    const open = offers.filter((offer) => currentPromptOffer(offer, actor, clock.monotonic()));
    const kept = before && open.find((offer) => offerKey(offer) === offerKey(before));
    const hasToTell = refusal !== null || (unsettled && before !== null && offerKey(before) === undecided);
    const closed = hasToTell && before && { ...before, can_accept: false, can_decline: false };
    const prompted = kept ?? (closed || (open.find((offer) => !stale && !seen().has(offerKey(offer))) ?? null));
    const hasOtherTerms = !prompted || !isPrompted(prompted);
    set({ prompted, ...(hasOtherTerms && { goods: null, refusal: null }) });
    // At each poll until they have come: one lost answer would else leave the offer without its "Accept".
    if (prompted && get().goods === null) readGoods(prompted).catch(() => undefined);
  }

  async function lookForLostWrite(): Promise<void> {
    set({ unsettled: get().prompted !== null && (await mayHoldWrite(api)) });
  }

  /** The acceptance had arrived after all, or was sent again: the work begins as after any other. */
  async function beginLostAcceptance(): Promise<void> {
    const offer = get().offers.find((one) => one.state === 'ACCEPTED' && offerKey(one) === undecided);
    if (!offer || (await mayHoldWrite(api)) || !isCurrent()) return;
    undecided = null;
    onAccepted?.(offer);
  }

  async function read(): Promise<void> {
    if (isReading || !isCurrent()) return;
    clearTimeout(timer);
    isReading = true;
    const all = await readOffers(api, role).catch(() => null);
    isReading = false;
    if (!isCurrent()) return;
    const offers = all?.filter((offer) => offer.actor_user_id === actor && offer.family === role);
    set(offers ? { offers, stale: false } : { stale: true });
    choosePrompt();
    const { unsettled } = get();
    await lookForLostWrite();
    if (unsettled && !get().unsettled) choosePrompt();
    await beginLostAcceptance();
    if (isCurrent()) timer = setTimeout(read, POLL_MS);
  }

  function remember(offer: WorkOffer): void {
    const keys = seen().add(offerKey(offer));
    const [oldest = ''] = keys;
    if (keys.size > MOST_SEEN) keys.delete(oldest);
  }

  function dismiss(offer: WorkOffer): void {
    remember(offer);
    if (isPrompted(offer)) set({ prompted: null, goods: null, refusal: null });
    choosePrompt();
  }

  /** The request, while the server still offers what was on screen at the press. */
  function requestOf(shown: WorkOffer, decision: Decision, shownContext: number | null) {
    const { prompted: offer, stale, goods, disabled, courierContext } = get();
    if (!offer || !isPrompted(shown) || stale || disabled || !isCurrent()) return null;
    if (!mayDecide(offer, decision, actor, clock.monotonic())) return null;
    if (role === 'SELLER' && decision === 'accept' && goods === null) return null;
    const body = decisionBody(offer, decision);
    if (role !== 'COURIER') {
      const send = role === 'ZEMRA' && offer.competition ? api.competingZemraDecision : api.workDecision;
      return () => send(offer.id, decision, body);
    }
    if (courierContext === null || courierContext !== shownContext) return null;
    return () => api[`${decision}Offer`](offer.id, { ...body, context_generation: courierContext });
  }

  /** Answers whether the host should read again. A failure shows as the offer's true state in the next read. */
  async function decide(shown: WorkOffer, decision: Decision): Promise<boolean> {
    const { deciding, courierContext } = get();
    if (deciding) return false;
    set({ deciding: true, refusal: null });
    try {
      const request = (await api.unsettled()) ? null : requestOf(shown, decision, courierContext);
      await request?.();
      if (request && isCurrent()) {
        dismiss(shown);
        if (decision === 'accept') onAccepted?.(shown);
      }
    } catch (error) {
      if (isCurrent() && isPrompted(shown)) set({ refusal: errorCode(error) });
    }
    await lookForLostWrite();
    const { unsettled } = get();
    undecided = unsettled ? offerKey(shown) : null;
    // A lost answer is no refusal.
    if (unsettled) set({ refusal: null });
    set({ deciding: false });
    void read();
    return isCurrent();
  }

  /** Returns its end. Of several inboxes of one runtime only the first polls. */
  function start(): () => void {
    if (pollers.has(runtime)) return () => {};
    pollers.set(runtime, store);
    void read();
    return () => {
      clearTimeout(timer);
      pollers.delete(runtime);
    };
  }

  return { ...store, start, read, remember, dismiss, decide };
}
