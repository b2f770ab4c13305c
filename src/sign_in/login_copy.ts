/*
 * Holds the texts for a failed sign-in and for passenger registration, one entry per app language.
 * Nothing is computed here: the reader picks a language and then a text. Both tables are typed
 * over AppLanguage, so a new language has to be added to each before the code compiles. The login
 * screen's test looks for some of the English texts word for word.
 */
import type { AppLanguage } from '../localisation/languages';

/**
 * The first text points to the connection, the second names no cause; the third labels the button
 * for another attempt.
 */
export const passengerSessionRecoveryCopy: Readonly<
  Record<AppLanguage, { retryable: string; unavailable: string; retry: string }>
> = {
  en: {
    retryable: 'Could not sign in. Check your connection.',
    unavailable: 'Could not sign in. Try again.',
    retry: 'Retry',
  },
  ru: {
    retryable: 'Не удалось войти. Проверьте подключение к интернету.',
    unavailable: 'Не удалось войти. Попробуйте ещё раз.',
    retry: 'Повторить',
  },
  tg: {
    retryable: 'Ворид шудан нашуд. Пайвасти интернетро санҷед.',
    unavailable: 'Ворид шудан нашуд. Бори дигар кӯшиш кунед.',
    retry: 'Такрор кардан',
  },
  'es-419': {
    retryable: 'No se pudo iniciar sesión. Revisa tu conexión.',
    unavailable: 'No se pudo iniciar sesión. Inténtalo de nuevo.',
    retry: 'Reintentar',
  },
  uz: {
    retryable: 'Kirib boʻlmadi. Internet aloqasini tekshiring.',
    unavailable: 'Kirib boʻlmadi. Qaytadan urinib koʻring.',
    retry: 'Qayta urinish',
  },
};

export const passengerRegistrationCopy: Readonly<Record<AppLanguage, { action: string; name: string; promo: string }>> =
  {
    en: {
      action: 'Create passenger account',
      name: 'Enter your full name',
      promo:
        'Welcome gift after verification: passengers #1–\u2060100 receive 500 Bonus, #101–\u2060200 receive 250 Bonus, and everyone after receives 100 Bonus.',
    },
    ru: {
      action: 'Создать аккаунт пассажира',
      name: 'Введите имя и фамилию',
      promo:
        'Подарок после проверки: пассажиры №\u00a01–\u2060100 получают 500 бонусов, №\u00a0101–\u2060200\u00a0— 250 бонусов, все следующие — 100 бонусов.',
    },
    tg: {
      action: 'Кушодани ҳисоби мусофир',
      name: 'Ному насаби худро нависед',
      promo:
        'Тӯҳфа пас аз тасдиқ: мусофирони №\u00a01–\u2060100 500 бонус, №\u00a0101–\u2060200 250 бонус ва ҳамаи баъдинаҳо 100 бонус мегиранд.',
    },
    'es-419': {
      action: 'Crear cuenta de pasajero',
      name: 'Escribe tu nombre completo',
      promo:
        'Regalo de bienvenida tras la verificación: los pasajeros n.º 1 a 100 reciben 500 Bonus, del 101 al 200 reciben 250 Bonus y los demás, 100 Bonus.',
    },
    uz: {
      action: 'Yoʻlovchi hisobini ochish',
      name: 'Ism va familiyangizni kiriting',
      promo:
        'Tasdiqlangandan keyin sovgʻa: 1–\u2060100-yoʻlovchilar 500 bonus, 101–\u2060200-yoʻlovchilar 250 bonus, keyingilarning hammasi 100 bonus oladi.',
    },
  };
