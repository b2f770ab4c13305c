/*
 * Holds the wording of the preferred-shopper card in five languages. The card asks for a text by
 * language and key, and the position inside an entry is all that ties a text to its language.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each entry runs English, Russian, Tajik, Spanish, Uzbek. A new entry has to keep that order and
 * length, since a swapped or left-out text would shift the ones behind it to a wrong language
 * without any label here showing it.
 */
export const sellerPreferenceCopy = copyTable({
  title: [
    'Preferred market agents',
    'Избранные сборщики рынка',
    'Ҷамъоварандагони интихобии бозор',
    'Agentes de mercado preferidos',
    'Tanlangan bozor yig‘uvchilari',
  ],
  introduction: [
    'A preference for this trading point. Work still requires normal eligibility and acceptance.',
    'Предпочтение для этой торговой точки. Для работы по-прежнему нужны обычный допуск и согласие.',
    'Афзалият барои ҳамин нуқтаи савдо. Барои кор ҳамоно иҷозат ва розигии муқаррарӣ лозим аст.',
    'Una preferencia para este punto de venta. El trabajo sigue requiriendo la habilitación y la aceptación habituales.',
    'Shu savdo nuqtasi uchun afzallik. Ish uchun baribir odatdagi ruxsat va rozilik kerak.',
  ],
  choose: ['Choose', 'Выбрать', 'Интихоб кардан', 'Elegir', 'Tanlash'],
  remove: [
    'Remove preference',
    'Убрать из избранных',
    'Аз интихобшудаҳо хориҷ кардан',
    'Quitar la preferencia',
    'Tanlanganlardan olib tashlash',
  ],
  unavailable: [
    'Currently busy or unavailable',
    'Сейчас занят или недоступен',
    'Ҳоло банд ё дастнорас аст',
    'Ocupado o no disponible por ahora',
    'Hozir band yoki ishda emas',
  ],
  unknown: [
    'The action result is still unknown',
    'Результат действия пока неизвестен',
    'Натиҷаи амал ҳанӯз маълум нест',
    'Aún no se conoce el resultado de la acción',
    'Amal natijasi hali noma’lum',
  ],
});
