import { withDecimalPoint } from '../../ui_kit/format/amounts';
import { businessDateEdit } from '../../ui_kit/format/business_dates';
import type { PortionLine, PreparationInput, SellerPortion } from './portion_records';

/** By order line: what the seller has typed and not saved. */
export type PreparationDraft = Readonly<Record<string, PreparationInput>>;

const MOST_IN_A_REASON = 1000;

export const preparationInput = (
  portion: SellerPortion,
  draft: PreparationDraft,
  line: PortionLine,
): PreparationInput =>
  draft[line.id] ?? portion.fulfillment?.data?.lines?.[line.id] ?? line.suggested_preparation ?? {};

/** Read again at the press: on Android a tap on a button doesn't end the field's edit. */
const expiryOf = ({ expiry_date }: PreparationInput) => businessDateEdit((expiry_date ?? '').trim(), true);

export const hasExpiryIssue = (portion: SellerPortion, draft: PreparationDraft): boolean =>
  portion.lines.some((line) => expiryOf(preparationInput(portion, draft, line)).issue);

export function packageLabels({ package_labels: labels }: PreparationInput): string[] {
  if (Array.isArray(labels)) return labels;
  return (labels ?? '')
    .split(',')
    .map((label) => label.trim())
    .filter(Boolean);
}

export const preparationLines = (portion: SellerPortion, draft: PreparationDraft) =>
  portion.lines.map((line) => {
    const input = preparationInput(portion, draft, line);
    const quantity = input.actual_quantity ?? undefined;
    const count = Number(input.package_count ?? Number.NaN);
    return {
      order_line_id: line.id,
      ...(quantity !== undefined && {
        actual_quantity: typeof quantity === 'string' ? withDecimalPoint(quantity) : quantity,
      }),
      package_count: Number.isFinite(count) ? count : null,
      package_labels: packageLabels(input),
      batch_reference: input.batch_reference || null,
      expiry_date: expiryOf(input).value || null,
    };
  });

/** After a save whose answer was lost, what was typed is still there, and may be what the server holds by now. */
export const hasUnsavedFacts = (portion: SellerPortion, draft: PreparationDraft): boolean =>
  JSON.stringify(preparationLines(portion, draft)) !== JSON.stringify(preparationLines(portion, {}));

/** None where the selection isn't one of these lines, or the server wouldn't take so long a text. */
export function unavailableReason(
  lines: ReadonlyArray<{ id: string }>,
  selected: readonly string[],
  note: string,
): string | null {
  const chosen = lines.map(({ id }) => id).filter((id) => selected.includes(id));
  if (chosen.length !== selected.length) return null;
  const reason = [
    'SELLER_CANNOT_FULFILL',
    chosen.length > 0 && `items: ${chosen.join(', ')}`,
    note.trim() && `note: ${note.trim()}`,
  ]
    .filter(Boolean)
    .join('; ');
  return reason.length <= MOST_IN_A_REASON ? reason : null;
}
