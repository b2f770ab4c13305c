import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { cartCopy } from './cart_copy';
import { permittedQuantities, type QuantityTerms } from './quantities';

type Props = { terms: QuantityTerms; unit: unknown; language: AppLanguage };

/** "0.5 · 1 · 1.5 … 20 kg". Empty for an offer without rules. */
function permittedText({ terms, unit, language }: Props): string {
  const { first, last } = permittedQuantities(terms);
  const largest = last ?? first.at(-1);
  if (!largest) return '';
  const number = (quantity: string) => quantityNumber(quantity, language);
  const ending = `${last ? `${number(last)} ` : ''}${quantityUnit(largest, unit, language)}`;
  return first.length > 0 ? `${dotted(...first.map(number))} … ${ending}` : ending;
}

/** Says under the field that the quantity isn't permitted, and which ones are: nobody guesses a step of half a kilo. */
export function QuantityRefusal(props: Props) {
  const permitted = permittedText(props);
  return (
    <>
      <OrvaText accessibilityLiveRegion="polite" style={kitStyles.error}>
        {cartCopy(props.language, 'invalid')}
      </OrvaText>
      {permitted !== '' && <OrvaText style={kitStyles.muted}>{permitted}</OrvaText>}
    </>
  );
}
