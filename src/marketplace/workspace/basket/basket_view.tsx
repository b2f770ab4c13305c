/*
 * Draws the two steps of the basket tab, the cart and the checkout, and the button at its foot.
 * What may be done is worked out by `checkoutState` from the tab and the buyer's choices at each
 * drawing; the components here keep no state. Input goes back through the tab: choices through
 * `setChoices`, changes to the basket through `run`. The new state then comes down again as props.
 */
import type { BasketLine } from '../../buyer/basket/basket_records';
import { BuyerCart } from '../../buyer/basket/buyer_cart';
import { cartCopy } from '../../buyer/basket/cart_copy';
import { ItemChanges } from '../../buyer/basket/item_changes';
import { BuyerCheckout } from '../../buyer/checkout/buyer_checkout';
import { type CheckoutChoices, checkoutState, withReceiptMethod } from '../../buyer/checkout/checkout_choices';
import { checkoutBlockerText, orderCopy } from '../../buyer/checkout/order_copy';
import { procurementCopy } from '../../buyer/lists/list_copy';
import { ProcurementAgreement } from '../../buyer/lists/procurement_agreement';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { basketBinding, required } from '../../ui_kit/format/bindings';
import { confirmedOrderTarget, orderTimezone, orderTotals } from '../../ui_kit/format/order_presentation';
import { amount } from '../../ui_kit/format/reads';
import { type BasketTab, basketButton, checkAgain, mayWrite } from './basket_tab';
import { CheckoutDetails, type CheckoutStepProps } from './checkout_details';

/**
 * In the checkout a missing basket draws no step at all, while the cart is drawn without one and
 * takes a null basket.
 */
export function BasketView({ tab }: { tab: BasketTab }) {
  const state = checkoutState(tab, tab.choices);
  return (
    <>
      {tab.wasAdded && <Notice text={cartCopy(tab.language, 'added')} />}
      {tab.checkout ? (
        tab.basket && <CheckoutStep tab={tab} state={state} basket={tab.basket} />
      ) : (
        <CartStep tab={tab} scope={state.basketScope} />
      )}
    </>
  );
}

export function BasketFooter({ tab }: { tab: BasketTab }) {
  // Null means that no button fits the current state, and then nothing is drawn.
  const button = basketButton(tab);
  return button && <Button presentation="primary" {...button} />;
}

function CartStep({ tab, scope }: { tab: BasketTab; scope: string }) {
  const { api, basket, language, t, run } = tab;
  // The basket has become an order that can't be named yet. The button at the foot is disabled in
  // that case, so a notice says what is awaited, except while a request runs.
  const isOrderUnknown = basket?.status === 'CONFIRMED' && !confirmedOrderTarget(basket, tab.order, tab.actor);
  // Returns the promise of `run`, so the cart learns whether the quantity was stored. The line's
  // tolerance is sent back as it was, since this control changes the quantity alone.
  const setQuantity = (line: BasketLine, requested_quantity: string) =>
    run(async () =>
      api.quantity(required(basket).id, line.id, {
        ...basketBinding(basket),
        requested_quantity,
        tolerance_percent: line.quantity.tolerance_percent,
      }),
    );
  // The scope as key mounts the cart anew when the scope changes, so nothing it remembered for the
  // earlier one is carried over. A missing basket disables it as well, because an undefined status
  // isn't EDITABLE.
  return (
    <>
      <BuyerCart
        key={scope}
        {...{ basket, api, scope, language, t }}
        mediaEnabled={tab.active}
        disabled={!mayWrite(tab) || basket?.status !== 'EDITABLE'}
        onQuantity={setQuantity}
        onRemove={(line) => run(async () => api.remove(required(basket).id, line.id, basketBinding(basket)))}
        onContinueReady={tab.onContinueReady}
        onShopping={tab.onShopping}
        onCheck={() => checkAgain(tab)}
      />
      {isOrderUnknown && !tab.busy && <Notice text={orderCopy(language, 'detailsWaiting')} />}
    </>
  );
}

