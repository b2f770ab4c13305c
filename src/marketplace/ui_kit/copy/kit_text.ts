/*
 * Keeps the wording for retrying an action, for giving up the wait for its result, and for the
 * product, place and photo steps, behind a reader made by copyTable. A caller passes a language
 * and one of the literal keys and gets one text back.
 */
import { copyTable } from './copy_table';

/**
 * A new row needs its five texts in the order English, Russian, Tajik, Spanish, Uzbek.
 * copy_table.test.ts rejects a Spanish or Uzbek text of several words that merely repeats the
 * English.
 */
export const kitText = copyTable({
  retryOriginal: ['Retry', 'Повторить', 'Такрор', 'Reintentar', 'Qayta urinish'],
  closeWait: ['Close wait', 'Закрыть ожидание', 'Бастани интизорӣ', 'Cerrar espera', 'Kutishni yopish'],
  noRecord: [
    'The server has no record of this action.',
    'На сервере нет записи об этом действии.',
    'Дар сервер сабти ин амал нест.',
    'El servidor no tiene registro de esta acción.',
    'Serverda bu amal qayd etilmagan.',
  ],
  closeWaitWarning: [
    'The action may still have gone through. Nothing will be sent again: check the result before you repeat it.',
    'Действие всё же могло выполниться. Повторной отправки не будет: проверьте результат, прежде чем повторять.',
    'Амал шояд иҷро шуда бошад. Ҳеҷ чиз дубора фиристода намешавад: пеш аз такрор натиҷаро санҷед.',
    'Es posible que la acción se haya realizado. No se enviará nada de nuevo: revisa el resultado antes de repetirla.',
    'Amal bajarilgan bo‘lishi ham mumkin. Hech narsa qayta yuborilmaydi: takrorlashdan oldin natijani tekshiring.',
  ],
  demoBundle: [
    '1 bunch: 25 g parsley + 25 g dill · Demo',
    '1 пучок: 25 г петрушки + 25 г укропа · Демо',
    '1 бандча: 25 г ҷаъфарӣ + 25 г шибит · Демо',
    '1 manojo: 25 g de perejil + 25 g de eneldo · Demo',
    '1 bog‘lam: 25 g petrushka + 25 g shivit · Demo',
  ],
  stepProduct: ['Product', 'Товар', 'Мол', 'Producto', 'Tovar'],
  stepPlace: ['Place', 'Место', 'Ҷой', 'Lugar', 'Joy'],
  stepPhoto: ['Photo', 'Фото', 'Акс', 'Foto', 'Rasm'],
});
