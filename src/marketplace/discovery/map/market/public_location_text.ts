/*
 * Holds the words of the location code reader in two tables, one for the general look and one for
 * buyers. Each entry lists the same text in English, Russian, Tajik, Spanish and Uzbek, in that
 * order. Nothing but the position tells the languages apart, so a new entry needs all five in the
 * same order. In the shopping look the reader takes `guidance`, `read` and `asof` from the buyer
 * table and its other words from the first, so these three keys must exist in both.
 */
import { copyTable } from '../../../ui_kit/copy/copy_table';

/**
 * `closed`, `open` and `unknown` answer one question, and `stale` replaces any of them once the
 * answer's time is over. `open` therefore speaks of the moment of the read, not of now. `error`
 * covers a malformed code, a code of another market and a failed read alike, so it names no single
 * cause. `denied` sends the user to typing, which works because the code field stays on the card
 * while the camera is open. `guidance` matches the answer's schema, which refuses a location that
 * authorizes arrival, membership, payment or handoff.
 */
export const publicLocationText = copyTable({
  title: [
    'Market location QR',
    'QR-код места на рынке',
    'Рамзи QR-и ҷой дар бозор',
    'QR de ubicación del mercado',
    'Bozordagi joy QR kodi',
  ],
  code: [
    'Public location code',
    'Публичный код места',
    'Рамзи оммавии ҷой',
    'Código público de ubicación',
    'Joyning ochiq kodi',
  ],
  read: [
    'Read this market’s location',
    'Прочитать место на этом рынке',
    'Хондани ҷой дар ин бозор',
    'Leer la ubicación de este mercado',
    'Shu bozordagi joyni o‘qish',
  ],
  camera: [
    'Scan a location QR',
    'Сканировать QR-код места',
    'Скан кардани рамзи QR-и ҷой',
    'Escanear un QR de ubicación',
    'Joy QR kodini skanerlash',
  ],
  close: ['Close camera', 'Закрыть камеру', 'Пӯшидани камера', 'Cerrar cámara', 'Kamerani yopish'],
  permission: ['Allow camera', 'Разрешить камеру', 'Иҷозат ба камера', 'Permitir cámara', 'Kameraga ruxsat berish'],
  denied: [
    'Camera access is unavailable. Type the code instead.',
    'Камера недоступна. Введите код вручную.',
    'Камера дастрас нест. Рамзро дастӣ нависед.',
    'No hay acceso a la cámara. Escribe el código.',
    'Kamera mavjud emas. Kodni qo‘lda kiriting.',
  ],
  guidance: [
    'An orienting label only. It confirms no arrival, membership, payment or handoff.',
    'Это только ориентир. Он не подтверждает прибытие, членство, оплату или передачу.',
    'Ин танҳо нишона аст. Он расидан, узвият, пардохт ё супориданро тасдиқ намекунад.',
    'Es solo una referencia. No confirma llegada, membresía, pago ni entrega.',
    'Bu faqat mo‘ljal. U yetib kelish, a’zolik, to‘lov yoki topshirishni tasdiqlamaydi.',
  ],
  error: [
    'This location could not be confirmed in the selected market. Read again.',
    'Не удалось подтвердить это место на выбранном рынке. Прочитайте код ещё раз.',
    'Ин ҷой дар бозори интихобшуда тасдиқ нашуд. Рамзро аз нав хонед.',
    'No se pudo confirmar esta ubicación en el mercado elegido. Léela de nuevo.',
    'Bu joy tanlangan bozorda tasdiqlanmadi. Kodni qayta o‘qing.',
  ],
  asof: [
    'Directory read at',
    'Справочник прочитан',
    'Маълумотнома хонда шуд',
    'Directorio leído el',
    'Ma’lumotnoma o‘qilgan vaqt',
  ],
  stale: [
    'Last known location. Read again for current access.',
    'Последние известные данные о месте. Прочитайте код снова, чтобы проверить доступ.',
    'Маълумоти охирини маълум. Барои санҷиши дастрасӣ рамзро аз нав хонед.',
    'Última ubicación conocida. Léela de nuevo para ver el acceso actual.',
    'Joy haqidagi oxirgi ma’lumot. Kirishni tekshirish uchun kodni qayta o‘qing.',
  ],
  closed: ['Access is closed.', 'Проход закрыт.', 'Роҳ баста аст.', 'El acceso está cerrado.', 'Kirish yopiq.'],
  unknown: [
    'Access is not confirmed.',
    'Доступ не подтверждён.',
    'Дастрасӣ тасдиқ нашудааст.',
    'El acceso no está confirmado.',
    'Kirish tasdiqlanmagan.',
  ],
  open: [
    'Reviewed access is open as of this read.',
    'На момент проверки проход открыт.',
    'Ҳангоми санҷиш роҳ кушода аст.',
    'El acceso revisado está abierto al momento de esta consulta.',
    'Tekshiruv paytida kirish ochiq.',
  ],
});

/** What a buyer reads instead, in the shopping look. */
export const buyerPlaceText = copyTable({
  map: [
    'Landmarks, entrances and passages',
    'Ориентиры, входы и проходы',
    'Нишонаҳо, даромадгоҳҳо ва гузаргоҳҳо',
    'Puntos de referencia, entradas y pasillos',
    'Mo‘ljallar, kirish joylari va yo‘laklar',
  ],
  guidance: [
    'This code helps find a market location. Collecting an order requires a separate code.',
    'Этот код помогает найти место на рынке. Для получения заказа нужен отдельный код.',
    'Ин рамз барои ёфтани ҷой дар бозор аст. Барои гирифтани фармоиш рамзи алоҳида лозим аст.',
    'Este código ayuda a encontrar un lugar del mercado. Para recoger un pedido se necesita otro código.',
    'Bu kod bozordagi joyni topishga yordam beradi. Buyurtmani olish uchun alohida kod kerak.',
  ],
  asof: ['Checked', 'Проверено', 'Санҷида шуд', 'Verificado', 'Tekshirildi'],
  read: ['Find location', 'Найти место', 'Ёфтани ҷой', 'Buscar ubicación', 'Joyni topish'],
});
