import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { checkoutStyles } from '../checkout/checkout_styles';
import { orderCopy } from '../checkout/order_copy';
import type { BuyerBasket } from './basket_records';
import { cartCopy } from './cart_copy';
import { hasChanged, lineName, troubledLines } from './cart_rules';

type Props = {
  basket: BuyerBasket;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  /** They are why the last press came to nothing, and come into sight. */
  isReason?: boolean;
  /** Takes the goods at today's terms. */
  onCheck: () => unknown;
  /** For a page that shows neither the lines nor what stands in the way of them all. */
  onEdit?: () => void;
};

/** Names the goods that can't be ordered as they stand, with the way on. */
export function ItemChanges({ basket, language, t, disabled, isReason = false, onCheck, onEdit }: Props) {
  const box = useRevealed(isReason ? 1 : 0);
  const troubled = troubledLines(basket);
  return (
    <View ref={box} aria-live="polite" collapsable={false} style={checkoutStyles.changes}>
      <OrvaText style={checkoutStyles.heading}>{orderCopy(language, 'reviewChanges')}</OrvaText>
      {troubled.map(({ line, blockers }) => (
        <OrvaText key={line.id} style={checkoutStyles.body}>
          {[
            lineName(line, language, t),
            blockers.every(hasChanged) ? cartCopy(language, 'changed') : shoppingCopy(language, 'unavailable'),
          ].join(' · ')}
        </OrvaText>
      ))}
      {onEdit && <Blockers values={basket.validation?.blockers} t={t} />}
      <Button secondary title={t('kelvo.revalidate')} disabled={disabled} onPress={onCheck} />
      {onEdit && <Button secondary title={cartCopy(language, 'edit')} onPress={onEdit} />}
    </View>
  );
}
