import type { AppLanguage } from '../../../localisation/languages';
import { textOf } from '../../../toolkit/lenient_values';
import { findText, type TupleTable } from '../../texts/language_tuple';
import { kitText } from '../copy/kit_text';
import { MISSING } from './labels';
import { amount } from './reads';

const units: TupleTable = {
  kg: ['kg', 'кг', 'кг', 'kg', 'kg'],
  g: ['g', 'г', 'г', 'g', 'g'],
  piece: ['pc.', 'шт.', 'дона', 'pza.', 'dona'],
  pcs: ['pcs.', 'шт.', 'дона', 'pzas.', 'dona'],
  bunch: ['bunch', 'пучок', 'бандча', 'manojo', 'bog‘lam'],
  bundle: ['bundle', 'пучок', 'бандча', 'manojo', 'bog‘lam'],
  pack: ['pack', 'уп.', 'баста', 'paq.', 'qadoq'],
  l: ['L', 'л', 'л', 'L', 'l'],
  ml: ['mL', 'мл', 'мл', 'mL', 'ml'],
};

const DEMO_BUNDLE = '1 bunch = 25 g parsley + 25 g dill · SYNTHETIC DEMO';

/** For every typed amount or quantity, before it is checked or sent: most of our keyboards offer only a comma. */
export const withDecimalPoint = (typed: string): string => typed.replace(',', '.');

export function shoppingUnit(unit: unknown, language: AppLanguage): string {
  const code = textOf(unit).trim();
  return findText(units, code, language) ?? (code || MISSING);
}

export function quantityNumber(quantity: unknown, language: AppLanguage): string {
  const text = String(quantity ?? MISSING);
  return language === 'ru' ? text.replace('.', ',') : text;
}

/** Only the Russian bunch is declined; the other units are abbreviations. */
export function quantityUnit(quantity: unknown, unit: unknown, language: AppLanguage): string {
  if (language !== 'ru' || (unit !== 'bunch' && unit !== 'bundle')) return shoppingUnit(unit, language);
  const digits = String(quantity);
  if (!/^\d+$/.test(digits)) return 'пучка';
  if (/(1\d|[05-9])$/.test(digits)) return 'пучков';
  return digits.endsWith('1') ? 'пучок' : 'пучка';
}

/** Empty for goods of a kind that this build doesn't know: they have no quantity. */
export const quantityText = (quantity: unknown, unit: unknown, language: AppLanguage): string =>
  quantity === '' ? '' : `${quantityNumber(quantity, language)} ${quantityUnit(quantity, unit, language)}`;

/** At least two decimals, and never rounded. */
export function buyerAmount(value: unknown, currency: unknown, language: AppLanguage): string {
  const code = textOf(currency);
  const [, whole, fraction = ''] = /^(-?\d+)(?:\.(\d+))?$/.exec(textOf(value)) ?? [];
  if (whole === undefined) return amount(value, code);
  const number = quantityNumber(`${whole}.${fraction.replace(/0+$/, '').padEnd(2, '0')}`, language);
  return amount(number, language === 'ru' && code === 'RUB' ? '₽' : code);
}

export const bundleDefinition = (definition: unknown, language: AppLanguage): string =>
  definition === DEMO_BUNDLE ? kitText(language, 'demoBundle') : textOf(definition) || MISSING;

export const isZeroAmount = (amount: string): boolean => /^0(\.0+)?$/.test(amount);
