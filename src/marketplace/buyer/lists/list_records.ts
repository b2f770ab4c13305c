/*
 * Describes the answers about purchase lists and turns them, and the save form, into what the
 * screen and the service need. The schemas check a page of lists, one list and its priced preview.
 * `listRows` joins a list with its preview into rows to draw. `saveListBody` goes the other way,
 * from typed text through `deliveryWindow` to a request body, or to null when the form isn't
 * ready.
 */
import { z } from 'zod';
import { businessDateEdit } from '../../ui_kit/format/business_dates';
import { orderTimezone } from '../../ui_kit/format/order_presentation';
import { manyOf, maybeText } from '../../ui_kit/format/wire_values';
import { snapshotSchema, totalsSchema } from '../basket/basket_records';
import type { BuyerOrder } from '../checkout/order_record';

/**
 * A count that is negative or not whole, such as -1 or 2.5, is read as null, so one bad count
 * doesn't make the whole page unreadable.
 */
export const listPageSchema = z.object({
  actor_user_id: z.string(),
  results: manyOf(z.object({ id: z.string(), name: z.string(), line_count: z.int().min(0).nullish().catch(null) })),
  next_after: maybeText,
});
export type PurchaseListPage = z.infer<typeof listPageSchema>;

const intentSchema = z.object({
  line_id: z.string(),
  requested_quantity: z.string(),
  preferred_name: maybeText,
  unit: maybeText,
  source_type: maybeText,
  snapshot: snapshotSchema.nullish(),
});

export const purchaseListSchema = z.object({
  id: z.string(),
  actor_user_id: z.string(),
  revision: z.number(),
  data: z.object({ name: z.string(), intents: manyOf(intentSchema) }),
});
export type PurchaseList = z.infer<typeof purchaseListSchema>;

export const listPreviewSchema = z.object({
  actor_user_id: z.string(),
  list_id: z.string(),
  list_revision: z.number(),
  preview_hash: z.string(),
  data: z.object({
    lines: manyOf(
      z.object({
        id: maybeText,
        line_id: maybeText,
        snapshot: snapshotSchema.nullish(),
        quantity: z.object({ goods_subtotal: maybeText }).nullish(),
      }),
    ),
    totals: totalsSchema,
  }),
});
export type PurchaseListPreview = z.infer<typeof listPreviewSchema>;

const STEPPED_FAMILIES = ['WEIGHT', 'BULKY_LARGE_WEIGHT', 'COUNT', 'BUNDLE', 'FIXED_PACKAGE'];

/** The goods of a list; with a preview, at its prices. */
export function listRows({ data: { intents } }: PurchaseList, preview: PurchaseListPreview | null) {
  // Before a preview the list's own intents serve as lines. They carry no `quantity`, so their
  // rows have no subtotal.
  const lines: PurchaseListPreview['data']['lines'] = preview?.data.lines ?? intents;
  return lines.map(({ id, line_id, snapshot, quantity }, position) => {
    // A line is matched by `line_id`, else by `id`. If neither finds an intent, the one at the
    // same position is taken: the second line gets the second intent.
    const intent = intents.find((each) => each.line_id === (line_id ?? id)) ?? intents[position];
    const hasSteps = snapshot && (snapshot.quantity_rules || STEPPED_FAMILIES.includes(snapshot.family ?? ''));
    return {
      id: intent?.line_id ?? id ?? '',
      intent,
      snapshot,
      terms: hasSteps ? snapshot : null,
      subtotal: quantity?.goods_subtotal,
    };
  });
}
export type ListRow = ReturnType<typeof listRows>[number];

/**
 * The cast widens null, as `ListForm` is derived from this object and must also accept an address
 * id.
 */
export const emptyListForm = {
  name: '',
  quality: '',
  packaging: '',
  savedAddressId: null as string | null,
  deliveryFrom: '',
  deliveryUntil: '',
};
export type ListForm = typeof emptyListForm;

/** A time without an offset is one of the clocks where the order's goods come from. Null for no window. */
export function deliveryWindow({ deliveryFrom, deliveryUntil }: ListForm, order: unknown) {
  // Two empty texts are a valid choice and give an object of nulls; a plain null means that the
  // window can't be used.
  if (deliveryFrom === '' && deliveryUntil === '') return { delivery_from: null, delivery_until: null };
  const zone = orderTimezone(order);
  const from = businessDateEdit(deliveryFrom, false, zone);
  const until = businessDateEdit(deliveryUntil, false, zone);
  // The start must be strictly earlier: 10:00 UTC until 15:00 +05:00 is one and the same moment,
  // so it is refused.
  const isValid = !from.issue && !until.issue && Date.parse(from.value) < Date.parse(until.value);
  return isValid ? { delivery_from: from.value, delivery_until: until.value } : null;
}

/** Null while the form can't be saved. */
export function saveListBody(form: ListForm, order: Pick<BuyerOrder, 'id' | 'current_revision'>) {
  const times = deliveryWindow(form, order);
  // The name is trimmed for this check alone and sent as typed.
  if (!times || form.name.trim() === '') return null;
  return {
    reason: 'BUYER_OWN_PROCUREMENT_PREFERENCES',
    name: form.name,
    order_id: order.id,
    source_order_revision: order.current_revision,
    expected_revision: 0,
    preferences: { quality: form.quality, packaging: form.packaging, saved_address_id: form.savedAddressId, ...times },
  };
}
export type ListBody = NonNullable<ReturnType<typeof saveListBody>>;
