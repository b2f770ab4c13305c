/**
 * Makes the glyphs and sprites in this folder; run it again only to change them. It needs a Chromium and three packages
 * that the project itself does without:
 *
 *   npm install --prefix /tmp/map_assets @expo-google-fonts/noto-sans @expo-google-fonts/noto-sans-math @mapbox/maki
 *   CHROMIUM=/usr/bin/chromium node local_service/map_packs/assets/make_assets.mjs /tmp/map_assets/node_modules
 */
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import Pbf from 'pbf';

const here = dirname(fileURLToPath(import.meta.url));
/**
 * The `node_modules` folder named on the command line, from which the fonts and icons are read.
 */
const packages = process.argv[2];
const fonts = join(packages, '@expo-google-fonts/noto-sans');

const FACES = {
  'Noto Sans Regular': '400Regular/NotoSans_400Regular.ttf',
  'Noto Sans Bold': '600SemiBold/NotoSans_600SemiBold.ttf',
  'Noto Sans Italic': '400Regular_Italic/NotoSans_400Regular_Italic.ttf',
};
/** Latin with its extensions, Cyrillic, punctuation, and the letterlike signs for "№". */
const RANGE_STARTS = [0, 256, 512, 1024, 1280, 8192, 8448];
/** The font's ascent at 24 pixels: renderers expect the top of a glyph measured from there. */
const ASCENT = 26;

/** Lighter tones of the colours in which the passenger app writes each kind of place. */
const COLOURS = { food: '#b4541a', service: '#2c7a55', civic: '#45639f', green: '#4a8f5c', transport: '#8796a6' };
/**
 * A key is both the name of the icon's SVG file and its name in the finished sprite; the value
 * picks the badge's colour from `COLOURS`.
 */
const ICONS = {
  restaurant: 'food',
  cafe: 'food',
  bar: 'food',
  'fast-food': 'food',
  bank: 'service',
  fuel: 'service',
  pharmacy: 'service',
  post: 'service',
  'car-repair': 'service',
  shop: 'civic',
  grocery: 'civic',
  lodging: 'civic',
  toilet: 'service',
  school: 'civic',
  library: 'civic',
  'town-hall': 'civic',
  'fire-station': 'civic',
  police: 'service',
  hospital: 'civic',
  theatre: 'civic',
  museum: 'civic',
  suitcase: 'civic',
  'fitness-centre': 'civic',
  'art-gallery': 'civic',
  park: 'green',
  playground: 'civic',
  zoo: 'civic',
  cemetery: 'green',
  'picnic-site': 'green',
  parking: 'transport',
  bus: 'civic',
  airfield: 'civic',
};
/**
 * The badge's diameter in pixels at ratio 1.
 */
const BADGE = 20;

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args: ['--no-sandbox'] });
const page = await browser.newPage();
const tinySdf = readFileSync(join(here, '../../../node_modules/@mapbox/tiny-sdf/index.js'), 'utf8');
// A module keeps its names to itself, so the export becomes a property of `window`, where
// `drawRange` can reach it.
await page.addScriptTag({ type: 'module', content: tinySdf.replace('export default class', 'window.TinySDF = class') });

/**
 * Writes one file for each start, covering 256 codes. `isWanted` can thin out the glyphs before
 * they are encoded.
 */
async function writeRanges(stack, file, starts, isWanted = () => true) {
  // The file's name serves as the family, as in `NotoSans_600SemiBold`, so each face is drawn
  // under its own name and none stands in for another.
  const family = basename(file, '.ttf');
  // The font travels as a data URL because the page has no access to the file. Loading must finish
  // before drawing, or the canvas would use a fallback font.
  await page.evaluate(
    async ([name, source]) => document.fonts.add(await new FontFace(name, `url(${source})`).load()),
    [family, `data:font/ttf;base64,${readFileSync(file).toString('base64')}`],
  );
  for (const start of starts) {
    // The function is sent to the page as source, so `drawRange` can use only its argument and the
    // page's globals, none of this script's constants. The filter runs here, in Node.
    const glyphs = (await page.evaluate(drawRange, [family, start])).filter(isWanted);
    const folder = join(here, 'glyphs', stack);
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, `${start}-${start + 255}.pbf`), encodeRange(stack, start, glyphs));
    console.log(stack, start, glyphs.length);
  }
}

for (const [stack, file] of Object.entries(FACES)) await writeRanges(stack, join(fonts, file), RANGE_STARTS);
// The label of a route's alternative begins with "≈", and a phone's map draws no tile that lacks a range of glyphs.
const math = join(packages, '@expo-google-fonts/noto-sans-math/400Regular/NotoSansMath_400Regular.ttf');
// Adds the range 8704–8959 to the regular stack with a single glyph, "≈" at 8776. That start isn't
// among `RANGE_STARTS`, so no file written before is replaced.
await writeRanges('Noto Sans Regular', math, [8704], ({ code }) => code === '≈'.charCodeAt(0));
copyFileSync(join(fonts, 'LICENSE_FONT'), join(here, 'glyphs', 'LICENSE'));

mkdirSync(join(here, 'sprites'), { recursive: true });
const icons = Object.entries(ICONS).map(([name, group]) => [
  name,
  COLOURS[group],
  readFileSync(join(packages, '@mapbox/maki/icons', `${name}.svg`), 'utf8'),
]);
// Draws the whole sheet anew for each ratio instead of enlarging the small one, so icons stay
// sharp on dense screens.
for (const [ratio, suffix] of [
  [1, ''],
  [2, '@2x'],
]) {
  const { index, png } = await page.evaluate(drawSprites, [icons, BADGE, ratio]);
  writeFileSync(join(here, 'sprites', `sprite${suffix}.json`), `${JSON.stringify(index)}\n`);
  writeFileSync(join(here, 'sprites', `sprite${suffix}.png`), Buffer.from(png, 'base64'));
}
copyFileSync(join(packages, '@mapbox/maki/LICENSE.txt'), join(here, 'sprites', 'LICENSE'));
await browser.close();

