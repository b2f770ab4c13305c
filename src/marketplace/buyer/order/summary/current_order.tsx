/*
 * Shows the order a buyer is following: heading, stage bar, delivery facts or goods, money, and
 * the details when unfolded. The stage of the order decides most of it: below 2 the goods are in
 * view, and from 2 on the delivery takes their place until the details are opened. The component
 * offers its main button to the page frame first and draws its own only if the frame does not take
 * it. A paused payment replaces the whole view with a saved order status while the details are
 * closed.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { fillText } from '../../../../localisation/fill_text';
import type { AppLanguage } from '../../../../localisation/languages';
import { clipboard } from '../../../../platform/clipboard';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { SourceThumbnail } from '../../../discovery/photos/source_thumbnail';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { BesideAmount } from '../../../ui_kit/controls/beside_amount';
import { Button } from '../../../ui_kit/controls/button';
import { Notice } from '../../../ui_kit/controls/notice';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { orderSurfaceText } from '../../../ui_kit/copy/order_surface_text';
import { uxText } from '../../../ui_kit/copy/ux_text';
import { buyerAmount } from '../../../ui_kit/format/amounts';
import { compactBuyerLabel } from '../../../ui_kit/format/labels';
import {
  deliveredTo,
  lineMediaSource,
  lineSourceName,
  lineSourcePlace,
  orderBucket,
  orderDate,
  orderReference,
  orderStage,
  orderTimezone,
  PREPARATION_BEGUN,
} from '../../../ui_kit/format/order_presentation';
import { useBuyerOrderPresentation } from '../../../ui_kit/frame/order_surface';
import type { BasketLine } from '../../basket/basket_records';
import { orderCopy, refineCopy } from '../../checkout/order_copy';
import type { ReadExpense } from '../../history/expense_record';
import { buyerSavedOrderText } from '../../history/history_copy';
import { BuyerSavedOrderStatus } from '../../history/saved_order_status';
import { trackingFacts } from '../../tracking/tracking_facts';
import { trackingText } from '../../tracking/tracking_text';
import { useTracking } from '../../tracking/use_tracking';
import { isPaymentPaused, isPickup } from '../order_decisions';
import type { FollowedOrder } from '../order_reads';
import { BuyerOrderMoney } from './order_money';
import { badge, currentOrderFacts, hasArrived, orderHeading, sellersPrepared, stageLabel } from './order_standing';
import { orderStyles } from './order_styles';
import { StageBar } from './stage_bar';
import { Shown } from './summary_fold';

type Props = {
  api: KelvoAPI;
  order: FollowedOrder;
  expense?: ReadExpense;
  language: AppLanguage;
  t: Translate;
  /**
   * Goes into the keys of photos, of the copy button and of the page button's intent, so state
   * from one scope is not reused in another.
   */
  scope: string;
  /**
   * False locks the copy button, and it is handed on to the photos and to tracking.
   */
  enabled: boolean;
  details: boolean;
  /** Among the open details, something new waits for the buyer out of sight; `onDetails` then leads there. */
  hasNewTurn?: boolean;
  onDetails: () => void;
  onGoods: () => void;
  actions?: ReactNode;
  children?: ReactNode;
  blockers?: readonly string[];
  /** The kinds of what waits for the buyer. */
  turns?: readonly string[];
  /** False on a page whose header names the order. */
  showIdentity?: boolean;
};

/**
 * `details` is owned by the parent: this component only calls `onDetails` and draws what it is
 * told.
 */
