import type { AppLanguage } from './languages';

/** A moment as the clock on the wall shows it. Months count from 1, weekdays from 0 for Sunday. */
export type WallTime = Readonly<{
  year: number;
  month: number;
  day: number;
  weekday: number;
  hour: number;
  minute: number;
}>;

type DateWords = Readonly<{
  months: readonly string[];
  shortMonths: readonly string[];
  shortWeekdays: readonly string[];
  dayAndMonth: (day: string, month: string) => string;
  withYear: (dayAndMonth: string, year: number) => string;
  halves?: readonly [am: string, pm: string];
}>;

const words = (text: string) => text.split(' ');

// The phone's engine and the browsers know Tajik and Uzbek badly, so no date here comes from the engine's own names.
// Months stand as they do beside a day: in Russian in the genitive.
const dateWords: Record<AppLanguage, DateWords> = {
  en: {
    months: words('January February March April May June July August September October November December'),
    shortMonths: words('Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'),
    shortWeekdays: words('Sun Mon Tue Wed Thu Fri Sat'),
    dayAndMonth: (day, month) => `${month} ${day}`,
    withYear: (date, year) => `${date}, ${year}`,
    halves: ['AM', 'PM'],
  },
  ru: {
    months: words('января февраля марта апреля мая июня июля августа сентября октября ноября декабря'),
    shortMonths: words('янв. февр. мар. апр. мая июн. июл. авг. сент. окт. нояб. дек.'),
    shortWeekdays: words('вс пн вт ср чт пт сб'),
    dayAndMonth: (day, month) => `${day} ${month}`,
    withYear: (date, year) => `${date} ${year} г.`,
  },
  tg: {
    months: words('январ феврал март апрел май июн июл август сентябр октябр ноябр декабр'),
    shortMonths: words('янв фев мар апр май июн июл авг сен окт ноя дек'),
    shortWeekdays: words('яшб дшб сшб чшб пшб ҷмъ шнб'),
    dayAndMonth: (day, month) => `${day} ${month}`,
    withYear: (date, year) => `${date} ${year}`,
  },
  'es-419': {
    months: words('enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre'),
    shortMonths: words('ene feb mar abr may jun jul ago sept oct nov dic'),
    shortWeekdays: words('dom lun mar mié jue vie sáb'),
    dayAndMonth: (day, month) => `${day} ${month}`,
    withYear: (date, year) => `${date} ${year}`,
    halves: ['a.m.', 'p.m.'],
  },
  uz: {
    months: words('yanvar fevral mart aprel may iyun iyul avgust sentabr oktabr noyabr dekabr'),
    shortMonths: words('yan fev mar apr may iyn iyl avg sen okt noy dek'),
    shortWeekdays: words('yak dush sesh chor pay jum shan'),
    dayAndMonth: (day, month) => `${day}-${month}`,
    withYear: (date, year) => `${date}, ${year}`,
  },
};

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Engines disagree on a month 13 and a February 30: some make a real date of them. */
function isInCalendar(text: string): boolean {
  const fields = /^(\d{4})-(\d\d)-(\d\d)(?:[T ](\d\d):(\d\d)(?::(\d\d))?)?/i.exec(text);
  if (!fields) return true;
  const [year = 0, month = 0, day = 0, hour, minute, second] = fields.slice(1).map((field) => Number(field ?? 0));
  const daysOfMonth = new Date(Date.UTC(year, month, 0)).getUTCDate();
  const isDay = month >= 1 && month <= 12 && day >= 1 && day <= daysOfMonth;
  return isDay && Number(hour) <= 24 && Number(minute) < 60 && Number(second) < 60;
}

/** The moment that a server's text names, or null. Fractions beyond milliseconds are cut: not every engine reads them. */
export function readMoment(value: unknown): Date | null {
  if (typeof value !== 'string') return null;
  const text = value.trim();
  const moment = new Date(text.replace(/(\.\d{3})\d+/, '$1'));
  return Number.isNaN(moment.getTime()) || !isInCalendar(text) ? null : moment;
}

/** The same in milliseconds. Text that names no moment gives NaN, for which no comparison holds. */
export const instantOf = (value: unknown): number => readMoment(value)?.getTime() ?? Number.NaN;

/** A phone needs milliseconds to make one, and a list of places asks for the same zone again and again. */
const zoneClocks = new Map<string, Intl.DateTimeFormat>();

