/*
 * Gives the texts around the receipt code: standing advice, and what to say when something went
 * wrong. An unsettled write comes before a failure, because its outcome has to be found out before
 * anything else is tried.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { handoffText } from '../../protocol/codes/handoff_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import type { ReceiptControls } from './receipt_controls';

export function CodeAdvice({ language }: { language: AppLanguage }) {
  return (['finalWarn', 'noPhoto', 'separate'] as const).map((key) => (
    <Notice key={key} text={handoffText(language, key)} />
  ));
}

type Props = { api: KelvoAPI; receipt: ReceiptControls; language: AppLanguage; t: Translate; isBuyer: boolean };

/**
 * The buyer reads a message made for the kind of failure, while the courier gets one general text
 * for each kind. Without a failure the result is null and nothing is drawn.
 */
export function ReceiptTrouble({ api, receipt, language, t, isBuyer }: Props) {
  const { failure, unknown } = receipt;
  if (unknown) {
    return (
      <UnsettledWrite
        {...receipt.wayOut}
        api={api}
        t={t}
        language={language}
        notice={handoffText(language, 'unknown')}
        checkTitle={handoffText(language, 'recover')}
      />
    );
  }
  return failure && <Notice text={isBuyer ? recoveryMessage(failure, language) : handoffText(language, 'notReady')} />;
}
