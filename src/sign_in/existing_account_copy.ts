import type { AppLanguage } from '../localisation/languages';

type ExistingAccountCopy = {
  /** The way to an account that exists already. */
  existing: string;
  network: string;
};

export const existingAccountCopy: Readonly<Record<AppLanguage, ExistingAccountCopy>> = {
  en: {
    existing: 'I already have an account',
    network: 'We could not connect right now. Please try again.',
  },
  ru: {
    existing: 'У меня уже есть аккаунт',
    network: 'Сейчас не удалось подключиться. Попробуйте ещё раз.',
  },
  tg: {
    existing: 'Ман аллакай ҳисоб дорам',
    network: 'Ҳоло пайваст шудан нашуд. Лутфан бори дигар кӯшиш кунед.',
  },
  'es-419': {
    existing: 'Ya tengo una cuenta',
    network: 'No pudimos conectarnos en este momento. Inténtalo de nuevo.',
  },
  uz: {
    existing: 'Mening hisobim bor',
    network: 'Hozir ulanib boʻlmadi. Qaytadan urinib koʻring.',
  },
};

/** Says where the way to an existing account is; each language quotes its own label. */
export const existingAccountEntryHint: Readonly<Record<AppLanguage, string>> = {
  en: 'Already registered? Tap “I already have an account”. You do not need to create another account.',
  ru: 'Уже регистрировались? Нажмите «У меня уже есть аккаунт». Создавать ещё один не нужно.',
  tg: 'Аллакай ба қайд гирифта шудаед? «Ман аллакай ҳисоб дорам»-ро пахш кунед. Ҳисоби дигар кушодан лозим нест.',
  'es-419': '¿Ya te registraste? Toca “Ya tengo una cuenta”. No necesitas crear otra.',
  uz: 'Avval roʻyxatdan oʻtganmisiz? “Mening hisobim bor” tugmasini bosing. Yangi hisob ochish shart emas.',
};
