/*
 * Holds the wording for collecting goods from a seller in five languages, and turns a language and
 * a key into one label or sentence. Two tables are wrapped by `copyTable`: the lookup for the
 * larger one is exported as it is, while the smaller one, for waiting messages, stays private
 * behind three functions that pick the key. No state is kept here, and deciding which situation
 * applies is left to the caller.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each entry lists its texts in the order English, Russian, Tajik, Spanish, Uzbek. Nothing but the
 * position ties a text to its language, so two swapped lines would still compile and show the
 * wrong language. `as const` keeps the keys as literal names and each entry as a tuple of fixed
 * length. Several texts keep three facts apart: pickup is allowed, money was paid, goods were
 * received. `authorized`, for example, asks for transfer and acceptance to be confirmed
 * separately, and a rewording in one language must not merge them.
 */
const SELLER_PICKUP_TEXT = {
  directPoint: [
    'Pay this Seller Point directly before pickup',
    'Оплатить этой точке продавца напрямую до выдачи',
    'Ба ин нуқтаи фурӯшанда пеш аз гирифтан мустақим пардохт кардан',
    'Pagar directo a este punto del vendedor antes de la recogida',
    'Bu savdo nuqtasiga olib ketishdan oldin bevosita to‘lash',
  ],
  title: [
    'Seller pickup',
    'Выдача у продавца',
    'Супоридан аз фурӯшанда',
    'Recogida con el vendedor',
    'Sotuvchidan olish',
  ],
  before: [
    'Verify the pickup code before goods are released. Authorization does not confirm money or receipt of goods.',
    'Перед выдачей товаров проверьте код. Он не подтверждает ни оплату, ни получение товаров.',
    'Пеш аз супоридани мол рамзро санҷед. Рамз пардохт ё қабули молро тасдиқ намекунад.',
    'Verifica el código de recogida antes de entregar los productos. La autorización no confirma el pago ni la recepción.',
    'Tovarlarni berishdan oldin kodni tekshiring. Kod to‘lovni ham, tovar olinganini ham tasdiqlamaydi.',
  ],
  claim: [
    'Release this order',
    'Выдать этот заказ',
    'Ин фармоишро супоридан',
    'Entregar este pedido',
    'Bu buyurtmani berish',
  ],
  change: ['Change staff', 'Сменить сотрудника', 'Иваз кардани корманд', 'Cambiar de empleado', 'Xodimni almashtirish'],
  person: [
    'I see the current person shown here',
    'Передо мной указанный здесь человек',
    'Шахси дар ин ҷо нишондодашударо мебинам',
    'Veo a la persona que aparece aquí',
    'Bu yerda ko‘rsatilgan odamni ko‘ryapman',
  ],
  issue: ['Get code', 'Получить код', 'Гирифтани рамз', 'Obtener código', 'Kod olish'],
  show: ['Show code', 'Показать код', 'Нишон додани рамз', 'Mostrar código', 'Kodni ko‘rsatish'],
  verifyPickup: ['Check code', 'Проверить код', 'Санҷиши рамз', 'Verificar el código', 'Kodni tekshirish'],
  scanPickup: ['Scan code', 'Сканировать код', 'Скан кардани рамз', 'Escanear el código', 'Kodni skanerlash'],
  money: ['Goods payment', 'Оплата товаров', 'Пардохти мол', 'Pago de los productos', 'Tovarlar uchun to‘lov'],
  prepaid: [
    'Goods paid to Seller. Pickup only. Do not pay again.',
    'Товары оплачены продавцу. Осталось их забрать. Не платите повторно.',
    'Пули мол ба фурӯшанда пардохт шудааст. Танҳо гирифтан мондааст. Дубора пардохт накунед.',
    'Productos pagados al vendedor. Solo falta recogerlos. No vuelvas a pagar.',
    'Tovarlar uchun sotuvchiga to‘langan. Faqat olib ketish qoldi. Qayta to‘lamang.',
  ],
  buyerPending: [
    'Buyer reported a transfer. Seller confirmation or reconciliation is pending. Do not pay again.',
    'Покупатель сообщил о переводе. Ждём подтверждения продавца или сверки. Не платите повторно.',
    'Харидор дар бораи интиқол хабар дод. Тасдиқи фурӯшанда ё муқоиса интизор аст. Дубора пардохт накунед.',
    'El comprador informó una transferencia. Falta la confirmación del vendedor o la conciliación. No vuelvas a pagar.',
    'Xaridor pul o‘tkazganini bildirdi. Sotuvchi tasdig‘i yoki solishtiruv kutilmoqda. Qayta to‘lamang.',
  ],
  recordedMoney: [
    'Recorded money needs reconciliation with the current packages. Preserve the original receipt; do not pay again.',
    'Учтённую оплату нужно сверить с текущими пакетами. Сохраните исходный чек и не платите повторно.',
    'Пули сабтшударо бо бастаҳои ҳозира муқоиса кардан лозим аст. Расиди аслиро нигоҳ доред ва дубора пардохт накунед.',
    'El pago registrado debe conciliarse con los paquetes actuales. Conserva el recibo original; no vuelvas a pagar.',
    'Qayd etilgan to‘lovni hozirgi paketlar bilan solishtirish kerak. Asl chekni saqlang va qayta to‘lamang.',
  ],
  priorPurchase: [
    'A previous purchase is recorded. Do not pay again. Reconcile its original payment before release.',
    'Покупка уже учтена. Не платите повторно. Перед выдачей сверьте прежнюю оплату.',
    'Хариди пешина сабт шудааст. Дубора пардохт накунед. Пеш аз супоридан пардохти онро санҷед.',
    'Hay una compra anterior registrada. No vuelvas a pagar. Concilia su pago antes de la entrega.',
    'Avvalgi xarid qayd etilgan. Qayta to‘lamang. Berishdan oldin uning to‘lovini solishtiring.',
  ],
  reconcilePrior: ['Check payment', 'Проверить оплату', 'Санҷиши пардохт', 'Verificar el pago', 'To‘lovni tekshirish'],
  sent: ['Money handed over', 'Сообщить о передаче денег', 'Пулро супоридам', 'Ya entregué el dinero', 'Pulni berdim'],
  received: ['Money received', 'Подтвердить получение денег', 'Пулро гирифтам', 'Ya recibí el dinero', 'Pulni oldim'],
  amount: ['Amount received', 'Полученная сумма', 'Маблағи гирифташуда', 'Monto recibido', 'Olingan summa'],
  currency: ['Currency', 'Валюта', 'Асъор', 'Moneda', 'Valyuta'],
  cashShow: ['Payment code', 'Код оплаты', 'Рамзи пардохт', 'Código de pago', 'To‘lov kodi'],
  packages: ['Packages', 'Пакеты', 'Бастаҳо', 'Paquetes', 'Paketlar'],
  quantity: [
    'Prepared quantity for this item',
    'Подготовлено по этой позиции',
    'Миқдори омодашудаи ин мол',
    'Cantidad preparada de este producto',
    'Shu tovardan tayyorlangan miqdor',
  ],
  variant: ['Variant', 'Вариант', 'Навъ', 'Variante', 'Turi'],
  handover: [
    'Hand over packages',
    'Передать пакеты',
    'Супоридани бастаҳо',
    'Entregar paquetes',
    'Paketlarni topshirish',
  ],
  reason: ['Comment', 'Комментарий', 'Шарҳ', 'Comentario', 'Izoh'],
  prepare: [
    'Prepare packages',
    'Подготовить пакеты',
    'Омода кардани бастаҳо',
    'Preparar paquetes',
    'Paketlarni tayyorlash',
  ],
  authorized: [
    'Pickup authorized. Confirm actual transfer and acceptance separately.',
    'Выдача разрешена. Передачу и приёмку подтвердите отдельно.',
    'Гирифтан иҷозат дода шуд. Супоридан ва қабулро алоҳида тасдиқ кунед.',
    'Recogida autorizada. Confirma la entrega y la recepción por separado.',
    'Olishga ruxsat berildi. Topshirish va qabulni alohida tasdiqlang.',
  ],
  pending: [
    'Current pickup needs a fresh server check. Use the original result if a response was lost.',
    'Выдачу нужно заново проверить на сервере. Если ответ потерялся, используйте исходный результат.',
    'Супориданро дар сервер аз нав санҷидан лозим аст. Агар ҷавоб гум шуда бошад, натиҷаи аслиро истифода баред.',
    'Hay que volver a verificar la recogida con el servidor. Si se perdió una respuesta, usa el resultado original.',
    'Topshirishni serverda qayta tekshirish kerak. Javob yo‘qolgan bo‘lsa, asl natijadan foydalaning.',
  ],
  external: [
    'Purchase outside ORVA: Kelvo Boy reports evidence; there is no independent Seller app confirmation.',
    'Покупка вне ORVA: подтверждения предоставляет Kelvo Boy; независимого подтверждения из приложения продавца нет.',
    'Харид берун аз ORVA: далелҳоро Kelvo Boy пешниҳод мекунад; тасдиқи мустақил аз барномаи фурӯшанда нест.',
    'Compra fuera de ORVA: Kelvo Boy aporta la evidencia; no hay confirmación independiente desde la app del vendedor.',
    'ORVA’dan tashqari xarid: dalillarni Kelvo Boy taqdim etadi; sotuvchi ilovasidan mustaqil tasdiq yo‘q.',
  ],
} as const;

