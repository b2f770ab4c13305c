import type { AppLanguage } from '../../../localisation/languages';
import { handoffText } from '../../protocol/codes/handoff_text';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { PendingActions } from '../../ui_kit/frame/pending_actions';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import type { ReceiptControls } from './receipt_controls';

export function CodeAdvice({ language }: { language: AppLanguage }) {
  return (['finalWarn', 'noPhoto', 'separate'] as const).map((key) => (
    <Notice key={key} text={handoffText(language, key)} />
  ));
}

type Props = { receipt: ReceiptControls; language: AppLanguage; t: Translate; isBuyer: boolean };

export function ReceiptTrouble({ receipt, language, t, isBuyer }: Props) {
  const { failure, unknown, busy, abandon } = receipt;
  return (
    <>
      {failure && <Notice text={isBuyer ? recoveryMessage(failure, language) : handoffText(language, 'notReady')} />}
      {unknown && (
        <>
          <Notice text={handoffText(language, 'unknown')} />
          <Button title={handoffText(language, 'recover')} disabled={busy} onPress={receipt.check} />
          {abandon && <PendingActions t={t} language={language} mayRetry={false} locked={busy} onAbandon={abandon} />}
        </>
      )}
    </>
  );
}
