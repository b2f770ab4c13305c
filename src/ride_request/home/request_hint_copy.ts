import type { AppLanguage } from '../../localisation/languages';

const en = {
  starting: 'Connecting…',
  sending: 'Sending your request…',
  recovery: 'Your last request has to be checked first',
  class_checking: 'Looking for cars of this class…',
  class_unavailable: 'No cars of this class. Choose another',
  pilot_checking: 'Checking your ride programs…',
  pilot: 'Choose who pays for this ride',
  bonus_checking: 'Checking your Bonus…',
  bonus: 'Decide about Bonus to continue',
};

/** The line under the request button: why it waits. */
export const requestHintCopy: Record<AppLanguage, typeof en> = {
  en,
  ru: {
    starting: 'Подключаемся…',
    sending: 'Отправляем заказ…',
    recovery: 'Сначала нужно проверить прошлый заказ',
    class_checking: 'Ищем машины этого класса…',
    class_unavailable: 'Машин этого класса нет. Выберите другой',
    pilot_checking: 'Проверяем Ваши программы поездок…',
    pilot: 'Выберите, кто оплатит поездку',
    bonus_checking: 'Проверяем Ваш Bonus…',
    bonus: 'Решите, платить ли через Bonus',
  },
  tg: {
    starting: 'Пайваст мешавем…',
    sending: 'Фармоиш фиристода мешавад…',
    recovery: 'Аввал фармоиши пешинаро санҷидан лозим',
    class_checking: 'Мошинҳои ин синфро меҷӯем…',
    class_unavailable: 'Мошини ин синф нест. Дигарашро интихоб кунед',
    pilot_checking: 'Барномаҳои сафари шуморо месанҷем…',
    pilot: 'Интихоб кунед, ки сафарро кӣ пардохт мекунад',
    bonus_checking: 'Bonus-и шуморо месанҷем…',
    bonus: 'Интихоб кунед: бо Bonus ё бе он',
  },
  'es-419': {
    starting: 'Conectando…',
    sending: 'Enviando tu solicitud…',
    recovery: 'Primero hay que revisar tu última solicitud',
    class_checking: 'Buscando autos de esta categoría…',
    class_unavailable: 'No hay autos de esta categoría. Elige otra',
    pilot_checking: 'Revisando tus programas de viajes…',
    pilot: 'Elige quién paga este viaje',
    bonus_checking: 'Revisando tu Bonus…',
    bonus: 'Decide si usarás Bonus para continuar',
  },
  uz: {
    starting: 'Ulanmoqda…',
    sending: 'Buyurtma yuborilmoqda…',
    recovery: 'Avval oldingi buyurtmani tekshirish kerak',
    class_checking: 'Bu tarifdagi mashinalar qidirilmoqda…',
    class_unavailable: 'Bu tarifda mashina yo‘q. Boshqasini tanlang',
    pilot_checking: 'Safar dasturlaringiz tekshirilmoqda…',
    pilot: 'Safar uchun kim to‘lashini tanlang',
    bonus_checking: 'Bonusingiz tekshirilmoqda…',
    bonus: 'Bonus bilan yoki usiz to‘lashni tanlang',
  },
};
