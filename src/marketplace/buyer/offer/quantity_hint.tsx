import type { AppLanguage } from '../../../localisation/languages';
import type { Fields } from '../../../toolkit/lenient_values';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { cartCopy } from '../basket/cart_copy';
import { isQuantityPossible } from './offer_terms';

type Props = { source: Fields; quantity: string; language: AppLanguage };

/** Says under the field why the product can't be added. */
export const QuantityHint = ({ source, quantity, language }: Props) =>
  isQuantityPossible(source, quantity) ? null : (
    <OrvaText aria-live="polite" style={kitStyles.error}>
      {cartCopy(language, 'invalid')}
    </OrvaText>
  );
