/*
 * Holds the wording for order portions as tables, grouped by the part of the flow that uses them.
 * Each key has five texts in a fixed order: English, Russian, Tajik, Spanish and Uzbek. Position
 * alone tells the language here, so a new key needs all five in that order, and a swapped pair
 * would put words under the wrong language.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Some wording is repeated in the tables below and has to be changed in both places to stay alike.
 * `beforeHandover` has the same five texts as `title` in `preparationSummaryCopy`, and
 * `enterPackages` is the longer form of `packagingHelp` there. The Uzbek texts use the curly marks
 * ‘ and ’ for different purposes, and neither ends the string as a straight quote would.
 */
export const portionText = copyTable({
  total: [
    'Goods at your point',
    'Товары вашей точки',
    'Молҳои нуқтаи шумо',
    'Productos de tu punto',
    'Nuqtangizdagi tovarlar',
  ],
  instructions: ['What to do', 'Что нужно сделать', 'Чӣ бояд кард', 'Qué hacer', 'Nima qilish kerak'],
  prepare: [
    'Prepare the goods',
    'Подготовьте товары',
    'Молҳоро тайёр кунед',
    'Prepara los productos',
    'Tovarlarni tayyorlang',
  ],
  handOver: [
    'Hand over to the recipient',
    'Передайте получателю',
    'Ба гиранда супоред',
    'Entrégalos al destinatario',
    'Oluvchiga topshiring',
  ],
  checkCode: [
    'Check the code at handover',
    'При передаче проверьте код',
    'Ҳангоми супоридан рамзро санҷед',
    'Verifica el código al entregar',
    'Topshirishda kodni tekshiring',
  ],
  beforeHandover: [
    'Before handover',
    'Перед передачей',
    'Пеш аз супоридан',
    'Antes de entregar',
    'Topshirishdan oldin',
  ],
  packageDetails: ['Package details', 'Данные пакетов', 'Маълумоти баста', 'Datos del empaque', 'Paket ma’lumotlari'],
  enterPackages: [
    'Enter packages and labels before saving.',
    'Перед сохранением укажите пакеты и метки.',
    'Пеш аз сабт бастаҳо ва тамғаҳоро ворид кунед.',
    'Indica los paquetes y las etiquetas antes de guardar.',
    'Saqlashdan oldin paketlar va yorliqlarni kiriting.',
  ],
  readyForHandover: [
    'Ready for handover',
    'Готово к передаче',
    'Барои супоридан тайёр',
    'Listo para entregar',
    'Topshirishga tayyor',
  ],
  preparedByOther: [
    'Whoever accepted this work prepares the order.',
    'Заказ готовит тот, кто принял эту работу.',
    'Фармоишро касе омода мекунад, ки ин корро қабул кардааст.',
    'El pedido lo prepara quien aceptó este trabajo.',
    'Buyurtmani shu ishni qabul qilgan kishi tayyorlaydi.',
  ],
  history: ['Order history', 'История заказа', 'Таърихи фармоиш', 'Historial del pedido', 'Buyurtma tarixi'],
  orderReady: ['Order ready', 'Заказ готов', 'Фармоиш тайёр аст', 'Pedido listo', 'Buyurtma tayyor'],
});

/**
 * `history` is the short label here, while the key of the same name in `portionText` speaks of the
 * order's history. The two aren't interchangeable.
 */
export const queueCopy = copyTable({
  new: ['New', 'Новые', 'Нав', 'Nuevos', 'Yangi'],
  working: ['In progress', 'В работе', 'Дар кор', 'En curso', 'Jarayonda'],
  history: ['History', 'История', 'Таърих', 'Historial', 'Tarix'],
  today: ['Today', 'Сегодня', 'Имрӯз', 'Hoy', 'Bugun'],
  open: ['Open order', 'Открыть заказ', 'Кушодани фармоиш', 'Abrir pedido', 'Buyurtmani ochish'],
});

