import type { AppLanguage } from '../../../localisation/languages';
import { textOf } from '../../../toolkit/lenient_values';
import { CANONICAL_ID } from '../../runtime/core/path_forms';
import { copyTable } from '../copy/copy_table';

export const MISSING = '—';

const testName = copyTable({
  market: ['Test market', 'Тестовый рынок', 'Бозори санҷишӣ', 'Mercado de prueba', 'Sinov bozori'],
  seller: ['Test seller', 'Тестовый продавец', 'Фурӯшандаи санҷишӣ', 'Vendedor de prueba', 'Sinov sotuvchisi'],
  product: ['Test product', 'Тестовый товар', 'Моли санҷишӣ', 'Producto de prueba', 'Sinov tovari'],
  category: ['Test category', 'Тестовая категория', 'Категорияи санҷишӣ', 'Categoría de prueba', 'Sinov turkumi'],
  point: ['Test point', 'Тестовая точка', 'Нуқтаи санҷишӣ', 'Punto de prueba', 'Sinov nuqtasi'],
});

export type LabelKind = Parameters<typeof testName>[1];

const IDENTIFIERS = new RegExp(CANONICAL_ID, 'gi');
const BARE_IDENTIFIER = /^[0-9a-f]{8}-[0-9a-f-]{27,}$/i;
const TEST_MARKER = /NOT[_ ]OPERATIONAL|\bD\d+\s+DEV\b/i;
/** Capitals only: "och" is an everyday Uzbek word. */
const WEAK_MARKERS = [/SYNTHETIC/, /\bOCH\b/];

function guessKind(name: string): LabelKind {
  if (/market|рынок/i.test(name)) return 'market';
  return /business|seller|shop|магазин/i.test(name) ? 'seller' : 'product';
}

/** Of goods one weak marker says nothing: sellers type "SYNTHETIC OIL" and "OCH NON" too. */
function isTestName(name: string, kind: LabelKind): boolean {
  const enough = kind === 'product' || kind === 'category' ? 2 : 1;
  return TEST_MARKER.test(name) || WEAK_MARKERS.filter((marker) => marker.test(name)).length >= enough;
}

/** Shortens every identifier to "#" and its last eight characters. */
export const referenceLabel = (value: unknown): string =>
  String(value ?? '').replace(IDENTIFIERS, (identifier) => `#${identifier.slice(-8)}`);

/** A server's name as a buyer may see it: without identifiers, and test data under a neutral word. */
export function shoppingLabel(
  name: unknown,
  language: AppLanguage,
  fallback?: string | null,
  givenKind?: LabelKind,
): string {
  const text = textOf(name);
  const kind = givenKind ?? guessKind(text);
  if (isTestName(text, kind)) return testName(language, kind);
  return (!BARE_IDENTIFIER.test(text) && text.replace(IDENTIFIERS, '').trim()) || fallback || MISSING;
}

export const compactBuyerLabel = (label: unknown, language: AppLanguage, kind?: LabelKind): string =>
  shoppingLabel(label, language, undefined, kind)
    .replace(/\s*·\s*(?:DEMO|Демо)(?=\s*(?:·|$))/gi, '')
    .replace(/^(?:DEMO|Демо)\s*·\s*/i, '')
    .trim();

export const hasDemoLabel = (label: unknown): boolean => /(?:^|·)\s*(?:DEMO|Демо)(?:\s*·|\s*$)/i.test(textOf(label));

/** What a control shows for a text; `shoppingLanguage` is null outside the buyer's pages. */
export const controlLabel = (text: unknown, shoppingLanguage: AppLanguage | null): string =>
  shoppingLanguage ? shoppingLabel(text, shoppingLanguage) : referenceLabel(text);
