/*
 * Holds the buyer's labels in five languages and looks one up by language and key. The English
 * table sets the keys: their type is derived from it, and the other tables are checked against
 * that type. A forgotten translation is thus a type error and not a gap on the screen. If a
 * language has no table at run time, the lookup uses the English one.
 */
import type { AppLanguage } from '../localisation/languages';

/**
 * A new label starts here; the type check then asks for it in each of the other languages. It also
 * serves as the fallback, so it stands apart from the table below.
 */
const english = {
  profile: 'Buyer profile',
  browse: 'Browse products',
  about: 'About shopping',
  personal: 'Personal details',
  contact: 'Confirm phone',
  addresses: 'Delivery addresses',
  photo: 'Optional photo',
  birth: 'Date of birth (optional, YYYY-MM-DD)',
  addressHelp:
    'Save a city, street, building or landmark and delivery instructions. Apartment details are optional. Choose and confirm the exact location on the map.',
  photoHelp: 'A profile photo is optional. It does not verify your identity.',
};

/**
 * Follows the English table by itself: renaming a label there makes each use of the old key a type
 * error.
 */
export type BuyerTextKey = keyof typeof english;

/**
 * A language added to AppLanguage needs a table here before the code compiles. The fallback
 * replaces a whole table, not a single text: 'ru' with 'photo' gives 'Фото по желанию', while a
 * stored language unknown to this table would give 'Optional photo'.
 */
const texts: Readonly<Record<AppLanguage, Readonly<Record<BuyerTextKey, string>>>> = {
  en: english,
  ru: {
    profile: 'Профиль покупателя',
    browse: 'Смотреть товары',
    about: 'О покупках',
    personal: 'Личные данные',
    contact: 'Подтвердить телефон',
    addresses: 'Адреса доставки',
    photo: 'Фото по желанию',
    birth: 'Дата рождения (необязательно, ГГГГ-ММ-ДД)',
    addressHelp:
      'Сохраните город, улицу, дом или ориентир и указания для доставки. Квартиру указывать необязательно. Выберите и подтвердите точное место на карте.',
    photoHelp: 'Фото профиля добавлять необязательно. Оно не подтверждает вашу личность.',
  },
  tg: {
    profile: 'Профили харидор',
    browse: 'Дидани молҳо',
    about: 'Дар бораи харид',
    personal: 'Маълумоти шахсӣ',
    contact: 'Тасдиқи телефон',
    addresses: 'Суроғаҳои расонидан',
    photo: 'Акс (ихтиёрӣ)',
    birth: 'Санаи таваллуд (ихтиёрӣ, СССС-ММ-РР)',
    addressHelp:
      'Шаҳр, кӯча, бино ё нишона ва дастури расониданро нигоҳ доред. Навиштани хонадон ҳатмӣ нест. Ҷои дақиқро дар харита интихоб ва тасдиқ кунед.',
    photoHelp: 'Акси профил ҳатмӣ нест. Он шахсияти шуморо тасдиқ намекунад.',
  },
  'es-419': {
    profile: 'Perfil de comprador',
    browse: 'Ver productos',
    about: 'Acerca de las compras',
    personal: 'Datos personales',
    contact: 'Confirmar teléfono',
    addresses: 'Direcciones de entrega',
    photo: 'Foto opcional',
    birth: 'Fecha de nacimiento (opcional, AAAA-MM-DD)',
    addressHelp:
      'Guarda la ciudad, la calle, el edificio o un punto de referencia y las instrucciones de entrega. Los datos del departamento son opcionales. Elige y confirma la ubicación exacta en el mapa.',
    photoHelp: 'La foto de perfil es opcional. No verifica tu identidad.',
  },
  uz: {
    profile: 'Xaridor profili',
    browse: 'Mahsulotlarni koʻrish',
    about: 'Xaridlar haqida',
    personal: 'Shaxsiy maʼlumotlar',
    contact: 'Telefonni tasdiqlash',
    addresses: 'Yetkazib berish manzillari',
    photo: 'Surat (ixtiyoriy)',
    birth: 'Tugʻilgan sana (ixtiyoriy, YYYY-OO-KK)',
    addressHelp:
      'Shahar, koʻcha, uy yoki moʻljalni va yetkazib berish boʻyicha koʻrsatmalarni saqlang. Xonadonni koʻrsatish shart emas. Aniq joyni xaritada tanlab, tasdiqlang.',
    photoHelp: 'Profil surati ixtiyoriy. U shaxsingizni tasdiqlamaydi.',
  },
};

/** Labels of the buyer's profile, shell and onboarding. */
export const buyerText = (language: AppLanguage, key: BuyerTextKey): string => (texts[language] ?? english)[key];
