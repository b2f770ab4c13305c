import type { AppLanguage } from '../../localisation/languages';
import type { MapPackInstallStage } from '../download/download_progress';

type MapInstallCopy = Readonly<
  Record<MapPackInstallStage, string> & {
    slow: string;
    /** How much is there, in megabytes. */
    bytes: string;
    /** After a failure's own text: the network may be the cause all the same. */
    almostFull: string;
  }
>;

export const mapInstallCopy: Readonly<Record<AppLanguage, MapInstallCopy>> = {
  en: {
    catalog: 'Preparing',
    map: 'Map and directions',
    verify: 'Finishing preparation',
    graph: 'Map and directions',
    slow: 'Download is taking longer. Do not start it again.',
    bytes: '{written} of {expected} MB',
    almostFull: "The phone is also almost full. Delete what you don't need, such as old videos.",
  },
  ru: {
    catalog: 'Подготовка',
    map: 'Карта и маршруты',
    verify: 'Завершаем подготовку',
    graph: 'Карта и маршруты',
    slow: 'Загрузка идёт дольше обычного. Не запускайте её заново.',
    bytes: '{written} из {expected} МБ',
    almostFull: 'Кроме того, на телефоне почти не осталось места. Удалите ненужное, например старые видео.',
  },
  tg: {
    catalog: 'Омодасозӣ',
    map: 'Харита ва масирҳо',
    verify: 'Омодасозӣ ба охир мерасад',
    graph: 'Харита ва масирҳо',
    slow: 'Боргирӣ дертар тӯл мекашад. Онро аз нав оғоз накунед.',
    bytes: '{written} аз {expected} МБ',
    almostFull: 'Ғайр аз ин, дар телефон қариб ҷой намондааст. Чизҳои нолозимро нест кунед, масалан видеоҳои кӯҳнаро.',
  },
  'es-419': {
    catalog: 'Preparando',
    map: 'Mapa e indicaciones',
    verify: 'Terminando la preparación',
    graph: 'Mapa e indicaciones',
    slow: 'La descarga está tardando más. No la inicies de nuevo.',
    bytes: '{written} de {expected} MB',
    almostFull: 'Además, el teléfono está casi lleno. Borra lo que no necesites, como videos viejos.',
  },
  uz: {
    catalog: 'Tayyorlanmoqda',
    map: 'Xarita va yo‘nalishlar',
    verify: 'Tayyorlash yakunlanmoqda',
    graph: 'Xarita va yo‘nalishlar',
    slow: 'Yuklab olish odatdagidan uzoq davom etmoqda. Uni qaytadan boshlamang.',
    bytes: '{expected} MB dan {written} MB',
    almostFull:
      'Bundan tashqari, telefonda joy deyarli qolmagan. Keraksiz narsalarni, masalan, eski videolarni o‘chiring.',
  },
};

/** What a failed download says. */
export const downloadFailureText = (language: AppLanguage, text: string, isPhoneAlmostFull: boolean): string =>
  isPhoneAlmostFull ? `${text} ${mapInstallCopy[language].almostFull}` : text;
