/*
 * Draws the checkout of a basket in one of three forms: open, with choices and consent; confirmed,
 * as a short summary of the order; and for any other status the full page without its inputs.
 * `BuyerCheckout` works out `editable` and `isPickup` once and hands them down with its own props,
 * so the parts agree on them. Entries, consent and payment family belong to the caller and change
 * through its setters. Only what is unfolded or being edited is state here.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { pickupText } from '../../ui_kit/copy/pickup_copy';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { MISSING } from '../../ui_kit/format/labels';
import { orderServices, orderTotals } from '../../ui_kit/format/order_presentation';
import { type BuyerBasket, isMultiVenue } from '../basket/basket_records';
import { cartCopy } from '../basket/cart_copy';
import { BuyerOrderMoney } from '../order/summary/order_money';
import { orderStyles } from '../order/summary/order_styles';
import { type RecipientEntry, recipientValid } from '../recipient/recipient_entry';
import { BuyerRecipientWindow, RecipientSetup } from '../recipient/recipient_form';
import { BuyerAddressChoice } from './address_choice';
import { type ReceiptMethod, SETTLEMENT_FAMILIES, type SettlementFamily } from './checkout_choices';
import { CheckoutAction, CheckoutPill, ConsentBox, NoticeBox, TextLink } from './checkout_controls';
import { checkoutStyles } from './checkout_styles';
import { type CheckoutProfile, type DestinationEntry, selectedAddressCurrent } from './destination';
import { checkoutText, orderCopy, refineCopy } from './order_copy';
import type { BuyerOrder } from './order_record';

export type CheckoutProps = {
  basket: BuyerBasket;
  profile: CheckoutProfile | null | undefined;
  destination: DestinationEntry;
  setDestination: (entry: DestinationEntry) => void;
  recipient: RecipientEntry;
  setRecipient: (entry: RecipientEntry) => void;
  language: AppLanguage;
  t: Translate;
  family: SettlementFamily;
  setFamily: (family: SettlementFamily) => void;
  /**
   * The money table uses it whenever it is given. The other parts read it only once the basket is
   * no longer editable.
   */
  readOnlyOrder?: BuyerOrder | null;
  onProfile: (section: 'contact' | 'addresses') => void;
  consent: boolean;
  setConsent: (consent: boolean) => void;
  receiptMethod?: ReceiptMethod | null;
  onReceiptMethod: (method: ReceiptMethod) => void;
  showHeading?: boolean;
  /** Switches without which the goods can't be confirmed: they stand above the consent, outside the fold. */
  agreements?: ReactNode;
  /** The end of the details fold. */
  children?: ReactNode;
};

/**
 * The parts take both flags from here and shouldn't derive a pickup from `receiptMethod` again:
 * that is the buyer's present choice, not what a placed order recorded.
 */
type PageProps = CheckoutProps & { editable: boolean; isPickup: boolean };

/**
 * The keys are `unknown` so that a family of any type, even a missing one, can be looked up
 * without a cast.
 */
const FAMILY_NAMES = new Map<unknown, Parameters<typeof orderCopy>[1]>([
  ['A', 'preFunding'],
  ['B', 'courierAdvance'],
  ['C', 'payDirectly'],
]);

/**
 * A family that is null, missing or not in the map reads as a pending payment, so the line isn't
 * left blank.
 */
function familyName(family: string | null | undefined, language: AppLanguage): string {
  const name = FAMILY_NAMES.get(family);
  return name ? orderCopy(language, name) : refineCopy(language, 'paymentPending');
}

/**
 * With `||` an empty text counts as missing too, so both halves are filled whatever comes in.
 */
const contact = (name?: string | null, detail?: string | null) => `${name || MISSING} · ${detail || MISSING}`;

const ownName = ({ profile, t }: CheckoutProps) => profile?.profile?.data?.full_name || t('kelvo.recipient.self');

/**
 * Null says that the order names no third party, and each caller then falls back to a text of its
 * own. A third party without details still gives a text, made of two `MISSING` halves, and so
 * isn't mistaken for the buyer.
 */
const orderRecipient = (order: BuyerOrder | null | undefined) =>
  order?.data.delivery?.recipient === 'THIRD_PARTY'
    ? contact(order.data.recipient_details?.name, order.data.recipient_details?.phone)
    : null;

