/*
 * Reads one portion with its history and, if a courier is assigned, that courier's details and
 * pickup. The reads run one after another, because the portion has to prove that it is the one
 * asked for and also names the assignment that the last two need. The result is what the store
 * holds as the open portion.
 */
import { z } from 'zod';
import { historyEntry, portionRecord } from '../../../business/portions/portion_records';
import { participantSchema } from '../../../buyer/order/order_reads';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { optional } from '../../../ui_kit/format/optional_read';
import { rows } from '../../../ui_kit/format/reads';
import { manyOf, maybeFlag, maybeText } from '../../../ui_kit/format/wire_values';

const pickupPackage = z.object({
  package_id: z.string(),
  binding: z.object({ package_label: maybeText }).nullish(),
  pickup_outcome: maybeText,
  collected: maybeFlag,
  handed_over: maybeFlag,
  revision: z.number(),
});
export type CourierPackage = z.infer<typeof pickupPackage>;

/** Loose: `pickupBinding` reads the rest. */
const courierPickup = z.looseObject({ packages: manyOf(pickupPackage) });

export async function readPortion(api: KelvoAPI, business_id: string, portion_id: string) {
  const portion = portionRecord.parse(await api.fulfillment(business_id, portion_id));
  // Checked before anything else is read, so an answer for another portion or business ends here
  // instead of being shown under this one.
  if (portion.id !== portion_id || portion.business_id !== business_id)
    throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
  const history = historyEntry.array().parse(rows(await api.fulfillmentHistory(business_id, portion_id)));

  // Gives false for a portion that only the cashier handles and undefined when no courier is
  // assigned. Both lead to null for participant and pickup, without a call.
  const assignment = !portion.cashier_only && portion.assignment_reference?.id;
  const ids = { business_id, portion_id };
  const participant = assignment ? await optional(participantSchema, api.participant(assignment, ids)) : null;
  const pickup = assignment ? await optional(courierPickup, api.pickup(assignment, ids)) : null;
  return { portion, history, participant, pickup };
}

/** The open portion with all that its page shows beside it. */
export type OpenPortion = Awaited<ReturnType<typeof readPortion>>;
