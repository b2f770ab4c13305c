import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LanguageTuple, TupleTable } from '../../texts/language_tuple';

const mockTables: TupleTable[] = [];
jest.mock('./copy_table', () => ({
  copyTable(table: TupleTable) {
    mockTables.push(table);
    return jest.requireActual('./copy_table').copyTable(table);
  },
}));

const CYRILLIC = /[а-яё]/i;
/** What Spanish and Uzbek don't write alike. */
const OF_SPANISH = /[áéíóúñ¿¡]/i;
const OF_UZBEK = /[og]‘/i;
/** Names that every language writes in Latin letters. */
const NAMES = /^(Kelvo Boy|DEMO)$/;

const placesIn = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();

/** A row that was left in English, whose columns stand in another order, or that lost a place for a value. */
function isMisplaced([en, ru, tg, es, uz]: LanguageTuple): boolean {
  if (NAMES.test(en)) return false;
  return (
    [ru, tg, es, uz].some((text) => placesIn(text) !== placesIn(en)) ||
    [en, es, uz].some((text) => CYRILLIC.test(text)) ||
    ![ru, tg].every((text) => CYRILLIC.test(text)) ||
    [es, uz].some((text) => text === en && /\S\s\S/.test(en)) ||
    OF_UZBEK.test(es) ||
    OF_SPANISH.test(uz)
  );
}

test("each of a page's own texts stands in the column of its language", () => {
  const root = join(__dirname, '../..');
  const files = (readdirSync(root, { recursive: true }) as string[]).filter((file) =>
    /(?<!test|gallery)\.tsx?$/.test(file),
  );
  for (const file of files) {
    if (/import .*copyTable/.test(readFileSync(join(root, file), 'utf8'))) require(join(root, file));
  }
  expect(mockTables).not.toEqual([]);
  const rows = mockTables.flatMap((table) => Object.entries(table));
  expect(rows.filter(([, row]) => isMisplaced(row))).toEqual([]);
});
