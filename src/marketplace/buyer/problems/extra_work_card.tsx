import { showAlert } from '../../../platform/dialogs';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Value } from '../../ui_kit/controls/value';
import { catalogueText, type Translate } from '../../ui_kit/copy/language_from_t';
import { amount } from '../../ui_kit/format/reads';
import type { RecipientProjection } from '../recipient/recipient_records';
import { ReplacementFinancialTerms } from './problem_cards';
import {
  type CaseInView,
  extraWorkBinding,
  obligationOf,
  payerConsentBody,
  payerInvitationBody,
} from './refusal_decisions';
import type { ExtraWork } from './refusal_records';

type Props = {
  shown: CaseInView;
  recipient: RecipientProjection | null;
  busy: boolean;
  t: Translate;
  onWork: (action: 'accept-counter' | 'payer-consent', body: object) => void;
  onInvite: (body: object) => void;
};

function consentQuestion(work: ExtraWork, t: Translate): string {
  const { replacement_goods: goods, maximum_incremental_amount } = obligationOf(work);
  const money = (value: unknown) => amount(value, work.data.currency);
  if (!goods) return money(work.data.amount);
  return [
    `${t('kelvo.replacementGoodsMaximum')}: ${money(goods.maximum_goods_exposure)}`,
    `${t('kelvo.extraWork')}: ${money(work.data.amount)}`,
    `${t('kelvo.replacementIncrementalMaximum')}: ${money(maximum_incremental_amount)}`,
    t('kelvo.replacementOldPaymentSeparate'),
  ].join('\n');
}

export function BuyerExtraWork({ shown, recipient, busy, t, onWork, onInvite }: Props) {
  const work = shown.problem.extra_work;
  if (!work) return null;
  const obligation = obligationOf(work);
  const isOfGoods = Boolean(obligation.replacement_goods);
  const consentTitle = t(isOfGoods ? 'kelvo.replacementPayerConsent' : 'kelvo.extraPayerConsent');
  const stateText = catalogueText(t, `kelvo.expense.extra.${work.state}`);

  /** The body is fixed at the press. None can be made of records that don't belong together. */
  const press = (bodyOf: () => object, send: (body: object) => void) => () => {
    let body: object;
    try {
      body = bodyOf();
    } catch {
      return showAlert(t('kelvo.expense.component.EXTRA_WORK'), t('kelvo.replacement.scopeReview'));
    }
    send(body);
  };
  const askConsent = (body: object) =>
    showAlert(consentTitle, consentQuestion(work, t), [
      { text: t('kelvo.cancel'), style: 'cancel' },
      { text: t('kelvo.confirm'), onPress: () => onWork('payer-consent', body) },
    ]);

  return (
    <Card title={t('kelvo.extraWork')}>
      {stateText ? <Notice text={stateText} /> : <Status value={work.state} t={t} />}
      <Value title={t('kelvo.amount')} value={amount(work.data.amount, work.data.currency)} />
      <ReplacementFinancialTerms financial={obligation} t={t} />
      <Notice text={t('kelvo.extraReceiptSeparate')} />
      {work.state === 'COUNTERED' && (
        <Button
          title={t('kelvo.confirm')}
          disabled={busy}
          onPress={press(
            () => extraWorkBinding(shown),
            (body) => onWork('accept-counter', body),
          )}
        />
      )}
      {work.payer_consent_current === true && (
        <Notice text={t(isOfGoods ? 'kelvo.replacementPayerConfirmed' : 'kelvo.extraPayerConfirmed')} />
      )}
      {work.can_payer_consent === true && (
        <Button title={consentTitle} disabled={busy} onPress={press(() => payerConsentBody(shown), askConsent)} />
      )}
      {work.can_invite_recipient_payer === true && (
        <Button
          title={t('kelvo.extraPayerInvite')}
          disabled={busy || !recipient}
          onPress={recipient ? press(() => payerInvitationBody(shown, recipient), onInvite) : undefined}
        />
      )}
    </Card>
  );
}
