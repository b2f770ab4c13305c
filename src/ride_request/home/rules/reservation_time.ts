import type { TranslateText } from '../../../localisation/text_keys';
import type { ReservationPickerColumn, ReservationPickerOptions, ReservationPickerValue } from '../../records';

export const RESERVATION_MINUTE_STEP = 5;
export const RESERVATION_MAX_DAYS_AHEAD = 7;
export const RESERVATION_MIN_LEAD_MS = 600_000;
export const RESERVATION_MAX_LEAD_MS = 604_800_000;
export const RESERVATION_DEFAULT_LEAD_MS = 3_600_000;

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;

const wholeMinute = (ms: number) => Math.floor(ms / MINUTE_MS) * MINUTE_MS;
const readTime = (text: string, nowMs: number) => new Date(Number.isNaN(Date.parse(text)) ? nowMs : text);

const earliestReservation = (nowMs: number) => wholeMinute(nowMs + RESERVATION_MIN_LEAD_MS);

/** Forward onto the picker's grid, then into the bookable week, whose ends are off the grid. */
export function clampReservationDate(date: Date, nowMs: number): Date {
  const minutesToGrid =
    (RESERVATION_MINUTE_STEP - (date.getMinutes() % RESERVATION_MINUTE_STEP)) % RESERVATION_MINUTE_STEP;
  const wanted = wholeMinute(date.getTime()) + minutesToGrid * MINUTE_MS;
  const latest = wholeMinute(nowMs + RESERVATION_MAX_LEAD_MS);
  return new Date(Math.min(Math.max(wanted, earliestReservation(nowMs)), latest));
}

/** The same time, or the picker's next one when it has come too close since it was set. */
export function stillBookableTime(scheduledAt: string, nowMs: number): string {
  const earliest = earliestReservation(nowMs);
  return Date.parse(scheduledAt) < earliest
    ? clampReservationDate(new Date(earliest), nowMs).toISOString()
    : scheduledAt;
}

export const defaultReservationTime = (nowMs: number): string =>
  clampReservationDate(new Date(nowMs + RESERVATION_DEFAULT_LEAD_MS), nowMs).toISOString();

export const getStartOfLocalDay = (date: Date): Date => new Date(date.getFullYear(), date.getMonth(), date.getDate());

export function getReservationDayOffset(date: Date, nowMs: number): number {
  const days = (getStartOfLocalDay(date).getTime() - getStartOfLocalDay(new Date(nowMs)).getTime()) / DAY_MS;
  return Math.min(Math.max(Math.round(days), 0), RESERVATION_MAX_DAYS_AHEAD);
}

export function formatReservationDayLabel(offset: number, t: TranslateText): string {
  if (offset === 0) return t('reservations.today');
  return offset === 1 ? t('reservations.tomorrow') : t('reservations.daysFromNow').replaceAll('{count}', `${offset}`);
}

export function buildReservationPickerOptions(t: TranslateText): ReservationPickerOptions {
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const column = (name: ReservationPickerColumn, count: number, step: number, label: (value: number) => string) =>
    Array.from({ length: count }, (_, index) => index * step).map((value) => ({
      key: `${name}-${value}`,
      label: label(value),
      value,
    }));
  return {
    dayOptions: column('day', RESERVATION_MAX_DAYS_AHEAD + 1, 1, (offset) => formatReservationDayLabel(offset, t)),
    hourOptions: column('hour', 24, 1, twoDigits),
    minuteOptions: column('minute', 60 / RESERVATION_MINUTE_STEP, RESERVATION_MINUTE_STEP, twoDigits),
  };
}

export function reservationPickerValue(scheduledAt: string, nowMs: number): ReservationPickerValue {
  const time = readTime(scheduledAt, nowMs);
  return { day: getReservationDayOffset(time, nowMs), hour: time.getHours(), minute: time.getMinutes() };
}

export function applyReservationPickerValue(
  scheduledAt: string,
  column: ReservationPickerColumn,
  value: number,
  nowMs: number,
): string {
  const time = readTime(scheduledAt, nowMs);
  const today = new Date(nowMs);
  // Counted in the calendar: the day on which the clocks change isn't 24 hours long.
  if (column === 'day') time.setFullYear(today.getFullYear(), today.getMonth(), today.getDate() + value);
  else if (column === 'hour') time.setHours(value);
  else time.setMinutes(value);
  return clampReservationDate(time, nowMs).toISOString();
}
