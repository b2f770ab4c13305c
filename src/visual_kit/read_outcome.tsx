import type { ReactNode } from 'react';
import { connectionFailedText, failureText } from '../localisation/failure_text';
import { useLanguagePreference } from '../localisation/language_preference';
import { OrvaErrorCard } from './error_card';

type OutcomeProps = {
  /** The latest read has failed. */
  failure: { error?: unknown } | null;
  title?: string;
  /** Said when the failure has no words for a person. */
  fallback?: string;
  hint?: string;
  onRetry: () => void;
  /** What was read, null until a read has succeeded. */
  rows?: readonly unknown[] | null;
  /** The empty text. */
  children?: ReactNode;
};

/** What a read from the server leaves to say beside its rows: that it failed, or, once one has succeeded, that there are none. */
export function OrvaReadOutcome({ failure, title, fallback, hint, onRetry, rows, children }: OutcomeProps) {
  const { t, language } = useLanguagePreference();
  if (!failure) return rows?.length === 0 ? children : null;
  const text = failureText(failure.error, fallback ?? connectionFailedText[language], language);
  return (
    <OrvaErrorCard
      title={title === text ? undefined : title}
      text={text}
      hint={hint ?? t('menu.tapToRetry')}
      onPress={onRetry}
    />
  );
}
