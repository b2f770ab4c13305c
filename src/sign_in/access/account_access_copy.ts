/*
 * Holds the sign-in and password texts in five languages and chooses which of them explains a
 * failed call. The English object fixes the set of keys, the other languages are checked against
 * it by type, and one table joins them by language. A failure is first reduced to a key, from its
 * detail and then from its status; only after that does the language decide the words. A screen
 * can therefore keep the key in its state and look the text up again when the language changes,
 * while accountAccessErrorCopy does both steps at once. There is no shared mutable state here: the
 * same failure and flag lead to the same key.
 */
import { failureDetail, failureStatus } from '../../core_api/api_failure';
import { connectionFailedText } from '../../localisation/failure_text';
import type { AppLanguage } from '../../localisation/languages';
import { existingAccountText } from '../existing_account_copy';

/**
 * The source of the keys, so a new text starts here and must then be added to the other four
 * objects. `existing` and `network` come from shared tables and are changed there. Some texts
 * depend on each other by hand: `invalid` points to the label in `forgot`, and `unavailable`
 * quotes `help`, so renaming either label means rewriting the sentence that sends people to it.
 * The limits in `requirements`, 4 and 15, are also plain words repeated in each language; nothing
 * here computes them from a rule.
 */
const en = {
  existing: existingAccountText.en,
  network: connectionFailedText.en,
  title: 'Account access',
  login: 'Sign in',
  manage: 'Password and recovery',
  phone: 'Phone number',
  phoneHint: 'Include the country code, for example +1 234 567 8901.',
  password: 'Password',
  forgot: 'Forgot password?',
  help: 'Help signing in',
  back: 'Back',
  next: 'Next',
  create: 'Choose a password',
  confirm: 'Repeat your password',
  current: 'Enter your current password',
  requirements:
    'Use 4–15 characters. It cannot be only spaces. Numbers, uppercase letters and special characters are optional.',
  mismatch: 'The passwords do not match. Try entering it again.',
  show: 'Show password',
  hide: 'Hide password',
  save: 'Save',
  code: 'Recovery code',
  enterCode: 'Enter your recovery code',
  saveCode: 'Save your recovery code',
  codeHelp: 'It helps you sign in if you forget your password. Keep it somewhere safe and do not share it.',
  copy: 'Copy code',
  copied: 'Code copied',
  saved: 'I saved the code',
  ready: 'Sign-in is protected',
  change: 'Change password',
  changeHelp: 'Other phones will need to sign in again. Your previous recovery code will stop working.',
  recoveryHelp: "Enter your account's phone number and the code you saved when setting up sign-in.",
  supportHelp:
    'If you never set a password, or lost both your password and code, contact ORVA support. We will need to check that the account belongs to you. You do not need a new account.',
  retry: 'Try again',
  invalid: 'Could not sign in. Check your phone number and password, or tap Forgot password.',
  invalidCode: 'Check your phone number and recovery code. A code that has already been used will not work.',
  wait: 'Too many attempts. Wait a little and try again.',
  unavailable: 'We could not continue. Open Help signing in.',
  uncertain:
    'We could not confirm the save. Try signing in with your new password. If it does not work, your previous password or code may still be valid.',
  loading: 'Checking…',
  preparing: 'Saving…',
  required: 'Complete all fields.',
  changed: 'Password saved',
  replacement: 'This is your new code. It replaces your previous one.',
  protected: 'Return to the app to continue.',
  intro: 'Set a password to sign in to this same account on another phone.',
};

/**
 * Keys come from the English object and values are plain strings, so a translation may say
 * anything but may not leave a key out or add one of its own. For example, adding `expired` to
 * `en` alone stops the type check at `ru`, `tg`, `uz` and `es419` until each has it. It also types
 * the result of accountAccessErrorKey, so a key removed from `en` while still returned there is an
 * error too.
 */
export type AccountAccessCopy = Record<keyof typeof en, string>;

/**
 * Addresses the reader with a capital «Вы» and «Ваш» throughout; new texts should keep to that.
 * The quoted names in `invalid` and `unavailable` repeat `forgot` and `help` letter for letter,
 * question mark included.
 */
