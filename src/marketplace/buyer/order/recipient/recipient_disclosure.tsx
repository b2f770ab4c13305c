/*
 * Lays out the terms of an invitation before the recipient answers: who receives, where and when,
 * and, if an instruction is attached, its amount. The money obligation is added only when the
 * disclosure says outright that the recipient pays. Amounts are drawn only where they were
 * disclosed, so the same view serves several kinds of question.
 */
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { amount } from '../../../ui_kit/format/reads';
import { codeText } from '../../../ui_kit/format/status_text';
import { ReplacementFinancialTerms } from '../../problems/problem_cards';
import { isCashInstruction } from '../../recipient/recipient_bindings';
import { type RecipientDisclosure as Disclosure, disclosedComponents } from '../../recipient/recipient_records';

type Props = { disclosure: Disclosure; t: Translate };

/** What the recipient is asked to accept. */
export function RecipientDisclosure({ disclosure, t }: Props) {
  const { destination, instruction } = disclosure;
  // The payer check is strict: a missing or null flag hides the obligation just as false does. The
  // instruction stands outside that check and shows whoever pays, with a notice that differs
  // between cash and other transfers.
  return (
    <>
      <Value title={t('kelvo.recipient.name')} value={disclosure.recipient} />
      <Value title={t('kelvo.address')} value={destination?.address} />
      <Value title={t('kelvo.instructions')} value={destination?.instructions} />
      <Value title={t('kelvo.recipient.timing')} value={disclosure.timing_context} />
      {disclosure.recipient_is_payer === true && <Obligation disclosure={disclosure} t={t} />}
      {instruction && (
        <>
          <Value title={t('kelvo.amount')} value={amount(instruction.amount, instruction.currency)} />
          <Notice
            text={t(isCashInstruction(instruction) ? 'kelvo.cash.claimNotReceipt' : 'kelvo.participantNotBank')}
          />
        </>
      )}
    </>
  );
}

/**
 * The figures come from two sources, the disclosed components and the financial obligation, and
 * each row reads one of them. Some titles repeat because different fields share a label; every
 * field that has a value gets its own row.
 */
function Obligation({ disclosure, t }: Props) {
  const { amounts, currency } = disclosedComponents(disclosure);
  const obligation = disclosure.financial_obligation;
  // Null and undefined leave the row out, but zero is kept: a fee of 0 is a disclosed term, and
  // hiding it would look like no answer.
  const row = (key: string, value: unknown) =>
    value != null && <Value title={t(key)} value={amount(value, currency)} />;
  // The extra work notice follows the same null test as its row, so the two appear together. For a
  // handoff settlement without a currency of its own, the currency of the disclosure is used.
  return (
    <>
      <Notice text={t('kelvo.recipient.separateConsent')} />
      {row('kelvo.maximumExposure', obligation?.maximum_goods_exposure)}
      {row('kelvo.maximumExposure', amounts?.goods_maximum_exposure)}
      {row('kelvo.deliveryAmount', amounts?.delivery_service_amount)}
      {row('kelvo.stairFee', amounts?.stair_fee)}
      {row('kelvo.totalExposure', amounts?.total_buyer_exposure)}
      {row('kelvo.expense.zemraFee', obligation?.maximum_fee)}
      {row('kelvo.extraWork', obligation?.extra_work_amount)}
      {obligation?.extra_work_amount != null && <Notice text={t('kelvo.extraReceiptSeparate')} />}
      <ReplacementFinancialTerms financial={obligation} t={t} />
      {row('kelvo.recipient.ground', amounts?.ground_level_stair_fee)}
      {row('kelvo.recipient.stairs', amounts?.paid_stair_fee)}
      {row('kelvo.deliveryAmount', amounts?.delivery_service_unchanged)}
      {disclosure.access_choice ? (
        <Notice text={codeText(t, 'kelvo.recipient.choice.', disclosure.access_choice)} />
      ) : null}
      {obligation?.zemra_handoff_settlements.map(({ components }, place) => (
        <Value
          // biome-ignore lint/suspicious/noArrayIndexKey: the settlements have no names and never move.
          key={place}
          title={t('kelvo.cash.zemraOnce')}
          value={amount(components?.total, components?.currency ?? currency)}
        />
      ))}
    </>
  );
}
