import type { AppLanguage } from '../../../localisation/languages';
import { Blockers } from '../controls/blockers';
import { Card } from '../controls/card';
import { Notice } from '../controls/notice';
import type { Translate } from '../copy/language_from_t';
import { bareCode, blockerText } from '../recovery/eligibility';
import { recoveryMessage } from '../recovery/recovery_copy';
import { recoveryKind } from '../recovery/recovery_kind';

export function ErrorCard({ error, language, t }: { error: string; language: AppLanguage; t: Translate }) {
  const kind = recoveryKind(error);
  return (
    <Card>
      {kind === 'business' || blockerText(t, bareCode(error)) ? (
        <Blockers values={[error]} language={language} t={t} />
      ) : (
        <Notice text={recoveryMessage(kind, language)} />
      )}
    </Card>
  );
}
