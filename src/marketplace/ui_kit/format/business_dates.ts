import { formatClock24, formatLongDate, readMoment, wallTime } from '../../../localisation/dates';
import type { AppLanguage } from '../../../localisation/languages';
import { businessCopy } from '../copy/business_copy';

type DateIssue = 'dateInvalid' | 'zoneRequired' | 'timeGap' | 'timeFold';

/** With an issue, which is a key of `businessCopy`, the value is the text as it was typed. */
export type DateEdit = Readonly<{ value: string; issue: DateIssue | null }>;

type Zone = string | null | undefined;

const DAY = /^\d{4}-\d{2}-\d{2}$/;
const INSTANT = /^(\d{4}-\d{2}-\d{2})T([01]\d|2[0-3]):[0-5]\d:[0-5]\d(\.\d+)?(Z|[+-]([01]\d|2[0-3]):[0-5]\d)$/;
const TYPED = /^(\d{2})\.(\d{2})\.(\d{4})(?: (\d{2}:\d{2})(?::(\d{2})(\.\d+)?)?\s*(UTC|Z|[+-]\d{2}:\d{2})?)?$/;
const UTC_ZONES = ['UTC', 'Etc/UTC', 'Etc/GMT', 'GMT'];
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const noonOf = (day: string) => readMoment(`${day}T12:00:00Z`);
const isDay = (text: string) => DAY.test(text) && noonOf(text)?.toISOString().slice(0, 10) === text;
const isInstant = (text: string) => isDay(INSTANT.exec(text)?.[1] ?? '');

function isZone(zone: unknown): zone is string {
  if (typeof zone !== 'string' || zone === '' || zone !== zone.trim()) return false;
  try {
    wallTime(new Date(0), zone);
    return true;
  } catch {
    return false;
  }
}

/** Milliseconds east of Greenwich. */
function zoneOffset(instant: number, zone: string): number {
  const { year, month, day, hour, minute } = wallTime(new Date(instant), zone);
  return Date.UTC(year, month - 1, day, hour, minute) - Math.floor(instant / MINUTE) * MINUTE;
}

/** When the zone's clocks show this time: never where they jump forward, twice where they fall back. */
function instantsShowing(wall: string, zone: string): number[] {
  const asUtc = Date.parse(`${wall}Z`);
  const offsets = new Set(Array.from({ length: 17 }, (_, step) => zoneOffset(asUtc + (step * 6 - 48) * HOUR, zone)));
  return [...offsets].filter((offset) => zoneOffset(asUtc - offset, zone) === offset).map((offset) => asUtc - offset);
}

/** Whether the text is a day, or an instant with its offset, as the server takes them. */
export function businessDateReady(text: unknown, dateOnly = false): boolean {
  return typeof text === 'string' && (dateOnly ? isDay(text) : isInstant(text));
}

/** Reads "DD.MM.YYYY HH:MM". A time without an offset is one of the zone's clocks, and is never guessed. */
export function businessDateEdit(typed: string, dateOnly: boolean, zone?: Zone): DateEdit {
  const refuse = (issue: DateIssue): DateEdit => ({ value: typed, issue });
  const take = (value: string): DateEdit =>
    businessDateReady(value, dateOnly) ? { value, issue: null } : refuse('dateInvalid');

  const text = typed.trim();
  if (text === '' || businessDateReady(text, dateOnly)) return { value: typed, issue: null };
  const [, date, month, year, time, seconds = '00', fraction = '', mark] = TYPED.exec(text) ?? [];
  if (!date || dateOnly === Boolean(time)) return refuse('dateInvalid');
  const day = `${year}-${month}-${date}`;
  if (dateOnly) return take(day);

  const wall = `${day}T${time}:${seconds}`;
  if (mark) return take(wall + fraction + (mark === 'UTC' ? 'Z' : mark));
  if (!isInstant(`${wall}Z`)) return refuse('dateInvalid');
  if (!isZone(zone)) return refuse('zoneRequired');
  const [instant, second] = instantsShowing(wall, zone);
  if (instant === undefined) return refuse('timeGap');
  if (second !== undefined) return refuse('timeFold');
  return take(`${new Date(instant).toISOString().slice(0, 19)}${fraction}Z`);
}

export const businessDateChange = (typed: string, dateOnly: boolean, zone?: Zone): string =>
  businessDateEdit(typed, dateOnly, zone).value;

/** A stored value in the form in which it is typed. */
export function businessDateInput(value: unknown): string {
  const text = String(value ?? '');
  const day = text.slice(0, 10).split('-').reverse().join('.');
  if (isDay(text)) return day;
  return isInstant(text) ? `${day} ${text.slice(11).replace(/Z$/, ' UTC')}` : text;
}

function genericZoneName(zone: string, language: AppLanguage): string | undefined {
  try {
    return new Intl.DateTimeFormat(language, { timeZone: zone, timeZoneName: 'longGeneric' })
      .formatToParts(0)
      .find(({ type }) => type === 'timeZoneName')?.value;
  } catch {
    return undefined;
  }
}

/** The zone's name, or, for an instant, its offset then. */
export function businessZoneLabel(zone: unknown, language: AppLanguage, instant?: Date | number): string {
  if (!isZone(zone)) return businessCopy(language, 'zoneRequired');
  if (UTC_ZONES.includes(zone)) return 'UTC';
  const localTime = businessCopy(language, 'localTime');
  if (instant === undefined) return genericZoneName(zone, language) || localTime;
  const offset = zoneOffset(Number(instant), zone);
  return `${localTime} (UTC${offset < 0 ? '−' : '+'}${new Date(Math.abs(offset)).toISOString().slice(11, 16)})`;
}

/** A day, or an instant: by the venue's clocks, which it names, or by the phone's where no venue's zone is known. */
export function businessDate(value: unknown, language: AppLanguage, zone?: Zone): string {
  const text = typeof value === 'string' ? value : '';
  const noon = isDay(text) && noonOf(text);
  if (noon) return formatLongDate(wallTime(noon, 'UTC'), language);
  const moment = isInstant(text) && readMoment(text);
  if (!moment) return businessCopy(language, 'dateUnknown');
  const knownZone = isZone(zone) ? zone : undefined;
  const wall = wallTime(moment, knownZone);
  const shown = `${formatLongDate(wall, language)}, ${formatClock24(wall)}`;
  return knownZone ? `${shown} · ${businessZoneLabel(knownZone, language, moment)}` : shown;
}
