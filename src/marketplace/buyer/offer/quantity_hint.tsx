import type { AppLanguage } from '../../../localisation/languages';
import type { Fields } from '../../../toolkit/lenient_values';
import { QuantityRefusal } from '../basket/quantity_refusal';
import { isQuantityPossible, termsOf } from './offer_terms';

type Props = { source: Fields; quantity: string; language: AppLanguage };

/** Says under the field why the product can't be added. */
export const QuantityHint = ({ source, quantity, language }: Props) =>
  isQuantityPossible(source, quantity) ? null : (
    <QuantityRefusal terms={termsOf(source)} unit={source.unit} language={language} />
  );