const ru: AccountAccessCopy = {
  existing: existingAccountText.ru,
  network: connectionFailedText.ru,
  title: 'Доступ к аккаунту',
  login: 'Войти',
  manage: 'Пароль и восстановление',
  phone: 'Номер телефона',
  phoneHint: 'Укажите код страны, например +1 234 567 8901.',
  password: 'Пароль',
  forgot: 'Забыли пароль?',
  help: 'Помощь со входом',
  back: 'Назад',
  next: 'Далее',
  create: 'Придумайте пароль',
  confirm: 'Повторите пароль',
  current: 'Введите текущий пароль',
  requirements: 'От 4 до 15 символов, но не одни пробелы. Цифры, заглавные буквы и специальные символы необязательны.',
  mismatch: 'Пароли не совпадают. Введите ещё раз.',
  show: 'Показать пароль',
  hide: 'Скрыть пароль',
  save: 'Сохранить',
  code: 'Код восстановления',
  enterCode: 'Введите код восстановления',
  saveCode: 'Сохраните код восстановления',
  codeHelp: 'Он поможет войти, если Вы забудете пароль. Храните его в надёжном месте и никому не сообщайте.',
  copy: 'Скопировать код',
  copied: 'Код скопирован',
  saved: 'Код записан, продолжить',
  ready: 'Вход защищён',
  change: 'Сменить пароль',
  changeHelp: 'На других телефонах придётся войти заново. Прежний код восстановления перестанет действовать.',
  recoveryHelp: 'Введите номер телефона аккаунта и код, который Вы сохранили при настройке входа.',
  supportHelp:
    'Если Вы никогда не задавали пароль или потеряли и пароль, и код, обратитесь в поддержку ORVA. Нам нужно будет убедиться, что аккаунт принадлежит Вам. Новый аккаунт не нужен.',
  retry: 'Повторить',
  invalid: 'Не удалось войти. Проверьте номер телефона и пароль или нажмите «Забыли пароль?».',
  invalidCode: 'Проверьте номер телефона и код восстановления. Уже использованный код не подойдёт.',
  wait: 'Слишком много попыток. Немного подождите и попробуйте снова.',
  unavailable: 'Не удалось продолжить. Откройте «Помощь со входом».',
  uncertain:
    'Не удалось подтвердить сохранение. Попробуйте войти с новым паролем. Если не получится, возможно, ещё действует прежний пароль или код.',
  loading: 'Проверяем…',
  preparing: 'Сохраняем…',
  required: 'Заполните все поля.',
  changed: 'Пароль сохранён',
  replacement: 'Это Ваш новый код. Он заменяет прежний.',
  protected: 'Вернитесь в приложение, чтобы продолжить.',
  intro: 'Задайте пароль, чтобы входить в этот же аккаунт на другом телефоне.',
};

/**
 * The sample number in `phoneHint` starts with +992 here, not with +1 as in English, so the hint
 * is adapted and not merely translated. In `invalid` and `unavailable` the ending «-ро» stands
 * outside the quotation marks, which keeps the quoted label identical to the one on the button.
 */
