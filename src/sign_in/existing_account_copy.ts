import type { AppLanguage } from '../localisation/languages';

type ExistingAccountCopy = {
  /** The way to an account that exists already. */
  existing: string;
  /** Says where that way is; quotes `existing`. */
  hint: string;
  network: string;
};

export const existingAccountCopy: Readonly<Record<AppLanguage, ExistingAccountCopy>> = {
  en: {
    existing: 'I already have an account',
    hint: 'Already registered? Tap “I already have an account”. You do not need to create another account.',
    network: 'We could not connect right now. Please try again.',
  },
  ru: {
    existing: 'У меня уже есть аккаунт',
    hint: 'Уже регистрировались? Нажмите «У меня уже есть аккаунт». Создавать ещё один не нужно.',
    network: 'Сейчас не удалось подключиться. Попробуйте ещё раз.',
  },
  tg: {
    existing: 'Ман аллакай ҳисоб дорам',
    hint: 'Аллакай ба қайд гирифта шудаед? «Ман аллакай ҳисоб дорам»-ро пахш кунед. Ҳисоби дигар кушодан лозим нест.',
    network: 'Ҳоло пайваст шудан нашуд. Лутфан бори дигар кӯшиш кунед.',
  },
  'es-419': {
    existing: 'Ya tengo una cuenta',
    hint: '¿Ya te registraste? Toca “Ya tengo una cuenta”. No necesitas crear otra.',
    network: 'No pudimos conectarnos en este momento. Inténtalo de nuevo.',
  },
  uz: {
    existing: 'Mening hisobim bor',
    hint: 'Avval roʻyxatdan oʻtganmisiz? “Mening hisobim bor” tugmasini bosing. Yangi hisob ochish shart emas.',
    network: 'Hozir ulanib boʻlmadi. Qaytadan urinib koʻring.',
  },
};
