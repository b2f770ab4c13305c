/*
 * Gives the texts of the order page by row number instead of by name. The table is private to the
 * module, and orderSurfaceText is the one way in: it turns the number into a string key and passes
 * it to the reader that copyTable built at load. The numbers are therefore a contract with the
 * callers, who see no names that would reveal a mistake.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from './copy_table';

/**
 * Add new rows at the end. Inserting one in the middle and renumbering the rest would shift the
 * texts under callers that keep their old numbers, and the compiler would not notice, since any
 * number is accepted. Each row keeps the order English, Russian, Tajik, Spanish, Uzbek.
 */
const read = copyTable<string>({
  0: ['Your order', 'Ваш заказ', 'Фармоиши шумо', 'Tu pedido', 'Buyurtmangiz'],
  1: ['Delivery', 'Доставка', 'Расонидан', 'Entrega', 'Yetkazish'],
  2: ['Personal pickup', 'Самовывоз', 'Худ гирифтан', 'Recogida en persona', 'Olib ketish'],
  3: ['Receiving the order', 'Получение заказа', 'Қабули фармоиш', 'Recepción del pedido', 'Buyurtmani qabul qilish'],
  4: ['Order received', 'Заказ получен', 'Фармоиш гирифта шуд', 'Pedido recibido', 'Buyurtma qabul qilindi'],
  5: [
    'Goods are being prepared',
    'Товары готовятся',
    'Мол омода мешавад',
    'Se están preparando los productos',
    'Tovarlar tayyorlanmoqda',
  ],
  6: [
    'Sellers are collecting your goods.',
    'Продавцы собирают ваши товары.',
    'Фурӯшандагон молҳои шуморо ҷамъ мекунанд.',
    'Los vendedores están reuniendo tus productos.',
    'Sotuvchilar tovarlaringizni yig‘moqda.',
  ],
  7: [
    'The courier has your order',
    'Заказ у курьера',
    'Фармоиш дар дасти курйер аст',
    'El repartidor tiene tu pedido',
    'Buyurtmangiz kuryerda',
  ],
  8: [
    'To the receiving place',
    'К месту получения',
    'Ба ҷойи қабул',
    'Hacia el lugar de entrega',
    'Qabul qilish joyiga',
  ],
  9: ['Courier', 'Курьер', 'Курйер', 'Repartidor', 'Kuryer'],
  10: [
    'Assigned participant',
    'Назначенный участник',
    'Иштирокчии таъиншуда',
    'Participante asignado',
    'Tayinlangan ishtirokchi',
  ],
  11: ['Receiving place', 'Место получения', 'Ҷойи қабул', 'Lugar de entrega', 'Qabul qilish joyi'],
  12: ['Arrival time', 'Время прибытия', 'Вақти расидан', 'Hora de llegada', 'Yetib kelish vaqti'],
  13: ['Not yet determined', 'Пока не определено', 'Ҳанӯз муайян нест', 'Aún sin definir', 'Hali aniqlanmagan'],
  14: [
    'How to receive your order',
    'Как получить заказ',
    'Фармоишро чӣ тавр гиред',
    'Cómo recibir tu pedido',
    'Buyurtmani qanday olish mumkin',
  ],
  15: ['Order details', 'Детали заказа', 'Тафсилоти фармоиш', 'Detalles del pedido', 'Buyurtma tafsilotlari'],
  16: ['Goods collected', 'Товары собраны', 'Мол ҷамъ шуд', 'Productos reunidos', 'Tovarlar yig‘ildi'],
  17: ['Recipient', 'Получатель', 'Гиранда', 'Destinatario', 'Oluvchi'],
  18: [
    'You · Receipt code required',
    'Вы · Нужен код получения',
    'Шумо · Рамзи қабул лозим',
    'Tú · Se requiere el código de recepción',
    'Siz · Qabul kodi kerak',
  ],
  19: [
    'Show the code only when receiving your order.',
    'Показывайте код только при получении заказа.',
    'Рамзро танҳо ҳангоми гирифтани фармоиш нишон диҳед.',
    'Muestra el código solo al recibir tu pedido.',
    'Kodni faqat buyurtmani olayotganda ko‘rsating.',
  ],
  20: ['Total', 'Итого', 'Ҳамагӣ', 'Total', 'Jami'],
  21: ['Goods and history', 'Товары и история', 'Мол ва таърих', 'Productos e historial', 'Tovarlar va tarix'],
});

/**
 * The index must be a whole number from 0 to 21, the rows that exist. It becomes text because the
 * table is typed with string keys: 4 turns into '4', which in English reads 'Order received'.
 */
export const orderSurfaceText = (language: AppLanguage, index: number): string => read(language, String(index));
