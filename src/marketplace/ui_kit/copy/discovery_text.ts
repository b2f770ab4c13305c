/*
 * Holds the short texts for new arrivals, their evidence and their corrections, and gives them out
 * through one reader. copyTable runs once, when the module loads, and returns a function that
 * takes a language and a key. copy_table.test.ts finds the module by its one-line import of
 * copyTable and checks the rows that the call receives.
 */
import { copyTable } from './copy_table';

/**
 * Columns stand in the order English, Russian, Tajik, Spanish, Uzbek, and nothing but position
 * marks the language. So discoveryText('ru', 'NEW_ARRIVAL') reads the second entry, 'Новое
 * поступление'. The keys are literal, so the compiler refuses an unknown one and the result is
 * typed as a plain string.
 */
export const discoveryText = copyTable({
  NEW_IN_ORVA: ['New in ORVA', 'Новое в ORVA', 'Нав дар ORVA', 'Nuevo en ORVA', 'ORVA’da yangi'],
  NEW_ARRIVAL: ['New arrival', 'Новое поступление', 'Моли нав омад', 'Recién llegado', 'Yangi keldi'],
  claim: [
    'Confirm a new arrival of this batch',
    'Подтвердить новое поступление этой партии',
    'Тасдиқи омадани ин партияи нав',
    'Confirmar la llegada de este lote',
    'Bu partiya yangi kelganini tasdiqlash',
  ],
  help: [
    'A separate batch and current camera evidence are required. This does not certify freshness.',
    'Нужны отдельная партия и свежее фото с камеры. Это не подтверждение свежести.',
    'Партияи алоҳида ва акси нав аз камера лозим аст. Ин тару тозагиро тасдиқ намекунад.',
    'Se requieren un lote aparte y una foto actual de la cámara. Esto no certifica la frescura.',
    'Alohida partiya va kameradan yangi rasm kerak. Bu tovar yangiligini kafolatlamaydi.',
  ],
  propose: [
    'Suggest a correction for review',
    'Предложить исправление на проверку',
    'Пешниҳоди ислоҳ барои санҷиш',
    'Sugerir una corrección para revisión',
    'Tekshiruvga tuzatish taklif qilish',
  ],
  sellerPrimary: [
    'This source is now published by its Seller.',
    'Теперь этот товар публикует сам продавец.',
    'Акнун ин молро худи фурӯшанда нашр мекунад.',
    'Ahora el propio vendedor publica este producto.',
    'Endi bu tovarni sotuvchining o‘zi e’lon qiladi.',
  ],
  photoReuse: [
    'This photo was used before. Take a new photo; the previous card has not changed.',
    'Это фото уже использовалось. Сделайте новое; прежняя карточка не изменилась.',
    'Ин акс қаблан истифода шудааст. Акси нав гиред; корти пешина тағйир наёфт.',
    'Esta foto ya se usó. Toma una nueva; la ficha anterior no cambió.',
    'Bu rasm avval ishlatilgan. Yangi rasm oling; oldingi kartochka o‘zgarmadi.',
  ],
  clarify: [
    'Choose the physical source before publishing.',
    'Перед публикацией выберите место продажи.',
    'Пеш аз нашр ҷойи фурӯшро интихоб кунед.',
    'Elige el punto de venta antes de publicar.',
    'E’lon qilishdan oldin savdo joyini tanlang.',
  ],
});
