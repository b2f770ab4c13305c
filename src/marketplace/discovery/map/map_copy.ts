import { copyTable } from '../../ui_kit/copy/copy_table';

export const mapText = copyTable({
  unavailable: [
    'Map unavailable',
    'Карта недоступна',
    'Харита дастрас нест',
    'Mapa no disponible',
    'Xarita mavjud emas',
  ],
  download: ['Download map', 'Скачать карту', 'Боргирии харита', 'Descargar mapa', 'Xaritani yuklab olish'],
  downloading: [
    'Downloading map…',
    'Карта скачивается…',
    'Харита боргирӣ мешавад…',
    'Descargando mapa…',
    'Xarita yuklanmoqda…',
  ],
  failed: [
    'Could not download the map. Check your connection and retry.',
    'Не удалось скачать карту. Проверьте соединение и повторите.',
    'Харита боргирӣ нашуд. Пайвастро санҷида, такрор кунед.',
    'No se pudo descargar el mapa. Revisa tu conexión y reintenta.',
    'Xaritani yuklab bo‘lmadi. Ulanishni tekshirib, qayta urining.',
  ],
});