function zoneClock(timeZone: string): Intl.DateTimeFormat {
  const known = zoneClocks.get(timeZone);
  if (known) return known;
  const made = new Intl.DateTimeFormat('en-US', {
    timeZone,
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    hour12: false,
  });
  zoneClocks.set(timeZone, made);
  return made;
}

/** Milliseconds whose UTC date and time are those of the wall clock in this zone. */
function wallMilliseconds(moment: Date, timeZone: string | undefined): number {
  if (timeZone === undefined) return moment.getTime() - moment.getTimezoneOffset() * 60_000;
  const [month = 0, day, year = 0, hour = 0, minute] = zoneClock(timeZone).format(moment).split(/\D+/).map(Number);
  // Some engines write midnight as hour 24 of the day that begins.
  return Date.UTC(year, month - 1, day, hour % 24, minute);
}

/** In the phone's own time zone, or in the named one; throws a RangeError for a zone that the engine doesn't know. */
export function wallTime(moment: Date, timeZone?: string): WallTime {
  const wall = new Date(wallMilliseconds(moment, timeZone));
  return {
    year: wall.getUTCFullYear(),
    month: wall.getUTCMonth() + 1,
    day: wall.getUTCDate(),
    weekday: wall.getUTCDay(),
    hour: wall.getUTCHours(),
    minute: wall.getUTCMinutes(),
  };
}

/** "14:05" in every language. */
export function formatClock24({ hour, minute }: WallTime): string {
  return `${twoDigits(hour)}:${twoDigits(minute)}`;
}

function formatClock({ hour, minute }: WallTime, language: AppLanguage, padded: boolean): string {
  const halves = dateWords[language].halves;
  const shownHour = halves ? hour % 12 || 12 : hour;
  const time = `${padded ? twoDigits(shownHour) : shownHour}:${twoDigits(minute)}`;
  return halves ? `${time} ${halves[hour < 12 ? 0 : 1]}` : time;
}

/** "02:05 PM", in the phone's time zone. */
export const formatTime = (moment: Date, language: AppLanguage): string =>
  formatClock(wallTime(moment), language, true);

function formatDayAndMonth({ day, month }: WallTime, language: AppLanguage, padded: boolean): string {
  const { dayAndMonth, shortMonths } = dateWords[language];
  return dayAndMonth(padded ? twoDigits(day) : String(day), shortMonths[month - 1] ?? '');
}

type DateOptions = { padded?: boolean };

/** "May 5, 2026", in the phone's time zone. */
export function formatDate(moment: Date, language: AppLanguage, { padded = false }: DateOptions = {}): string {
  const wall = wallTime(moment);
  return dateWords[language].withYear(formatDayAndMonth(wall, language, padded), wall.year);
}

/** "May 5, 2026, 2:05 PM", in the phone's time zone; padded "May 05, 2026, 02:05 PM". */
export function formatDateTime(moment: Date, language: AppLanguage, options: DateOptions = {}): string {
  const time = formatClock(wallTime(moment), language, options.padded === true);
  return `${formatDate(moment, language, options)}, ${time}`;
}

/** A server's moment with its time; what is no moment stands as it came. */
export function formatIsoOrDash(value: string | null | undefined, language: AppLanguage): string {
  const moment = readMoment(value);
  return moment ? formatDateTime(moment, language) : value || '-';
}

/** "Tue, May 5, 02:05 PM", in the phone's time zone. */
export function formatWeekdayTime(moment: Date, language: AppLanguage): string {
  const wall = wallTime(moment);
  const weekday = dateWords[language].shortWeekdays[wall.weekday] ?? '';
  return `${weekday}, ${formatDayAndMonth(wall, language, false)}, ${formatClock(wall, language, true)}`;
}

/** "5 May 2026", in every language with the day first. */
export function formatLongDate({ day, month, year }: WallTime, language: AppLanguage): string {
  return [day, dateWords[language].months[month - 1], year].join(language === 'es-419' ? ' de ' : ' ');
}

/** "May 5, 2026, 14:05" in every language, for beside a picker that counts the hours to 23. */
export function formatDateAnd24Hours(moment: Date, language: AppLanguage): string {
  return `${formatDate(moment, language)}, ${formatClock24(wallTime(moment))}`;
}
