import type { AppLanguage } from '../../../localisation/languages';
import { Value } from '../../ui_kit/controls/value';
import { businessDate } from '../../ui_kit/format/business_dates';

/** A time of the server; nothing without one. */
export function Instant({ title, at, language }: { title: string; at?: string | null; language: AppLanguage }) {
  return at ? <Value title={title} value={businessDate(at, language)} /> : null;
}
