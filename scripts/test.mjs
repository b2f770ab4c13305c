// `npm test`: first the quick checks, each of them, which is all that `npm run check` does. When they hold come the
// tests, up to the first failure. The last line has the counts.
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { installPackages } from './lib/install.mjs';
import { quietExpo, run } from './lib/run.mjs';

/**
 * Pairs of title and step for `holds`. A step fails by throwing; what it returns is read for a
 * `passed` count, and `void` says that there is none.
 */
const checks = [
  ['Format and lint', async () => void (await run('biome', ['check', '--error-on-warnings', '.']))],
  ['Imports, as the phone resolves files', () => checkImports('android')],
  ['Imports, as the browser resolves files', () => checkImports('web')],
  ['Nothing unused', async () => void (await run('knip', ['--no-progress']))],
  ['Types: of the phone, of the browser, and of service and tests', checkTypes],
];

const tests = [
  ['Unit tests', async () => jestCounts(await run('jest', ['--ci']))],
  // As JavaScript, for the tests that run it. The other is compiled for Hermes, as for a phone.
  ['Android bundle', () => bundleForAndroid('dist/android', '', '--no-bytecode')],
  ["Android bundle of the marketplace's edition", () => bundleForAndroid('dist/android_marketplace', 'marketplace')],
  ['Android project', checkAndroidProject],
  [
    'Browser tests',
    async () => {
      // Loaded when this step runs, and so after the packages are installed.
      const { findChromium } = await import('./lib/chromium.mjs');
      const env = { CHROMIUM: await findChromium() };
      return playwrightCounts(await run('playwright', ['test', '--config', 'e2e/playwright.config.ts'], { env }));
    },
  ],
];

async function checkImports(platform) {
  // The long form prints what to use instead.
  await run('depcruise', ['--output-type', 'err-long', 'src', 'index.ts', 'local_service'], {
    env: { EXPO_OS: platform },
  });
}

/**
 * The three compilers run side by side, each with its own build info file so that they don't
 * overwrite one another's. `allSettled` waits for all of them, so none still runs when the next
 * check starts. The first failure in the order of `projects` is thrown; `run` has already printed
 * the output of each.
 */
async function checkTypes() {
  const projects = ['tsconfig.phone.json', 'tsconfig.browser.json', 'tsconfig.json'];
  const held = (project) => ['--incremental', '--tsBuildInfoFile', `.cache/${project}.tsbuildinfo`];
  const runs = projects.map((project) => run('tsc', ['--noEmit', ...held(project), '-p', project]));
  const failed = (await Promise.allSettled(runs)).find(({ status }) => status === 'rejected');
  if (failed) throw failed.reason;
}

async function checkAndroidProject() {
  // The first two patterns repeat what `release_signing_plugin.cjs` writes, so a change to its
  // signing line or memory setting has to be made here too.
  const facts = {
    'app/build.gradle': /release\.signingConfig = signingConfigs\.findByName/,
    'gradle.properties': /org\.gradle\.jvmargs=-Xmx4096m -XX:MaxMetaspaceSize=1024m/,
    'app/src/main/AndroidManifest.xml': /SYSTEM_ALERT_WINDOW" tools:node="remove"/,
    'app/src/main/java/app/vesk/calling/LateCallingPackage.java': /class LateCallingPackage/,
    'app/src/main/res/values/strings.xml': /expo_system_ui_user_interface_style"[^>]*>dark</,
  };
  // `[\s\S]*` crosses line ends, so these patterns also demand an order: the app's theme before
  // the splash screen's.
  const ofMarketplace = {
    'app/src/main/res/values/strings.xml': />ORVA Kelvo<[\s\S]*expo_system_ui_user_interface_style"[^>]*>light</,
    'app/src/main/res/values/styles.xml':
      /"AppTheme"[\s\S]*windowLightStatusBar">true<[\s\S]*Theme\.App\.SplashScreen"[\s\S]*windowLightStatusBar">true</,
  };
  await generateAndroidProject('', facts);
  await generateAndroidProject('marketplace', ofMarketplace);
}

