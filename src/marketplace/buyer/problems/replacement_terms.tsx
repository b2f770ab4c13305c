/*
 * Shows the terms of a replacement in two layouts, inside the card of a case and as a full page,
 * out of the same inputs, cost summary and confirm button. The draft is not kept here: typing,
 * pricing, ticking and confirming go out through callbacks, and the result comes back as props.
 * Costs appear once there is a `preview`, and confirming also needs the tick and no block.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Button } from '../../ui_kit/controls/button';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import { completionText } from '../../ui_kit/copy/completion_text';
import { buyerAmount, isZeroAmount } from '../../ui_kit/format/amounts';
import { ConsentBox, NoticeBox } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import { PageWindow } from '../checkout/page_window';
import { isQuantityPossible } from '../offer/offer_terms';
import { QuantityHint } from '../offer/quantity_hint';
import { buyerIssueTitle, termsText } from './problem_copy';
import type { QuantityPreview } from './refusal_records';
import { extraWorkAmount, isExtraWorkPossible, type Replacement, requestedQuantity } from './replacement';
import { BuyerResolutionProduct, GoodsRow, type GoodsSurroundings } from './resolution_product';

export type TermsProps = GoodsSurroundings & {
  replacement: Replacement;
  /** Only one that is of the present terms. */
  preview: QuantityPreview | null;
  /**
   * The confirm button goes by this flag and compares no signatures itself, so the caller has to
   * work it out for the present terms, as `isApproved` does.
   */
  approved: boolean;
  /** No request would be let through now. The fields stay open. */
  blocked: boolean;
  /**
   * The object has a single key, which lets `withTyped` spread it over the draft.
   */
  onType: (typed: { quantity: string } | { extra: string }) => void;
  onPreview: () => void;
  onConsent: (approved: boolean) => void;
  onConfirm: () => void;
};

/**
 * `blocked` disables only the preview button here, so the buyer can go on correcting the fields in
 * the meantime.
 */
function Inputs({ replacement, blocked, onType, onPreview, language, t }: TermsProps) {
  // An untouched field counts as '0', as its placeholder says, so a new form does not open with
  // the notice.
  const isPossible = isExtraWorkPossible(replacement);
  // The check and the hint use the trimmed quantity, but the field shows the raw text, so typing
  // is not rewritten under the cursor.
  const quantity = requestedQuantity(replacement);
  // It starts with the refused line's own, half a kilo, also where loaves take its place.
  const isPermitted = isQuantityPossible(replacement.offer ?? {}, quantity);
  return (
    <View>
      <Field
        number
        title={t('kelvo.quantity')}
        value={replacement.quantity}
        onChange={(typed) => onType({ quantity: typed })}
      />
      <QuantityHint source={replacement.offer ?? {}} quantity={quantity} language={language} />
      <Field
        number
        title={t('kelvo.extraWork')}
        placeholder="0"
        value={replacement.extra}
        onChange={(extra) => onType({ extra })}
      />
      {!isPossible && <Notice text={termsText(language, 'workInvalid')} />}
      <Button
        title={t('kelvo.previewExposure')}
        disabled={blocked || !isPossible || !isPermitted}
        onPress={onPreview}
      />
    </View>
  );
}

function Cost({ replacement, preview, approved, blocked, onConsent, language }: TermsProps) {
  // An edit clears the stored price, so the summary and its tick box disappear until the new terms
  // are priced.
  if (!preview) return null;
  // Extra work is shown in the currency of the priced offer, since `replacementBody` sends a
  // single currency for both.
  const money = (value: string) => buyerAmount(value, preview.snapshot.currency_code, language);
  // The same figure stands in the row and in the consent text, so the buyer ticks the very maximum
  // that is shown. It covers the goods; extra work has its own row and is not added in.
  const maximum = money(preview.quantity.maximum_goods_exposure);
  const extra = extraWorkAmount(replacement);
  const consent = completionText(language, 'consent');
  return (
    <View style={checkoutStyles.summary}>
      <MoneyRow strong title={termsText(language, 'maximum')} value={maximum} />
      <MoneyRow
        title={termsText(language, 'work')}
        value={isZeroAmount(extra) ? termsText(language, 'notRequired') : money(extra)}
      />
      <NoticeBox icon="wallet" title={termsText(language, 'payment')} text={termsText(language, 'paymentApart')} />
      <ConsentBox
        label={consent}
        text={`${consent} ${maximum}`}
        checked={approved}
        disabled={blocked}
        onChange={onConsent}
      />
    </View>
  );
}

/**
 * The page keeps this button in its footer before there is a price, so a missing `preview` has to
 * disable it. The form leaves it out until then.
 */
function ConfirmButton({ preview, approved, blocked, onConfirm, t }: TermsProps) {
  return (
    <Button
      presentation="primary"
      title={t('kelvo.confirmReplacement')}
      disabled={!preview || !approved || blocked}
      onPress={onConfirm}
    />
  );
}

/** The terms inside the card of their case. */
export function ReplacementForm(props: TermsProps) {
  // No `line` is passed on, so the product is drawn as the new offer and not as the original.
  return (
    <>
      <BuyerResolutionProduct {...props} offer={props.replacement.offer} />
      <Inputs {...props} />
      <Cost {...props} />
      {props.preview && <ConfirmButton {...props} />}
    </>
  );
}

/** The terms as a page of their own. `trouble` repeats what the page underneath says of a failed request. */
export function BuyerReplacementTerms({
  onClose,
  trouble,
  ...props
}: TermsProps & { onClose: () => void; trouble: ReactNode }) {
  // `onClose` and `trouble` are taken out above, so that `props` holds just the terms when it is
  // spread into the parts.
  const { replacement, preview, scope, language, t } = props;
  // The two rows share one scope, and the suffixes ':0' and ':1' keep their photos apart. A
  // missing line or offer leaves its row out. The section for changing terms is unfolded while
  // there is no price, because the preview button is inside it.
  return (
    <PageWindow
      animation="fade"
      title={buyerIssueTitle(language, 'terms')}
      backLabel={t('kelvo.back')}
      onBack={onClose}
      onClose={onClose}
      footer={
        <>
          {trouble}
          <ConfirmButton {...props} />
        </>
      }
    >
      <GoodsRow {...props} scope={`${scope}:0`} prefix={termsText(language, 'original')} line={replacement.line} />
      <GoodsRow
        {...props}
        scope={`${scope}:1`}
        prefix={termsText(language, 'replacement')}
        offer={replacement.offer}
        quantity={replacement.quantity}
        total={preview?.quantity.goods_subtotal}
      />
      <DetailDisclosure title={termsText(language, 'change')} identity={scope} unfolded={!preview}>
        <Inputs {...props} />
      </DetailDisclosure>
      <Cost {...props} />
    </PageWindow>
  );
}
