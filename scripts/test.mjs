// `npm test`: every check in order; stops at the first failure. The last line has the counts. `npm run check` stops
// before the unit tests.
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { installPackages } from './lib/install.mjs';
import { quietExpo, run } from './lib/run.mjs';

const checks = [
  ['Format and lint', async () => void (await run('biome', ['check', '--error-on-warnings', '.']))],
  ['Imports, as the phone resolves files', () => checkImports('android')],
  ['Imports, as the browser resolves files', () => checkImports('web')],
  ['Nothing unused', async () => void (await run('knip', ['--no-progress']))],
  ['Types: of the phone, of the browser, and of service and tests', checkTypes],
];

const tests = [
  ['Unit tests', async () => jestCounts(await run('jest', ['--ci']))],
  [
    'Browser builds of the app and the workbench',
    async () => {
      const { buildForBrowser, buildWorkbench } = await import('./lib/web_build.mjs');
      await buildForBrowser();
      await buildWorkbench();
    },
  ],
  // As JavaScript, for the tests that run it. The other is compiled for Hermes, as for a phone.
  ['Android bundle', () => bundleForAndroid('dist/android', '', '--no-bytecode')],
  ["Android bundle of the marketplace's edition", () => bundleForAndroid('dist/android_marketplace', 'marketplace')],
  ['Android project', checkAndroidProject],
  [
    'Browser tests',
    async () => {
      const { findChromium } = await import('./lib/chromium.mjs');
      const env = { CHROMIUM: await findChromium() };
      return playwrightCounts(await run('playwright', ['test', '--config', 'e2e/playwright.config.ts'], { env }));
    },
  ],
];

async function checkImports(platform) {
  // The long form prints what to use instead.
  await run('depcruise', ['--output-type', 'err-long', 'src', 'index.ts'], { env: { EXPO_OS: platform } });
}

async function checkTypes() {
  const projects = ['tsconfig.phone.json', 'tsconfig.browser.json', 'tsconfig.json'];
  const held = (project) => ['--incremental', '--tsBuildInfoFile', `.cache/${project}.tsbuildinfo`];
  await Promise.all(projects.map((project) => run('tsc', ['--noEmit', ...held(project), '-p', project])));
}

/** Generates the project in a copy: `android/` may be the developer's own, and prebuild rewrites package.json. */
async function checkAndroidProject() {
  const copy = mkdtempSync(join(tmpdir(), 'vesk-prebuild-'));
  try {
    for (const name of ['package.json', 'app.config.ts', 'assets', 'scripts']) {
      cpSync(name, join(copy, name), { recursive: true });
    }
    symlinkSync(resolve('node_modules'), join(copy, 'node_modules'), 'junction');
    await run('expo', ['prebuild', '-p', 'android', '--no-install'], { cwd: copy, env: quietExpo, show: false });
    const read = (path) => readFileSync(join(copy, 'android/app', path), 'utf8');
    const wanted = [
      ['build.gradle', /release\.signingConfig = signingConfigs\.findByName/],
      ['src/main/AndroidManifest.xml', /SYSTEM_ALERT_WINDOW" tools:node="remove"/],
      ['src/main/res/values/strings.xml', /expo_system_ui_user_interface_style"[^>]*>dark</],
    ];
    for (const [path, pattern] of wanted) if (!pattern.test(read(path))) throw new Error(`${path} lacks ${pattern}`);
  } finally {
    rmSync(copy, { recursive: true, force: true });
  }
}

async function bundleForAndroid(folder, edition, ...form) {
  const env = { ...quietExpo, VESK_EDITION: edition };
  await run('expo', ['export', '-p', 'android', ...form, '--output-dir', folder], { env, show: false });
  const { bundle } = JSON.parse(readFileSync(join(folder, 'metadata.json'), 'utf8')).fileMetadata.android;
  // The name under which the simulated phone keeps its things.
  if (readFileSync(join(folder, bundle)).includes('simulated_phone')) {
    throw new Error('the simulated phone is in the bundle. Only a .web file may import a .web file.');
  }
}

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
  for (const [name, step] of process.argv[2] === 'check' ? checks : [...checks, ...tests]) {
    const start = Date.now();
    console.log(`\n== ${name}`);
    const counts = await step().catch((error) => {
      const seen = `${error.output ?? ''}`;
      const counted =
        name === 'Unit tests' ? jestCounts(seen) : name === 'Browser tests' ? playwrightCounts(seen) : null;
      total.passed += counted?.passed ?? 0;
      total.failed += Math.max(1, counted?.failed ?? 0);
      if (!error.shown) console.error(seen.slice(-6000));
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
if (process.argv[2] !== 'check') console.log(`${total.passed} passed, ${total.failed} failed`);
process.exit(failure || total.failed ? 1 : 0);
