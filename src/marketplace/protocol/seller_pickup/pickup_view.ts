/*
 * Turns a server reply about one pickup into a checked view and answers from it who holds the
 * release, what is collected and what may be handed over. readPickupView comes first: it refuses a
 * malformed reply or one for another pickup and removes challenges that are no longer live. The
 * helpers work on its result and keep no state. bindingDigest makes two readings comparable as
 * strings; it leaves labels out, so a renamed package keeps its digest while a new revision
 * changes it.
 */
import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import { blockerCodes, manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { isAwaiting, purposeChallengeSchema } from '../codes/purpose_code';

export const CLAIM_BLOCKER = 'ACTUAL_RELEASE_PERSON_MUST_CLAIM_PICKUP';

const card = z.object({ user_id: z.string(), portrait_revision: z.number().nullish(), display_name: maybeText });
/**
 * One schema serves the pickup code and the money code, so both carry a deadline that
 * readPickupView can test.
 */
const challenge = purposeChallengeSchema.extend({ deadline: maybeText }).nullish();

const pickupPackage = z.object({
  package_id: z.string(),
  revision: z.number(),
  state: z.string(),
  label: maybeText,
  product: z
    .object({
      name: maybeText,
      package_count: maybeFigure,
      actual_quantity: maybeFigure,
      unit: maybeText,
      attributes: z.record(z.string(), z.unknown()).nullish(),
    })
    .nullish(),
});

/**
 * Zod drops keys that a schema doesn't name, so a new reply field has to be added here before a
 * screen can read it. For the same reason authorization comes out as an empty object: its presence
 * is what counts.
 */
const viewSchema = z.object({
  portion_id: z.string(),
  work_id: z.string(),
  recipient_role: z.string(),
  business_id: maybeText,
  binding_key: maybeText,
  release_revision: z.number().nullish(),
  can_claim_release: maybeFlag,
  can_confirm_money: maybeFlag,
  cards: z.object({ SELLER: card.nullish(), RECIPIENT: card.nullish() }).nullish(),
  visually_confirmed_by: manyOf(z.string()),
  blockers: blockerCodes,
  challenge,
  authorization: z.object({}).nullish(),
  money: z
    .object({
      required: maybeFlag,
      receipt_pending: maybeFlag,
      ready: maybeFlag,
      amount: maybeText,
      currency: maybeText,
      attempt_id: maybeText,
      payment_allowed: maybeFlag,
      prior_purchase_reconciliation: maybeFlag,
      can_reconcile_prior: maybeFlag,
      buyer_payment_pending: maybeFlag,
      recorded_money_reconciliation: maybeFlag,
      challenge,
      cashier: card.nullish(),
    })
    .nullish(),
  packages: z.array(pickupPackage),
  order_id: maybeText,
  venue_name: maybeText,
  point_label: maybeText,
  server_as_of: maybeText,
});

export type SellerPickupView = z.infer<typeof viewSchema>;
export type PickupPackage = z.infer<typeof pickupPackage>;
export type PickupCard = z.infer<typeof card>;
export type SellerPickupRole = 'SELLER' | 'RECIPIENT' | 'CASHIER';

export type PickupScope = {
  portion: string;
  /** Who collects. */
  role: 'COURIER' | 'ZEMRA';
  /** The courier's assignment or the market shopper's task. */
  work: string;
  /** Given on the seller's side only. */
  business?: string | null;
};

/** A challenge that can't be answered at `now` is left out of the view. */
export function readPickupView(
  reply: unknown,
  { portion, role, work, business }: PickupScope,
  now: number,
): SellerPickupView {
  // parse throws on a reply of the wrong shape, so no half-read view gets further.
  const view = viewSchema.parse(reply);
  const isMeant = view.portion_id === portion && view.work_id === work && view.recipient_role === role;
  // The business is compared only when the caller gives one. If it does, a reply without a
  // business_id is refused too.
  if (!isMeant || (business && view.business_id !== business)) throw new Error('SELLER_PICKUP_SCOPE_INVALID');
  // The deadline must lie strictly after now; one that equals now is over. A challenge without a
  // deadline lives for as long as it is awaiting.
  const live = (one: SellerPickupView['challenge']) =>
    isAwaiting(one) && (!one?.deadline || instantOf(one.deadline) > now) ? one : null;
  const { money } = view;
  // A copy is returned with dead challenges set to null, so screens need only ask whether one is
  // there. Missing money stays missing.
  return { ...view, challenge: live(view.challenge), money: money && { ...money, challenge: live(money.challenge) } };
}

/**
 * The cashier's card sits in the money block, not among the cards, so it is absent whenever money
 * is.
 */
export const cardOf = (view: SellerPickupView, role: SellerPickupRole): PickupCard | null | undefined =>
  role === 'CASHIER' ? view.money?.cashier : view.cards?.[role];

/** The terms under which packages were ticked. */
export const bindingDigest = ({ binding_key, release_revision, cards, packages, money }: SellerPickupView): string =>
  JSON.stringify([
    binding_key,
    release_revision,
    [cards?.SELLER, cards?.RECIPIENT].map((one) => [one?.user_id, one?.portrait_revision]),
    packages.map(({ package_id, revision, state }) => [package_id, revision, state]),
    money?.ready,
    money?.amount,
    money?.currency,
  ]);

/** All is done, and what the collector has taken stays on the page as a record. */
export const isCollected = ({ authorization, packages }: SellerPickupView): boolean =>
  Boolean(authorization) && packages.length > 0 && packages.every(({ state }) => state === 'ACCEPTED');

/**
 * A null actor holds nothing: a missing card gives undefined, which is not equal to null.
 */
export const isHolder = (view: SellerPickupView, actor: string | null): boolean =>
  view.cards?.SELLER?.user_id === actor;

/** None unless this person may hand over every one of them now. */
export function packagesToHandOver(
  view: SellerPickupView,
  actor: string | null,
  selected: readonly string[],
): PickupPackage[] {
  const packages = view.packages.filter(
    ({ package_id, state }) => selected.includes(package_id) && state === 'EXPECTED',
  );
  // Equal lengths make it all or nothing. With 'box' and 'gone' selected and only 'box' still
  // EXPECTED, one package stands against two ids and the result is empty. An id given twice fails
  // in the same way.
  return view.money?.ready && isHolder(view, actor) && packages.length === selected.length ? packages : [];
}
