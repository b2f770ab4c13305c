/*
 * Turns an order's refusal cases into the services, earlier payments and record fields that
 * expenseRecord merges into its own. Service amounts and paidBefore stay numbers in hundredths so
 * that the caller can sum them, while the record holds amounts already written out.
 */
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { type OrderLife, sumOf } from '../life';
import { isReceived, paymentsOf } from '../money/payments';
import { refusalCases } from './cases';

/** What refused goods and extra work add to an order's expenses. */
export function refusalExpenses(world: World, life: OrderLife) {
  const cases = refusalCases(world, life);
  const currency = life.town.currency.code;
  // Cases without work drop out here. The rest appear in the record whatever their state, but only
  // COMPLETED work with an amount above zero becomes a service and so enters the total. Work of
  // 600 that is merely ACCEPTED is listed and adds nothing yet.
  const works = cases.flatMap(({ id, work }) => (work ? [{ case_id: id, ...work }] : []));
  return {
    services: works
      .filter(({ state, amount }) => state === 'COMPLETED' && amount > 0)
      .map(({ case_id, amount }) => ({
        id: `EXTRA_WORK:${case_id}`,
        kind: 'EXTRA_WORK',
        case_id,
        amount,
        basis: 'ACTUAL_PERFORMED_WORK',
        beneficiary: 'CURRENT_COURIER',
      })),
    /** It pays for nothing that is in the order now. */
    paidBefore: sumOf(cases.map(({ paidBefore }) => paidBefore)),
    record: {
      extra_work_terms: works.map(({ case_id, state, amount }) => ({
        case_id,
        state,
        amount: exactMoney(amount),
        currency,
        included_in_estimate: state === 'COMPLETED',
        execution_proved: state === 'COMPLETED',
        participant_receipt_confirmed: paymentsOf(life, 'FINAL_SERVICE').some(isReceived),
      })),
      resolution_financial_cases: cases
        .filter(({ paidBefore }) => paidBefore > 0)
        .map(({ id, refused, replacement, paidBefore }) => ({
          case_id: id,
          venue_id: refused?.line.source.venue.id,
          replacement_goods_maximum: replacement && exactMoney(replacement.maximum),
          currency,
          original_financial_sources: [
            { amount: exactMoney(paidBefore), currency, receipt_state: 'RECIPIENT_CONFIRMED_RECEIVED' },
          ],
        })),
    },
  };
}
