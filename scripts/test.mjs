// `npm test`: every check in order; stops at the first failure. The last line has the counts.
import { rmSync } from 'node:fs';
import { installPackages } from './lib/install.mjs';
import { quietExpo, run } from './lib/run.mjs';

const steps = [
  ['Format and lint', async () => void (await run('biome', ['check', '--error-on-warnings', '.']))],
  ['Imports', async () => void (await run('depcruise', ['--config', '.dependency-cruiser.cjs', 'src', 'index.ts']))],
  ['Types, as the phone resolves files', async () => void (await run('tsc', ['--noEmit']))],
  [
    'Types, as the browser resolves files',
    async () => void (await run('tsc', ['--noEmit', '-p', 'tsconfig.browser.json'])),
  ],
  ['Unit tests', async () => jestCounts(await run('jest', ['--ci', '--forceExit']))],
  [
    'Browser build',
    async () => {
      const { buildForBrowser } = await import('./lib/web_build.mjs');
      await buildForBrowser();
    },
  ],
  [
    'Android bundle',
    async () => {
      await run('expo', ['export', '-p', 'android', '--output-dir', 'dist/android'], { env: quietExpo, show: false });
    },
  ],
  [
    'Android project',
    async () => {
      await run('expo', ['prebuild', '-p', 'android', '--no-install', '--clean'], { env: quietExpo, show: false });
      rmSync('android', { recursive: true, force: true });
    },
  ],
  [
    'Browser tests',
    async () => {
      const { findChromium } = await import('./lib/chromium.mjs');
      const env = { CHROMIUM: await findChromium() };
      return playwrightCounts(await run('playwright', ['test', '--config', 'e2e/playwright.config.ts'], { env }));
    },
  ],
];

function jestCounts(output) {
  const line = output.match(/^Tests: .*$/m)?.[0] ?? '';
  return { passed: count(line, 'passed'), failed: count(line, 'failed') };
}

function playwrightCounts(output) {
  return { passed: count(output, 'passed'), failed: count(output, 'failed') };
}

function count(text, word) {
  return Number(text.match(new RegExp(`(\\d+) ${word}`))?.[1] ?? 0);
}

const total = { passed: 0, failed: 0 };
let failure = null;
try {
  installPackages();
  for (const [name, step] of steps) {
    const start = Date.now();
    console.log(`\n== ${name}`);
    const counts = await step().catch((error) => {
      const seen = `${error.output ?? ''}`;
      const counted =
        name === 'Unit tests' ? jestCounts(seen) : name === 'Browser tests' ? playwrightCounts(seen) : null;
      total.passed += counted?.passed ?? 0;
      total.failed += Math.max(1, counted?.failed ?? 0);
      if (!counted) console.error(seen.slice(-6000));
      throw new Error(`"${name}" failed: ${error.message}`);
    });
    total.passed += counts?.passed ?? 0;
    total.failed += counts?.failed ?? 0;
    console.log(`   ${((Date.now() - start) / 1000).toFixed(1)} s`);
  }
} catch (error) {
  failure = error;
  total.failed = Math.max(1, total.failed);
  console.error(`\n${error.message}`);
}
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exit(failure || total.failed ? 1 : 0);
