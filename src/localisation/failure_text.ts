import { failureDetail, failureStatus, isRequestFailure } from '../core_api/api_failure';
import type { AppLanguage } from './languages';

/** Said wherever the server couldn't be reached. */
export const connectionFailedText: Readonly<Record<AppLanguage, string>> = {
  en: 'We could not connect right now. Please try again.',
  ru: 'Сейчас не удалось подключиться. Попробуйте ещё раз.',
  tg: 'Ҳоло пайваст шудан нашуд. Лутфан бори дигар кӯшиш кунед.',
  'es-419': 'No pudimos conectarnos en este momento. Inténtalo de nuevo.',
  uz: 'Hozir ulanib boʻlmadi. Qaytadan urinib koʻring.',
};

/** Said after what failed, on a phone that has hardly any room left. */
export const phoneFullText: Readonly<Record<AppLanguage, string>> = {
  en: "The phone is almost full. Delete what you don't need, such as old videos.",
  ru: 'На телефоне почти не осталось места. Удалите ненужное, например старые видео.',
  tg: 'Дар телефон қариб ҷой намондааст. Чизҳои нолозимро нест кунед, масалан видеоҳои кӯҳнаро.',
  'es-419': 'El teléfono está casi lleno. Borra lo que no necesites, como videos viejos.',
  uz: 'Telefonda joy deyarli qolmagan. Keraksiz narsalarni, masalan, eski videolarni o‘chiring.',
};

/** A code is no text for a person. */
export const isSentence = (text: string): boolean => !/^[a-z0-9_]*$/.test(text.trim());

/** With other statuses the server's framework speaks, in English: "Not Found". */
const ANSWERS_TO_A_PERSON: unknown[] = [400, 409, 422];

/**
 * What a person reads of a failure: the server's own sentence about what they sent, or that it couldn't be reached, or
 * else the fallback. The message of the error itself is for developers.
 */
export function failureText(error: unknown, fallback: string, language: AppLanguage): string {
  const status = failureStatus(error);
  const detail = failureDetail(error);
  if (ANSWERS_TO_A_PERSON.includes(status) && typeof detail === 'string' && isSentence(detail)) return detail;
  return status === null && isRequestFailure(error) ? connectionFailedText[language] : fallback;
}