/**
 * These are one-word step names. `handover` names the step, whereas `handOver` in `portionText` is
 * an instruction to the person; the keys differ only by a capital letter.
 */
export const preparationStepCopy = copyTable({
  products: ['Products', 'Товары', 'Молҳо', 'Productos', 'Tovarlar'],
  check: ['Check', 'Проверка', 'Санҷиш', 'Revisión', 'Tekshiruv'],
  handover: ['Handover', 'Передача', 'Супоридан', 'Entrega', 'Topshirish'],
});

/**
 * `quality` and `packaging` each pair with a `Help` key that holds the line of advice, so a new
 * entry of this kind needs both keys.
 */
export const preparationSummaryCopy = copyTable({
  title: ['Before handover', 'Перед передачей', 'Пеш аз супоридан', 'Antes de entregar', 'Topshirishdan oldin'],
  quality: ['Product quality', 'Качество товара', 'Сифати мол', 'Calidad del producto', 'Tovar sifati'],
  qualityHelp: [
    'Check freshness and condition',
    'Проверьте свежесть и состояние',
    'Тарутозагӣ ва ҳолатро санҷед',
    'Revisa la frescura y el estado',
    'Yangiligi va holatini tekshiring',
  ],
  packaging: ['Packaging', 'Упаковка', 'Бастабандӣ', 'Empaque', 'Qadoqlash'],
  packagingHelp: [
    'Enter packages and labels',
    'Укажите пакеты и метки',
    'Бастаҳо ва тамғаҳоро ворид кунед',
    'Indica los paquetes y las etiquetas',
    'Paketlar va yorliqlarni kiriting',
  ],
});

/**
 * The wording has to make clear that choosing some goods still rejects the whole portion, and that
 * the selection is only saved as the reason. A translation that hints at partial acceptance would
 * mislead the seller. `cancel` backs out of the rejection and keeps the order; `confirm` is the
 * one that rejects. The limit of 1,000 characters is written out in all five texts of `tooLong`,
 * so a changed limit means editing each of them.
 */
export const unavailableCopy = copyTable({
  heading: [
    'Which goods are unavailable?',
    'Каких товаров нет?',
    'Кадом молҳо нестанд?',
    '¿Qué productos no están disponibles?',
    'Qaysi tovarlar yo‘q?',
  ],
  explanation: [
    'This rejects your whole portion. Selected items and the note are saved as a reason, not a partial acceptance.',
    'Вы отклоняете всю свою часть заказа. Выбранные товары и примечание сохранятся как причина отказа; это не частичное принятие.',
    'Шумо тамоми қисми фармоиши худро рад мекунед. Молҳои интихобшуда ва шарҳ ҳамчун сабаб сабт мешаванд; ин қабули қисман нест.',
    'Esto rechaza toda tu parte del pedido. Los productos elegidos y la nota se guardan como motivo, no como aceptación parcial.',
    'Buyurtmadagi o‘z qismingizni to‘liq rad etasiz. Tanlangan tovarlar va izoh sabab sifatida saqlanadi; bu qisman qabul qilish emas.',
  ],
  note: ['Reason / note', 'Причина / примечание', 'Сабаб / шарҳ', 'Motivo / nota', 'Sabab / izoh'],
  confirm: [
    'Reject this portion',
    'Отклонить эту часть заказа',
    'Рад кардани ин қисми фармоиш',
    'Rechazar esta parte',
    'Bu qismni rad etish',
  ],
  cancel: ['Keep the order', 'Оставить заказ', 'Фармоишро нигоҳ доштан', 'Conservar el pedido', 'Buyurtmani qoldirish'],
  tooLong: [
    'The reason must fit 1,000 characters.',
    'Причина должна уместиться в 1000 знаков.',
    'Сабаб бояд аз 1000 аломат зиёд набошад.',
    'El motivo no debe superar los 1000 caracteres.',
    'Sabab 1000 belgidan oshmasligi kerak.',
  ],
});
