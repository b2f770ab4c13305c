/*
 * Shows one order line's agreed figures and, while the portion may be edited, the fields for its
 * preparation. The component holds no draft of its own: values come in through the input, and each
 * edit goes out as a complete new input for the parent to store.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { Field } from '../../ui_kit/controls/field';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { amount } from '../../ui_kit/format/reads';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { lineTitle } from './portion_display';
import type { PortionLine, PreparationInput } from './portion_records';

type Props = {
  line: PortionLine;
  input: PreparationInput;
  isEditable: boolean;
  language: AppLanguage;
  t: Translate;
  onChange: (input: PreparationInput) => void;
};

export function PreparationLine({ line, input, isEditable, language, t, onChange }: Props) {
  // A line without a snapshot gives two undefined parts, and the figures below are then formatted
  // from undefined.
  const { snapshot: product, quantity } = line.snapshot ?? {};
  // Builds the value and the handler for one field. Saved labels ['A', 'B'] show as "A, B", and an
  // edit stores the text as typed, to be split by packageLabels later.
  const field = (name: keyof PreparationInput) => {
    const value = input[name];
    return {
      value: Array.isArray(value) ? value.join(', ') : value,
      // The other fields must be passed along, because a draft entry replaces the saved one
      // instead of merging with it. Passing only the typed field would blank the rest.
      onChange: (text: string) => onChange({ ...input, [name]: text }),
    };
  };
  return (
    <BusinessAdvanced active={!isEditable}>
      <BusinessForm showTitle title={lineTitle(line, language, t)}>
        <BusinessAdvanced>
          <Value title={t('kelvo.agreedQuantity')} value={amount(quantity?.requested_quantity, product?.unit)} />
          <Value title={t('kelvo.maximumQuantity')} value={amount(quantity?.maximum_quantity, product?.unit)} />
          <Value title={t('kelvo.goodsSubtotal')} value={amount(quantity?.goods_subtotal, product?.currency_code)} />
        </BusinessAdvanced>
        {isEditable && (
          <>
            <Field number title={t('kelvo.actualQuantity')} {...field('actual_quantity')} />
            <Field number title={t('kelvo.packageCount')} {...field('package_count')} />
            <Field title={t('kelvo.packageLabels')} {...field('package_labels')} />
            <Field title={t('kelvo.batch')} {...field('batch_reference')} />
            <Field date="date" title={t('kelvo.expiryDate')} {...field('expiry_date')} />
          </>
        )}
      </BusinessForm>
    </BusinessAdvanced>
  );
}
