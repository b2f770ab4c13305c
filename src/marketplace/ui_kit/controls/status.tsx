import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { catalogueText, type Translate } from '../copy/language_from_t';

export type StatusProps = { value: string | null | undefined; t: Translate };

export function Status({ value, t }: StatusProps) {
  const text = catalogueText(t, `kelvo.state.${value || 'UNKNOWN'}`) ?? t('kelvo.state.UNKNOWN');
  return <OrvaText style={s.notice}>{text}</OrvaText>;
}
