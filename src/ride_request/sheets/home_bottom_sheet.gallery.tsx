import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { RideClass, SelectablePaymentMethod } from '../../core_api/ride_create_result';
import { PilotOrderCard } from '../cards/pilot_order_card';
import { settledPilotOrder } from '../cards/ride_cards.gallery';
import type {
  PassengerPaymentMethodCatalog,
  ReservationMode,
  ReservationPickerValue,
  RideTypeAvailability,
} from '../records';
import { HomeBottomSheet, type HomeBottomSheetProps } from './home_bottom_sheet';

const nothing = () => {};

const addresses = {
  pickupText: 'проспект Исмоили Сомони, дом 118, корпус 2, подъезд 4, у центрального входа в гостиницу',
  destinationText: 'Международный аэропорт Душанбе, терминал вылета, улица Мастонгулова, 32/3',
};

const classes: RideTypeAvailability = {
  ECONOMY: { ride_type: 'ECONOMY', available: true, reason: 'AVAILABLE' },
  XL: { ride_type: 'XL', available: true, reason: 'AVAILABLE' },
  PREMIUM: { ride_type: 'PREMIUM', available: false, reason: 'NO_ELIGIBLE_PREMIUM_SUPPLY' },
};

const catalog: PassengerPaymentMethodCatalog = {
  country_code: 'TJ',
  catalog_epoch: '1',
  methods: [
    { method: 'CASH', visible: true, selectable: true, availability: 'AVAILABLE', reason_code: null },
    {
      method: 'PHONE_TRANSFER',
      visible: true,
      selectable: false,
      availability: 'UNAVAILABLE',
      reason_code: 'no_eligible_driver_supply',
    },
    { method: 'CARD', visible: true, selectable: false, availability: 'COMING_SOON', reason_code: null },
  ],
};

const prices = (total: number, currency: string) => [
  { ride_type: 'ECONOMY', passenger_total: String(total), currency },
  { ride_type: 'XL', passenger_total: String(total * 1.6), currency },
  { ride_type: 'PREMIUM', passenger_total: String(total * 2.4), currency },
];

const options = (values: number[], label: (value: number) => string) =>
  values.map((value) => ({ key: String(value), label: label(value), value }));
const numbers = (count: number, step = 1) => Array.from({ length: count }, (_, index) => index * step);
const twoDigits = (value: number) => String(value).padStart(2, '0');

const notBeforeTonight = (time: ReservationPickerValue) =>
  time.day === 0 ? { ...time, hour: Math.max(22, time.hour) } : time;

const split = {
  can_use_bonus: true,
  unavailable_reasons: [],
  passenger_bonus_balance: '1240.5',
  cash_card_portion: '21.35',
  driver_bonus_credit: '18.4',
  platform_bonus_fee: '2.95',
  passenger_bonus_debit: '21.35',
  rating_cap_percent: '0.5',
  passenger_rating: '4.8',
};
const refusal = {
  can_use_bonus: false,
  passenger_bonus_balance: '1240.5',
  rating_cap_percent: 0,
  passenger_rating: 3.1,
};

const verified = { effective_capabilities: { trusted_driver: { allowed: true } } } as unknown as NonNullable<
  HomeBottomSheetProps['passengerSummary']
>;

const priced: Partial<HomeBottomSheetProps> = {
  ...addresses,
  variant: 'route_preview',
  snapTo: 'expanded',
  pricingOptions: prices(42.7, 'TJS'),
  rideTypeAvailability: classes,
  paymentMethodCatalog: catalog,
  distanceText: '8.4 km',
  etaText: '17 min',
  passengerSummary: verified,
  trustedDriverAvailable: true,
  onTrustedDriverPress: nothing,
  onChangeDestinationPress: nothing,
  onAddStopPress: nothing,
  onReset: nothing,
  onRetryRoute: nothing,
  onRideCreateRecoveryPress: nothing,
  onRefreshBonusPreview: nothing,
  onRefreshPaymentMethodCatalog: nothing,
};

/** Keeps what the home screen would keep, so that the sheet can be tried out. */
function Home({ press, ...props }: Partial<HomeBottomSheetProps> & { press?: number }) {
  const [selectedRideType, onSelectRideType] = useState<RideClass>(props.selectedRideType ?? 'ECONOMY');
  const [paymentMethod, onSelectPaymentMethod] = useState<SelectablePaymentMethod | null>(props.paymentMethod ?? null);
  const [reservationMode, setReservationMode] = useState<ReservationMode>(props.reservationMode ?? 'now');
  const [time, setTime] = useState({ day: 1, hour: 17, minute: 35 });
  const [withBonus, setWithBonus] = useState(props.bonusSplitSelected ?? false);
  useEffect(() => {
    if (press === undefined) return;
    const timer = setTimeout(() => document.querySelectorAll<HTMLElement>('[role=button]')[press]?.click(), 300);
    return () => clearTimeout(timer);
  }, [press]);
  return (
    <View style={styles.map}>
      <HomeBottomSheet
        variant="location_select"
        snapTo="collapsed"
        confirmDisabled={false}
        onConfirm={nothing}
        onEditPickup={nothing}
        onReservationsPress={nothing}
        onInboxPress={nothing}
        onWalletPress={nothing}
        onMenuPress={nothing}
        reservationScheduledLabel="27 сент. 2026 г., 17:35 · Душанбе 19:35"
        reservationPickerOptions={{
          dayOptions: options(numbers(8), (day) => ['Сегодня', 'Завтра'][day] ?? `Через ${day} дн.`),
          hourOptions: options(numbers(24), twoDigits),
          minuteOptions: options(numbers(12, 5), twoDigits),
        }}
        reservationPickerValue={time}
        onSelectReservationPickerValue={(column, value) =>
          setTime((old) => notBeforeTonight({ ...old, [column]: value }))
        }
        onToggleBonusSplit={() => setWithBonus(!withBonus)}
        {...props}
        selectedRideType={selectedRideType}
        onSelectRideType={onSelectRideType}
        paymentMethod={paymentMethod}
        onSelectPaymentMethod={onSelectPaymentMethod}
        reservationMode={reservationMode}
        onSelectReservationMode={setReservationMode}
        bonusSplitSelected={withBonus}
      />
    </View>
  );
}

