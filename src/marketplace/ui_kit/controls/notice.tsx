import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

export type NoticeProps = { text: string | null | undefined };

export function Notice({ text }: NoticeProps) {
  return (
    <OrvaText aria-live="polite" style={s.notice}>
      {text}
    </OrvaText>
  );
}
