/*
 * Supplies the wording of the checkout and order screens and turns a blocker code into a sentence.
 * Each row here gives one text in five languages, in the order English, Russian, Tajik, Spanish,
 * Uzbek. The place in the row is the only sign of the language, so a translation put in the wrong
 * place would compile and show up in the wrong language.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';
import { ORDER_TEXTS } from './order_locales';

/**
 * The rows come from `ORDER_TEXTS`, whose keys also type the map below, so renaming a key there
 * shows up here as a type error.
 */
export const orderCopy = copyTable(ORDER_TEXTS);

/**
 * Has one entry for each code that `checkoutBlocker` can return: an unverified phone gives 33,
 * which leads to 'verifyPhone'. A new code needs an entry here as well. Without one the lookup
 * falls back to 'reviewChanges', the text of 35, and the buyer would be told to look at changes
 * whatever the real obstacle was.
 */
const BLOCKERS = new Map<number, keyof typeof ORDER_TEXTS>([
  [32, 'chooseAddress'],
  [33, 'verifyPhone'],
  [34, 'reviewRecipient'],
  [35, 'reviewChanges'],
  [36, 'agreeToGoods'],
  [37, 'alreadyOrdered'],
]);

/** What `checkoutBlocker` asks for. */
export const checkoutBlockerText = (language: AppLanguage, code: number): string =>
  orderCopy(language, BLOCKERS.get(code) ?? 'reviewChanges');

/**
 * `{n}` has to appear unchanged in each translation of `moreItems`, but may stand anywhere: with 3
 * in its place the English reads 'More 3 items' and the Russian 'Ещё позиций: 3'. The Russian and
 * Spanish put the number after a colon, so the noun needn't agree with it. The rows about pending
 * totals and services say that a figure is still open, and shouldn't be worded as if it were
 * final.
 */
export const refineCopy = copyTable({
  alreadyPlaced: [
    'Order already placed',
    'Заказ уже оформлен',
    'Фармоиш аллакай дода шудааст',
    'El pedido ya se realizó',
    'Buyurtma allaqachon berilgan',
  ],
  goToOrder: ['Go to order', 'Перейти к заказу', 'Гузаштан ба фармоиш', 'Ir al pedido', 'Buyurtmaga o‘tish'],
  servicesPending: [
    'Delivery and services pending',
    'Доставка и услуги уточняются',
    'Расонидан ва хизматҳо аниқ мешаванд',
    'Entrega y servicios pendientes',
    'Yetkazish va xizmatlar aniqlanmoqda',
  ],
  noAddress: [
    'Delivery address not recorded',
    'Адрес доставки не указан',
    'Суроғаи расонидан сабт нашудааст',
    'Dirección de entrega no registrada',
    'Yetkazish manzili ko‘rsatilmagan',
  ],
  knownGoodsCost: [
    'Known goods cost',
    'Известная стоимость товаров',
    'Арзиши маълуми молҳо',
    'Costo conocido de los productos',
    'Tovarlarning ma’lum narxi',
  ],
  totalPending: [
    'Final total pending',
    'Итог уточняется',
    'Ҷамъи ниҳоӣ аниқ мешавад',
    'Total final pendiente',
    'Yakuniy summa aniqlanmoqda',
  ],
  moreItems: ['More {n} items', 'Ещё позиций: {n}', 'Боз {n} номгӯй', 'Más artículos: {n}', 'Yana {n} ta tovar'],
  done: ['Completed', 'Пройден', 'Анҷом ёфт', 'Completada', 'Yakunlangan'],
  current: ['Current stage', 'Текущий этап', 'Марҳилаи ҷорӣ', 'Etapa actual', 'Joriy bosqich'],
  upcoming: ['Upcoming', 'Впереди', 'Дар пеш', 'Próxima', 'Oldinda'],
  testData: ['Test data', 'Тестовые данные', 'Маълумоти санҷишӣ', 'Datos de prueba', 'Sinov ma’lumotlari'],
  summary: ['Order summary', 'Сводка заказа', 'Хулосаи фармоиш', 'Resumen del pedido', 'Buyurtma xulosasi'],
  paymentPending: [
    'Payment conditions pending',
    'Условия оплаты уточняются',
    'Шартҳои пардохт аниқ мешаванд',
    'Condiciones de pago pendientes',
    'To‘lov shartlari aniqlanmoqda',
  ],
});

