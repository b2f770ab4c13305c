/*
 * Shows the details of one payment attempt as a single value, or nothing when the attempt carries
 * no instruction.
 */
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { PaymentAttempt } from '../order/order_reads';

type Props = { instruction: NonNullable<PaymentAttempt['data']>['instruction']; t: Translate };

/** Where the money of a transfer goes. */
export function PaymentInstruction({ instruction, t }: Props) {
  if (!instruction) return null;
  const told = instruction.data;
  // The first non-empty text wins; an empty `instruction` gives way to `reference`, which `??`
  // would not do.
  const text = told?.instruction || told?.reference || told?.public_instructions || told?.method;
  return <Value literal title={t('kelvo.instructions')} value={text || t('kelvo.detailsUnavailable')} />;
}
