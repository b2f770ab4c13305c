/*
 * Shows a buyer's basket as groups of lines, with the server's totals, any troubled goods and
 * details that open on demand. The basket comes in through props and is never altered here: lines
 * write through one shared `writes` object, which calls the parent's handlers, and a new basket
 * then flows back down. That object lets one quantity commit run at a time and keeps track of
 * which lines hold unsaved edits. The parent learns from `onContinueReady` whether the buyer may
 * go on. A confirmed basket takes the same path but is drawn read-only.
 */
import { useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import type { AppLanguage } from '../../../localisation/languages';
import { translate } from '../../../localisation/translate';
import { onFirstTap } from '../../../platform/double_tap';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Blockers } from '../../ui_kit/controls/blockers';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { bundleDefinition, buyerAmount } from '../../ui_kit/format/amounts';
import { lineSourceName, orderTotals } from '../../ui_kit/format/order_presentation';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { NoticeBox, TextLink } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import { checkoutText, orderCopy, refineCopy } from '../checkout/order_copy';
import type { BasketLine, BuyerBasket } from './basket_records';
import { cartCopy } from './cart_copy';
import { CartLine } from './cart_line';
import { cartGroups, groupNotes, hasChanged, lineName, troubledLines } from './cart_rules';
import { ItemChanges } from './item_changes';
import type { LineWrites } from './line_quantity';

type Props = {
  basket: BuyerBasket | null | undefined;
  api: KelvoAPI;
  /**
   * Handed back with `onContinueReady`, and put before the line id in each thumbnail's key.
   */
  scope: string;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  mediaEnabled: boolean;
  /**
   * Resolving to true drops the line's edit; false keeps what was typed and offers a retry.
   */
  onQuantity: (line: BasketLine, quantity: string) => Promise<boolean>;
  onRemove: (line: BasketLine) => unknown;
  onContinueReady: (scope: string, ready: boolean) => void;
  onShopping: () => void;
  /** Takes the goods at today's terms. */
  onCheck: () => unknown;
};

/** `writes` never changes, so that what is typed into one line redraws no other. */
function useLineWrites(props: Props) {
  const latest = useRef(props);
  // `writes` is built once, so it must reach the handlers through this ref. Closing over `props`
  // instead would keep calling those of the first render.
  latest.current = props;
  const [hasEdits, setHasEdits] = useState(false);
  const [committing, setCommitting] = useState(false);
  const [writes] = useState((): LineWrites => {
    // Keyed by line id, so a line may report the same thing twice without harm, and a removed line
    // takes itself out when it unmounts.
    const edited = new Set<string>();
    // A plain variable rather than state, because two lines can commit in the same pass of
    // effects. The second must see the turn as taken at once, before any redraw.
    let isTaken = false;
    const take = (taken: boolean) => {
      isTaken = taken;
      setCommitting(taken);
    };
    return {
      commit(line, quantity) {
        // The refused line loses nothing: its edit stays ended. When the running commit settles,
        // `committing` falls, the lines are enabled again and the waiting edit is sent.
        if (isTaken) return null;
        take(true);
        // `finally` frees the turn on a rejected write too; otherwise the other lines would stay
        // blocked.
        return latest.current.onQuantity(line, quantity).finally(() => take(false));
      },
      remove: (line) => void latest.current.onRemove(line),
      reportEdited(lineId, isEdited) {
        if (isEdited) edited.add(lineId);
        else edited.delete(lineId);
        // Stays true while a second or third line is edited, and React skips a redraw for an
        // unchanged value. It falls when the last edit is gone.
        setHasEdits(edited.size > 0);
      },
    };
  });
  return { writes, hasEdits, committing };
}

