import type { AppLanguage } from '../../../localisation/languages';
import { Blockers } from '../controls/blockers';
import { Button } from '../controls/button';
import { Card } from '../controls/card';
import { Notice } from '../controls/notice';
import { languageFromT, type Translate } from '../copy/language_from_t';
import { bareCode, blockerText } from '../recovery/eligibility';
import { recoveryMessage } from '../recovery/recovery_copy';
import { recoveryKind } from '../recovery/recovery_kind';

type Props = { error: string; language: AppLanguage; t: Translate };

const isKnownRefusal = (error: string, t: Translate): boolean =>
  recoveryKind(error) === 'business' || blockerText(t, bareCode(error)) !== undefined;

/** A word of the server's that the app has no text for. */
const isUnknownRefusal = (error: string): boolean =>
  recoveryKind(error) === 'connection' && !error.startsWith('KELVO_');

function Reason({ isRefusal, error, language, t }: Props & { isRefusal: boolean }) {
  if (isRefusal) return <Blockers values={[error]} language={language} t={t} />;
  return <Notice text={recoveryMessage(recoveryKind(error), language)} />;
}

/** Why a whole page has failed. Its frame reads again by itself. */
export function ErrorCard(props: Props) {
  return (
    <Card>
      <Reason {...props} isRefusal={isKnownRefusal(props.error, props.t)} />
    </Card>
  );
}

/**
 * Why a part of a page has failed, and a button that reads it again. Only a refusal is a matter for `Blockers`, which
 * would make a requirement of a lost connection. Leave `onRead` out while it would do nothing.
 */
export function Failure({
  error,
  t,
  language = languageFromT(t),
  onRead,
}: Omit<Props, 'language'> & { language?: AppLanguage; onRead?: () => unknown }) {
  const isRefusal = isKnownRefusal(error, t) || isUnknownRefusal(error);
  return (
    <>
      <Reason error={error} language={language} t={t} isRefusal={isRefusal} />
      {onRead && <Button secondary title={t('kelvo.refresh')} onPress={() => onRead()} />}
    </>
  );
}
