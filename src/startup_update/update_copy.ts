import type { AppLanguage } from '../localisation/languages';

type UpdateCopy = { title: string; body: string; update: string; later: string; failed: string };

export const updateCopy: Record<AppLanguage, UpdateCopy> = {
  en: {
    title: 'Update available',
    body: 'A new version is ready. Download the APK and confirm installation on your phone.',
    update: 'Update',
    later: 'Later',
    failed: 'Could not open the download. Try again or choose Later.',
  },
  ru: {
    title: 'Доступно обновление',
    body: 'Готова новая версия. Скачайте APK и подтвердите установку на телефоне.',
    update: 'Обновить',
    later: 'Позже',
    failed: 'Не удалось открыть загрузку. Повторите попытку или нажмите «Позже».',
  },
  tg: {
    title: 'Навсозӣ дастрас аст',
    body: 'Версияи нав омода аст. APK-ро боргирӣ кунед ва насбро дар телефон тасдиқ кунед.',
    update: 'Навсозӣ',
    later: 'Баъдтар',
    failed: 'Боргирӣ кушода нашуд. Боз кӯшиш кунед ё «Баъдтар»-ро интихоб кунед.',
  },
  'es-419': {
    title: 'Actualización disponible',
    body: 'Hay una nueva versión. Descarga el APK y confirma la instalación en tu teléfono.',
    update: 'Actualizar',
    later: 'Más tarde',
    failed: 'No se pudo abrir la descarga. Inténtalo de nuevo o elige Más tarde.',
  },
  uz: {
    title: 'Yangilanish mavjud',
    body: 'Yangi versiya tayyor. APK faylini yuklab oling va telefonda o‘rnatishni tasdiqlang.',
    update: 'Yangilash',
    later: 'Keyinroq',
    failed: 'Yuklab olish ochilmadi. Qayta urinib ko‘ring yoki Keyinroq tugmasini bosing.',
  },
};