/**
 * The `consent` row speaks of goods up to `{amount}`, a ceiling and not a price, and
 * `confirmationBody` likewise sends a maximum for the goods. A translation that dropped the 'up
 * to' would have the buyer agree to something else. Delivery and services are kept out of that
 * sentence and covered by `servicesApart`. The amount opens the Uzbek sentence and comes later in
 * the others, so the text has to be filled in as a whole and not joined from pieces.
 */
export const checkoutText = copyTable({
  delivery: ['Delivery', 'Доставка', 'Расонидан', 'Entrega', 'Yetkazish'],
  pickup: ['Pickup', 'Самовывоз', 'Худам мегирам', 'Recogida', 'Olib ketish'],
  confirmingGoods: [
    'Confirming goods',
    'Подтверждение товаров',
    'Тасдиқи молҳо',
    'Confirmación de productos',
    'Tovarlarni tasdiqlash',
  ],
  pending: ['Pending', 'Уточняется', 'Аниқ мешавад', 'Pendiente', 'Aniqlanmoqda'],
  goodsFirst: ['Goods first', 'Сначала товары', 'Аввал молҳо', 'Primero los productos', 'Avval tovarlar'],
  servicesApart: [
    'Delivery and service terms are agreed separately.',
    'Условия доставки и услуг согласуются отдельно.',
    'Шартҳои расонидан ва хизматҳо ҷудогона мувофиқа мешаванд.',
    'Las condiciones de entrega y servicio se acuerdan por separado.',
    'Yetkazish va xizmat shartlari alohida kelishiladi.',
  ],
  consent: [
    'I agree to goods up to {amount}',
    'Соглашаюсь на товары на сумму до {amount}',
    'Ба молҳо то {amount} розӣ ҳастам',
    'Acepto productos por hasta {amount}',
    '{amount} gacha bo‘lgan tovarlarga roziman',
  ],
  created: ['Order created', 'Заказ создан', 'Фармоиш эҷод шуд', 'Pedido creado', 'Buyurtma yaratildi'],
  saved: [
    'Your goods are saved in the order.',
    'Ваши товары сохранены в заказе.',
    'Молҳои шумо дар фармоиш сабт шуданд.',
    'Tus productos están guardados en el pedido.',
    'Tovarlaringiz buyurtmada saqlandi.',
  ],
  agreedGoods: [
    'Agreed goods',
    'Согласованные товары',
    'Молҳои мувофиқашуда',
    'Productos acordados',
    'Kelishilgan tovarlar',
  ],
  seeDelivery: [
    'See delivery terms in the order.',
    'Условия доставки смотрите в заказе.',
    'Шартҳои расониданро дар фармоиш бинед.',
    'Consulta las condiciones de entrega en el pedido.',
    'Yetkazish shartlarini buyurtmada ko‘ring.',
  ],
  recipientConfirms: [
    'The recipient confirms willingness to receive the order separately.',
    'Получатель отдельно подтверждает готовность принять заказ.',
    'Гиранда омодагии худро ба қабули фармоиш ҷудогона тасдиқ мекунад.',
    'El destinatario confirma por separado que acepta recibir el pedido.',
    'Oluvchi buyurtmani olishga roziligini alohida tasdiqlaydi.',
  ],
  name: ['Enter a name', 'Введите имя', 'Номро ворид кунед', 'Ingresa un nombre', 'Ismni kiriting'],
  phone: [
    '+ · Number with country code',
    '+ · Номер с кодом страны',
    '+ · Рақам бо рамзи кишвар',
    '+ · Número con código de país',
    '+ · Mamlakat kodi bilan raqam',
  ],
  time: [
    'Enter a convenient time',
    'Укажите удобное время',
    'Вақти мувофиқро нависед',
    'Indica un horario conveniente',
    'Qulay vaqtni kiriting',
  ],
  whoPays: ['Who pays?', 'Кто платит?', 'Кӣ пардохт мекунад?', '¿Quién paga?', 'Kim to‘laydi?'],
  fromProfile: ['From your profile', 'Из вашего профиля', 'Аз профили шумо', 'De tu perfil', 'Profilingizdan'],
  addressForOrder: [
    'Address for this order',
    'Адрес для этого заказа',
    'Суроға барои ин фармоиш',
    'Dirección para este pedido',
    'Shu buyurtma uchun manzil',
  ],
});
