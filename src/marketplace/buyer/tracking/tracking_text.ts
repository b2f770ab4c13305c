/*
 * Holds the wording of the delivery tracking screen in five languages, with helpers that turn raw
 * tracking values into text. Each row gives its variants in one fixed order (English, Russian,
 * Tajik, Spanish, Uzbek), so a new row must follow it or a reader gets another language. The `eta`
 * and `wait` rows carry the slots {n} and {time}, which have to survive in each translation. The
 * helpers below stand apart from the table: one formats a countdown, the other builds a key for a
 * translator passed in by the caller.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

export const trackingText = copyTable({
  title: ['Delivery', 'Доставка', 'Расонидан', 'Entrega', 'Yetkazish'],
  loading: [
    'Loading courier location…',
    'Загружаем местоположение курьера…',
    'Ҷойгиршавии курйер бор мешавад…',
    'Cargando la ubicación del repartidor…',
    'Kuryer joylashuvi yuklanmoqda…',
  ],
  unavailable: [
    'Could not update the delivery status.',
    'Не удалось обновить статус доставки.',
    'Ҳолати расонидан нав карда нашуд.',
    'No se pudo actualizar el estado de la entrega. Volveremos a consultar automáticamente.',
    'Yetkazish holatini yangilab bo‘lmadi. Avtomatik ravishda yana tekshiramiz.',
  ],
  stale: [
    'Could not update the courier’s location.',
    'Не удалось обновить местоположение курьера.',
    'Ҷойгиршавии курйер нав карда нашуд.',
    'Se perdió la conexión. La ubicación y el tiempo de viaje no están confirmados.',
    'Aloqa uzildi. Joylashuv va yo‘l vaqti hozir tasdiqlanmagan.',
  ],
  before: [
    'The courier has not departed for the recipient yet.',
    'Курьер ещё не выехал к получателю.',
    'Курйер ҳанӯз сӯйи гиранда ба роҳ набаромадааст.',
    'El repartidor aún no sale hacia el destinatario.',
    'Kuryer hali oluvchi tomon yo‘lga chiqmagan.',
  ],
  position: [
    'Courier location is unavailable.',
    'Местоположение курьера недоступно.',
    'Ҷойгиршавии курйер дастрас нест.',
    'La ubicación del repartidor no está disponible.',
    'Kuryer joylashuvi mavjud emas.',
  ],
  positionAndWait: [
    'Courier location and waiting time are unavailable.',
    'Местоположение курьера и время ожидания недоступны.',
    'Ҷойгиршавии курйер ва вақти интизорӣ дастрас нестанд.',
    'La ubicación del repartidor y el tiempo de espera no están disponibles.',
    'Kuryer joylashuvi va kutish vaqti mavjud emas.',
  ],
  eta: [
    'About {n} min to the address',
    'Около {n} мин до адреса',
    'Тақрибан {n} дақ то суроға',
    'A unos {n} min de la dirección',
    'Manzilgacha taxminan {n} daq',
  ],
  arrived: ['Courier has arrived', 'Курьер прибыл', 'Курйер расид', 'El repartidor llegó', 'Kuryer yetib keldi'],
  wait: [
    'Free acceptance wait: {time}',
    'Бесплатное ожидание: {time}',
    'Интизории ройгон: {time}',
    'Espera gratuita: {time}',
    'Bepul kutish: {time}',
  ],
  expired: [
    'Free waiting has ended. Contact the courier to arrange handover.',
    'Бесплатное ожидание закончилось. Свяжитесь с курьером, чтобы договориться о передаче.',
    'Интизории ройгон ба охир расид. Барои супоридан бо курйер тамос гиред.',
    'Terminó la espera gratuita. Contacta al repartidor para acordar la entrega.',
    'Bepul kutish tugadi. Topshirishni kelishish uchun kuryer bilan bog‘laning.',
  ],
  unknown: [
    'Waiting time is not confirmed yet.',
    'Время ожидания ещё не подтверждено.',
    'Вақти интизорӣ ҳанӯз тасдиқ нашудааст.',
    'El tiempo de espera aún no está confirmado.',
    'Kutish vaqti hali tasdiqlanmagan.',
  ],
  complete: [
    'Goods handed over',
    'Товары переданы',
    'Молҳо супорида шуданд',
    'Productos entregados',
    'Tovarlar topshirildi',
  ],
  noFee: [
    'Timer expiry alone does not create a charge or confirm receipt.',
    'Окончание таймера само по себе не создаёт платы и не подтверждает получение.',
    'Тамом шудани вақт худ аз худ ҳақ намеорад ва гирифтанро тасдиқ намекунад.',
    'Que termine el tiempo no genera un cargo ni confirma la recepción.',
    'Vaqt tugashining o‘zi haq undirmaydi va qabul qilishni tasdiqlamaydi.',
  ],
});

/**
 * Taken from the lookup's second parameter, so the allowed keys follow the rows of the table and
 * need no list of their own.
 */
export type TrackingKey = Parameters<typeof trackingText>[1];

/**
 * Gives minutes and seconds without an hour part, so 3600 seconds read as 60:00.
 */
export function waitingClock(seconds: number): string {
  // Rounding up keeps 0:01 on show until the time has fully run out: 0.2 becomes 1, and 125.4
  // becomes 126, shown as 2:06. A negative remainder is held at zero.
  const whole = Math.max(0, Math.ceil(seconds));
  // The padding keeps two digits for the seconds, so 65 gives 1:05 and not 1:5.
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}

/**
 * The states with a group text of their own. Each name is appended to a translation key as it
 * stands, so adding one here also needs a text under that key. The order has no effect, as the
 * search is by equality.
 */
const GROUP_STATES = [
  'READY',
  'ZEMRA_OVERDUE',
  'ZEMRA_SOURCING',
  'PAYMENT_PROBLEM',
  'PAYMENT_AWAITING_SELLER_CONFIRMATION',
  'PAYMENT_PENDING',
  'PREPARING',
  'STORE_ACCEPTED',
  'AWAITING_STORE_ACCEPTANCE',
  'AWAITING_MERCHANT_EMPLOYEE',
  'STORE_DECLINED',
  'STORE_EXPIRED',
  'MERCHANT_EMPLOYEE_DECLINED',
  'MERCHANT_EMPLOYEE_EXPIRED',
  'COLLECTED',
  'COMPLETED',
  'WAITING_FOR_COURIER',
  'BUYER_DECISION_PENDING',
];

/**
 * Null, undefined and any state not in the list fall back to AWAITING_REQUIRED_ACTION, so a new
 * server state shows a general text and never builds an unknown key. 'COLLECTED', for instance,
 * gives kelvo.map.group.COLLECTED.
 */
export const humanGroupState = (state: string | null | undefined, t: (key: string) => string): string =>
  t(`kelvo.map.group.${GROUP_STATES.find((known) => known === state) ?? 'AWAITING_REQUIRED_ACTION'}`);