const tg: AccountAccessCopy = {
  existing: existingAccountText.tg,
  network: connectionFailedText.tg,
  title: 'Дастрасӣ ба ҳисоб',
  login: 'Ворид шудан',
  manage: 'Парол ва барқарорсозӣ',
  phone: 'Рақами телефон',
  phoneHint: 'Рақамро бо коди кишвар нависед, масалан +992 90 123 4567.',
  password: 'Парол',
  forgot: 'Паролро фаромӯш кардед?',
  help: 'Кӯмак барои воридшавӣ',
  back: 'Бозгашт',
  next: 'Давом',
  create: 'Пароли нав созед',
  confirm: 'Паролро такрор кунед',
  current: 'Пароли ҳозираро ворид кунед',
  requirements: 'Аз 4 то 15 аломат, аммо на танҳо фосила. Рақам, ҳарфи калон ва аломатҳои махсус ҳатмӣ нестанд.',
  mismatch: 'Паролҳо мувофиқ наомаданд. Бори дигар ворид кунед.',
  show: 'Нишон додани парол',
  hide: 'Пинҳон кардани парол',
  save: 'Нигоҳ доштан',
  code: 'Коди барқарорсозӣ',
  enterCode: 'Коди барқарорсозиро ворид кунед',
  saveCode: 'Коди барқарорсозиро нигоҳ доред',
  codeHelp:
    'Агар паролро фаромӯш кунед, ин код барои ворид шудан кӯмак мекунад. Онро дар ҷои боэътимод нигоҳ доред ва ба касе нагӯед.',
  copy: 'Нусхабардории код',
  copied: 'Код нусхабардорӣ шуд',
  saved: 'Кодро нигоҳ доштам',
  ready: 'Воридшавӣ ҳифз шудааст',
  change: 'Иваз кардани парол',
  changeHelp: 'Дар телефонҳои дигар аз нав ворид шудан лозим мешавад. Коди барқарорсозии пештара дигар кор намекунад.',
  recoveryHelp: 'Рақами телефони ҳисоб ва кодеро, ки ҳангоми танзими воридшавӣ нигоҳ дошта будед, ворид кунед.',
  supportHelp:
    'Агар ҳеҷ гоҳ парол насохта бошед ё ҳам парол ва ҳам кодро гум карда бошед, ба дастгирии ORVA муроҷиат кунед. Мо бояд санҷем, ки ҳисоб аз они шумост. Ҳисоби нав лозим нест.',
  retry: 'Такрор кардан',
  invalid: 'Ворид шудан нашуд. Рақами телефон ва паролро санҷед ё «Паролро фаромӯш кардед?»-ро пахш кунед.',
  invalidCode: 'Рақами телефон ва коди барқарорсозиро санҷед. Коди истифодашуда дигар кор намекунад.',
  wait: 'Кӯшишҳо аз ҳад зиёданд. Каме интизор шавед ва бори дигар кӯшиш кунед.',
  unavailable: 'Давом додан нашуд. «Кӯмак барои воридшавӣ»-ро кушоед.',
  uncertain:
    'Нигоҳдорӣ тасдиқ нашуд. Бо пароли нав ворид шуданро санҷед. Агар нашавад, шояд парол ё коди пештара ҳанӯз кор кунад.',
  loading: 'Санҷида мешавад…',
  preparing: 'Нигоҳ дошта мешавад…',
  required: 'Ҳамаи майдонҳоро пур кунед.',
  changed: 'Парол нигоҳ дошта шуд',
  replacement: 'Ин коди нави шумост. Он ҷои коди пештараро мегирад.',
  protected: 'Барои давом додан ба барнома баргардед.',
  intro: 'Парол созед, то дар телефони дигар ба ҳамин ҳисоб ворид шавед.',
};

/**
 * The letter oʻ is written with the character ʻ and not with a straight apostrophe, which would
 * end these single-quoted strings early. Quoted labels use curly quotation marks for the same
 * practical reason: they need no escaping. The sample number starts with +998.
 */
