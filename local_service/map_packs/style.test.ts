/*
 * Checks the map style and the glyph files against what the apps make of them. The style is built
 * for the first country and passed through the apps' own functions before it is validated or
 * searched for fonts. The glyph files are decoded far enough to list their character codes, which
 * are then compared with the names on the drawn layers of all countries.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { validateStyleMin } from '@maplibre/maplibre-gl-style-spec';
import Pbf from 'pbf';
import { applyPassengerSoftNavigationMapTheme } from '../../src/map_clients/style/passenger_map_theme';
import { dedupePoiLabelLayers } from '../../src/map_clients/style/poi_label_layers';
import { TOWN_COUNTRIES, type TownCountry } from '../town/countries';
import { mapLayers } from './map_layers';
import { packStyle } from './style';
import { boxOf } from './tiles';
import { placeTown } from './town';

/**
 * Both functions work on the style object itself, so the object returned is the one they were
 * given.
 */
function themedStyle() {
  const town = placeTown(TOWN_COUNTRIES[0] as TownCountry);
  const style = packStyle(town, boxOf(town.nodes), 'test');
  dedupePoiLabelLayers(style);
  applyPassengerSoftNavigationMapTheme(style);
  return style;
}

/** A range's file holds one stack (field 1) of glyphs (field 3), each with its code (field 1). */
function codesIn(font: string, start: number): number[] {
  const codes: number[] = [];
  const pbf = new Pbf(readFileSync(join(__dirname, 'assets', 'glyphs', font, `${start}-${start + 255}.pbf`)));
  // Builds a field reader that descends only into the wanted field. Pbf skips a field whose reader
  // consumes nothing, so the rest of each message is passed over.
  const inside = (field: number, read: (field: number) => unknown) => (found: number) =>
    found === field && pbf.readMessage(read, null);
  const readCode = (field: number) => field === 1 && codes.push(pbf.readVarint());
  pbf.readFields(inside(1, inside(3, readCode)), null);
  return codes;
}

test('the style in the passenger theme is one that a map accepts', () => {
  expect(validateStyleMin(themedStyle() as Parameters<typeof validateStyleMin>[0])).toEqual([]);
});

test("the pack has the sign that begins the label of a route's alternative", () => {
  // The sign has code 8776, which lies in the file for 8704 to 8959. The exact match also demands
  // that this file holds no other glyph.
  expect(codesIn('Noto Sans Regular', 8704)).toEqual(['≈'.charCodeAt(0)]);
});

test('the pack has every letter of every name, in each font that the style writes with', () => {
  const features = TOWN_COUNTRIES.flatMap((country) => [...mapLayers(placeTown(country)).values()].flat());
  const letters = [...new Set(features.map(({ properties }) => properties?.name ?? '').join(''))];
  // Without these letters the names were not gathered as expected, and the check below could
  // succeed on an empty list.
  expect(letters).toEqual(expect.arrayContaining(['R', 'я', 'ӯ', 'Ҷ', 'ʻ']));
  const fonts = themedStyle().layers.flatMap((layer) => (layer.type === 'symbol' && layer.layout?.['text-font']) || []);
  for (const font of new Set(fonts as string[])) {
    // Files start at multiples of 256: 'я' has code 1103, so it is looked up in the file that
    // starts at 1024.
    const has = (code: number) => codesIn(font, code - (code % 256)).includes(code);
    // The font stands on both sides so that a failure names it along with the letters it lacks.
    expect([font, letters.filter((letter) => !has(letter.charCodeAt(0)))]).toEqual([font, []]);
  }
});
