/*
 * Holds the wording for buyer problems in three tables made by `copyTable`. A row written out here
 * gives one text in English, Russian, Tajik, Spanish and Uzbek, in that order. Nothing but the
 * position marks the language, so a new row must keep the order and fill the five places. The
 * tables are called with a language and a key, as in `termsText(language, 'maximum')`.
 */
import { CHOOSE_REPLACEMENT } from '../../ui_kit/copy/completion_text';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * `replacement` takes its row from the shared completion texts instead of repeating it, so a
 * change of wording there reaches this table too. `terms` is the title of the full replacement
 * page.
 */
export const buyerIssueTitle = copyTable({
  problem: [
    'Problem with an order',
    'Проблема с заказом',
    'Мушкил бо фармоиш',
    'Problema con un pedido',
    'Buyurtma bilan muammo',
  ],
  description: [
    'Describe the problem',
    'Опишите проблему',
    'Мушкилро шарҳ диҳед',
    'Describe el problema',
    'Muammoni tasvirlang',
  ],
  replacement: CHOOSE_REPLACEMENT,
  terms: ['Replacement terms', 'Условия замены', 'Шартҳои иваз', 'Condiciones del reemplazo', 'Almashtirish shartlari'],
});

/**
 * The keys are looked up by their exact spelling, so the upper-case ones can't be renamed here
 * alone. `unchanged`, `cannotSend` and `noPhoto` tell the buyer what happens or what is not
 * available yet; they have to change together with the behaviour they describe.
 */
export const draftText = copyTable({
  question: ['What happened?', 'Что случилось?', 'Чӣ шуд?', '¿Qué pasó?', 'Nima bo‘ldi?'],
  PRODUCT_DIFFERS: [
    'Product differs',
    'Товар отличается',
    'Мол фарқ мекунад',
    'El producto es diferente',
    'Tovar boshqacha',
  ],
  PRODUCT_MISSING: ['Missing product', 'Не хватает товара', 'Мол намерасад', 'Falta un producto', 'Tovar yetishmaydi'],
  PRODUCT_DAMAGED: [
    'Product is damaged',
    'Товар повреждён',
    'Мол осеб дидааст',
    'El producto está dañado',
    'Tovar shikastlangan',
  ],
  continue: ['Continue', 'Продолжить', 'Идома додан', 'Continuar', 'Davom etish'],
  mismatch: [
    'What does not match?',
    'Что не совпадает?',
    'Чӣ мувофиқ нест?',
    '¿Qué no coincide?',
    'Nima mos kelmayapti?',
  ],
  addPhoto: ['Add photo', 'Добавить фото', 'Илова кардани акс', 'Agregar foto', 'Rasm qo‘shish'],
  send: [
    'Send for review',
    'Отправить на рассмотрение',
    'Ба баррасӣ фиристодан',
    'Enviar a revisión',
    'Ko‘rib chiqishga yuborish',
  ],
  unchanged: [
    'Until a decision is made, goods and payment remain unchanged.',
    'Пока решение не принято, товары и оплата остаются без изменений.',
    'То қабули қарор мол ва пардохт бетағйир мемонанд.',
    'Hasta que se tome una decisión, los productos y el pago no cambian.',
    'Qaror qabul qilinmaguncha tovarlar va to‘lov o‘zgarishsiz qoladi.',
  ],
  cannotSend: [
    'Submitting a new Buyer problem is not available yet. You can decide an already reported problem for this order.',
    'Отправить новое обращение пока нельзя. Вы можете принять решение по уже заявленной проблеме этого заказа.',
    'Фиристодани муроҷиати нав ҳоло дастрас нест. Шумо метавонед оид ба мушкили аллакай сабтшудаи ин фармоиш қарор қабул кунед.',
    'Aún no se puede enviar un problema nuevo. Puedes decidir sobre un problema ya reportado de este pedido.',
    'Yangi murojaat yuborish hozircha mumkin emas. Shu buyurtmada avval xabar qilingan muammo bo‘yicha qaror qabul qilishingiz mumkin.',
  ],
  noPhoto: [
    'A photo purpose is not available for this report yet.',
    'Приложить фото к этому обращению пока нельзя.',
    'Ба ин муроҷиат ҳоло акс замима кардан мумкин нест.',
    'Aún no se puede adjuntar una foto a este reporte.',
    'Bu murojaatga hozircha rasm biriktirib bo‘lmaydi.',
  ],
});

/**
 * `original` and `replacement` end in a space because `GoodsRow` puts them straight before the
 * name: 'Replacement: ' and 'Bread' give 'Replacement: Bread'. `workInvalid` appears for an amount
 * such as '-1', and `notRequired` stands in for the figure when the extra work is zero.
 */
export const termsText = copyTable({
  original: ['Original: ', 'Было: ', 'Аввала: ', 'Original: ', 'Dastlabki: '],
  replacement: ['Replacement: ', 'Замена: ', 'Иваз: ', 'Reemplazo: ', 'O‘rniga: '],
  maximum: [
    'New goods maximum',
    'Максимум за новый товар',
    'Ҳадди аксар барои моли нав',
    'Máximo por el nuevo producto',
    'Yangi tovar uchun eng ko‘pi',
  ],
  work: ['Additional work', 'Дополнительная работа', 'Кори иловагӣ', 'Trabajo adicional', 'Qo‘shimcha ish'],
  workInvalid: [
    'Enter an amount of zero or more',
    'Введите сумму от нуля',
    'Маблағи аз сифр кам набударо ворид кунед',
    'Ingresa un monto de cero o más',
    'Noldan kam bo‘lmagan summa kiriting',
  ],
  notRequired: ['Not required', 'Не требуется', 'Лозим нест', 'No se requiere', 'Talab qilinmaydi'],
  payment: ['Previous payment', 'Прежняя оплата', 'Пардохти пешина', 'Pago anterior', 'Avvalgi to‘lov'],
  paymentApart: [
    'The previous payment is considered separately.',
    'Прежняя оплата рассматривается отдельно.',
    'Пардохти пешина алоҳида баррасӣ мешавад.',
    'El pago anterior se considera por separado.',
    'Avvalgi to‘lov alohida ko‘rib chiqiladi.',
  ],
  change: ['Change terms', 'Изменить условия', 'Тағйири шартҳо', 'Cambiar condiciones', 'Shartlarni o‘zgartirish'],
});