export function BuyerCurrentOrder(props: Props) {
  const { order, expense, language, t, scope, enabled, details, onDetails, onGoods, blockers = [] } = props;
  const stage = orderStage(order);
  // Opening the details lifts the pause view, so the buyer can still reach the full order while
  // the payment is paused.
  const isPaused = !details && isPaymentPaused(order, blockers);
  // It counts only while the details are open; with them closed the button leads into them as
  // usual.
  const hasNewTurn = details && props.hasNewTurn === true;
  // The same press closes the details or leads to what is new; only the words tell the buyer
  // which.
  const leaveDetails = hasNewTurn ? orderSurfaceText(language, 'nextStep') : orderCopy(language, 'hideDetails');
  // Runs before the early return below because it is a hook and must be called on every render. An
  // order at stage 1 is titled as the buyer's order with a button for details; at stage 2 the
  // title speaks of delivery and the button of how to receive it. The button is secondary unless
  // something new waits. The result tells whether the page draws it, which the fallback buttons
  // below rely on to avoid showing it twice.
  const pageHasButton = useBuyerOrderPresentation(
    'order',
    isPaused
      ? buyerSavedOrderText(language, 'title')
      : orderSurfaceText(language, stage >= 2 ? 'delivery' : 'yourOrder'),
    {
      title: isPaused
        ? buyerSavedOrderText(language, 'open')
        : details
          ? leaveDetails
          : orderSurfaceText(language, stage >= 2 ? 'howToReceive' : 'details'),
      intent: JSON.stringify(['order-details', scope, order.id, order.current_revision, stage, isPaused, hasNewTurn]),
      secondary: !hasNewTurn,
      onPress: onDetails,
    },
  );
  // The status gets the same `onDetails`, and its own action only when the page has no button for
  // it.
  if (isPaused) {
    return (
      <BuyerSavedOrderStatus
        order={order}
        expense={expense}
        language={language}
        t={t}
        onOpen={onDetails}
        showAction={!pageHasButton}
      />
    );
  }

  // The second part may be undefined, and the line under the heading is then left out.
  const [heading, line] = orderHeading(order, language, props.turns);
  const showsGoods = stage < 2 || details;
  // One portion whose status is not among those begun is enough. With no fulfillment this is
  // undefined, which the strict comparison below treats as no.
  const isUnconfirmed = order.fulfillment?.portions.some(({ status }) => !PREPARATION_BEGUN.includes(status));
  // The goods group is announced with a state taken from the stage: 1 reads as upcoming, 2 as
  // current, 3 as done. A pickup order keeps the plain facts at every stage, since the delivery
  // facts would not apply. The button for all goods appears in the details, and also when there
  // are no lines to press. The copy button's key includes `enabled` and the order id, so a change
  // in either forgets an earlier result.
  return (
    <View style={orderStyles.page}>
      {props.showIdentity !== false && <OrderIdentity order={order} language={language} />}
      <View>
        <OrvaText role="heading" accessibilityLiveRegion="polite" style={orderStyles.title}>
          {heading}
        </OrvaText>
        {line !== undefined && <OrvaText style={orderStyles.muted}>{line}</OrvaText>}
      </View>
      <StageBar order={order} language={language} turns={props.turns} />
      {showsGoods || isPickup(order) ? (
        currentOrderFacts(order, language).map((fact) => <Notice key={fact} text={fact} />)
      ) : (
        <DeliveryFacts {...props} />
      )}
      {stage === 1 && isUnconfirmed === true && (
        <OrvaText style={orderStyles.muted}>{orderCopy(language, 'preparationUnconfirmed')}</OrvaText>
      )}
      {(details || order.data.lines.length === 0) && (
        <Button compact secondary title={orderCopy(language, 'allGoods')} onPress={onGoods} />
      )}
      {showsGoods && (
        <View
          role="group"
          aria-label={`${stageLabel(order, language, 2)} · ${refineCopy(language, stage > 2 ? 'done' : stage === 2 ? 'current' : 'upcoming')}`}
        >
          {order.data.lines.map((one) => (
            <OrderLine key={one.id} {...props} line={one} />
          ))}
        </View>
      )}
      <BuyerOrderMoney order={order} expense={expense} language={language} showMaximum={details} />
      {props.actions}
      {!pageHasButton && (
        <Button compact secondary title={details ? leaveDetails : orderCopy(language, 'details')} onPress={onDetails} />
      )}
      <Shown when={details}>
        {props.children}
        <CopyNumber
          key={JSON.stringify([scope, order.id, enabled])}
          id={order.id}
          enabled={enabled}
          language={language}
        />
      </Shown>
    </View>
  );
}

/**
 * The heading shows a reference derived from the id, while the full id can be copied in the
 * details.
 */
function OrderIdentity({ order, language }: Pick<Props, 'order' | 'language'>) {
  const title = `${orderCopy(language, 'order')} #${orderReference(order.id)}`;
  return (
    <View>
      <View style={orderStyles.row}>
        <OrvaText style={[orderStyles.heading, orderStyles.grow]}>{title}</OrvaText>
        <OrvaText style={[orderStyles.badge, orderBucket(order) === 'cancelled' && styles.cancelled]}>
          {badge(order, language)}
        </OrvaText>
      </View>
      <OrvaText style={orderStyles.muted}>{orderDate(order.created_at, language, orderTimezone(order))}</OrvaText>
    </View>
  );
}

/**
 * Tracking is used only here, so it starts when the delivery facts come on screen and not for
 * pickups or early stages.
 */
