// Builds the gallery and takes a picture of every scene: node e2e/gallery/shoot.mjs <folder> [part of a scene's name]
// LANGUAGES=en,ru  SIZES=360x740,412x915  TEXT=1.3 (as a phone set to large text)  BUILD=0 (take the last build)
import { execFileSync } from 'node:child_process';
import { createReadStream, existsSync, mkdirSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, resolve } from 'node:path';
import { chromium } from '@playwright/test';

const [folder, part = ''] = process.argv.slice(2);
if (!folder) throw new Error('Name a folder for the pictures.');
const built = join(resolve(folder), 'web');
if (process.env.BUILD !== '0') {
  execFileSync('npx', ['--no-install', 'expo', 'export', '-p', 'web', '--output-dir', built], {
    cwd: import.meta.dirname,
    env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}

const types = { '.js': 'text/javascript', '.html': 'text/html', '.png': 'image/png', '.ttf': 'font/ttf' };
const server = createServer((request, response) => {
  const asked = join(built, decodeURIComponent(new URL(request.url, 'http://gallery').pathname));
  const file = existsSync(asked) && statSync(asked).isFile() ? asked : join(built, 'index.html');
  response.setHeader('content-type', types[extname(file)] ?? 'application/octet-stream');
  createReadStream(file).pipe(response);
});
await new Promise((done) => server.listen(0, '127.0.0.1', done));
const url = `http://127.0.0.1:${server.address().port}/`;

const list = (name, fallback) => (process.env[name] ?? fallback).split(',');
const textScale = Number(process.env.TEXT ?? 1);
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM || '/usr/bin/chromium' });
try {
  const first = await browser.newPage();
  await first.goto(url);
  await first.getByRole('link').first().waitFor();
  const scenes = (await first.getByRole('link').allTextContents()).filter((name) => name.includes(part));
  mkdirSync(folder, { recursive: true });
  for (const size of list('SIZES', '360x740,412x915')) {
    const [width, height] = size.split('x').map(Number);
    const page = await browser.newPage({ viewport: { width, height }, hasTouch: true });
    page.on('pageerror', (error) => console.error(error));
    for (const language of list('LANGUAGES', 'en,ru')) {
      for (const scene of scenes) {
        await page.goto(`${url}?scene=${encodeURIComponent(scene)}&language=${language}`);
        await page.getByTestId('scene').waitFor();
        if (textScale !== 1) await page.evaluate(enlargeText, textScale);
        await page.waitForTimeout(900);
        const name = `${scene.replace('/', '.')}.${language}.${size}${textScale === 1 ? '' : `.x${textScale}`}.png`;
        await page.screenshot({ path: join(folder, name) });
        console.log(name);
      }
    }
    await page.close();
  }
} finally {
  await browser.close();
  server.close();
}

function enlargeText(scale) {
  const texts = [...document.querySelectorAll('[dir="auto"]')].map((element) => {
    const { fontSize, lineHeight } = getComputedStyle(element);
    return { element, fontSize: Number.parseFloat(fontSize), lineHeight: Number.parseFloat(lineHeight) };
  });
  for (const { element, fontSize, lineHeight } of texts) {
    element.style.fontSize = `${fontSize * scale}px`;
    if (lineHeight) element.style.lineHeight = `${lineHeight * scale}px`;
  }
}
