import { failureText, isUnanswered } from '../core_api/api_failure';

/** What a person reads of a failed request: the missing network in their language, else its own message, else the text of `key`. */
export const shownFailureText = (error: unknown, t: (key: string) => string, key: string): string =>
  isUnanswered(error) ? t('auth.networkErrorTitle') : failureText(error, t(key));
