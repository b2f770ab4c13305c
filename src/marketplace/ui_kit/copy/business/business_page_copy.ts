/*
 * Holds wording for business forms and page titles in five languages. Each entry is a tuple read
 * by position, in the order English, Russian, Tajik, Spanish, Uzbek, so swapping two positions
 * shows a text to the wrong readers. The two tables go through copyTable, while the one text
 * outside them is picked directly with textIn.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { textIn } from '../../../texts/language_tuple';
import { copyTable } from '../copy_table';

export const additionalActionsText = (language: AppLanguage): string =>
  textIn(['Additional actions', 'Другие действия', 'Амалҳои дигар', 'Más acciones', 'Boshqa amallar'], language);

/**
 * For quantity, Spanish is the fourth position and gives 'Cantidad'. Words that agree between
 * languages, such as 'Plan' in English and Spanish, are still written out, since a left-out entry
 * would shift those after it.
 */
export const businessFormCopy = copyTable({
  country: ['Country', 'Страна', 'Кишвар', 'País', 'Mamlakat'],
  market: ['Market', 'Рынок', 'Бозор', 'Mercado', 'Bozor'],
  pick: [
    'Pick from scans',
    'Сборка по сканам',
    'Ҷамъоварӣ аз рӯи сканҳо',
    'Preparar con escaneos',
    'Skanlar bo‘yicha yig‘ish',
  ],
  plan: ['Plan', 'План', 'Нақша', 'Plan', 'Reja'],
  product: ['Product', 'Товар', 'Мол', 'Producto', 'Tovar'],
  order: ['Order', 'Заказ', 'Фармоиш', 'Pedido', 'Buyurtma'],
  chooseOrder: [
    'Choose an order',
    'Выберите заказ',
    'Фармоишро интихоб кунед',
    'Elige un pedido',
    'Buyurtmani tanlang',
  ],
  choosePlace: ['Choose a place', 'Выберите место', 'Ҷойро интихоб кунед', 'Elige un lugar', 'Joyni tanlang'],
  quantity: ['Quantity', 'Количество', 'Миқдор', 'Cantidad', 'Miqdor'],
  package: [
    'Add package label',
    'Добавить метку пакета',
    'Илова кардани нишони баста',
    'Agregar etiqueta de paquete',
    'Paket yorlig‘ini qo‘shish',
  ],
  result: [
    'Picking result',
    'Результат сборки',
    'Натиҷаи ҷамъоварӣ',
    'Resultado de la preparación',
    'Yig‘ish natijasi',
  ],
  newPlace: ['New place', 'Новое место', 'Ҷойи нав', 'Nuevo lugar', 'Yangi joy'],
  availability: ['Availability', 'Наличие', 'Мавҷудият', 'Disponibilidad', 'Mavjudlik'],
});

/**
 * The keys don't always match the words: partner reads 'Point setup' and unplaced 'Products
 * without a point', so go by the text when choosing one. The translations follow the sense of the
 * page, not the English form; 'Prepare order' is a noun phrase in Russian, and the Spanish for
 * marketPlace says 'Puesto' where newPlace says 'lugar'.
 */
export const businessPageTitle = copyTable({
  create: ['New business', 'Новый бизнес', 'Бизнеси нав', 'Nuevo negocio', 'Yangi biznes'],
  drafts: ['Profile draft', 'Черновик профиля', 'Сиёҳнависи профил', 'Borrador del perfil', 'Profil qoralamasi'],
  location: ['Point location', 'Расположение точки', 'Ҷойгиршавии нуқта', 'Ubicación del punto', 'Nuqta joylashuvi'],
  marketPlace: ['Place at a market', 'Место на рынке', 'Ҷой дар бозор', 'Puesto en un mercado', 'Bozordagi joy'],
  partner: ['Point setup', 'Настройка точки', 'Танзими нуқта', 'Configurar el punto', 'Nuqtani sozlash'],
  unplaced: [
    'Products without a point',
    'Товары без точки',
    'Молҳои бе нуқта',
    'Productos sin punto',
    'Nuqtasiz tovarlar',
  ],
  staff: ['Employee access', 'Доступ сотрудников', 'Дастрасии кормандон', 'Acceso del personal', 'Xodimlar ruxsati'],
  newOrder: ['New order', 'Новый заказ', 'Фармоиши нав', 'Nuevo pedido', 'Yangi buyurtma'],
  prepare: ['Prepare order', 'Сборка заказа', 'Омодасозии фармоиш', 'Preparar pedido', 'Buyurtmani tayyorlash'],
  handoff: ['Hand over order', 'Передача заказа', 'Супоридани фармоиш', 'Entregar pedido', 'Buyurtmani topshirish'],
  history: ['Order history', 'История заказа', 'Таърихи фармоиш', 'Historial del pedido', 'Buyurtma tarixi'],
  chooseProduct: ['Choose product', 'Выбор товара', 'Интихоби мол', 'Elegir producto', 'Tovar tanlash'],
  addProduct: ['Add product', 'Добавить товар', 'Илова кардани мол', 'Agregar producto', 'Tovar qo‘shish'],
  editProduct: ['Edit product', 'Изменить товар', 'Таҳрири мол', 'Editar producto', 'Tovarni tahrirlash'],
});
