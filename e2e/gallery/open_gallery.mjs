import { execFileSync } from 'node:child_process';
import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, resolve } from 'node:path';
import { chromium } from '@playwright/test';

const types = { '.js': 'text/javascript', '.html': 'text/html', '.png': 'image/png', '.ttf': 'font/ttf' };

/** Builds the gallery into `folder` (unless BUILD=0), serves it and starts a browser. */
export async function openGallery(folder) {
  const built = join(resolve(folder), 'web');
  if (process.env.BUILD !== '0') {
    execFileSync('npx', ['--no-install', 'expo', 'export', '-p', 'web', '--output-dir', built], {
      cwd: import.meta.dirname,
      env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  }
  const server = createServer((request, response) => {
    const asked = join(built, decodeURIComponent(new URL(request.url, 'http://gallery').pathname));
    const file = existsSync(asked) && statSync(asked).isFile() ? asked : join(built, 'index.html');
    response.setHeader('content-type', types[extname(file)] ?? 'application/octet-stream');
    createReadStream(file).pipe(response);
  });
  await new Promise((done) => server.listen(0, '127.0.0.1', done));
  const url = `http://127.0.0.1:${server.address().port}/`;
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM || '/usr/bin/chromium' });

  const index = await browser.newPage();
  await index.goto(url);
  await index.getByRole('link').first().waitFor();
  return {
    scenes: await index.getByRole('link').allTextContents(),
    /** `size` as "360x740". */
    async newPhone(size) {
      const [width, height] = size.split('x').map(Number);
      const page = await browser.newPage({ viewport: { width, height }, hasTouch: true });
      page.on('pageerror', (error) => console.error(error));
      return page;
    },
    async show(page, scene, language = 'en') {
      await page.goto(`${url}?scene=${encodeURIComponent(scene)}&language=${language}`);
      await page.getByTestId('scene').waitFor();
    },
    async close() {
      await browser.close();
      server.close();
    },
  };
}
