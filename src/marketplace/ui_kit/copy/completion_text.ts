/*
 * Holds headings, help texts, empty states and a consent sentence in five languages, as tuples in
 * the order English, Russian, Tajik, Spanish, Uzbek that copyTable makes available by key. Some of
 * them state conditions: a replacement needs a reported problem and stays within the permitted
 * options, its price and maximum amount are agreed separately, and consent covers one exact
 * replacement with its maximum cost. Whoever rewords such a text in one language has to keep the
 * same condition in the other four, or buyers would read different terms depending on their
 * language.
 */
import { copyTable } from './copy_table';

/**
 * Stands outside the table so that it can be imported as a bare tuple and also serve as the
 * table's replacement entry; a change here reaches both. It has to stay above completionText,
 * whose object literal reads it while the module loads, and a const read before its declaration
 * throws. With 'as const' it remains a readonly tuple of five known strings instead of a string
 * array. The Uzbek text speaks of choosing another product, whereas noReplacement and consent use
 * the noun 'almashtirish', so searching for that word won't find this entry.
 */
export const CHOOSE_REPLACEMENT = [
  'Choose a replacement',
  'Выбрать замену',
  'Интихоби иваз',
  'Elegir un reemplazo',
  'Boshqa tovar tanlash',
] as const;

/** Texts of the buyer's problem and profile pages. The last ones wait for a page. */
export const completionText = copyTable({
  expenses: ['Costs', 'Расходы', 'Хароҷот', 'Gastos', 'Xarajatlar'],
  access: ['Account access', 'Доступ к аккаунту', 'Дастрасӣ ба ҳисоб', 'Acceso a la cuenta', 'Hisobga kirish'],
  problems: ['Resolve a problem', 'Решить проблему', 'Ҳалли мушкил', 'Resolver un problema', 'Muammoni hal qilish'],
  noProblems: [
    'No problem requiring your decision has been reported for this order.',
    'По этому заказу нет проблем, которые требуют вашего решения.',
    'Дар ин фармоиш мушкиле нест, ки қарори шуморо талаб кунад.',
    'No se ha reportado ningún problema de este pedido que requiera tu decisión.',
    'Bu buyurtmada qaroringizni talab qiladigan muammo yo‘q.',
  ],
  replacement: CHOOSE_REPLACEMENT,
  noReplacement: [
    'A replacement is available only for a reported problem and the options permitted for this order.',
    'Замена возможна только по заявленной проблеме и в пределах вариантов, разрешённых для этого заказа.',
    'Иваз танҳо барои мушкили сабтшуда ва дар доираи имконоти ин фармоиш дастрас аст.',
    'El reemplazo solo está disponible para un problema reportado y con las opciones permitidas para este pedido.',
    'Almashtirish faqat xabar qilingan muammo bo‘yicha va shu buyurtma uchun ruxsat etilgan variantlar doirasida mumkin.',
  ],
  replacementHelp: [
    'Compare the original item and the new offer. The new price and maximum amount must be agreed separately.',
    'Сравните исходный товар и новое предложение. Новую цену и максимальную сумму нужно согласовать отдельно.',
    'Моли аввалия ва пешниҳоди навро муқоиса кунед. Нархи нав ва маблағи ҳадди аксар бояд алоҳида мувофиқа шаванд.',
    'Compara el producto original con la nueva oferta. El nuevo precio y el monto máximo se acuerdan por separado.',
    'Dastlabki tovar bilan yangi taklifni solishtiring. Yangi narx va eng ko‘p summa alohida kelishiladi.',
  ],
  addressEdit: ['Edit address', 'Изменить адрес', 'Тағйири суроға', 'Editar dirección', 'Manzilni tahrirlash'],
  consent: [
    'I agree to the exact replacement and its maximum cost.',
    'Я соглашаюсь именно на эту замену и её максимальную стоимость.',
    'Ман маҳз ба ҳамин иваз ва арзиши ҳадди аксари он розӣ ҳастам.',
    'Acepto este reemplazo exacto y su costo máximo.',
    'Aynan shu almashtirishga va uning eng yuqori narxiga roziman.',
  ],
  original: ['Original item', 'Исходный товар', 'Моли аввала', 'Producto original', 'Dastlabki tovar'],
  newOffer: ['New offer', 'Новое предложение', 'Пешниҳоди нав', 'Nueva oferta', 'Yangi taklif'],
  collectorHelp: [
    'Browse collectors for this place. Assignment and service terms are confirmed separately for an eligible order.',
    'Посмотрите сборщиков этого места. Назначение и условия услуги подтверждаются отдельно для подходящего заказа.',
    'Ҷамъоварони ин ҷойро бинед. Таъйин ва шартҳои хизмат барои фармоиши мувофиқ алоҳида тасдиқ мешаванд.',
    'Explora los recolectores de este lugar. La asignación y las condiciones se confirman por separado para un pedido elegible.',
    'Shu joy yig‘uvchilarini ko‘ring. Tayinlash va xizmat shartlari mos buyurtma uchun alohida tasdiqlanadi.',
  ],
  profileHelp: [
    'Manage your contact details and delivery addresses.',
    'Управляйте контактами и адресами доставки.',
    'Маълумоти тамос ва суроғаҳои расониданро идора кунед.',
    'Administra tus datos de contacto y direcciones de entrega.',
    'Aloqa ma’lumotlari va yetkazish manzillarini boshqaring.',
  ],
  addressEmpty: [
    'No saved addresses yet.',
    'Сохранённых адресов пока нет.',
    'Ҳоло суроғаи сабтшуда нест.',
    'Aún no hay direcciones guardadas.',
    'Hozircha saqlangan manzil yo‘q.',
  ],
  deliveryDetails: [
    'Delivery details',
    'Сведения о доставке',
    'Маълумот дар бораи расонидан',
    'Detalles de la entrega',
    'Yetkazish tafsilotlari',
  ],
  photoUnavailable: [
    'Photo removal is not available yet.',
    'Удалить фото пока нельзя.',
    'Нест кардани акс ҳоло дастрас нест.',
    'Aún no se puede eliminar la foto.',
    'Rasmni o‘chirish hozircha mumkin emas.',
  ],
});
