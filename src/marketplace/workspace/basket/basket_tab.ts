/*
 * Decides what may be done with the basket and turns presses into requests. Writes go through the
 * tab's `run`, which takes the request and a step to follow it: confirming opens the new order,
 * clearing leaves the checkout. `basketButton` picks the button at the foot from the basket's
 * status and the open step. The functions that write don't ask `mayWrite` themselves, so whatever
 * calls them has to be disabled by it.
 */
import { isRefusal } from '../../../core_api/api_failure';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { cartCopy } from '../../buyer/basket/cart_copy';
import {
  type CheckoutChoices,
  type CheckoutFacts,
  checkoutState,
  confirmationBody,
  isInTownOf,
} from '../../buyer/checkout/checkout_choices';
import { type DestinationEntry, initialDestination } from '../../buyer/checkout/destination';
import { orderCopy, refineCopy } from '../../buyer/checkout/order_copy';
import type { BuyerOrder } from '../../buyer/checkout/order_record';
import type { ProfileSection } from '../../onboarding/page/onboarding_state';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { basketBinding, required } from '../../ui_kit/format/bindings';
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
  /**
   * `onWritten` receives the reply of `write`; confirming takes the new order's id from it.
   */
  run: (write: () => Promise<unknown>, onWritten?: (reply: unknown) => void) => Promise<boolean>;
  /** For a press that doesn't go through `run`. */
  forgetFailure: () => void;
  choices: CheckoutChoices;
  setChoices: (update: (previous: CheckoutChoices) => CheckoutChoices) => void;
  /** The second step shows. */
  checkout: boolean;
  openCheckout: () => void;
  leaveCheckout: () => void;
  /**
   * Counts only while its scope equals the basket's current one; basketButton compares the two.
   */
  continueReady: { scope: string; ready: boolean };
  onContinueReady: (scope: string, ready: boolean) => void;
  wasAdded: boolean;
  /** The last press in the checkout came to nothing. */
  hasFailed: boolean;
  /** The order that a confirmed basket became. */
  order: BuyerOrder | null;
  openOrder: (orderId: string) => void;
  onProfile: (section: ProfileSection) => void;
  onShopping: () => void;
};

export const mayWrite = (tab: BasketTab): boolean => tab.active && !tab.busy && !tab.unsettled;

/** What was typed for the order stays. */
const withoutAddress = ({ instructions, destination }: DestinationEntry): DestinationEntry => ({
  ...initialDestination,
  instructions: instructions === destination?.instructions ? '' : instructions,
});

async function confirm(tab: BasketTab): Promise<unknown> {
  const basket = required(tab.basket);
  // Built before the try, so an error in putting it together can't be taken for a refusal and cost
  // the buyer the address.
  const body = confirmationBody(tab, tab.choices);
  try {
    // The await is needed: a promise returned as it is would reject outside this try, and the
    // catch below wouldn't run.
    return await tab.api.basketAction(basket.id, 'confirm', body);
  } catch (error) {
    // The refusal doesn't say that it was the address.
    if (isRefusal(error) && !isInTownOf(basket.data.lines, tab.choices.destination)) {
      // The address is emptied so that the buyer is asked to choose again. Instructions equal to
      // those of the chosen address go with it; any others are kept.
      tab.setChoices((choices) => ({ ...choices, destination: withoutAddress(choices.destination) }));
    }
    // Passed on so that `run` learns of the failure; swallowed here, the refusal would look like a
    // reply and lead on to opening an order.
    throw error;
  }
}

export const confirmGoods = (tab: BasketTab): Promise<boolean> =>
  tab.run(
    () => confirm(tab),
    (reply) => tab.openOrder(required(textOf(fieldsOf(reply).id))),
  );

/**
 * The async wrapper turns an error thrown while the request is put together into a rejection, so
 * `run` meets it like a refused request.
 */
const change = (tab: BasketTab, name: 'revalidate' | 'clear', onWritten?: () => void) =>
  tab.run(async () => tab.api.basketAction(required(tab.basket).id, name, basketBinding(tab.basket)), onWritten);

/** Takes the goods at today's prices and terms. */
export const checkAgain = (tab: BasketTab): Promise<boolean> => change(tab, 'revalidate');

/**
 * Nothing is sent before the second button is pressed. Its handler keeps the tab it was asked
 * with, so the binding sent is that of the basket the question was about.
 */
export function askToClear(tab: BasketTab): void {
  showAlert(tab.t('kelvo.clear'), cartCopy(tab.language, 'clearQuestion'), [
    { text: tab.t('kelvo.cancel'), style: 'cancel' },
    { text: tab.t('kelvo.clear'), style: 'destructive', onPress: () => change(tab, 'clear', tab.leaveCheckout) },
  ]);
}

/** The one button at the tab's foot. */
export function basketButton(tab: BasketTab) {
  const { basket, language, continueReady } = tab;
  const { basketScope, canConfirm } = checkoutState(tab, tab.choices);
  // Stands before the question of the step, because a confirmed basket leads to its order from the
  // cart and from the checkout alike.
  if (basket?.status === 'CONFIRMED') {
    const orderId = confirmedOrderTarget(basket, tab.order, tab.actor);
    if (tab.checkout && !orderId) return null;
    // Opening an order writes nothing, so from the cart an unsettled state doesn't block it. In
    // the checkout the stricter rule for writes holds.
    const isFree = tab.checkout ? mayWrite(tab) : tab.active && !tab.busy;
    return {
      title: refineCopy(language, 'goToOrder'),
      disabled: !orderId || !isFree,
      onPress: () => orderId && tab.openOrder(orderId),
    };
  }
  if (!tab.checkout) {
    // If the cart reported ready for one scope and the basket has since moved to another, the
    // button stays disabled until the cart reports again.
    const isReady = continueReady.ready && continueReady.scope === basketScope;
    return { title: cartCopy(language, 'continue'), disabled: !isReady || !mayWrite(tab), onPress: tab.openCheckout };
  }
  // Also covers a missing basket: in the checkout there is then nothing to confirm and no button.
  if (basket?.status !== 'EDITABLE') return null;
  return {
    title: orderCopy(language, 'confirmGoods'),
    disabled: !canConfirm || !mayWrite(tab),
    onPress: () => confirmGoods(tab),
  };
}
