import { formatClock24, formatDateTime, formatLongDate, formatWeekdayTime, readMoment, wallTime } from './dates';
import type { AppLanguage } from './languages';

const afternoon = new Date(2026, 4, 5, 14, 5);
const midnight = new Date(2026, 11, 31, 0, 3);

test.each<[AppLanguage, string, string, string, string]>([
  ['en', 'May 5, 2026, 2:05 PM', 'Dec 31, 2026, 12:03 AM', 'Tue, May 5, 02:05 PM', '5 May 2026'],
  ['ru', '5 мая 2026 г., 14:05', '31 дек. 2026 г., 0:03', 'вт, 5 мая, 14:05', '5 мая 2026'],
  ['tg', '5 май 2026, 14:05', '31 дек 2026, 0:03', 'сшб, 5 май, 14:05', '5 май 2026'],
  ['es-419', '5 may 2026, 2:05 p.m.', '31 dic 2026, 12:03 a.m.', 'mar, 5 may, 02:05 p.m.', '5 de mayo de 2026'],
  ['uz', '5-may, 2026, 14:05', '31-dek, 2026, 0:03', 'sesh, 5-may, 14:05', '5 may 2026'],
])('%s writes dates in its own words and order', (language, dateTime, atMidnight, weekdayTime, longDate) => {
  expect(formatDateTime(afternoon, language)).toBe(dateTime);
  expect(formatDateTime(midnight, language)).toBe(atMidnight);
  expect(formatWeekdayTime(afternoon, language)).toBe(weekdayTime);
  expect(formatLongDate(wallTime(afternoon), language)).toBe(longDate);
});

test('a padded date keeps its width', () => {
  expect(formatDateTime(afternoon, 'en', { padded: true })).toBe('May 05, 2026, 02:05 PM');
});

test('a moment shows the wall clock of the named zone, also past midnight there', () => {
  const moment = readMoment('2026-05-31T19:00:30.123456Z') as Date;
  const wall = wallTime(moment, 'Asia/Dushanbe');
  expect([formatLongDate(wall, 'ru'), formatClock24(wall), wall.weekday]).toEqual(['1 июня 2026', '00:00', 1]);
  expect(() => wallTime(moment, 'Mars/Base')).toThrow(RangeError);
});

test.each(['soon', '', null, 5, '2026-02-30T10:00:00Z', '2026-13-01', '2026-05-05 10:60'])(
  '%p names no moment',
  (value) => {
    expect(readMoment(value)).toBeNull();
  },
);
