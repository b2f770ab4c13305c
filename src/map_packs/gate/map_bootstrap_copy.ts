import type { AppLanguage } from '../../localisation/languages';

/** Beside what the marketplace's screens share. */
const en = {
  missing: 'Download the map and directions together once.',
  download: 'Download map and directions',
  unavailable: 'A map for this place is not available yet.',
  checkFailed: 'The map check could not finish. Check your connection and try again.',
  checkAgain: 'Check again',
};

export type MapBootstrapCopyKey = keyof typeof en;

export const mapBootstrapCopy: Readonly<Record<AppLanguage, Readonly<Record<MapBootstrapCopyKey, string>>>> = {
  en,
  ru: {
    missing: 'Скачайте карту вместе с маршрутами один раз.',
    download: 'Скачать карту и маршруты',
    unavailable: 'Карты этого места пока нет.',
    checkFailed: 'Не удалось проверить карту. Проверьте интернет и попробуйте ещё раз.',
    checkAgain: 'Проверить снова',
  },
  tg: {
    missing: 'Харита ва масирҳоро як бор якҷоя боргирӣ кунед.',
    download: 'Боргирии харита ва масирҳо',
    unavailable: 'Харитаи ин ҷой ҳоло нест.',
    checkFailed: 'Санҷиши харита ба охир нарасид. Интернетро санҷед ва боз кӯшиш кунед.',
    checkAgain: 'Боз санҷидан',
  },
  'es-419': {
    missing: 'Descarga el mapa y las indicaciones juntos una sola vez.',
    download: 'Descargar mapa e indicaciones',
    unavailable: 'Todavía no hay un mapa de este lugar.',
    checkFailed: 'No se pudo terminar de revisar el mapa. Revisa tu conexión e intenta de nuevo.',
    checkAgain: 'Revisar de nuevo',
  },
  uz: {
    missing: 'Xarita va yo‘nalishlarni bir marta birga yuklab oling.',
    download: 'Xarita va yo‘nalishlarni yuklash',
    unavailable: 'Bu joyning xaritasi hozircha yo‘q.',
    checkFailed: 'Xaritani tekshirib bo‘lmadi. Internet aloqasini tekshirib, qayta urinib ko‘ring.',
    checkAgain: 'Qayta tekshirish',
  },
};

const countryNames: Readonly<Record<string, Readonly<Record<AppLanguage, string>> | undefined>> = {
  RU: { en: 'Russia', ru: 'Россия', tg: 'Русия', 'es-419': 'Rusia', uz: 'Rossiya' },
  TJ: { en: 'Tajikistan', ru: 'Таджикистан', tg: 'Тоҷикистон', 'es-419': 'Tayikistán', uz: 'Tojikiston' },
  UZ: { en: 'Uzbekistan', ru: 'Узбекистан', tg: 'Ӯзбекистон', 'es-419': 'Uzbekistán', uz: 'O‘zbekiston' },
  US: { en: 'United States', ru: 'США', tg: 'ИМА', 'es-419': 'Estados Unidos', uz: 'AQSH' },
};

/** The country's name, or its code where none is known. */
export const countryLabel = (code: string, language: AppLanguage): string => countryNames[code]?.[language] ?? code;
