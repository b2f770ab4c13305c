/*
 * Draws the buyer's side of a handover: the goods, the sums, the one main action and what came of
 * it. Whether the receipt counts as delivered steers nearly all of it. Before that the buyer
 * checks the goods and issues or shows a code; afterwards the goods give way to a note on payments
 * and a way to the orders. The order surface may take over the main action, in which case it is
 * not drawn here again. Requests and their state belong to the receipt controls passed in, and
 * only the open or closed details are kept here.
 */
import { useContext, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { SourceThumbnail } from '../../discovery/photos/source_thumbnail';
import { handoffText } from '../../protocol/codes/handoff_text';
import { isAwaiting } from '../../protocol/codes/purpose_code';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { BesideAmount } from '../../ui_kit/controls/beside_amount';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { orderSurfaceText } from '../../ui_kit/copy/order_surface_text';
import { buyerAmount, isZeroAmount, quantityText } from '../../ui_kit/format/amounts';
import { businessDate } from '../../ui_kit/format/business_dates';
import { dotted } from '../../ui_kit/format/dotted';
import { lineMediaSource } from '../../ui_kit/format/order_presentation';
import { costTitle, estimateTitle } from '../../ui_kit/format/status_text';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { FrameRevealContext } from '../../ui_kit/frame/frame_scroll';
import { useBuyerOrderPresentation } from '../../ui_kit/frame/order_surface';
import { isDelivered, mayIssue, type ReceiptExpense, type ReceiptOrder, usableExpense } from './final_receipt';
import type { ReceiptControls } from './receipt_controls';
import { CodeAdvice, ReceiptTrouble } from './receipt_notices';
import { receiptText } from './receipt_text';

/**
 * Each optional callback brings its own button, and without it the button is left out. A missing
 * expense is allowed and leads to the notice that the sums are not final.
 */
type Props = {
  receipt: ReceiptControls;
  order: ReceiptOrder;
  expense?: ReceiptExpense | null;
  api: KelvoAPI;
  language: AppLanguage;
  t: Translate;
  onOrders?(): void;
  onProblems?(): void;
  /** The way to the order's payments and people. */
  settlement?: { title: string; onOpen(): void };
};

/**
 * One line of the goods. Its type promises only an id, so the other fields are read leniently, and
 * the row is drawn even where some are missing.
 */
function GoodsRow({ line, language, api, t, order, receipt }: Props & { line: { id: string } }) {
  const snapshot = fieldsOf(fieldsOf(line).snapshot);
  // The amount is the line's subtotal in the snapshot's currency, not a unit price.
  const { requested_quantity, goods_subtotal } = fieldsOf(fieldsOf(line).quantity);
  const source = lineMediaSource(line, language);
  const quantity = quantityText(requested_quantity, snapshot.unit, language);
  return (
    <View style={styles.row}>
      <View style={styles.thumbnail}>
        <SourceThumbnail
          compact
          thumbnailHeight={60}
          api={api}
          t={t}
          source={source}
          kind={textOf(snapshot.source_type) || undefined}
          scopeKey={`${order.id}:receipt:${line.id}`}
          enabled={receipt.value !== null}
        />
      </View>
      <BesideAmount strong amount={buyerAmount(goods_subtotal, snapshot.currency_code, language)}>
        <OrvaText style={[kitStyles.text, styles.strong]}>{textOf(source.name)}</OrvaText>
        <OrvaText style={kitStyles.muted}>{dotted(quantity, textOf(snapshot.seller_name))}</OrvaText>
      </BesideAmount>
    </View>
  );
}

/**
 * Lists the parts of the cost and then one total. The title and amount of that total depend on
 * whether the expense is complete.
 */
function Sums({ receipt, order, expense: given, language, t }: Props) {
  // The expense is checked against the order first; if it can't be used, the notice stands alone
  // and no amounts are shown.
  const expense = usableExpense(given, order);
  const notFinal = <Notice text={t('kelvo.expense.notFinal')} />;
  if (!expense) return notFinal;
  // All sums share the expense's currency, unlike the goods rows, which take theirs from each
  // line.
  const money = (amount: unknown) => buyerAmount(amount, expense.currency, language);
  // The final total is used only when the expense is complete and the total is present; otherwise
  // the estimate takes its place. An incomplete expense also gets the estimate title and the
  // notice below. The awaiting sum has its own row, left out when missing or zero.
  const { complete_total: isComplete, awaiting_confirmation: awaiting } = expense;
  // A complete total is titled as the cost after delivery and as the order's total before it.
  const totalTitle = isDelivered(receipt.value) ? receiptText(language, 'cost') : orderSurfaceText(language, 'total');
  return (
    <View style={styles.sums}>
      {expense.components.map((part) => (
        <MoneyRow key={part.id} title={costTitle(t, part)} value={money(part.amount)} />
      ))}
      <MoneyRow
        strong
        title={isComplete ? totalTitle : estimateTitle(t, expense.components)}
        value={money((isComplete && expense.final_total) || expense.current_goods_and_services_estimate)}
      />
      {awaiting && !isZeroAmount(awaiting) ? (
        <MoneyRow title={t('kelvo.expense.awaiting')} value={money(awaiting)} />
      ) : null}
      {!isComplete && notFinal}
    </View>
  );
}

/**
 * The main action is worked out before drawing, because it is offered to the order surface first
 * and drawn here only if that declines it. The outcome view wraps the trouble notices and the
 * buttons, so that they can be scrolled to together.
 */
export function BuyerDeliveryReceipt(props: Props) {
  const { receipt, order, language, t, onOrders, onProblems, settlement } = props;
  const { value, disabled } = receipt;
  const [areDetailsOpen, setDetailsOpen] = useState(false);
  const delivered = isDelivered(value);
  // May be missing or of another type, hence the number check before it is compared.
  const received = fieldsOf(order.delivery_summary).delivered_packages;
  // One of three packages received is partial; none or all three are not. Without a package list
  // the count is 0, so nothing is partial.
  const isPartial = typeof received === 'number' && received > 0 && received < (value?.packages?.length ?? 0);

  // The button stands at the bottom of the screen; what came of it, below all goods and sums.
  const outcome = useRef<View>(null);
  // Supplied by the surrounding frame, which does the scrolling.
  const reveal = useContext(FrameRevealContext);
  // Scrolls once the request has settled. The view is read from the ref at that moment and not
  // when the button was pressed, so it is the one mounted by then. The main action and the second
  // button under a shown code both use this.
  const issue = () => void receipt.issue().then(() => reveal(outcome.current));

  // Part of both intents below, so that an action meant for one order or revision differs from
  // that for another.
  const subject = [order.id, order.current_revision];
  // A code can be shown here only if the challenge still awaits use and the recipient is not a
  // third party; that recipient gets a notice at the bottom instead.
  const hasCode = value?.recipient_kind !== 'THIRD_PARTY' && isAwaiting(value?.challenge);
  // After delivery the only action leads to the orders, and there is none without `onOrders`.
  // Before it, a waiting code is shown and otherwise a new one is issued. The intent lists what
  // the action rests on, so a change of assignment, state, confirmation or challenge yields a
  // different string. Showing a code is held back by the same condition as issuing one.
  const action = delivered
    ? onOrders && {
        title: receiptText(language, 'orders'),
        secondary: true,
        disabled: false,
        intent: JSON.stringify(['orders', ...subject, value?.confirmation_id]),
        onPress: onOrders,
      }
    : {
        title: hasCode ? handoffText(language, 'show') : receiptText(language, 'issue'),
        secondary: false,
        disabled: disabled || !mayIssue(value),
        intent: JSON.stringify([
          'issue-final',
          ...subject,
          value?.assignment_id,
          value?.state,
          value?.confirmation_id,
          value?.challenge,
        ]),
        onPress: hasCode ? () => void receipt.show() : issue,
      };
  // True means the surface already presents the action, and the inline button below is dropped so
  // that it doesn't appear twice. The call is a hook and must stay ahead of any conditional
  // return.
  const isOnSurface = useBuyerOrderPresentation(
    'receipt',
    orderSurfaceText(language, delivered ? 'received' : 'receiving'),
    action,
  );

  return (
    <View>
      <View style={styles.row}>
        <View style={styles.tile}>
          <OrvaIcon name={delivered ? 'check' : 'package'} size={26} />
        </View>
        <View style={styles.words}>
          <OrvaText role="heading" style={kitStyles.heading}>
            {receiptText(language, delivered ? 'completed' : 'check')}
          </OrvaText>
          <OrvaText style={kitStyles.muted}>{receiptText(language, delivered ? 'thanks' : 'checkHelp')}</OrvaText>
        </View>
      </View>
      {!delivered && order.data.lines.map((line) => <GoodsRow key={line.id} {...props} line={line} />)}
      {!delivered && isPartial && <Notice text={receiptText(language, 'partial')} />}
      <Sums {...props} />
      {delivered && (
        <Card title={receiptText(language, 'payments')}>
          <Notice text={receiptText(language, 'paymentsHelp')} />
        </Card>
      )}
      <View ref={outcome} collapsable={false}>
        {(!delivered || receipt.unknown) && (
          <ReceiptTrouble isBuyer api={props.api} receipt={receipt} language={language} t={t} />
        )}
        {onProblems && <Button secondary title={receiptText(language, 'problem')} onPress={onProblems} />}
        {action && !isOnSurface && (
          <Button
            secondary={action.secondary}
            title={action.title}
            disabled={action.disabled}
            onPress={action.onPress}
          />
        )}
        {/* A code lasts only minutes, and the courier waits. */}
        {!delivered && hasCode && (
          <Button
            secondary
            title={receiptText(language, 'issue')}
            disabled={disabled || !mayIssue(value)}
            onPress={issue}
          />
        )}
        {!delivered && value?.recipient_kind === 'THIRD_PARTY' && <Notice text={handoffText(language, 'third')} />}
      </View>
      {settlement && <Button secondary title={settlement.title} onPress={settlement.onOpen} />}
      <Button
        secondary
        title={receiptText(language, 'details')}
        onPress={onFirstTap(() => setDetailsOpen(!areDetailsOpen))}
      />
      {areDetailsOpen && (
        <>
          {!delivered && <CodeAdvice language={language} />}
          <Notice
            text={
              value?.server_as_of
                ? `${handoffText(language, 'asof')}: ${businessDate(value.server_as_of, language)}`
                : receiptText(language, 'unavailable')
            }
          />
          <AutomaticRead onRead={receipt.refresh} />
        </>
      )}
    </View>
  );
}

/**
 * The thumbnail's width equals the height of 60 given to the picture in the goods row, so its
 * frame is square; change both together.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  tile: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: orvaColors.pale,
  },
  thumbnail: { width: 60 },
  words: { flex: 1 },
  strong: { fontWeight: '600' },
  sums: { gap: 6, marginVertical: 10 },
});