export function BuyerCheckout(props: CheckoutProps) {
  const { basket, language, receiptMethod, readOnlyOrder, showHeading = true } = props;
  const editable = basket.status === 'EDITABLE';
  // An open basket goes by the present choice, a closed one by its order, so a choice still held
  // by the caller can't show a placed delivery as a pickup. If neither names a method, the flag is
  // false and the delivery texts are used.
  const isPickup = (editable ? receiptMethod : readOnlyOrder?.data.receipt_method) === 'BUYER_PICKUP';
  const page = { ...props, editable, isPickup };
  return (
    <View style={checkoutStyles.page}>
      {showHeading && (
        <OrvaText role="heading" style={kitStyles.title}>
          {orderCopy(language, 'checkout')}
        </OrvaText>
      )}
      {editable && <MethodRow {...props} />}
      {basket.status === 'CONFIRMED' ? (
        <PlacedSummary {...page} />
      ) : (
        (!editable || receiptMethod) && <FullPage {...page} />
      )}
    </View>
  );
}

/**
 * A press only reports the method. The page below appears when the caller passes it back as
 * `receiptMethod`; until then an open basket shows just the pills and the request to choose.
 */
function MethodRow({ language, receiptMethod, onReceiptMethod }: CheckoutProps) {
  const pill = (method: ReceiptMethod, way: 'delivery' | 'pickup') => (
    <CheckoutPill
      label={checkoutText(language, way)}
      accessibilityLabel={pickupText(language, way)}
      selected={receiptMethod === method}
      onPress={() => onReceiptMethod(method)}
    />
  );
  return (
    <View style={checkoutStyles.summary}>
      <View style={checkoutStyles.row}>
        {pill('COURIER_DELIVERY', 'delivery')}
        {pill('BUYER_PICKUP', 'pickup')}
      </View>
      {!receiptMethod && <Notice text={pickupText(language, 'choose')} />}
    </View>
  );
}

/**
 * The phone button leads to the profile and blocks nothing by itself: it is simply shown while the
 * basket is open and the phone unverified.
 */
function FullPage(props: PageProps) {
  const { basket, profile, language, t, editable, isPickup } = props;
  // The same `maximum_goods_exposure` fills a money row and the text of the consent, in the same
  // currency, so the buyer agrees to exactly the amount that stands above. Keep both on one
  // source.
  const totals = orderTotals(basket);
  const money = (value: unknown) => buyerAmount(value, totals.currency_code, language);
  // The fee from the order's services goes before the one in the totals. The tests are for null,
  // not for falsiness, so a fee of zero is shown as an amount and only an unknown one as pending.
  const delivery = orderServices(basket)?.delivery ?? totals.delivery_fee;
  const services = delivery == null ? checkoutText(language, 'pending') : money(delivery);
  return (
    <>
      {isPickup && (
        <NoticeBox
          icon="store"
          title={pickupText(language, 'pickup')}
          text={`${pickupText(language, 'help')} ${pickupText(language, 'allGroups')}`}
        />
      )}
      {!editable && <Notice text={orderCopy(language, 'alreadyOrdered')} />}
      <View>
        {!isPickup && <AddressRow {...props} />}
        <RecipientRow {...props} />
      </View>
      <View style={checkoutStyles.summary}>
        <OrvaText role="heading" style={checkoutStyles.heading}>
          {checkoutText(language, 'confirmingGoods')}
        </OrvaText>
        <MoneyRow title={orderCopy(language, 'goods')} value={money(totals.goods_subtotal)} />
        <MoneyRow title={t('kelvo.expense.limit.GOODS')} value={money(totals.maximum_goods_exposure)} />
        <MoneyRow
          title={orderCopy(language, 'servicesPending')}
          value={isPickup ? pickupText(language, 'noDelivery') : services}
        />
      </View>
      <PaymentCard {...props} />
      <NoticeBox
        icon="package-check"
        title={checkoutText(language, 'goodsFirst')}
        text={checkoutText(language, 'servicesApart')}
      />
      {editable && (
        <View style={orderStyles.stack}>
          {props.agreements}
          <ConsentBox
            label={orderCopy(language, 'agreeToGoods')}
            text={fillText(checkoutText(language, 'consent'), { amount: money(totals.maximum_goods_exposure) })}
            checked={props.consent}
            onChange={props.setConsent}
          />
          {!profile?.phone?.verified && (
            <Button
              compact
              secondary
              title={orderCopy(language, 'verifyPhone')}
              onPress={() => props.onProfile('contact')}
            />
          )}
        </View>
      )}
      <DetailsFold {...props} />
    </>
  );
}

