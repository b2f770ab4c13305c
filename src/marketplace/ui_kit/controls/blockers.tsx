import type { AppLanguage } from '../../../localisation/languages';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { languageFromT, type Translate } from '../copy/language_from_t';
import { blockerMessages, tellingTexts } from '../recovery/eligibility';
import { recoveryMessage } from '../recovery/recovery_copy';
import { Notice } from './notice';

export type BlockersProps = {
  /** Codes, and records with a `code` and perhaps `detail.blockers`. */
  values: readonly unknown[] | null | undefined;
  t: Translate;
  audience?: string;
  language?: AppLanguage;
};

/** Says in words why the server won't allow something. */
export function Blockers({ values, t, audience, language: given }: BlockersProps) {
  const shopping = useShoppingLanguage();
  const language = given ?? shopping ?? languageFromT(t);
  const texts = blockerMessages(values ?? [], {
    language,
    audience: audience ?? (shopping ? 'BUYER' : 'SELLER'),
    t,
    explained: Boolean(audience && given),
  });
  const generic = [t('kelvo.blockerReview'), recoveryMessage('business', language)];
  return tellingTexts(texts, generic).map((text) => <Notice key={text} text={text} />);
}
