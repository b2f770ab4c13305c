/** Readers for loose data of engines, servers and files: what can't be read is absent, it never fails the whole. */

export type Fields = Readonly<Record<string, unknown>>;

const none: Fields = {};

export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : none);

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Numbers count too; what is absent is the empty text, and so is a record or a list. */
export const trimmed = (value: unknown): string => (typeof value === 'object' ? '' : String(value ?? '').trim());

export const textOrNull = (value: unknown): string | null => textOf(value).trim() || null;

/** Numeric text counts; null and blank text don't. */
export function numberOrNull(value: unknown): number | null {
  if (typeof value === 'string' && value.trim() === '') return null;
  const number = typeof value === 'string' || typeof value === 'number' ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** A negative value is present, as 0. */
export function sizeOrNull(value: unknown): number | null {
  const number = numberOrNull(value);
  return number === null ? null : Math.max(0, number);
}

/** For lengths and times of legs and maneuvers, where engines write null for a stretch of nothing. */
export const stretchOrNull = (value: unknown): number | null =>
  value === null || value === '' ? 0 : sizeOrNull(value);

/** The first of a record's fields that holds something. */
export function firstPresent(fields: Fields, ...names: string[]): unknown {
  return names
    .map((name) => fields[name])
    .find((value) => value != null && !(typeof value === 'string' && !value.trim()));
}

// The third is a dash whose bytes were read in the wrong code page.
const PLACEHOLDERS = ['-', '—', 'вЂ”'.toLowerCase(), 'null', 'none', 'undefined'];

/** The first value that says something, as text. Servers have many ways to write that there is none. */
export const firstText = (values: readonly unknown[]): string | null =>
  values.map(trimmed).find((text) => text !== '' && !PLACEHOLDERS.includes(text.toLowerCase())) ?? null;

/** What a JSON text holds; absent when it is none. */
export function readJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