function AddressRow(props: PageProps) {
  const { profile, destination, setDestination, readOnlyOrder, editable, language, t } = props;
  // Drawing checks `editable` as well, so if the basket closes while the list is open, the list
  // disappears with it.
  const [choosing, setChoosing] = useState(false);
  const isCurrent = selectedAddressCurrent(profile, destination);
  // For an open basket the entry's address counts only while `selectedAddressCurrent` accepts it
  // against the profile. Otherwise the row asks for a choice, even though the entry still holds an
  // address.
  const address = editable ? isCurrent && destination.address : readOnlyOrder?.data.delivery?.address;
  // Choosing also folds the list. `onAdd` doesn't come through here and leaves `choosing` as it
  // is.
  const choose = (entry: DestinationEntry) => {
    setDestination(entry);
    setChoosing(false);
  };
  return (
    <CheckoutAction
      icon="map-pin"
      title={orderCopy(language, 'deliveryAddress')}
      detail={address || orderCopy(language, 'chooseAddress')}
      actionLabel={cartCopy(language, 'change')}
      onPress={editable ? onFirstTap(() => setChoosing(!choosing)) : undefined}
    >
      {editable && choosing && (
        <BuyerAddressChoice
          {...{ profile, t }}
          goods={props.basket.data.lines}
          value={destination}
          set={choose}
          onAdd={() => props.onProfile('addresses')}
        />
      )}
    </CheckoutAction>
  );
}

/**
 * Once the basket is closed, a third party named in its order goes before the entry; without one
 * the entry is still shown. A pickup gives the row no press handler, because the checkout accepts
 * no other person for it.
 */
function RecipientRow(props: PageProps) {
  const { basket, recipient, setRecipient, editable, isPickup, language, t } = props;
  // Edits in the window go straight to `setRecipient`. Closing only hides it, so there is nothing
  // to save and nothing is undone.
  const [editing, setEditing] = useState(false);
  // For the buyer a note that the details come from the profile takes the place of the phone. For
  // another person an empty name gives way to a prompt, and an empty phone to `MISSING`.
  const entered =
    recipient.kind === 'SELF'
      ? contact(ownName(props), checkoutText(language, 'fromProfile'))
      : contact(recipient.name || orderCopy(language, 'reviewRecipient'), recipient.phone);
  return (
    <CheckoutAction
      icon="user-round"
      title={orderCopy(language, 'recipient')}
      detail={(!editable && orderRecipient(props.readOnlyOrder)) || entered}
      actionLabel={orderCopy(language, 'recipient')}
      onPress={editable && !isPickup ? () => setEditing(true) : undefined}
    >
      {editing && (
        <BuyerRecipientWindow language={language} valid={recipientValid(recipient)} onClose={() => setEditing(false)}>
          <RecipientSetup value={recipient} set={setRecipient} t={t} successor={isMultiVenue(basket)} />
        </BuyerRecipientWindow>
      )}
    </CheckoutAction>
  );
}

/**
 * While the basket is open, family B gets a text of its own for a pickup, in place of its
 * `courierAdvance` name. Afterwards the order's family is named, and the caller's `family` only
 * steps in where the order has none.
 */
function PaymentCard({ family, setFamily, readOnlyOrder, editable, isPickup, language }: PageProps) {
  return (
    <View style={orderStyles.card}>
      <OrvaText role="heading" style={checkoutStyles.heading}>
        {orderCopy(language, 'paymentConditions')}
      </OrvaText>
      {editable ? (
        <View style={checkoutStyles.row}>
          {SETTLEMENT_FAMILIES.map((each) => (
            <CheckoutPill
              key={each}
              label={each === 'B' && isPickup ? pickupText(language, 'modeB') : familyName(each, language)}
              selected={each === family}
              onPress={() => setFamily(each)}
            />
          ))}
        </View>
      ) : (
        <OrvaText style={checkoutStyles.body}>
          {familyName(readOnlyOrder?.data.settlement?.family ?? family, language)}
        </OrvaText>
      )}
      <OrvaText style={checkoutStyles.muted}>
        {orderCopy(language, editable ? 'paymentUnconfirmed' : 'paymentReceived')}
      </OrvaText>
      <OrvaText style={checkoutStyles.muted}>{orderCopy(language, 'confirmationIsNoPayment')}</OrvaText>
    </View>
  );
}

