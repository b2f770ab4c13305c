/*
 * Holds two tables of business wording, one for handing an order over by code and one for waiting,
 * product lists, choosing a point and checking a saved result. The tuples run English, Russian,
 * Tajik, Spanish, Uzbek. In the Uzbek texts ‘ belongs to the letters o‘ and g‘, while ’ is a
 * separate sign, as in 'E’lon'; neither is the plain quote that would end the string.
 */
import { copyTable } from '../copy_table';

/**
 * Together these texts describe a fixed course: ask the recipient for the code from their app,
 * enter it, verify it, then confirm the handover. afterCode presents the last two as separate
 * steps, so a translation must not suggest that a verified code already completes the handover.
 */
export const businessReviewText = copyTable({
  recipientCode: [
    'Code from the recipient’s app',
    'Код из приложения получателя',
    'Рамз аз барномаи гиранда',
    'Código de la app del destinatario',
    'Qabul qiluvchi ilovasidagi kod',
  ],
  enterCode: ['Enter code', 'Введите код', 'Рамзро ворид кунед', 'Ingresa el código', 'Kodni kiriting'],
  verifyPickup: [
    'Verify receiving code',
    'Проверить код получения',
    'Санҷиши рамзи қабул',
    'Verificar el código de recepción',
    'Qabul kodini tekshirish',
  ],
  ready: ['Order prepared', 'Заказ собран', 'Фармоиш омода шуд', 'Pedido preparado', 'Buyurtma tayyorlandi'],
  askCode: [
    'Ask the recipient for their code.',
    'Попросите у получателя его код.',
    'Аз гиранда рамзашро пурсед.',
    'Pídele su código al destinatario.',
    'Qabul qiluvchidan kodini so‘rang.',
  ],
  afterCode: [
    'After verifying the code, confirm the goods handover.',
    'После проверки кода подтвердите передачу товаров.',
    'Пас аз санҷиши рамз супоридани молро тасдиқ кунед.',
    'Después de verificar el código, confirma la entrega de los productos.',
    'Kod tekshirilgach, mahsulotlar topshirilganini tasdiqlang.',
  ],
});

/**
 * Several entries belong together and should be reworded together: receiverPending with its help,
 * choosePoint with its help and action, and resultHelp with readResult. The words all, published
 * and drafts are plural because they describe groups of products. resultHelp asks the reader to
 * look at the saved result before repeating an action, a warning that has to survive in all five
 * languages.
 */
export const businessRefinementText = copyTable({
  receiverPending: ['Order ready', 'Заказ готов', 'Фармоиш тайёр аст', 'Pedido listo', 'Buyurtma tayyor'],
  receiverPendingHelp: [
    'The pickup details will appear here automatically.',
    'Данные о передаче появятся здесь автоматически.',
    'Маълумоти супоридан дар ин ҷо худкор пайдо мешавад.',
    'Los datos del retiro aparecerán aquí automáticamente.',
    'Topshirish tafsilotlari bu yerda avtomatik paydo bo‘ladi.',
  ],
  all: ['All', 'Все', 'Ҳама', 'Todos', 'Barchasi'],
  published: ['Published', 'Опубликованы', 'Нашршуда', 'Publicados', 'E’lon qilingan'],
  drafts: ['Drafts', 'Черновики', 'Сиёҳнависҳо', 'Borradores', 'Qoralamalar'],
  search: ['Find a product', 'Найти товар', 'Ҷустуҷӯи мол', 'Buscar un producto', 'Mahsulot qidirish'],
  clearSearch: ['Clear search', 'Очистить поиск', 'Тоза кардани ҷустуҷӯ', 'Borrar la búsqueda', 'Qidiruvni tozalash'],
  choosePoint: [
    'Choose a point to view products',
    'Выберите точку, чтобы увидеть товары',
    'Барои дидани молҳо нуқтаро интихоб кунед',
    'Elige un punto para ver los productos',
    'Mahsulotlarni ko‘rish uchun nuqtani tanlang',
  ],
  choosePointHelp: [
    'Select one of your available points. Its current products will appear here.',
    'Выберите одну из доступных вам точек. Здесь появятся её товары.',
    'Яке аз нуқтаҳои дастрасатонро интихоб кунед. Молҳои он дар ин ҷо пайдо мешаванд.',
    'Selecciona uno de tus puntos disponibles. Sus productos aparecerán aquí.',
    'Mavjud nuqtalaringizdan birini tanlang. Uning mahsulotlari shu yerda paydo bo‘ladi.',
  ],
  choosePointAction: ['Choose point', 'Выбрать точку', 'Интихоби нуқта', 'Elegir punto', 'Nuqtani tanlash'],
  resultHelp: [
    'Read the saved result before doing anything again.',
    'Прежде чем повторять действие, проверьте сохранённый результат.',
    'Пеш аз такрори амал натиҷаи сабтшударо санҷед.',
    'Revisa el resultado guardado antes de repetir la acción.',
    'Amalni takrorlashdan oldin saqlangan natijani tekshiring.',
  ],
  readResult: ['Check result', 'Проверить результат', 'Санҷиши натиҷа', 'Revisar el resultado', 'Natijani tekshirish'],
});
