import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { cartCopy } from '../../buyer/basket/cart_copy';
import {
  type CheckoutChoices,
  type CheckoutFacts,
  checkoutState,
  confirmationBody,
} from '../../buyer/checkout/checkout_choices';
import { orderCopy, refineCopy } from '../../buyer/checkout/order_copy';
import type { BuyerOrder } from '../../buyer/checkout/order_record';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { required } from '../../ui_kit/format/bindings';
import { confirmedOrderTarget } from '../../ui_kit/format/order_presentation';

/** What the workspace lends to its basket tab. */
export type BasketTab = CheckoutFacts & {
  api: KelvoAPI;
  language: AppLanguage;
  t: Translate;
  active: boolean;
  /** A read or a write runs. */
  busy: boolean;
  /** A write's result is unknown, or the last read failed. */
  unsettled: boolean;
  run: (write: () => Promise<unknown>, onWritten?: (reply: unknown) => void) => Promise<boolean>;
  onFailure: (code: string | null) => void;
  choices: CheckoutChoices;
  setChoices: (update: (previous: CheckoutChoices) => CheckoutChoices) => void;
  /** The second step shows. */
  checkout: boolean;
  openCheckout: () => void;
  continueReady: { scope: string; ready: boolean };
  onContinueReady: (scope: string, ready: boolean) => void;
  wasAdded: boolean;
  /** The order that a confirmed basket became. */
  order: BuyerOrder | null;
  openOrder: (orderId: string) => void;
  onProfile: () => void;
  onShopping: () => void;
};

export const mayWrite = (tab: BasketTab): boolean => tab.active && !tab.busy && !tab.unsettled;

export const confirmGoods = (tab: BasketTab): Promise<boolean> =>
  tab.run(
    async () => tab.api.basketAction(required(tab.basket).id, 'confirm', confirmationBody(tab, tab.choices)),
    (reply) => tab.openOrder(required(textOf(fieldsOf(reply).id))),
  );

/** The one button at the tab's foot. */
export function basketButton(tab: BasketTab) {
  const { basket, language, continueReady } = tab;
  const { basketScope, canConfirm } = checkoutState(tab, tab.choices);
  if (basket?.status === 'CONFIRMED') {
    const orderId = confirmedOrderTarget(basket, tab.order, tab.actor);
    if (tab.checkout && !orderId) return null;
    const isFree = tab.checkout ? mayWrite(tab) : tab.active && !tab.busy;
    return {
      title: refineCopy(language, 1),
      disabled: !orderId || !isFree,
      onPress: () => orderId && tab.openOrder(orderId),
    };
  }
  if (!tab.checkout) {
    const isReady = continueReady.ready && continueReady.scope === basketScope;
    return { title: cartCopy(language, 'continue'), disabled: !isReady || !mayWrite(tab), onPress: tab.openCheckout };
  }
  if (basket?.status !== 'EDITABLE') return null;
  return { title: orderCopy(language, 31), disabled: !canConfirm || !mayWrite(tab), onPress: () => confirmGoods(tab) };
}