const uz: AccountAccessCopy = {
  existing: existingAccountText.uz,
  network: connectionFailedText.uz,
  title: 'Hisobga kirish',
  login: 'Kirish',
  manage: 'Parol va tiklash',
  phone: 'Telefon raqami',
  phoneHint: 'Raqamni davlat kodi bilan yozing, masalan +998 90 123 4567.',
  password: 'Parol',
  forgot: 'Parolni unutdingizmi?',
  help: 'Kirishda yordam',
  back: 'Orqaga',
  next: 'Keyingisi',
  create: 'Parol oʻylab toping',
  confirm: 'Parolni takrorlang',
  current: 'Joriy parolni kiriting',
  requirements:
    '4 tadan 15 tagacha belgi, faqat boʻshliqdan iborat boʻlmasin. Raqam, katta harf va maxsus belgilar shart emas.',
  mismatch: 'Parollar mos kelmadi. Qaytadan kiriting.',
  show: 'Parolni koʻrsatish',
  hide: 'Parolni yashirish',
  save: 'Saqlash',
  code: 'Tiklash kodi',
  enterCode: 'Tiklash kodini kiriting',
  saveCode: 'Tiklash kodini saqlab qoʻying',
  codeHelp: 'Parolni unutsangiz, u hisobga kirishga yordam beradi. Uni ishonchli joyda saqlang va hech kimga aytmang.',
  copy: 'Kodni nusxalash',
  copied: 'Kod nusxalandi',
  saved: 'Kodni saqlab qoʻydim',
  ready: 'Kirish himoyalangan',
  change: 'Parolni oʻzgartirish',
  changeHelp: 'Boshqa telefonlarda qaytadan kirish kerak boʻladi. Avvalgi tiklash kodi ishlamay qoladi.',
  recoveryHelp: 'Hisobingizning telefon raqamini va kirishni sozlaganda saqlab qoʻygan kodni kiriting.',
  supportHelp:
    'Agar hech qachon parol oʻrnatmagan boʻlsangiz yoki parolni ham, kodni ham yoʻqotgan boʻlsangiz, ORVA yordam xizmatiga murojaat qiling. Hisob sizniki ekanini tekshirishimiz kerak boʻladi. Yangi hisob kerak emas.',
  retry: 'Qayta urinish',
  invalid: 'Kirib boʻlmadi. Telefon raqami va parolni tekshiring yoki “Parolni unutdingizmi?” tugmasini bosing.',
  invalidCode: 'Telefon raqami va tiklash kodini tekshiring. Ishlatilgan kod qayta ishlamaydi.',
  wait: 'Urinishlar juda koʻp. Biroz kutib, qaytadan urinib koʻring.',
  unavailable: 'Davom etib boʻlmadi. “Kirishda yordam” boʻlimini oching.',
  uncertain:
    'Saqlanganini tasdiqlab boʻlmadi. Yangi parol bilan kirib koʻring. Boʻlmasa, avvalgi parol yoki kod hali ham amal qilayotgan boʻlishi mumkin.',
  loading: 'Tekshirilmoqda…',
  preparing: 'Saqlanmoqda…',
  required: 'Barcha maydonlarni toʻldiring.',
  changed: 'Parol saqlandi',
  replacement: 'Bu yangi kodingiz. U avvalgisining oʻrnini bosadi.',
  protected: 'Davom etish uchun ilovaga qayting.',
  intro: 'Boshqa telefonda ham shu hisobga kirish uchun parol oʻrnating.',
};

/**
 * The language code has a hyphen, so it can't be a variable name or follow a dot: the shared
 * tables are read with brackets, and the constant drops the hyphen. The texts use the informal
 * «tú», as in «Ingresa tu contraseña actual», unlike the formal Russian ones.
 */
