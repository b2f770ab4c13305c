/*
 * Holds the wording of the passwordless access panel in five languages, one full set of strings
 * for each. The component picks a set by its `language` at render, with no fallback to another.
 * The strings have no placeholders: the phone number and the support code are drawn as texts of
 * their own beside them.
 */
import type { AppLanguage } from '../../localisation/languages';

/**
 * A field added here must be filled in for every language before the code compiles.
 */
type PasswordlessAccessCopy = {
  /**
   * Serves three times: as the text above the field, as its accessible name and as an argument for
   * its placeholder.
   */
  phone: string;
  /** Sends the first request. */
  start: string;
  /**
   * Shown with or without a stored request; pressing it also cancels one that is still live.
   */
  password: string;
  /**
   * Title for PENDING and UNSENT, and until the first status arrives, so it must also suit a
   * request that hasn't been sent.
   */
  waiting: string;
  /** Stands above the code that the person reads out. */
  shareCode: string;
  /**
   * Title for APPROVED and CONSUMED. The person still has to press `signIn` below it.
   */
  confirmed: string;
  signIn: string;
  /**
   * Offered only while the request is PENDING or APPROVED.
   */
  cancel: string;
  expired: string;
  /**
   * Shared by CANCELLED and REJECTED, so it can't say who ended the request.
   */
  refused: string;
  /**
   * Pressing it only clears the ended request and brings back the form; `start` then sends the new
   * one.
   */
  newRequest: string;
  /**
   * The one text for every failure, of a press or of a background refresh, as the state keeps only
   * a flag and no cause. It goes away with the next action or successful refresh.
   */
  failed: string;
  /** Sends a request that the server doesn't know yet. */
  send: string;
  /**
   * Stands under the number field, so it shows only without a stored request.
   */
  hint: string;
  /**
   * Gives way to `backLabel` when the parent passes one.
   */
  back: string;
  /** All that shows while the app is in the background. */
  cover: string;
};

/**
 * Keyed by AppLanguage, so a language added there fails to compile until it has a set here.
 * 'es-419' needs its quotes because of the hyphen.
 */
export const passwordlessAccessCopy: Readonly<Record<AppLanguage, PasswordlessAccessCopy>> = {
  en: {
    phone: 'Phone number',
    start: 'Continue without password',
    password: 'Sign in with password',
    waiting: 'Confirming access',
    shareCode: 'Share this request code with support. Access will appear here after review.',
    confirmed: 'Access confirmed',
    signIn: 'Sign in',
    cancel: 'Cancel request',
    expired: 'Request expired',
    refused: 'Access not confirmed',
    newRequest: 'New request',
    failed: 'Could not continue. Check the phone number and connection.',
    send: 'Send request',
    hint: 'For an account without a configured password.',
    back: 'Back',
    cover: 'Return to sign in to continue.',
  },
  ru: {
    phone: 'Номер телефона',
    start: 'Продолжить без пароля',
    password: 'Войти с паролем',
    waiting: 'Подтверждаем доступ',
    shareCode: 'Сообщите этот код запроса поддержке. После проверки доступ появится здесь.',
    confirmed: 'Доступ подтверждён',
    signIn: 'Войти',
    cancel: 'Отменить запрос',
    expired: 'Срок запроса истёк',
    refused: 'Доступ не подтверждён',
    newRequest: 'Новый запрос',
    failed: 'Не удалось продолжить. Проверьте номер телефона и подключение.',
    send: 'Отправить запрос',
    hint: 'Для аккаунта, у которого не задан пароль.',
    back: 'Назад',
    cover: 'Вернитесь ко входу, чтобы продолжить.',
  },
  tg: {
    phone: 'Рақами телефон',
    start: 'Бе парол давом додан',
    password: 'Бо парол ворид шудан',
    waiting: 'Дастрасӣ тасдиқ мешавад',
    shareCode: 'Ин коди дархостро ба дастгирӣ гӯед. Пас аз санҷиш дастрасӣ дар ин ҷо пайдо мешавад.',
    confirmed: 'Дастрасӣ тасдиқ шуд',
    signIn: 'Ворид шудан',
    cancel: 'Бекор кардани дархост',
    expired: 'Муҳлати дархост гузашт',
    refused: 'Дастрасӣ тасдиқ нашуд',
    newRequest: 'Дархости нав',
    failed: 'Давом додан нашуд. Рақами телефон ва пайвастро санҷед.',
    send: 'Фиристодани дархост',
    hint: 'Барои ҳисобе, ки парол надорад.',
    back: 'Бозгашт',
    cover: 'Барои давом додан ба воридшавӣ баргардед.',
  },
  uz: {
    phone: 'Telefon raqami',
    start: 'Parolsiz davom etish',
    password: 'Parol bilan kirish',
    waiting: 'Kirish tasdiqlanmoqda',
    shareCode: 'Bu soʻrov kodini yordam xizmatiga ayting. Tekshiruvdan soʻng ruxsat shu yerda koʻrinadi.',
    confirmed: 'Kirish tasdiqlandi',
    signIn: 'Kirish',
    cancel: 'Soʻrovni bekor qilish',
    expired: 'Soʻrov muddati tugadi',
    refused: 'Kirish tasdiqlanmadi',
    newRequest: 'Yangi soʻrov',
    failed: 'Davom etib boʻlmadi. Telefon raqami va aloqani tekshiring.',
    send: 'Soʻrovni yuborish',
    hint: 'Parol oʻrnatilmagan hisob uchun.',
    back: 'Orqaga',
    cover: 'Davom etish uchun kirish oynasiga qayting.',
  },
  'es-419': {
    phone: 'Número de teléfono',
    start: 'Continuar sin contraseña',
    password: 'Entrar con contraseña',
    waiting: 'Confirmando el acceso',
    shareCode: 'Comparte este código de solicitud con soporte. El acceso aparecerá aquí después de la revisión.',
    confirmed: 'Acceso confirmado',
    signIn: 'Iniciar sesión',
    cancel: 'Cancelar solicitud',
    expired: 'La solicitud venció',
    refused: 'Acceso no confirmado',
    newRequest: 'Nueva solicitud',
    failed: 'No se pudo continuar. Revisa el número de teléfono y la conexión.',
    send: 'Enviar solicitud',
    hint: 'Para una cuenta sin contraseña configurada.',
    back: 'Atrás',
    cover: 'Vuelve al inicio de sesión para continuar.',
  },
};
