/*
 * Shows an answer's deadline in the order's timezone.
 */
import { useShoppingLanguage } from '../../../../visual_kit/shop/looks';
import { Value } from '../../../ui_kit/controls/value';
import { languageFromT, type Translate } from '../../../ui_kit/copy/language_from_t';
import { businessDate } from '../../../ui_kit/format/business_dates';
import { orderTimezone } from '../../../ui_kit/format/order_presentation';

/** Until when an answer counts, by the clocks of the order's venues. */
export function Deadline({ at, order, t }: { at: string | null | undefined; order: unknown; t: Translate }) {
  // Outside the shop the hook gives null, and the language is then derived from the translate
  // function.
  const language = useShoppingLanguage() ?? languageFromT(t);
  // A missing deadline skips the date formatting and is passed on as it is.
  return <Value title={t('kelvo.expires')} value={at && businessDate(at, language, orderTimezone(order))} />;
}