export const scenes: Record<string, () => ReactNode> = {
  pickup: () => <Home inboxUnreadCount={3} />,
  pickup_without_proof: () => (
    <Home confirmDisabled locationRecoveryNeedsSettings onLocationRecoveryPress={nothing} inboxUnreadCount={100} />
  ),
  pickup_without_way_out: () => <Home confirmDisabled />,
  destination: () => <Home stage="destination" />,
  destination_with_message: () => (
    <Home
      stage="destination"
      {...addresses}
      savedPlacesMessage="Место сохранено. Нажмите и удерживайте кнопку, чтобы изменить адрес или название этого места."
    />
  ),
  stop: () => <Home stage="destination" selectingStop confirmDisabled />,
  destination_confirming: () => <Home stage="destination" confirmBusy />,
  preview: () => <Home {...priced} paymentMethod="cash" requestHint="8.4 km · 17 min" />,
  preview_collapsed: () => <Home {...priced} snapTo="collapsed" paymentMethod="cash" requestHint="8.4 km · 17 min" />,
  preview_collapsed_refused: () => (
    <Home {...priced} snapTo="collapsed" confirmDisabled requestHint="Выберите способ оплаты, чтобы продолжить" />
  ),
  preview_loading: () => (
    <Home
      {...priced}
      confirmDisabled
      pricingOptions={[]}
      rideTypeAvailability={null}
      paymentMethodCatalog={null}
      paymentMethodCatalogLoading
      trustedDriverLoading
      bonusPreviewLoading
      routeLoading
      distanceText=""
      etaText=""
    />
  ),
  preview_failed: () => (
    <Home
      {...priced}
      confirmDisabled
      rideCreateFailure="Не удалось заказать поездку"
      routeError="Маршрут не удалось рассчитать. Попробуйте ещё раз."
      pricingOptions={[]}
      trustedDriverAvailable={false}
      bonusPreviewError="Bonus сейчас недоступен."
      bonusSplitSelected
      onContinueWithoutBonus={nothing}
    />
  ),
  preview_locked: () => (
    <Home
      {...priced}
      interactionLocked
      rideCreateFailure="Не удалось заказать поездку"
      rideCreateRecoveryBusy
      paymentMethod="cash"
      passengerSummary={null}
      bonusPreview={split}
      stopText="Площадь Дусти, 1"
      stopDistanceText="3.1 km"
      stopEtaText="7 min"
      onCancelStopPress={nothing}
    />
  ),
  preview_dear: () => (
    <Home
      {...priced}
      pricingOptions={prices(1285000, 'UZS')}
      selectedRideType="XL"
      paymentMethod="phone_transfer"
      reservationMode="reservation"
      trustedDriverSelected
      bonusPreview={{
        ...split,
        cash_card_portion: '1243500',
        passenger_bonus_debit: '812500',
        driver_bonus_credit: '790000',
      }}
      bonusSplitSelected
      stopText="Площадь Дусти, 1, у фонтана перед Национальной библиотекой Таджикистана"
      stopDistanceText="3.1 km"
      stopEtaText="7 min"
      onCancelStopPress={nothing}
    />
  ),
  preview_bonus_refused: () => (
    <Home
      {...priced}
      bonusPreview={{ ...refusal, unavailable_reasons: ['passenger_rating_below_bonus_payment_threshold'] }}
      onContinueWithoutBonus={nothing}
    />
  ),
  preview_minimum_fare: () => (
    <Home
      {...priced}
      paymentMethod="cash"
      bonusPreview={{ ...refusal, unavailable_reasons: ['minimum_fare_bonus_forbidden'] }}
    />
  ),
  preview_pilot: () => (
    <Home
      {...priced}
      paymentMethod="cash"
      pilotSelected
      pilotContent={<PilotOrderCard state={settledPilotOrder} disabled={false} />}
    />
  ),
  preview_sending: () => <Home {...priced} paymentMethod="cash" interactionLocked confirmDisabled />,
  payment_window: () => <Home {...priced} paymentMethod="cash" press={1} />,
  payment_window_failed: () => (
    <Home {...priced} paymentMethodCatalog={null} paymentMethodCatalogLoading paymentMethodCatalogError press={1} />
  ),
  reservation_window: () => <Home {...priced} press={2} />,
};

const styles = StyleSheet.create({ map: { flex: 1, overflow: 'hidden' } });
