import { z } from 'zod';

/** Day 1 is Monday; the times are "HH:MM" as somebody typed them. */
export const dayHours = z.object({ day: z.number(), opens: z.string(), closes: z.string() });
export type DayHours = z.infer<typeof dayHours>;

export const WEEK = [1, 2, 3, 4, 5, 6, 7];

export const withoutDay = (hours: readonly DayHours[], day: number): DayHours[] =>
  hours.filter((entry) => entry.day !== day);

export const withDay = (hours: readonly DayHours[], entry: DayHours): DayHours[] =>
  [...withoutDay(hours, entry.day), entry].sort((one, other) => one.day - other.day);
