import { fieldsOf } from '../../../toolkit/lenient_values';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { amount, data } from '../../ui_kit/format/reads';
import { quantityValue } from '../basket/quantities';

export function QuoteSummary({ quote, t }: { quote: unknown; t: Translate }) {
  const held = data(quote);
  const parts = fieldsOf(held.components ?? held);
  const currency = parts.currency ?? held.currency_code ?? fieldsOf(quote).currency_code;
  const row = (key: string, value: unknown) => <Value title={t(key)} value={amount(value, currency)} />;
  return (
    <>
      {row('kelvo.goodsSubtotal', parts.goods_subtotal_reference)}
      {row('kelvo.maximumExposure', parts.goods_maximum_exposure)}
      {row('kelvo.deliveryAmount', parts.delivery_service_amount ?? parts.delivery_amount ?? parts.service_amount)}
      {quantityValue(parts.stair_fee, false) !== 0n && row('kelvo.stairFee', parts.stair_fee)}
      {row('kelvo.totalExposure', parts.total_buyer_exposure)}
    </>
  );
}
