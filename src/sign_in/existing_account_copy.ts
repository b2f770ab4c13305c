import type { AppLanguage } from '../localisation/languages';

/** Names the way to an account that exists already. */
export const existingAccountText: Readonly<Record<AppLanguage, string>> = {
  en: 'I already have an account',
  ru: 'У меня уже есть аккаунт',
  tg: 'Ман аллакай ҳисоб дорам',
  'es-419': 'Ya tengo una cuenta',
  uz: 'Mening hisobim bor',
};

/** Says where the way to an existing account is; each language quotes its own label. */
export const existingAccountEntryHint: Readonly<Record<AppLanguage, string>> = {
  en: 'Already registered? Tap “I already have an account”. You do not need to create another account.',
  ru: 'Уже регистрировались? Нажмите «У меня уже есть аккаунт». Создавать ещё один не нужно.',
  tg: 'Аллакай ба қайд гирифта шудаед? «Ман аллакай ҳисоб дорам»-ро пахш кунед. Ҳисоби дигар кушодан лозим нест.',
  'es-419': '¿Ya te registraste? Toca “Ya tengo una cuenta”. No necesitas crear otra.',
  uz: 'Avval roʻyxatdan oʻtganmisiz? “Mening hisobim bor” tugmasini bosing. Yangi hisob ochish shart emas.',
};