/** Runs in the page. A character that the font lacks takes another width from each font behind it. */
function drawRange([family, start]) {
  // The canvas serves only to measure; `TinySDF` does the drawing.
  const context = document.createElement('canvas').getContext('2d');
  // Joins three measures into one text, so a single comparison shows whether the fallback made any
  // difference.
  const measure = (text, fallback) => {
    context.font = `24px "${family}", ${fallback}`;
    const size = context.measureText(text);
    return [size.width, size.actualBoundingBoxAscent, size.actualBoundingBoxRight].join();
  };
  const sdf = new window.TinySDF({ fontFamily: `"${family}"`, fontSize: 24, buffer: 3, radius: 8, cutoff: 0.25 });
  const glyphs = [];
  // Codes below 32 are control characters, so the first range begins at the space.
  for (let code = Math.max(32, start); code < start + 256; code++) {
    // Delete and the control characters that follow it have nothing to draw.
    if (code >= 127 && code < 160) continue;
    const text = String.fromCharCode(code);
    // With the glyph in the font, the fallback isn't used and both measures agree; a difference
    // means that the character is missing.
    if (measure(text, 'monospace') !== measure(text, 'serif')) continue;
    const { data, glyphWidth, glyphHeight, glyphLeft, glyphTop, glyphAdvance } = sdf.draw(text);
    // A space has no area but still has an advance, so it is kept, with a null bitmap, and words
    // stay apart.
    const drawn = glyphWidth > 0 && glyphHeight > 0;
    // The bitmap becomes a plain array because the result is serialised on its way back to Node;
    // `encodeRange` makes bytes of it again.
    glyphs.push({
      code,
      bitmap: drawn ? Array.from(data) : null,
      width: glyphWidth,
      height: glyphHeight,
      left: glyphLeft,
      top: glyphTop,
      advance: Math.round(glyphAdvance),
    });
  }
  return glyphs;
}

/**
 * Packs one range as a protocol buffer: an outer message holds the stack's name, the range and a
 * message per glyph. The field numbers are the format that map renderers read, so they can't be
 * renumbered.
 */
function encodeRange(stack, start, glyphs) {
  const pbf = new Pbf();
  pbf.writeMessage(1, () => {
    pbf.writeStringField(1, stack);
    pbf.writeStringField(2, `${start}-${start + 255}`);
    for (const glyph of glyphs) {
      pbf.writeMessage(3, () => {
        pbf.writeVarintField(1, glyph.code);
        if (glyph.bitmap) pbf.writeBytesField(2, Uint8Array.from(glyph.bitmap));
        pbf.writeVarintField(3, glyph.width);
        pbf.writeVarintField(4, glyph.height);
        // Left and top are written as signed numbers because they can be negative: a top of 17
        // becomes 17 − 26 = −9.
        pbf.writeSVarintField(5, glyph.left);
        pbf.writeSVarintField(6, glyph.top - ASCENT);
        pbf.writeVarintField(7, glyph.advance);
      });
    }
  });
  return pbf.finish();
}

/** Runs in the page: white icons on round badges, side by side. */
async function drawSprites([icons, badge, ratio]) {
  // The 32 icons fill four rows of eight.
  const columns = 8;
  // Two spare pixels per cell keep a neighbour's edge out of a scaled badge. A cell measures 22
  // pixels at ratio 1 and 44 at ratio 2.
  const cell = (badge + 2) * ratio;
  const canvas = document.createElement('canvas');
  canvas.width = columns * cell;
  canvas.height = Math.ceil(icons.length / columns) * cell;
  const context = canvas.getContext('2d');
  const index = {};
  for (const [place, [name, colour, svg]] of icons.entries()) {
    // Cells fill row by row: at ratio 1 the icon at place 9 goes to column 1, row 1, so x and y
    // are both 22.
    const x = (place % columns) * cell;
    const y = Math.floor(place / columns) * cell;
    const size = badge * ratio;
    context.beginPath();
    context.arc(x + size / 2, y + size / 2, size / 2, 0, 2 * Math.PI);
    context.fillStyle = '#ffffff';
    context.fill();
    context.beginPath();
    // A smaller disc over the white one leaves a white rim: at ratio 1 the radii are 10 and 8.75.
    context.arc(x + size / 2, y + size / 2, size / 2 - 1.25 * ratio, 0, 2 * Math.PI);
    context.fillStyle = colour;
    context.fill();
    const image = new Image();
    // A fill on the root element is inherited by the shapes inside, which turns the icon white.
    image.src = `data:image/svg+xml;base64,${btoa(svg.replace(/<svg /, '<svg fill="#ffffff" '))}`;
    // An image that isn't decoded yet would draw nothing, so the loop waits for each one.
    await image.decode();
    const drawn = 11 * ratio;
    // Centred in the badge: at ratio 1 the offset is (20 − 11) / 2 = 4.5 on each side.
    context.drawImage(image, x + (size - drawn) / 2, y + (size - drawn) / 2, drawn, drawn);
    // `pixelRatio` tells the renderer that the 40 pixels of the larger badge stand for the same 20
    // on the map.
    index[name] = { x, y, width: size, height: size, pixelRatio: ratio };
  }
  // Cuts off the data URL's prefix, leaving the base64 that the caller decodes into a file.
  return { index, png: canvas.toDataURL('image/png').split(',')[1] };
}
