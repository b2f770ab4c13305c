import type { ReactNode } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { Translate } from '../copy/language_from_t';

export type CardProps = {
  title?: string | null;
  /** The title is a name that somebody typed, not a code of the server. */
  userText?: boolean;
  children?: ReactNode;
};

export type ButtonProps = {
  title: string | null | undefined;
  onPress?: () => unknown;
  disabled?: boolean;
  /** On an order's page all but what its buyer must do now. */
  secondary?: boolean;
  /** Makes it one of several choices, which is secondary unless it is the chosen one. */
  checked?: boolean;
  /** The title shows exactly as given. */
  literal?: boolean;
  userText?: boolean;
  compact?: boolean;
  /** A buyer page's main action. */
  presentation?: 'primary';
};

export type NoticeProps = {
  text: string | null | undefined;
  /** It counts seconds, which nobody wants read out one by one. */
  ticks?: boolean;
};

export type BlockersProps = {
  /** Codes, and records with a `code` and perhaps `detail.blockers`. */
  values: readonly unknown[] | null | undefined;
  t: Translate;
  audience?: string;
  language?: AppLanguage;
};

export type FieldProps = {
  title: string;
  value: string | number | null | undefined;
  /** Gets the text as typed; an amount goes through `withDecimalPoint` before it is checked or sent. */
  onChange: (text: string) => void;
  number?: boolean;
  multiline?: boolean;
  secret?: boolean;
  /** "date" for a day, true for a day and a time. With `zone` and `timeZone` only the business look reads it. */
  date?: boolean | 'date';
  zone?: boolean;
  timeZone?: string | null;
  compact?: boolean;
  compactLabel?: string;
  /** Shown in place of the value while the field hasn't the focus. */
  displayValue?: string;
  placeholder?: string;
};

export type StatusProps = { value: string | null | undefined; t: Translate };

export type ToggleProps = {
  title: string;
  value: boolean | null | undefined;
  onChange: (value: boolean) => void;
  disabled?: boolean;
};

export type ValueProps = {
  title: string;
  value: unknown;
  /** For a text that must be copied exactly, such as an account or a payment's reference. */
  literal?: boolean;
  /** These three say what the value is; only the business look reads them. */
  zone?: boolean;
  userText?: boolean;
  reason?: boolean;
};

export type HeaderProps = { title?: string; back?: () => void; toolbar?: ReactNode };
