import type { AppLanguage } from '../../../localisation/languages';
import { deviceLocales } from '../../../platform/locale';
import { Value } from '../../ui_kit/controls/value';
import { orderDate } from '../../ui_kit/format/order_presentation';

/** A time of the server in the phone's zone; nothing without one. */
export function Instant({ title, at, language }: { title: string; at?: string | null; language: AppLanguage }) {
  return at ? <Value title={title} value={orderDate(at, language, deviceLocales.timeZone())} /> : null;
}
