/*
 * Checks what a seller packed against what was agreed, and tells what still keeps a portion from
 * being ready. agreedLines supplies the lines, readPreparation turns the sent entries into one
 * record per line, and readyBlockers later compares those records with the offer. Quantities are
 * compared as whole millionths, which avoids rounding errors.
 */
import { quantityString, quantityValue } from '../../../../src/marketplace/buyer/basket/quantities';
import { businessDateReady } from '../../../../src/marketplace/ui_kit/format/business_dates';
import { fieldsOf, listOf, textOf, textOrNull } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import type { Line } from '../../baskets/lines';
import { preparationBlockers } from '../../order_life/recipient/roles';
import { orderOf } from '../../orders/orders';
import { type Fulfilment, type Prepared, stateOf } from './portions';

const invalid = (code: string) => new Refusal(422, { code });

/**
 * The order gives the full line, and the portion's last known lines override its quantity, amount
 * and maximum. A line that the order no longer has is dropped, and without an order the list is
 * empty.
 */
export function agreedLines(world: World, { life, lines }: Fulfilment): Line[] {
  const ordered = orderOf(world, life)?.lines ?? [];
  return lines.flatMap(({ id, quantity, amount, maximum }) =>
    ordered.filter((line) => line.id === id).map((line) => ({ ...line, quantity, amount, maximum })),
  );
}

/** The least and the most that may be packed, in millionths. */
function rangeOf({ quantity, source }: Line): [bigint, bigint] {
  const asked = quantityValue(quantity) ?? 0n;
  // The percentage is in millionths as well, hence 100 times 1,000,000. For 2 units at 5%,
  // 2,000,000 × 5,000,000 / 100,000,000 = 100,000, so 1.9 to 2.1 may be packed. The division
  // rounds down, and no tolerance means the exact quantity.
  const slack = (asked * (quantityValue(source.tolerancePercent) ?? 0n)) / 100_000_000n;
  return [asked - slack, asked + slack];
}

export const maximumQuantity = (line: Line): string => quantityString(rangeOf(line)[1]);

/** What the offer promised of the goods. */
export const offerFacts = ({ source: { terms } }: Line) => ({
  batch_reference: textOrNull(terms.batch_reference),
  expiry_date: textOrNull(terms.expiry_date),
});

export function readPreparation(lines: Line[], sent: unknown): Record<string, Prepared> {
  const entries = listOf(sent).map(fieldsOf);
  // Equal counts plus a match for each line also rule out duplicates: two entries for one line
  // leave another without its own.
  if (entries.length !== lines.length) throw invalid('PREPARATION_MISSING');
  return Object.fromEntries(
    lines.map((line) => {
      const entry = entries.find(({ order_line_id }) => order_line_id === line.id);
      if (!entry) throw invalid('PREPARATION_MISSING');
      const actual = quantityValue(entry.actual_quantity);
      const [least, most] = rangeOf(line);
      if (actual === null || actual < least || actual > most) {
        throw invalid(least === most ? 'actual_count_must_equal_agreement' : 'actual_weight_outside_agreement');
      }
      // An explicit null means no expiry date; a field left out is not null and has to pass the
      // date check.
      if (entry.expiry_date !== null && !businessDateReady(entry.expiry_date, true))
        throw invalid('EXPIRY_DATE_INVALID');
      const prepared: Prepared = {
        actual_quantity: quantityString(actual),
        package_count: typeof entry.package_count === 'number' ? entry.package_count : null,
        package_labels: listOf(entry.package_labels).map(textOf),
        batch_reference: textOrNull(entry.batch_reference),
        expiry_date: textOrNull(entry.expiry_date),
      };
      return [line.id, prepared];
    }),
  );
}

export function readyBlockers(world: World, one: Fulfilment): string[] {
  const state = stateOf(one);
  if (state === 'AGREED_PENDING_FULFILLMENT') return preparationBlockers(one.life);
  if (state !== 'ACCEPTED' && state !== 'PREPARING') return [];
  const lines = agreedLines(world, one);
  // Gathered over the whole portion because a label may not repeat between lines. With A and B on
  // one line and B on another, three labels make a set of two, and both lines count as incomplete.
  const labels = lines.flatMap(({ id }) => one.prepared[id]?.package_labels ?? []);
  const blockers = lines.flatMap((line) => {
    const prepared = one.prepared[line.id];
    if (!prepared) return ['PREPARATION_MISSING'];
    const { package_count, package_labels } = prepared;
    // A count of zero or null is incomplete even when there are no labels to contradict it.
    const isPacked = package_count && package_count === package_labels.length && new Set(labels).size === labels.length;
    const facts = offerFacts(line);
    // A fact that the offer left null is not compared, so the seller may enter one freely.
    const differs = (name: keyof typeof facts) => facts[name] !== null && facts[name] !== prepared[name];
    return [
      ...(isPacked ? [] : ['PACKAGING_INCOMPLETE']),
      ...(differs('batch_reference') ? ['BATCH_OFFER_FACT_MISMATCH'] : []),
      ...(differs('expiry_date') ? ['EXPIRY_SAFETY_OFFER_FACT_MISMATCH'] : []),
    ];
  });
  // Several lines can raise the same code, so duplicates are removed. The order's own blockers
  // come first, and the first is the one a refused "ready" reports.
  return [...new Set([...preparationBlockers(one.life), ...blockers])];
}
