import { phoneFullText } from '../../localisation/failure_text';
import type { AppLanguage } from '../../localisation/languages';
import type { MapPackInstallStage } from '../download/download_progress';

type MapInstallCopy = Readonly<
  Record<MapPackInstallStage, string> & {
    slow: string;
    /** How much is there, in megabytes. */
    bytes: string;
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
  },
  ru: {
    catalog: 'Подготовка',
    map: 'Карта и маршруты',
    verify: 'Завершаем подготовку',
    graph: 'Карта и маршруты',
    slow: 'Загрузка идёт дольше обычного. Не запускайте её заново.',
    bytes: '{written} из {expected} МБ',
  },
  tg: {
    catalog: 'Омодасозӣ',
    map: 'Харита ва масирҳо',
    verify: 'Омодасозӣ ба охир мерасад',
    graph: 'Харита ва масирҳо',
    slow: 'Боргирӣ дертар тӯл мекашад. Онро аз нав оғоз накунед.',
    bytes: '{written} аз {expected} МБ',
  },
  'es-419': {
    catalog: 'Preparando',
    map: 'Mapa e indicaciones',
    verify: 'Terminando la preparación',
    graph: 'Mapa e indicaciones',
    slow: 'La descarga está tardando más. No la inicies de nuevo.',
    bytes: '{written} de {expected} MB',
  },
  uz: {
    catalog: 'Tayyorlanmoqda',
    map: 'Xarita va yo‘nalishlar',
    verify: 'Tayyorlash yakunlanmoqda',
    graph: 'Xarita va yo‘nalishlar',
    slow: 'Yuklab olish odatdagidan uzoq davom etmoqda. Uni qaytadan boshlamang.',
    bytes: '{expected} MB dan {written} MB',
  },
};

/** What a failed download says. Also on a full phone the network may be the cause. */
export const downloadFailureText = (language: AppLanguage, text: string, isPhoneAlmostFull: boolean): string =>
  isPhoneAlmostFull ? `${text} ${phoneFullText[language]}` : text;
