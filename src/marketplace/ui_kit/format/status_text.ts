import { catalogueText, type Translate } from '../copy/language_from_t';

/** States of a delivery and its payments that the catalogue knows under another name. */
const SAID_AS = new Map([
  ['EN_ROUTE_TO_RECIPIENT', 'EN_ROUTE'],
  ['AT_DELIVERY_LOCATION', 'HANDOFF_PENDING'],
  ['AWAITING_TRANSFER', 'NOT_PAID'],
  ['AWAITING_REIMBURSEMENT', 'NOT_PAID'],
]);

/** A state in words, never as its code. `lookLabel` may reword the catalogue's text, or know a code that it lacks. */
export function statusText(value: string | null | undefined, t: Translate, lookLabel = (text: string) => text): string {
  const code = value || 'UNKNOWN';
  const known = catalogueText(t, `kelvo.state.${SAID_AS.get(code) ?? code}`);
  if (known) return lookLabel(known);
  const label = /^[A-Z][A-Z\d_]*$/.test(code) ? lookLabel(code) : code;
  return label === code ? t('kelvo.state.UNKNOWN') : label;
}
