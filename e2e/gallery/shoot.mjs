// Builds the gallery and takes a picture of every scene: node e2e/gallery/shoot.mjs <folder> [part of a scene's name]
// LANGUAGES=en,ru  SIZES=360x740,412x915  TEXT=1.3 (as a phone set to large text)  BUILD=0 (take the last build)
// The files named "overview" show the pictures side by side.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { openGallery } from './open_gallery.mjs';

const [folder, part = ''] = process.argv.slice(2);
if (!folder) throw new Error('Name a folder for the pictures.');

const PICTURES_IN_OVERVIEW = 5;
const list = (name, fallback) => (process.env[name] ?? fallback).split(',');
const textScale = Number(process.env.TEXT ?? 1);

const gallery = await openGallery(folder);
try {
  const scenes = gallery.scenes.filter((name) => name.includes(part));
  for (const size of list('SIZES', '360x740,412x915')) {
    const page = await gallery.newPhone(size);
    for (const language of list('LANGUAGES', 'en,ru')) {
      const fileOf = (name) =>
        join(folder, `${name}.${language}.${size}${textScale === 1 ? '' : `.x${textScale}`}.png`);
      const pictures = [];
      for (const scene of scenes) {
        await gallery.show(page, scene, language);
        await page.waitForTimeout(900);
        if (textScale !== 1) await page.evaluate(enlargeText, textScale);
        const path = fileOf(scene.replace('/', '.'));
        await page.screenshot({ path });
        pictures.push({ scene, path });
      }
      for (let number = 1; pictures.length > 0; number += 1) {
        await writeOverview(pictures.splice(0, PICTURES_IN_OVERVIEW), fileOf(`overview${number}`));
      }
    }
    await page.close();
  }
} finally {
  await gallery.close();
}

async function writeOverview(pictures, file) {
  const page = await gallery.newPhone('2400x1600');
  const figures = pictures.map(
    ({ scene, path }) => `<div>${scene}<br><img src="data:image/png;base64,${readFileSync(path, 'base64')}"></div>`,
  );
  await page.setContent(`<main style="display:inline-flex;gap:8px;font:13px sans-serif">${figures.join('')}</main>`);
  await page.locator('main').screenshot({ path: file });
  await page.close();
  console.log(file);
}

/** Icons keep their size, as on a phone. */
function enlargeText(scale) {
  const letters = [...document.querySelectorAll('[dir="auto"]')].filter(
    (element) => !/material/i.test(getComputedStyle(element).fontFamily),
  );
  // Letters that have shrunk to fit start from their full size again, as on a phone.
  for (const { style } of letters) style.removeProperty('font-size');
  const texts = letters.map((element) => {
    const { fontSize, lineHeight } = getComputedStyle(element);
    return { element, fontSize: Number.parseFloat(fontSize), lineHeight: Number.parseFloat(lineHeight) };
  });
  for (const { element, fontSize, lineHeight } of texts) {
    // In a rule and not on the element, from which a text that shrinks to fit would take it off again.
    const name = `large-${Math.round(fontSize * 100)}-${Math.round(lineHeight * 100)}`;
    const height = lineHeight ? `line-height: ${lineHeight * scale}px !important` : '';
    element.dataset.text = name;
    const rule = `<style>[dir][data-text="${name}"] { font-size: ${fontSize * scale}px; ${height} }</style>`;
    document.head.insertAdjacentHTML('beforeend', rule);
  }
}
