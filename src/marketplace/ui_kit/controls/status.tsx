import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { catalogueText, type Translate } from '../copy/language_from_t';

export type StatusProps = { value: string | null | undefined; t: Translate };

/** States of a delivery and its payments that the catalogue knows under another name. */
const SAID_AS = new Map([
  ['EN_ROUTE_TO_RECIPIENT', 'EN_ROUTE'],
  ['AT_DELIVERY_LOCATION', 'HANDOFF_PENDING'],
  ['AWAITING_TRANSFER', 'NOT_PAID'],
  ['AWAITING_REIMBURSEMENT', 'NOT_PAID'],
]);

export function Status({ value, t }: StatusProps) {
  const text = catalogueText(t, `kelvo.state.${SAID_AS.get(value ?? '') ?? value}`) ?? t('kelvo.state.UNKNOWN');
  return <OrvaText style={s.notice}>{text}</OrvaText>;
}
