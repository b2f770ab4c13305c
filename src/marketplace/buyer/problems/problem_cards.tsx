/*
 * Renders three small pieces of the buyer's problem screens: an intro for an empty case list, a
 * card that tells whether a replacement can be chosen, and a read-only list of the money limits of
 * a replacement. None of them keeps state, so what shows follows from the props alone. The only
 * way back to the caller is `onReplacement`.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { completionText } from '../../ui_kit/copy/completion_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { amount } from '../../ui_kit/format/reads';
import type { ReplacementObligation } from './refusal_records';

type IntroProps = { language: AppLanguage; cases: readonly unknown[]; onReplacement: () => void };

/**
 * With one or more cases only the titled card remains, because the notice and the button both hang
 * on an empty list.
 */
export function BuyerProblemIntro({ language, cases, onReplacement }: IntroProps) {
  return (
    <Card title={completionText(language, 'problems')}>
      {cases.length === 0 && (
        <>
          <Notice text={completionText(language, 'noProblems')} />
          <Button secondary title={completionText(language, 'replacement')} onPress={onReplacement} />
        </>
      )}
    </Card>
  );
}

/** Stands where the refused line would, when there is none to replace. */
export function BuyerReplacementGate({ language, allowed = false }: { language: AppLanguage; allowed?: boolean }) {
  return (
    <Card title={completionText(language, 'replacement')}>
      <Notice text={completionText(language, allowed ? 'replacementHelp' : 'noReplacement')} />
    </Card>
  );
}

export function ReplacementFinancialTerms({
  financial,
  t,
}: {
  financial?: ReplacementObligation | null;
  t: Translate;
}) {
  // Without goods nothing is shown, even if an incremental maximum is present. Goods that exist
  // also prove that `financial` is set, so the reads below need no guard. The goods maximum goes
  // with the currency of the goods, the incremental one with that of the obligation.
  const goods = financial?.replacement_goods;
  if (!goods) return null;
  return (
    <>
      {goods.title != null && <Value title={t('kelvo.product')} value={goods.title} />}
      <Value title={t('kelvo.replacementGoodsMaximum')} value={amount(goods.maximum_goods_exposure, goods.currency)} />
      {financial.maximum_incremental_amount != null && (
        <Value
          title={t('kelvo.replacementIncrementalMaximum')}
          value={amount(financial.maximum_incremental_amount, financial.currency)}
        />
      )}
      <Notice text={t('kelvo.replacementOldPaymentSeparate')} />
    </>
  );
}