/** Generates the project in a copy: `android/` may be the developer's own, and prebuild rewrites package.json. */
async function generateAndroidProject(edition, facts) {
  const copy = mkdtempSync(join(tmpdir(), 'vesk-prebuild-'));
  try {
    // Whatever `app.config.ts` and its plugins read from the project has to be in this list.
    for (const name of ['package.json', 'app.config.ts', 'assets', 'scripts']) {
      cpSync(name, join(copy, name), { recursive: true });
    }
    // The target is absolute because a relative one would be looked up from the copy. The type
    // matters on Windows alone, where a junction needs no special rights.
    symlinkSync(resolve('node_modules'), join(copy, 'node_modules'), 'junction');
    const env = { ...quietExpo, VESK_EDITION: edition };
    await run('expo', ['prebuild', '-p', 'android', '--no-install'], { cwd: copy, env, show: false });
    for (const [path, pattern] of Object.entries(facts)) {
      if (!pattern.test(readFileSync(join(copy, 'android', path), 'utf8'))) throw new Error(`${path} lacks ${pattern}`);
    }
  } finally {
    // Deletes the link to `node_modules`, not the packages behind it.
    rmSync(copy, { recursive: true, force: true });
  }
}

async function bundleForAndroid(folder, edition, ...form) {
  const env = { ...quietExpo, VESK_EDITION: edition };
  await run('expo', ['export', '-p', 'android', ...form, '--output-dir', folder], { env, show: false });
  // The bundle's path in the metadata is relative to `folder`. Its bytes are searched below
  // without decoding, as one of the two editions is bytecode.
  const { bundle } = JSON.parse(readFileSync(join(folder, 'metadata.json'), 'utf8')).fileMetadata.android;
  // The name under which the simulated phone keeps its things.
  if (readFileSync(join(folder, bundle)).includes('simulated_phone')) {
    throw new Error('the simulated phone is in the bundle. Only a .web file may import a .web file.');
  }
}

function jestCounts(output) {
  // Jest also prints a 'Test Suites:' line with the same words. Taking the counts from the
  // 'Tests:' line keeps suites from being counted as tests.
  const line = output.match(/^Tests: .*$/m)?.[0] ?? '';
  return { passed: count(line, 'passed'), failed: count(line, 'failed') };
}

function playwrightCounts(output) {
  return { passed: count(output, 'passed'), failed: count(output, 'failed') };
}

function count(text, word) {
  // From 'Tests: 2 failed, 40 passed, 42 total' the word 'passed' gives 40. A word that doesn't
  // occur gives 0.
  return Number(text.match(new RegExp(`(\\d+) ${word}`))?.[1] ?? 0);
}

const total = { passed: 0, failed: 0 };
const failures = [];

/**
 * Runs one step and adds its outcome to `total` and `failures`. It turns an error into `false`
 * instead of passing it on, so the caller decides whether to continue.
 */
async function holds([name, step]) {
  const start = Date.now();
  console.log(`\n== ${name}`);
  try {
    const counts = await step();
    total.passed += counts?.passed ?? 0;
    return true;
  } catch (error) {
    const seen = typeof error.output === 'string' ? error.output : '';
    // Tests that passed before a failing run ended still count. The titles are compared as text,
    // so renaming either step in `tests` means renaming it here.
    const counted = name === 'Unit tests' ? jestCounts(seen) : name === 'Browser tests' ? playwrightCounts(seen) : null;
    total.passed += counted?.passed ?? 0;
    // A failed step counts at least once: a type error has no counts and adds 1, while a Jest run
    // with 3 failed tests adds 3.
    total.failed += Math.max(1, counted?.failed ?? 0);
    // `run` sets `shown` when the output was already printed as it came. Otherwise the last 6000
    // characters are shown.
    if (!error.shown && seen) console.error(seen.slice(-6000));
    failures.push(`"${name}" failed: ${error.message}`);
    return false;
  } finally {
    console.log(`   ${((Date.now() - start) / 1000).toFixed(1)} s`);
  }
}

// Without packages no check is tried, and the recorded failure keeps the tests from starting as
// well. A failed check doesn't stop the next one, whereas the first failed test ends the loop
// below.
if (await holds(['Packages', installPackages])) for (const check of checks) await holds(check);
if (process.argv[2] !== 'check' && failures.length === 0) {
  for (const test of tests) if (!(await holds(test))) break;
}
if (failures.length > 0) console.error(`\n${failures.join('\n')}`);
if (process.argv[2] !== 'check') console.log(`${total.passed} passed, ${total.failed} failed`);
process.exit(failures.length > 0 ? 1 : 0);
