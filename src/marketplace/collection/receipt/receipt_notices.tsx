import type { AppLanguage } from '../../../localisation/languages';
import { handoffText } from '../../protocol/codes/handoff_text';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import type { ReceiptControls } from './receipt_controls';

export function CodeAdvice({ language }: { language: AppLanguage }) {
  return (['finalWarn', 'noPhoto', 'separate'] as const).map((key) => (
    <Notice key={key} text={handoffText(language, key)} />
  ));
}

type Props = { receipt: ReceiptControls; language: AppLanguage; isBuyer: boolean };

export function ReceiptTrouble({ receipt, language, isBuyer }: Props) {
  const { failure, unknown } = receipt;
  return (
    <>
      {failure && <Notice text={isBuyer ? recoveryMessage(failure, language) : handoffText(language, 'notReady')} />}
      {unknown && (
        <>
          <Notice text={handoffText(language, 'unknown')} />
          <Button title={handoffText(language, 'recover')} disabled={receipt.busy} onPress={receipt.recover} />
        </>
      )}
    </>
  );
}