function DeliveryFacts({ order, language, ...tracked }: Props) {
  const say = (key: Parameters<typeof orderSurfaceText>[1]) => orderSurfaceText(language, key);
  const { state, nowMs } = useTracking({ ...tracked, order });
  // Falsy until tracking has a value. The courier and place rows need only the order and are drawn
  // meanwhile.
  const facts = state?.value && trackingFacts(state.value, state, nowMs);
  // Undefined is folded into null so that one test below covers both no facts and no estimate. An
  // estimate of 0 is still a number and is shown as minutes.
  const minutes = facts?.etaMinutes ?? null;
  // The arrival row goes as soon as either source reports it, the tracking facts or the order
  // itself; they may learn of it at different times.
  return (
    <>
      <OrderFact
        icon="user-round"
        title={say('courier')}
        value={order.assignment_reference?.display_name || say('assigned')}
      />
      <OrderFact
        icon="map-pin"
        title={say('place')}
        value={deliveredTo(order) || refineCopy(language, 'servicesPending')}
      />
      {!facts?.arrived && !hasArrived(order) && (
        <OrderFact
          icon="clock"
          title={say('arrival')}
          value={minutes === null ? say('notDetermined') : fillText(trackingText(language, 'eta'), { n: minutes })}
        />
      )}
    </>
  );
}

function OrderFact({ icon, title, value }: { icon: OrvaIconName; title: string; value: string }) {
  return (
    <View style={orderStyles.row}>
      <View style={styles.icon}>
        <OrvaIcon name={icon} size={22} />
      </View>
      <View style={orderStyles.grow}>
        <OrvaText style={orderStyles.heading}>{title}</OrvaText>
        <OrvaText style={orderStyles.muted}>{value}</OrvaText>
      </View>
    </View>
  );
}

/**
 * A pressable row for one line of the order; the press opens the goods as a whole, not this line.
 */
function OrderLine({ line, order, api, scope, enabled, language, t, onGoods }: Props & { line: BasketLine }) {
  const { snapshot, quantity } = line;
  const stage = orderStage(order);
  // Only lines of this source type name their place; an empty string means that the row for it is
  // not drawn.
  const place = snapshot.source_type === 'ZEMRA_OBSERVED' ? lineSourcePlace(line, language) : '';
  // When the sellers are done, goods from any other source may still be on their way to ready.
  // Those lines say they are being prepared instead of repeating the order's badge.
  const isBehind = sellersPrepared(order, stage) && snapshot.source_type !== 'REGISTERED_SELLER';
  const source = lineMediaSource(line, language);
  const name = compactBuyerLabel(source.name, language, 'product');
  const standing = isBehind ? orderCopy(language, 'preparing') : badge(order, language);
  // Worked out once, because it is both drawn beside the name and read out in the hint.
  const cost = buyerAmount(quantity.goods_subtotal, snapshot.currency_code, language);
  // The label names the source, and the hint adds product, standing and cost, so a screen reader
  // gets what the row shows in separate texts.
  return (
    <Pressable
      role="button"
      aria-label={lineSourceName(line, language, orderCopy(language, 'allGoods'))}
      accessibilityHint={[name, standing, cost].join(', ')}
      onPress={onGoods}
      style={[orderStyles.row, styles.line]}
    >
      <View style={styles.photo}>
        <SourceThumbnail
          compact
          api={api}
          source={source}
          kind={snapshot.source_type ?? undefined}
          scopeKey={`${scope}:${line.id}`}
          enabled={enabled}
          thumbnailHeight={60}
          t={t}
        />
      </View>
      <BesideAmount amount={cost}>
        <OrvaText style={orderStyles.heading}>{lineSourceName(line, language, orderCopy(language, 'items'))}</OrvaText>
        {place !== '' && <OrvaText style={orderStyles.muted}>{place}</OrvaText>}
        <OrvaText style={orderStyles.muted}>{[name, standing].join(' · ')}</OrvaText>
      </BesideAmount>
    </Pressable>
  );
}

function CopyNumber({ id, enabled, language }: { id: string; enabled: boolean; language: AppLanguage }) {
  // Null until the first attempt ends, so no notice is shown before that.
  const [result, setResult] = useState<'copied' | 'copyFailed' | null>(null);
  // Success and failure are both turned into a result, so a refused clipboard gives a notice and
  // not an unhandled rejection. A later attempt overwrites the earlier result.
  const copy = () =>
    clipboard.setText(id).then(
      () => setResult('copied'),
      () => setResult('copyFailed'),
    );
  return (
    <>
      <Button compact secondary title={uxText(language, 'copy')} disabled={!enabled} onPress={copy} />
      {result !== null && <Notice text={uxText(language, result)} />}
    </>
  );
}

/**
 * `photo` and `line` share the 60 of the thumbnail height, so a row is at least as tall as its
 * picture before the padding is counted.
 */
const styles = StyleSheet.create({
  icon: {
    width: 44,
    height: 44,
    borderRadius: 12,
    backgroundColor: orvaColors.soft,
    alignItems: 'center',
    justifyContent: 'center',
  },
  cancelled: { backgroundColor: '#FBE9E6' },
  photo: { width: 60 },
  line: { minHeight: 60, paddingVertical: 8, borderBottomWidth: 1, borderBottomColor: orvaColors.border },
});
