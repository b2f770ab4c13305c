/*
 * Keeps the buyer's draft of a replacement as a value that is copied on change, and decides when
 * it may be sent. The path runs from `beginReplacement` through `withOffer` and `withTyped` to a
 * price from the server and a tick, and ends in `replacementBody`. Price and tick are each stored
 * with a signature of what they were given for. An answer that arrives late, or a case that has
 * moved on, therefore stops matching.
 */
import type { PublicOffer } from '../../discovery/sources/public_offer';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import type { BasketLine } from '../basket/basket_records';
import { validCartQuantity } from '../basket/quantities';
import { type CaseInView, refusalCaseBinding } from './refusal_decisions';
import type { QuantityPreview, ResolutionCase } from './refusal_records';

/** A replacement that the buyer is putting together, for one case. */
export type Replacement = {
  caseId: string;
  line: BasketLine | null;
  offer: PublicOffer | null;
  quantity: string;
  extra: string;
  /** The server's price, with the signature of what was asked. */
  preview: { signature: string; terms: QuantityPreview } | null;
  /** The signature of the terms that were ticked. */
  consent: string | null;
};

export const beginReplacement = (caseId: string, line: BasketLine | null): Replacement => ({
  caseId,
  line,
  offer: null,
  quantity: '1',
  extra: '',
  preview: null,
  consent: null,
});

/**
 * The refused quantity is carried over only between equal units: '0.5' of something sold by the
 * kilo says nothing about loaves. If `validCartQuantity` turns it down, the offer's minimum is
 * used, or '1' when there is none.
 */
export function withOffer(replacement: Replacement, offer: PublicOffer): Replacement {
  const { line } = replacement;
  const refused = line && line.snapshot.unit === offer.unit ? line.quantity.requested_quantity : '';
  const quantity = validCartQuantity(offer, refused) ? refused : (offer.quantity_rules?.minimum ?? '1');
  return { ...replacement, offer, quantity, preview: null, consent: null };
}

/**
 * Typing extra work drops the price too, although `previewSignature` leaves that field out, so the
 * buyer asks for a price again.
 */
export const withTyped = (replacement: Replacement, typed: { quantity: string } | { extra: string }): Replacement => ({
  ...replacement,
  ...typed,
  preview: null,
  consent: null,
});

export const requestedQuantity = ({ quantity }: Replacement): string => withDecimalPoint(quantity.trim());
/**
 * An empty field means no extra work and counts as '0'.
 */
export const extraWorkAmount = ({ extra }: Replacement): string => withDecimalPoint(extra.trim()) || '0';

/**
 * '0' and '12.50' match, while '-1', '.5' and 'abc' do not.
 */
export const isExtraWorkPossible = (replacement: Replacement): boolean =>
  /^\d+(\.\d+)?$/.test(extraWorkAmount(replacement));

/**
 * The quantity goes in as typed, so '1' and '1 ' count as different terms. A new revision of the
 * case also makes the price stale.
 */
export const previewSignature = (replacement: Replacement, problem: ResolutionCase): string =>
  JSON.stringify([
    replacement.offer?.id,
    replacement.offer?.revision,
    replacement.quantity,
    problem.case_id,
    problem.revision,
  ]);

/** Null unless the server has priced exactly these terms. */
export const currentPreview = (replacement: Replacement, problem: ResolutionCase): QuantityPreview | null =>
  replacement.preview?.signature === previewSignature(replacement, problem) ? replacement.preview.terms : null;

/**
 * The offer is named as the server priced it, not as it was picked. Order revision and extra work
 * are included here, so if the order moves from revision 3 to 4, the tick no longer holds. Without
 * a price there is still a signature, which is why `replacementBody` looks at the preview first.
 */
export function consentSignature(replacement: Replacement, { order, problem }: CaseInView): string {
  const priced = replacement.preview?.terms.snapshot;
  return JSON.stringify([
    [order.id, order.current_revision, problem.case_id, problem.revision],
    [priced?.offer_id, priced?.offer_revision, replacement.quantity, replacement.extra],
  ]);
}

export const isApproved = (replacement: Replacement, shown: CaseInView): boolean =>
  replacement.consent === consentSignature(replacement, shown);

/** Null until the present terms are both priced and ticked. */
export function replacementBody(replacement: Replacement, shown: CaseInView) {
  const preview = currentPreview(replacement, shown.problem);
  if (!preview || !isApproved(replacement, shown) || !isExtraWorkPossible(replacement)) return null;
  // Price, unit and quantity are sent as the server gave them; only the extra work comes from what
  // was typed.
  const { snapshot, quantity } = preview;
  return {
    ...refusalCaseBinding(shown),
    offer_id: snapshot.offer_id,
    offer_revision: snapshot.offer_revision,
    unit_price: snapshot.unit_price,
    currency: snapshot.currency_code,
    unit: snapshot.unit,
    quantity: quantity.requested_quantity,
    tolerance_percent: quantity.tolerance_percent,
    maximum_goods_exposure: quantity.maximum_goods_exposure,
    extra_work_amount: extraWorkAmount(replacement),
  };
}
