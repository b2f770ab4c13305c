/*
 * Draws the details of the checkout for a basket that can still be edited: sums, address and
 * recipient, route preview, way of paying, and the buttons to check or clear the basket.
 * Selections go into the tab's choices through `choose` or `setChoices`, so they outlive this
 * component. The route preview differs: it asks the service directly, outside `run`, and keeps its
 * answer and its error in local state.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { z } from 'zod';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { type BuyerBasket, isMultiVenue } from '../../buyer/basket/basket_records';
import { BuyerAddressChoice } from '../../buyer/checkout/address_choice';
import { type CheckoutChoices, type CheckoutState, SETTLEMENT_FAMILIES } from '../../buyer/checkout/checkout_choices';
import { DestinationForm } from '../../buyer/checkout/destination_form';
import { RecipientSetup } from '../../buyer/recipient/recipient_form';
import { CommerceMap } from '../../discovery/map/commerce_map';
import { mapCoordinate } from '../../discovery/map/map_coordinate';
import { BasketVenueGroups } from '../../discovery/sources/basket_venue_groups';
import { sellerPickupText } from '../../protocol/codes/seller_pickup_text';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { pickupText } from '../../ui_kit/copy/pickup_copy';
import { required } from '../../ui_kit/format/bindings';
import { dotted } from '../../ui_kit/format/dotted';
import { pressFailure } from '../../ui_kit/format/error_code';
import { orderTotals } from '../../ui_kit/format/order_presentation';
import { amount } from '../../ui_kit/format/reads';
import { blockerCodes, manyOf, maybeText } from '../../ui_kit/format/wire_values';
import { ErrorCard } from '../../ui_kit/frame/error_card';
import { askToClear, type BasketTab, checkAgain, mayWrite } from './basket_tab';

/**
 * The basket is passed beside the tab because tab.basket may be null; whoever draws the step has
 * already ruled that out.
 */
export type CheckoutStepProps = { tab: BasketTab; state: CheckoutState; basket: BuyerBasket };
type Props = CheckoutStepProps & { choose: (change: Partial<CheckoutChoices>) => void };

export function CheckoutDetails(props: Props) {
  const { tab, state, basket, choose } = props;
  const { t, choices } = tab;
  const { goods_subtotal, maximum_goods_exposure, currency_code } = orderTotals(basket);
  // Pickup by the buyer needs neither address nor recipient, so these parts are left out; while no
  // method is chosen the condition lets them through. The address choice hands over a finished
  // destination, whereas the form hands over an update, which has to run on the previous
  // destination so that quick entries in several fields don't overwrite each other.
  return (
    <>
      <BasketVenueGroups basket={basket} t={t} renderLine={() => null} />
      <Value title={t('kelvo.goodsSubtotal')} value={amount(goods_subtotal, currency_code)} />
      <Value title={t('kelvo.maximumExposure')} value={amount(maximum_goods_exposure, currency_code)} />
      {state.method !== 'BUYER_PICKUP' && (
        <>
          <BuyerAddressChoice
            goods={basket.data.lines}
            profile={tab.profile}
            value={choices.destination}
            set={(destination) => choose({ destination })}
            t={t}
            onAdd={() => tab.onProfile('addresses')}
          />
          <DestinationForm
            lockedAddress
            value={choices.destination}
            set={(update) => tab.setChoices((previous) => ({ ...previous, destination: update(previous.destination) }))}
            t={t}
          />
          <RecipientSetup
            value={choices.recipient}
            set={(recipient) => choose({ recipient })}
            t={t}
            successor={isMultiVenue(basket)}
          />
        </>
      )}
      <RoutePreview key={state.routeKey} {...props} />
      <Settlement {...props} />
      <Button secondary title={t('kelvo.revalidate')} disabled={!mayWrite(tab)} onPress={() => checkAgain(tab)} />
      <Button secondary title={t('kelvo.clear')} disabled={!mayWrite(tab)} onPress={() => askToClear(tab)} />
    </>
  );
}

/**
 * Offers the ways of paying and, for some baskets, a toggle per seller's point to pay there
 * directly.
 */