function OrderMoney({ basket, readOnlyOrder, isPickup, language }: PageProps) {
  // Before there is an order, the basket is dressed as one so that the same money table serves
  // both. The fields after the spreads win over the basket's own: no venue groups, and a receipt
  // method that names a pickup or nothing.
  const asOrder = {
    ...basket,
    buyer_id: basket.buyer_id ?? '',
    data: { ...basket.data, venue_groups: [], receipt_method: isPickup ? 'BUYER_PICKUP' : null },
  };
  return <BuyerOrderMoney order={readOnlyOrder ?? asOrder} language={language} />;
}

function DetailsFold(props: PageProps) {
  const { destination, setDestination, readOnlyOrder, editable, isPickup, language, children } = props;
  // Folding removes the content from the tree, `children` included, so state kept inside them is
  // lost. What must outlive the fold belongs to the caller, as the comment does.
  const [open, setOpen] = useState(false);
  // The comment is part of the destination entry: typing copies the entry and replaces
  // `instructions`, which keeps the chosen address. A pickup has no place for it, so it isn't
  // drawn there.
  const comment = editable ? (
    <Field
      multiline
      title={orderCopy(language, 'comment')}
      value={destination.instructions}
      onChange={(instructions) => setDestination({ ...destination, instructions })}
    />
  ) : (
    <Card title={orderCopy(language, 'comment')}>
      <OrvaText style={checkoutStyles.body}>{readOnlyOrder?.data.delivery?.instructions || MISSING}</OrvaText>
    </Card>
  );
  // The handler uses the `open` of this drawing, so a second tap before the next one sets the same
  // value again and doesn't fold it back.
  return (
    <View>
      <TextLink
        text={orderCopy(language, open ? 'hideDetails' : 'details')}
        expanded={open}
        onPress={onFirstTap(() => setOpen(!open))}
      />
      {open && (
        <View style={checkoutStyles.summary}>
          {!isPickup && comment}
          <OrderMoney {...props} />
          <OrvaText style={checkoutStyles.muted}>{orderCopy(language, 'goodsApart')}</OrvaText>
          {children}
        </View>
      )}
    </View>
  );
}

/**
 * Address, recipient and payment come from the order and not from the caller's entries, which may
 * differ from it. The exception is an order without a third party: the buyer's name and phone are
 * then read from the present profile.
 */
function PlacedSummary(props: PageProps) {
  const { readOnlyOrder: order, profile, isPickup, language } = props;
  // The order or its delivery may be missing. Both names are then undefined: the address line
  // falls back to its "no address" text, and the comment is left out.
  const { address, instructions } = order?.data.delivery ?? {};
  return (
    <>
      <Notice text={refineCopy(language, 'alreadyPlaced')} />
      <View style={orderStyles.card}>
        <OrvaText style={checkoutStyles.heading}>
          {isPickup ? pickupText(language, 'pickup') : orderCopy(language, 'deliveryAddress')}
        </OrvaText>
        <OrvaText style={checkoutStyles.body}>
          {isPickup ? pickupText(language, 'help') : address || refineCopy(language, 'noAddress')}
        </OrvaText>
        <OrvaText style={checkoutStyles.heading}>{orderCopy(language, 'recipient')}</OrvaText>
        <OrvaText style={checkoutStyles.body}>
          {orderRecipient(order) ?? contact(ownName(props), profile?.profile?.data?.phone)}
        </OrvaText>
        {instructions ? (
          <OrvaText style={checkoutStyles.muted}>{contact(orderCopy(language, 'comment'), instructions)}</OrvaText>
        ) : null}
      </View>
      <View style={orderStyles.card}>
        <OrvaText style={checkoutStyles.heading}>{orderCopy(language, 'paymentConditions')}</OrvaText>
        <OrvaText style={checkoutStyles.body}>{familyName(order?.data.settlement?.family, language)}</OrvaText>
        <OrvaText style={checkoutStyles.muted}>{orderCopy(language, 'paymentReceived')}</OrvaText>
      </View>
      <OrderMoney {...props} />
    </>
  );
}