const es419: AccountAccessCopy = {
  existing: existingAccountText['es-419'],
  network: connectionFailedText['es-419'],
  title: 'Acceso a la cuenta',
  login: 'Iniciar sesión',
  manage: 'Contraseña y recuperación',
  phone: 'Número de teléfono',
  phoneHint: 'Incluye el código de país, por ejemplo +1 234 567 8901.',
  password: 'Contraseña',
  forgot: '¿Olvidaste tu contraseña?',
  help: 'Ayuda para iniciar sesión',
  back: 'Atrás',
  next: 'Siguiente',
  create: 'Elige una contraseña',
  confirm: 'Repite tu contraseña',
  current: 'Ingresa tu contraseña actual',
  requirements:
    'Usa de 4 a 15 caracteres. No pueden ser solo espacios. Los números, las mayúsculas y los caracteres especiales son opcionales.',
  mismatch: 'Las contraseñas no coinciden. Ingrésala de nuevo.',
  show: 'Mostrar contraseña',
  hide: 'Ocultar contraseña',
  save: 'Guardar',
  code: 'Código de recuperación',
  enterCode: 'Ingresa tu código de recuperación',
  saveCode: 'Guarda tu código de recuperación',
  codeHelp: 'Te ayuda a iniciar sesión si olvidas tu contraseña. Guárdalo en un lugar seguro y no lo compartas.',
  copy: 'Copiar código',
  copied: 'Código copiado',
  saved: 'Ya guardé el código',
  ready: 'Tu acceso está protegido',
  change: 'Cambiar contraseña',
  changeHelp:
    'Tendrás que volver a iniciar sesión en los demás teléfonos. Tu código de recuperación anterior dejará de funcionar.',
  recoveryHelp: 'Ingresa el número de teléfono de tu cuenta y el código que guardaste al configurar el acceso.',
  supportHelp:
    'Si nunca creaste una contraseña, o perdiste la contraseña y el código, contacta al soporte de ORVA. Tendremos que comprobar que la cuenta es tuya. No necesitas una cuenta nueva.',
  retry: 'Reintentar',
  invalid:
    'No se pudo iniciar sesión. Revisa tu número de teléfono y tu contraseña, o toca “¿Olvidaste tu contraseña?”.',
  invalidCode: 'Revisa tu número de teléfono y tu código de recuperación. Un código ya usado no funciona.',
  wait: 'Demasiados intentos. Espera un poco e inténtalo de nuevo.',
  unavailable: 'No pudimos continuar. Abre “Ayuda para iniciar sesión”.',
  uncertain:
    'No pudimos confirmar que se guardó. Intenta iniciar sesión con tu contraseña nueva. Si no funciona, es posible que la contraseña o el código anterior sigan siendo válidos.',
  loading: 'Comprobando…',
  preparing: 'Guardando…',
  required: 'Completa todos los campos.',
  changed: 'Contraseña guardada',
  replacement: 'Este es tu código nuevo. Reemplaza al anterior.',
  protected: 'Vuelve a la app para continuar.',
  intro: 'Crea una contraseña para entrar a esta misma cuenta en otro teléfono.',
};

/**
 * The record type demands an entry for each AppLanguage, so a language added to that type fails
 * the type check here until its texts exist. That is why the lookup in accountAccessErrorCopy
 * needs no fallback language. Four entries use shorthand, where the constant's name is itself the
 * language code: renaming `tg` would change the key as well. Only `es419` is mapped to its code
 * explicitly.
 */
export const mobileAccountAccessCopy: Readonly<Record<AppLanguage, AccountAccessCopy>> = {
  en,
  ru,
  tg,
  uz,
  'es-419': es419,
};

/**
 * The text that tells a person why a call failed. `withCode` is for a recovery with a recovery code.
 * @public
 */
export const accountAccessErrorCopy = (failure: unknown, language: AppLanguage, withCode = false): string =>
  mobileAccountAccessCopy[language][accountAccessErrorKey(failure, withCode)];

/** The key of that text, for a screen whose language may change under it. */
export function accountAccessErrorKey(failure: unknown, withCode = false): keyof AccountAccessCopy {
  // The detail is tested before the status because it is more precise. A failure with status 400
  // and the detail mobile_password_requirements gives `requirements`, which tells the person what
  // to correct; the same 400 without a known detail gives only `unavailable`. A new detail with
  // its own text belongs above the switch.
  const detail = failureDetail(failure);
  if (detail === 'mobile_password_requirements') return 'requirements';
  // Two details share one answer, since the hint with a full sample number helps both with a
  // number that is wrong and with one that lacks its country code.
  if (detail === 'mobile_phone_invalid' || detail === 'mobile_phone_international_required') return 'phoneHint';
  switch (failureStatus(failure)) {
    case 401:
      // The status alone can't tell which secret was refused, so the caller has to say. A 401 from
      // a recovery called with `withCode` true gives `invalidCode`; leaving the flag out would
      // tell the person to check a password they have just said they forgot. Neither text says
      // which of the two entries was wrong.
      return withCode ? 'invalidCode' : 'invalid';
    case 429:
      return 'wait';
    // These three fall through to one text that sends the person to the help page, as against
    // `wait` and `network`, which suggest trying again.
    case 400:
    case 403:
    case 409:
      return 'unavailable';
    default:
      // Everything else ends here, so the function returns a key for whatever it is given. That
      // covers a status with no case, such as 404 or 503, as well as a failure without a status.
      // The key `uncertain` is never returned: a screen that wants to say a save may or may not
      // have happened has to choose that key itself.
      return 'network';
  }
}
