/*
 * Shapes a portion for the seller's screens: a short row for the list and a full record for its
 * page. Both start from identityOf and take their lines from agreedLines, so a rejected portion
 * can still show the last lines it had.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { lineRecord } from '../../baskets/lines';
import { type Fulfilment, portionDescribers, stateOf, takesWorkOffers } from './portions';
import { agreedLines, maximumQuantity, offerFacts, readyBlockers } from './preparation';

/**
 * current_revision here is the portion's own revision, not the history length that a decision must
 * name.
 */
const identityOf = ({ life, portion, history }: Fulfilment) => ({
  id: portion.id,
  business_id: portion.point.businessId,
  order_id: life.id,
  trading_point_id: portion.point.id,
  current_revision: portion.revision,
  created_at: history[0]?.created_at,
  currency_code: life.town.currency.code,
});

export const portionRowWire = (world: World, one: Fulfilment) => ({
  ...identityOf(one),
  fulfillment_state: stateOf(one),
  lines: agreedLines(world, one).map(({ id, source: { terms }, quantity, amount }) => ({
    id,
    name: terms.name,
    names: terms.names,
    quantity,
    unit: terms.unit,
    total: exactMoney(amount),
  })),
});

/**
 * The client sends back order_revision and fulfillment.current_revision with its next decision.
 * Fields from portionDescribers are spread last, so they replace a field of the same name, and
 * among describers the later one wins.
 */
export function portionWire(world: World, one: Fulfilment) {
  const { life, portion } = one;
  const { assignment } = life;
  const others: Fields = Object.assign({}, ...portionDescribers(world).map((describe) => describe(life, portion)));
  return {
    ...identityOf(one),
    venue_group_id: takesWorkOffers(portion) ? life.venues.find(({ id }) => id === portion.venueId)?.groupId : null,
    status: stateOf(one),
    order_revision: life.revision,
    order_current_revision: life.revision,
    fulfillment: { current_revision: one.history.length, data: { lines: one.prepared } },
    lines: agreedLines(world, one).map((line) => {
      // The line's quantity is extended with the most that may be packed, the same upper limit
      // that readPreparation enforces.
      const { quantity, snapshot } = lineRecord(line);
      return {
        id: line.id,
        snapshot: { snapshot, quantity: { ...quantity, maximum_quantity: maximumQuantity(line) } },
        suggested_preparation: offerFacts(line),
      };
    }),
    ready_blockers: readyBlockers(world, one),
    assignment_reference: assignment && { id: assignment.id, generation: assignment.generation },
    ...others,
  };
}
