/*
 * Turns the raw reasons for a refusal into notices, in three variants that byLook joins into one
 * component. Each variant settles the language, has blockerMessages or workMessages word the
 * values, and passes the result with the generic texts to the shared notices helper, which draws
 * whatever tellingTexts returns.
 */
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { businessLabel } from '../copy/business_copy';
import { languageFromT } from '../copy/language_from_t';
import { workMessages, workNotice } from '../copy/work/work_labels';
import { workText } from '../copy/work/work_text';
import { byLook, type InBusiness, type InWork } from '../looks/by_look';
import type { BlockersProps } from '../looks/control_props';
import { blockerMessages, genericBlockerTexts, tellingTexts } from '../recovery/eligibility';
import { Notice } from './notice';

/**
 * The text doubles as the React key, so it has to be unique within one list.
 */
const notices = (texts: readonly string[], generic: readonly string[]) =>
  tellingTexts(texts, generic).map((text) => <Notice key={text} text={text} />);

function PlainBlockers({ values, t, audience, language: given }: BlockersProps) {
  const shopping = useShoppingLanguage();
  // A language from the caller wins, then the shopping one, then the one read from t.
  const language = given ?? shopping ?? languageFromT(t);
  // Without an audience, a shopping language means BUYER and its absence SELLER. The reasons count
  // as explained only if the caller gave both audience and language.
  const texts = blockerMessages(values ?? [], {
    language,
    audience: audience ?? (shopping ? 'BUYER' : 'SELLER'),
    t,
    explained: Boolean(audience && given),
  });
  return notices(texts, genericBlockerTexts(language, t));
}

function WorkBlockers({ values, t, look, language = look.language }: InWork<BlockersProps>) {
  const shown = (text: string) => workNotice(text, language);
  const generic = [...genericBlockerTexts(language, t), workText(language, 'review')];
  // Both lists get the same rewording, so a message that equalled a generic text still equals it
  // when tellingTexts receives them.
  return notices(workMessages(values ?? [], language, t).map(shown), generic.map(shown));
}

function BusinessBlockers({ values, t, audience, look, language: given }: InBusiness<BlockersProps>) {
  const language = given ?? look.language;
  const shown = (text: string) => businessLabel(text, language);
  const explained = Boolean(audience && given);
  const texts = blockerMessages(values ?? [], { language, audience: audience ?? 'SELLER', t, explained });
  return notices(texts.map(shown), genericBlockerTexts(language, t).map(shown));
}

/** Says in words why the server won't allow something. */
export const Blockers = byLook(PlainBlockers, WorkBlockers, BusinessBlockers);
