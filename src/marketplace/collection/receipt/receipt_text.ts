/*
 * Keeps the wording of the buyer's receipt in five languages and turns it into a lookup through
 * `copyTable`. The table is plain data without placeholders, so each text must stand as a complete
 * sentence or label.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each entry lists English, Russian, Tajik, Spanish and Uzbek in that order: in `check`, index 0
 * is 'Check the goods' and index 3 is 'Revisa los productos'. Only the position tells the
 * language, so a new entry needs all five texts in the same order; two swapped texts would still
 * be valid strings and show up only on the screen.
 */
const BUYER_RECEIPT_TEXT = {
  check: ['Check the goods', 'Проверьте товары', 'Молро санҷед', 'Revisa los productos', 'Tovarlarni tekshiring'],
  checkHelp: [
    'Check the contents before sharing the receipt code.',
    'Проверьте содержимое, прежде чем назвать код получения.',
    'Пеш аз гуфтани рамзи қабул дохили бастаҳоро санҷед.',
    'Revisa el contenido antes de dar el código de recepción.',
    'Qabul kodini aytishdan oldin ichidagini tekshiring.',
  ],
  completed: ['Purchase completed', 'Покупка завершена', 'Харид анҷом ёфт', 'Compra completada', 'Xarid yakunlandi'],
  thanks: [
    'Thank you for your order',
    'Спасибо за заказ',
    'Ташаккур барои фармоиш',
    'Gracias por tu pedido',
    'Buyurtmangiz uchun rahmat',
  ],
  cost: ['Order cost', 'Стоимость заказа', 'Арзиши фармоиш', 'Costo del pedido', 'Buyurtma narxi'],
  payments: ['Order payments', 'Платежи по заказу', 'Пардохтҳои фармоиш', 'Pagos del pedido', 'Buyurtma to‘lovlari'],
  paymentsHelp: [
    'Separate from receiving the goods',
    'Учитываются отдельно от получения товаров',
    'Аз қабули мол алоҳида ҳисоб мешаванд',
    'Se registran aparte de la recepción',
    'Tovar qabulidan alohida hisoblanadi',
  ],
  orders: ['My orders', 'Мои заказы', 'Фармоишҳои ман', 'Mis pedidos', 'Buyurtmalarim'],
  problem: [
    'Report a problem',
    'Сообщить о проблеме',
    'Хабар додан аз мушкил',
    'Reportar un problema',
    'Muammo haqida xabar berish',
  ],
  issue: [
    'Get receipt code',
    'Получить код',
    'Гирифтани рамзи қабул',
    'Obtener el código de recepción',
    'Qabul kodini olish',
  ],
  details: [
    'Receipt details',
    'Подробности получения',
    'Тафсилоти қабул',
    'Detalles de la recepción',
    'Qabul tafsilotlari',
  ],
  unavailable: [
    'Details unavailable · waiting for current data',
    'Подробности недоступны · ждём свежие данные',
    'Тафсилот дастрас нест · маълумоти нав интизор аст',
    'Detalles no disponibles · esperando datos actuales',
    'Tafsilotlar mavjud emas · yangi ma’lumot kutilmoqda',
  ],
  partial: [
    'Not all packages have been received.',
    'Получены не все пакеты.',
    'На ҳамаи бастаҳо гирифта шуданд.',
    'No se han recibido todos los paquetes.',
    'Hamma paketlar qabul qilinmagan.',
  ],
} as const;

/**
 * The literal table goes in whole, so its keys are the names that callers use. Renaming one means
 * changing its readers too.
 */
export const receiptText = copyTable(BUYER_RECEIPT_TEXT);