export function BuyerCart(props: Props) {
  const { basket, api, scope, language, t, mediaEnabled, onContinueReady, onShopping } = props;
  const [details, setDetails] = useState(false);
  const { writes, hasEdits, committing } = useLineWrites(props);
  // An unsaved edit holds the buyer back, since the server's sums don't count it yet. A missing or
  // empty basket is not ready either.
  const isReady = Boolean(basket?.data.lines.length) && !hasEdits;
  // Stands before the early return, so that the parent also hears false when there is no basket,
  // and so that the hooks run in the same order on each render.
  useEffect(() => onContinueReady(scope, isReady), [onContinueReady, scope, isReady]);
  if (!basket) return <Notice text={orderCopy(language, 'noGoods')} />;

  const readOnly = basket.status === 'CONFIRMED';
  const groups = cartGroups(basket.data.lines);
  // A confirmed basket is settled, so its blockers raise neither the changes box nor notes on the
  // lines.
  const troubled = readOnly ? [] : troubledLines(basket);
  // Changed terms are left to `ItemChanges`; a line keeps the other reasons. From `PRICE_CHANGED`
  // and `SOLD_OUT` it would keep `SOLD_OUT`. A line with changes alone maps to an empty list,
  // which is why the group notice tests `length`.
  const blockers = new Map(troubled.map((each) => [each.line.id, each.blockers.filter((code) => !hasChanged(code))]));
  // One line's commit switches off the steps and removal on all lines, while typing in the others
  // goes on.
  const disabled = props.disabled || committing;
  const shared = { api, scope, language, t, readOnly, mediaEnabled, writes, disabled };
  return (
    <View style={checkoutStyles.summary}>
      {readOnly && (
        <NoticeBox
          icon="circle-check"
          title={checkoutText(language, 'created')}
          text={checkoutText(language, 'saved')}
        />
      )}
      {troubled.length > 0 && <ItemChanges {...{ basket, language, t, disabled }} onCheck={props.onCheck} />}
      {groups.map((group) => (
        <View key={group.key}>
          {!readOnly && (
            <>
              <OrvaText role="heading" style={kitStyles.heading}>
                {lineSourceName(group.first, language, t('kelvo.seller'))}
              </OrvaText>
              {groupNotes(group, groups, details, language).map((note) => (
                <OrvaText key={note} style={checkoutStyles.muted}>
                  {note}
                </OrvaText>
              ))}
            </>
          )}
          {!details && group.lines.some(({ id }) => blockers.get(id)?.length) && (
            <Notice text={recoveryText(language, 'someUnavailable')} />
          )}
          {group.lines.map((line) => (
            <CartLine key={line.id} {...shared} line={line} blockers={details ? blockers.get(line.id) : undefined} />
          ))}
        </View>
      ))}
      {groups.length === 0 && <Notice text={orderCopy(language, 'noGoods')} />}
      <Blockers values={basket.validation?.blockers} t={t} />
      <BuyerCartTotals basket={basket} language={language} />
      <View>
        {!readOnly && <TextLink text={cartCopy(language, 'shopping')} onPress={onShopping} />}
        <TextLink
          text={cartCopy(language, 'details')}
          icon="circle-help"
          expanded={details}
          onPress={onFirstTap(() => setDetails(!details))}
        />
      </View>
      {details && <CartDetails basket={basket} language={language} t={t} />}
    </View>
  );
}

/** Always the server's sums: estimates stay on the lines. */
export function BuyerCartTotals({ basket, language }: { basket: BuyerBasket; language: AppLanguage }) {
  const { goods_subtotal, maximum_goods_exposure, currency_code } = orderTotals(basket);
  const isAgreed = basket.status === 'CONFIRMED';
  // Shown until the basket is confirmed, as services and the final total are still open.
  const pending = [refineCopy(language, 'servicesPending'), refineCopy(language, 'totalPending')].join(' · ');
  return (
    <View style={checkoutStyles.summary}>
      <MoneyRow
        strong
        title={isAgreed ? checkoutText(language, 'agreedGoods') : orderCopy(language, 'goods')}
        value={buyerAmount(goods_subtotal, currency_code, language)}
      />
      {!isAgreed && (
        <MoneyRow
          title={translate(language, 'kelvo.expense.limit.GOODS')}
          value={buyerAmount(maximum_goods_exposure, currency_code, language)}
        />
      )}
      <OrvaText style={checkoutStyles.muted}>{isAgreed ? checkoutText(language, 'seeDelivery') : pending}</OrvaText>
    </View>
  );
}

/**
 * Mounted afresh each time the details are opened, so its reveal belongs to that opening.
 * `collapsable={false}` keeps a native view behind the ref, which Android might otherwise flatten
 * away.
 */
function CartDetails({ basket, language, t }: { basket: BuyerBasket; language: AppLanguage; t: Translate }) {
  // Absent when the basket has not been validated or carries no limit; the row about locations is
  // then left out.
  const limit = basket.validation?.venue_limit;
  const bundles = basket.data.lines.filter(({ snapshot }) => snapshot.family === 'BUNDLE');
  // The link that opens it is the last thing on the page.
  const box = useRevealed(1);
  return (
    <View ref={box} collapsable={false}>
      {bundles.map((line) => (
        <Notice
          key={line.id}
          text={`${lineName(line, language, t)} · ${bundleDefinition(line.snapshot.unit_definition, language)}`}
        />
      ))}
      <Notice text={t('kelvo.basketNotReservation')} />
      <Notice text={orderCopy(language, 'deliveryAndTax')} />
      {limit && (
        <Notice text={fillText(t('kelvo.map.locations'), { used: limit.used_venues, limit: limit.effective_limit })} />
      )}
    </View>
  );
}