/**
 * Called as `sellerPickupText(language, key)`. The code entry takes `verifyPickup` from here for a
 * PICKUP_AUTHORIZATION code outside the business look, so its button reads 'Check code' in
 * English; inside the business look the same button gets its words from another table. Changing
 * that entry therefore changes one of the two looks.
 */
export const sellerPickupText = copyTable(SELLER_PICKUP_TEXT);

/**
 * Not exported, so other modules reach these texts through the functions below, and a new key is
 * of no use to them until a function returns it. The language order is the same as in the larger
 * table. Each key names what the pickup is waiting for: the seller's start, the recipient's code,
 * the payment, or the seller's word that the payment came.
 */
const waitText = copyTable({
  seller: [
    'Waiting for the seller to start the handover.',
    'Ждём, когда продавец начнёт выдачу.',
    'Интизорем, ки фурӯшанда супориданро оғоз кунад.',
    'Esperando a que el vendedor inicie la entrega.',
    'Sotuvchi topshirishni boshlashi kutilmoqda.',
  ],
  code: [
    'Ask the recipient to show the code in their app.',
    'Попросите получателя показать код в его приложении.',
    'Аз гиранда хоҳиш кунед, ки рамзро дар барномаи худ нишон диҳад.',
    'Pide al destinatario que muestre el código en su app.',
    'Oluvchidan ilovasidagi kodni ko‘rsatishini so‘rang.',
  ],
  payment: ['Waiting for payment.', 'Ждём оплату.', 'Пардохт интизор аст.', 'Esperando el pago.', 'To‘lov kutilmoqda.'],
  confirmation: [
    'Waiting for the seller to confirm payment.',
    'Ждём, когда продавец подтвердит оплату.',
    'Интизорем, ки фурӯшанда пардохтро тасдиқ кунад.',
    'Esperando a que el vendedor confirme el pago.',
    'Sotuvchi to‘lovni tasdiqlashi kutilmoqda.',
  ],
});

/**
 * Speaks to the person who checks the code, not to the one who holds it: the recipient is to show
 * it in their own app. The function sees no order or challenge, so the caller must already know
 * that the code is the missing step.
 */
export const askForPickupCode = (language: AppLanguage): string => waitText(language, 'code');

/**
 * Speaks to someone who can do nothing until the seller begins. It does not mention money, so it
 * does not fit a pickup that is held up by payment; `pickupPaymentWait` covers that.
 */
export const waitingForPickupSeller = (language: AppLanguage): string => waitText(language, 'seller');

/**
 * `hasAttempt` separates two waits that look alike. With false the English text is 'Waiting for
 * payment.'; with true it is 'Waiting for the seller to confirm payment.', because the next step
 * is then the seller's. Passing false after an attempt would tell the reader that payment is still
 * to be made. Neither text says that the money has arrived.
 */
export const pickupPaymentWait = (language: AppLanguage, hasAttempt: boolean): string =>
  waitText(language, hasAttempt ? 'confirmation' : 'payment');
