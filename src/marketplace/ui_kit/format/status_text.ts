import { catalogueText, type Translate } from '../copy/language_from_t';

/** States that the catalogue knows under another name. */
const SAID_AS = new Map([
  ['EN_ROUTE_TO_RECIPIENT', 'kelvo.state.EN_ROUTE'],
  ['AT_DELIVERY_LOCATION', 'kelvo.state.HANDOFF_PENDING'],
  ['AWAITING_TRANSFER', 'kelvo.transfer.state.NOT_PAID'],
  ['AWAITING_REIMBURSEMENT', 'kelvo.transfer.state.NOT_PAID'],
  ['BUYER_REPORTED_SENT', 'kelvo.transfer.state.BUYER_REPORTED_SENT'],
  ['PROBLEM_REPORTED', 'kelvo.transfer.state.PROBLEM_REPORTED'],
  ['DRAFT', 'kelvo.status.DRAFT'],
  ['APPLIED', 'kelvo.status.APPLIED'],
  ['WITHDRAWN', 'kelvo.status.WITHDRAWN'],
]);

/** A state in words, never as its code. `lookLabel` may reword the catalogue's text, or know a code that it lacks. */
export function statusText(value: string | null | undefined, t: Translate, lookLabel = (text: string) => text): string {
  const code = value || 'UNKNOWN';
  const known = catalogueText(t, SAID_AS.get(code) ?? `kelvo.state.${code}`);
  if (known) return lookLabel(known);
  const label = /^[A-Z][A-Z\d_]*$/.test(code) ? lookLabel(code) : code;
  return label === code ? t('kelvo.state.UNKNOWN') : label;
}

/** Any other code of the server. `family` begins its keys; a code newer than this app reads as `orElse`. */
export const codeText = (
  t: Translate,
  family: string,
  code: string | null | undefined,
  orElse = 'kelvo.state.UNKNOWN',
): string => (code ? catalogueText(t, family + code) : undefined) ?? t(orElse);

const EXPENSE_TEXTS = {
  component: 'kelvo.expense.otherService',
  basis: 'kelvo.expense.currentTerms',
  beneficiary: 'kelvo.expense.participant',
  payment: 'kelvo.pending',
  extra: 'kelvo.expense.extraPending',
  resolutionReceipt: 'kelvo.expense.resolutionAllocationUnknown',
};

export const expenseCodeText = (
  t: Translate,
  family: keyof typeof EXPENSE_TEXTS,
  code: string | null | undefined,
): string => codeText(t, `kelvo.expense.${family}.`, code, EXPENSE_TEXTS[family]);

type Cost = { kind?: string | null; basis?: string | null };

/** What is known of it is the most that it may cost. */
export const isMaximum = ({ basis }: Pick<Cost, 'basis'>): boolean => /MAXIMUM/.test(basis ?? '');

export const costTitle = (t: Translate, cost: Cost): string =>
  (isMaximum(cost) ? catalogueText(t, `kelvo.expense.limit.${cost.kind}`) : undefined) ??
  expenseCodeText(t, 'component', cost.kind);

/** Of a total that isn't final. */
export const estimateTitle = (t: Translate, components: readonly Cost[]): string =>
  t(components.some(isMaximum) ? 'kelvo.expense.limit' : 'kelvo.expense.estimate');