/** What is still to be done before the goods can be confirmed. */
function obstacleText({ tab: { language, t }, state }: CheckoutStepProps): string | undefined {
  const { checkoutBlockerCode: code, procurementPreview } = state;
  // Without a code the obstacle lies in the procurement: with blockers its preview has to be
  // refreshed, otherwise its terms are still to be accepted.
  if (code === null) return procurementCopy(language, procurementPreview?.blockers.length ? 'refresh' : 'accept');
  // The same words as on the toggle for the search, so the buyer can find what is meant.
  return code === 35 ? t('kelvo.map.findConsent') : checkoutBlockerText(language, code);
}

function CheckoutStep(step: CheckoutStepProps) {
  const { tab, state, basket } = step;
  const { choices, language, t } = tab;
  // Merges into the choices as they are at the time of the call, so a control that changes one of
  // them leaves the others alone.
  const choose = (change: Partial<CheckoutChoices>) => tab.setChoices((previous) => ({ ...previous, ...change }));
  const reward = basket.validation?.find_reward;
  const obstacle = obstacleText(step);
  // Code 35 has two causes. If the validation allows the goods to be confirmed, only the consent
  // to the search is open and a notice is enough. If it doesn't, or there is no validation, the
  // item changes are shown with a way to check again.
  const needsCheck = state.checkoutBlockerCode === 35 && !basket.validation?.can_confirm_goods;
  // A consent is stored as the key of the terms it was given for and not as true, which ties it to
  // those terms. The search and its maximum cost are shown only if the validation names a reward.
  const agreements = (
    <>
      <ProcurementAgreement
        projection={state.procurementPreview}
        language={language}
        timeZone={orderTimezone({ data: basket.validation })}
        consent={state.procurementAccepted}
        onConsent={(on) => choose({ procurementConsent: on ? state.procurementTermsKey : '' })}
        disabled={!mayWrite(tab)}
      />
      {reward && (
        <>
          <Value
            title={t('kelvo.expense.searchMaximum')}
            value={amount(reward.maximum_exposure, orderTotals(basket).currency_code)}
          />
          <Toggle
            title={t('kelvo.map.findConsent')}
            value={state.findRewardAcknowledged}
            onChange={(on) => choose({ findRewardConsent: on ? state.routeKey : '' })}
          />
        </>
      )}
    </>
  );
  // The receipt method can be changed only while writes are allowed, although it is a local
  // choice; the other choices pass straight through. What stands in the way is drawn below the
  // checkout once a method is chosen, and not for a confirmed basket. From the item changes the
  // buyer can check again or go back to the cart to edit.
  return (
    <>
      <BuyerCheckout
        {...{ basket, language, t, agreements }}
        showHeading={false}
        profile={tab.profile}
        readOnlyOrder={tab.order}
        onProfile={tab.onProfile}
        receiptMethod={state.method}
        onReceiptMethod={(method) =>
          mayWrite(tab) && tab.setChoices((previous) => withReceiptMethod(previous, state.basketScope, method))
        }
        destination={choices.destination}
        setDestination={(destination) => choose({ destination })}
        recipient={choices.recipient}
        setRecipient={(recipient) => choose({ recipient })}
        family={choices.settlement_family}
        setFamily={(settlement_family) => choose({ settlement_family })}
        consent={state.consent}
        setConsent={(on) => choose({ checkoutConsent: on ? state.checkoutKey : '' })}
      >
        {basket.status === 'EDITABLE' && <CheckoutDetails {...step} choose={choose} />}
      </BuyerCheckout>
      {basket.status !== 'CONFIRMED' &&
        state.method &&
        !state.canConfirm &&
        (needsCheck ? (
          <ItemChanges
            {...{ basket, language, t }}
            disabled={!mayWrite(tab)}
            isReason={tab.hasFailed}
            onCheck={() => checkAgain(tab)}
            onEdit={tab.leaveCheckout}
          />
        ) : (
          <Notice text={obstacle} />
        ))}
    </>
  );
}
