/*
 * Holds the wording for purchase preferences and for saved shopping lists in two tables built by
 * `copyTable`. Each entry is five texts in a fixed order: English, Russian, Tajik, Spanish, Uzbek.
 * Position is the one thing here that ties a text to its language, so a new entry needs all five
 * in that order, and a swapped pair would show a buyer the wrong language. Callers ask for a text
 * with the language first and the entry second.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Several entries limit what another one seems to promise, so they have to change together. Entry
 * 4 names a delivery window and entry 5 says that it isn't a guaranteed slot; entry 1 names the
 * goods budget and entry 6 says that it leaves out assembly, delivery and other services. Entry 9
 * is in the first person because the buyer agrees to it. Entry 11 keeps consent apart from
 * payment. A translation that drops such a limit would tell its readers something else than the
 * other four languages do.
 */
export const procurementCopy = copyTable({
  0: [
    'Purchase preferences',
    'Пожелания к закупке',
    'Хоҳишҳо оид ба харид',
    'Preferencias de compra',
    'Xarid bo‘yicha istaklar',
  ],
  1: ['Goods budget', 'Бюджет на товары', 'Буҷет барои молҳо', 'Presupuesto de productos', 'Tovarlar byudjeti'],
  2: ['Quality requirements', 'Требования к качеству', 'Талабот ба сифат', 'Requisitos de calidad', 'Sifat talablari'],
  3: ['Packaging', 'Упаковка', 'Бастабандӣ', 'Empaque', 'Qadoqlash'],
  4: [
    'Preferred delivery window',
    'Желаемое время доставки',
    'Вақти дилхоҳи расонидан',
    'Horario de entrega preferido',
    'Yetkazishning qulay vaqti',
  ],
  5: [
    'This window is a preference, not a guaranteed slot.',
    'Это пожелание, а не гарантированное время.',
    'Ин хоҳиш аст, на вақти кафолатдодашуда.',
    'Este horario es una preferencia, no un turno garantizado.',
    'Bu istak, kafolatlangan vaqt emas.',
  ],
  6: [
    'Assembly, delivery and other services need separate pricing and payer consent. The goods budget is not the total order price.',
    'Сборка, доставка и другие услуги оцениваются отдельно и требуют согласия плательщика. Бюджет на товары — не полная стоимость заказа.',
    'Ҷамъоварӣ, расонидан ва дигар хизматҳо нархи ҷудогона ва розигии пардохткунандаро талаб мекунанд. Буҷети молҳо нархи пурраи фармоиш нест.',
    'El armado, la entrega y otros servicios se cotizan aparte y requieren el consentimiento de quien paga. El presupuesto de productos no es el precio total del pedido.',
    'Yig‘ish, yetkazish va boshqa xizmatlar alohida narxlanadi va to‘lovchining roziligini talab qiladi. Tovarlar byudjeti buyurtmaning to‘liq narxi emas.',
  ],
  7: [
    'Purchase in your own name. Organization authority and tax documents are unavailable.',
    'Покупка от вашего имени. Полномочия организации и налоговые документы недоступны.',
    'Харид аз номи худи шумо. Ваколати ташкилот ва ҳуҷҷатҳои андоз дастрас нестанд.',
    'Compra a tu nombre. No se admiten poderes de una organización ni documentos fiscales.',
    'Xarid o‘z nomingizdan. Tashkilot vakolati va soliq hujjatlari mavjud emas.',
  ],
  8: [
    'Substitutions require your separate approval.',
    'Замены требуют вашего отдельного согласия.',
    'Ивазкунӣ розигии ҷудогонаи шуморо талаб мекунад.',
    'Las sustituciones requieren tu aprobación por separado.',
    'Almashtirish uchun alohida roziligingiz kerak.',
  ],
  9: [
    'I accept these current goods requirements and budget.',
    'Принимаю эти требования к товарам и бюджет.',
    'Ин талабот ба молҳо ва буҷетро қабул мекунам.',
    'Acepto estos requisitos de los productos y el presupuesto.',
    'Tovarlarga qo‘yilgan ushbu talablar va byudjetni qabul qilaman.',
  ],
  10: [
    'Refresh the basket and check the budget, address and delivery preference before confirming.',
    'Перед подтверждением обновите корзину и проверьте бюджет, адрес и время доставки.',
    'Пеш аз тасдиқ сабадро нав кунед ва буҷет, суроға ва вақти расониданро санҷед.',
    'Antes de confirmar, actualiza la canasta y revisa el presupuesto, la dirección y el horario de entrega.',
    'Tasdiqlashdan oldin savatni yangilang hamda byudjet, manzil va yetkazish vaqtini tekshiring.',
  ],
  11: [
    'Payer approval follows the existing order process; payment is not confirmed here.',
    'Плательщик даёт согласие в обычном порядке; оплата здесь не подтверждается.',
    'Пардохткунанда бо тартиби муқаррарӣ розигӣ медиҳад; пардохт дар ин ҷо тасдиқ намешавад.',
    'Quien paga da su aprobación en el proceso habitual del pedido; aquí no se confirma el pago.',
    'To‘lovchi odatdagi tartibda rozilik beradi; to‘lov bu yerda tasdiqlanmaydi.',
  ],
});

/**
 * `lists` and `repeat` title the same window, before and after a list is chosen. `overBudget` is
 * shown for the one failure code that has its own advice, so it names both ways out: a higher
 * maximum or fewer goods. `items` is followed by a colon and a count, as in "Items: 3", which is
 * why the Russian word is in the genitive plural. The window's test finds `open`, `saved` and part
 * of `overBudget` by their English words, so a change there has to be made in the test too.
 */
export const listText = copyTable({
  lists: ['Shopping lists', 'Списки покупок', 'Рӯйхатҳои харид', 'Listas de compras', 'Xarid ro‘yxatlari'],
  open: ['Open list', 'Открыть список', 'Кушодани рӯйхат', 'Abrir lista', 'Ro‘yxatni ochish'],
  repeat: ['Repeat purchases', 'Повторить покупки', 'Такрори харид', 'Repetir compras', 'Xaridlarni takrorlash'],
  preferences: [
    'Saved preferences',
    'Сохранённые пожелания',
    'Хоҳишҳои сабтшуда',
    'Preferencias guardadas',
    'Saqlangan istaklar',
  ],
  check: [
    'Check current prices and availability before buying again.',
    'Перед повторной покупкой проверьте цены и наличие.',
    'Пеш аз хариди такрорӣ нарх ва мавҷудиятро санҷед.',
    'Revisa los precios y la disponibilidad antes de volver a comprar.',
    'Qayta xarid qilishdan oldin narx va mavjudligini tekshiring.',
  ],
  saved: ['The list is saved.', 'Список сохранён.', 'Рӯйхат сабт шуд.', 'La lista se guardó.', 'Ro‘yxat saqlandi.'],
  overBudget: [
    'At today’s prices the goods can cost more than your maximum. Raise it or take less.',
    'По сегодняшним ценам товары могут стоить дороже вашего предела. Увеличьте его или возьмите меньше.',
    'Бо нархҳои имрӯза молҳо метавонанд аз ҳадди шумо гаронтар шаванд. Онро зиёд кунед ё камтар гиред.',
    'Con los precios de hoy los productos pueden costar más que tu máximo. Auméntalo o pide menos.',
    'Bugungi narxlarda tovarlar siz belgilagan chegaradan qimmatroq bo‘lishi mumkin. Uni oshiring yoki kamroq oling.',
  ],
  items: ['Items', 'Позиций', 'Номгӯй', 'Artículos', 'Tovarlar'],
});