function Settlement({ tab, state, basket, choose }: Props) {
  const { language, t } = tab;
  const chosen = tab.choices.settlement_family;
  const isPickup = state.method === 'BUYER_PICKUP';
  const payDirectly = (pointId: string, on: boolean) => {
    // The point is taken out first and put back at the end if switched on, so it can't be listed
    // twice. With points p1 and p2, switching p1 off leaves p2, and switching it on again gives
    // p2, p1.
    const others = state.directPoints.filter((id) => id !== pointId);
    // The list is stored with the payment scope it was chosen in, so it can be told from a choice
    // made for another one.
    choose({ directPaymentChoice: { scope: state.paymentScope, points: on ? [...others, pointId] : others } });
  };
  // With pickup, one text takes the place of the description of each way of paying, and B gets its
  // own title. The toggles appear only for a basket with several venues and not with C; they are
  // locked while writes aren't allowed, unlike the buttons above them.
  return (
    <>
      <View style={kitStyles.row}>
        {SETTLEMENT_FAMILIES.map((family) => (
          <Button
            key={family}
            title={family === 'B' && isPickup ? pickupText(language, 'modeB') : t(`kelvo.mode${family}`)}
            checked={family === chosen}
            onPress={() => choose({ settlement_family: family })}
          />
        ))}
      </View>
      <Notice text={isPickup ? pickupText(language, 'noDelivery') : t(`kelvo.mode${chosen}Body`)} />
      {isMultiVenue(basket) &&
        chosen !== 'C' &&
        [...state.registeredSources].map(([pointId, { seller_name, point_label }]) => (
          <Toggle
            key={pointId}
            title={dotted(sellerPickupText(language, 'directPoint'), seller_name, point_label)}
            value={state.directPoints.includes(pointId)}
            disabled={!mayWrite(tab)}
            onChange={(on) => payDirectly(pointId, on)}
          />
        ))}
    </>
  );
}

/**
 * Checks only what the card relies on. The loose objects keep their other fields, so the map still
 * receives the whole route. Route and destination may be null or missing, and then the answer can
 * consist of blockers alone. Distance and duration are taken as they come and left to `amount` to
 * format.
 */
const routePreviewSchema = z.object({
  blockers: blockerCodes,
  route: z
    .looseObject({
      ordered_venues: manyOf(z.looseObject({ venue_id: z.string() })),
      distance_km: z.unknown(),
      duration_min: z.unknown(),
    })
    .nullish(),
  destination: z.looseObject({ address: maybeText }).nullish(),
});

/**
 * Gives the destination in the form in which the route is asked for, or null if it isn't complete
 * enough; null disables the button for the preview.
 */
function validDestination({ choices: { destination }, country, city }: BasketTab) {
  // The address's own town goes first; the tab's town is used only when it has none. The country
  // below follows the same rule.
  const city_id = destination.city_id || city;
  // An address of nothing but spaces counts as missing, and an address without a usable point on
  // the map can't be routed to.
  if (!city_id || destination.address.trim() === '' || !mapCoordinate(destination)) return null;
  const { floor, required_stair_trips } = destination;
  // Floor and stair trips are converted, because the request carries them as numbers: '3' becomes
  // 3.
  return {
    ...destination,
    country_code: destination.country_code || country,
    city_id,
    floor: Number(floor),
    required_stair_trips: Number(required_stair_trips),
  };
}

/** Mounted anew for each destination and basket revision, so that a late answer finds nobody. */
function RoutePreview({ tab, basket }: Props) {
  const { api, t, language } = tab;
  const [error, setError] = useState<string | null>(null);
  // Null before a request and after a failed one, 'asked' while one runs, otherwise the checked
  // answer. A single value keeps an old answer from showing beside the loading text.
  const [preview, setPreview] = useState<z.infer<typeof routePreviewSchema> | 'asked' | null>(null);
  const destination = validDestination(tab);
  async function ask() {
    // Disables the button, so a second request can't start before the first has ended.
    setPreview('asked');
    setError(null);
    // An earlier failure of the checkout is dropped, so that it doesn't stand beside the result of
    // this request.
    tab.forgetFailure();
    try {
      // An answer of another shape makes `parse` throw, so it ends in the same catch as a failed
      // request.
      setPreview(routePreviewSchema.parse(await api.routePreview(basket.id, required(destination))));
    } catch (failure) {
      // Leaves 'asked', which frees the button for another try; without this it would stay
      // disabled beside the error.
      setPreview(null);
      setError(pressFailure(api, failure));
    }
  }
  // The card can appear without a route: the blockers and both notices are drawn for any answer,
  // the map and its figures only if a route came with it. The map takes its country from the
  // basket's first line.
  return (
    <>
      <Button
        secondary
        title={t('kelvo.map.previewRoute')}
        disabled={!destination || basket.data.lines.length === 0 || preview === 'asked'}
        onPress={ask}
      />
      {preview === 'asked' && <Notice text={t('kelvo.loading')} />}
      {error && <ErrorCard error={error} language={language} t={t} />}
      {preview && preview !== 'asked' && (
        <Card title={t('kelvo.map.previewRoute')}>
          <Blockers values={preview.blockers} t={t} />
          <Notice text={t('kelvo.map.routeEstimateOnly')} />
          {preview.route && (
            <>
              <CommerceMap
                country={basket.data.lines[0]?.snapshot.country_code ?? ''}
                venues={preview.route.ordered_venues}
                route={preview.route}
                destination={preview.destination}
                t={t}
              />
              <Value title={t('kelvo.map.distance')} value={amount(preview.route.distance_km, t('kelvo.map.km'))} />
              <Value
                title={t('kelvo.map.roadEstimate')}
                value={amount(preview.route.duration_min, t('kelvo.map.minutes'))}
              />
              <Value title={t('kelvo.recipient')} value={preview.destination?.address} literal />
            </>
          )}
          <Notice text={t('kelvo.map.preparationUnknown')} />
        </Card>
      )}
    </>
  );
}
