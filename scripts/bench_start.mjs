// `npm run bench:start`: from opening the page to the sign-in form and, for a returning passenger, to the home map, at a
// sixfold slowed processor; beside an empty app, in turns, so that the ratios hold anywhere. What counts on a phone is
// printed too: the start in an engine without a compiler, modules evaluated there, bytecode, and requests that wait for
// each other.
import { execFile } from 'node:child_process';
import { readFileSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { chromium } from '@playwright/test';
import { comeHome } from '../e2e/passenger.ts';
import { openEmptyApp, openPhone } from '../e2e/phone/open_phone.ts';
import { startLocalService } from '../local_service/server.ts';
import { median } from './lib/bench_report.mjs';
import { findChromium } from './lib/chromium.mjs';
import { buildEmptyApp } from './lib/empty_app.mjs';
import { quietExpo, run } from './lib/run.mjs';
import { buildForBrowser, webFolder } from './lib/web_build.mjs';

const ROUNDS = Number(process.env.ROUNDS ?? 5);
/** Long beside the app's own work, so that a request which follows another has waited for it. */
const SLOW_ANSWER_MS = 700;
const goals = { empty: '[role="heading"]', signIn: 'input', home: '[data-testid="request-ride"]' };

/** Runs in the page: counts the modules that are evaluated, and notes how things stand when the goal is seen. */
function watchStart(goal) {
  let [modules, define] = [0, undefined];
  const counted =
    (factory) =>
    (...given) => {
      modules += 1;
      return factory(...given);
    };
  Object.defineProperty(window, '__d', {
    get: () => define && ((factory, ...rest) => define(counted(factory), ...rest)),
    set: (given) => (define = given),
  });
  new MutationObserver((_, observer) => {
    if (!document.querySelector(goal) || document.getElementById('splash')) return;
    observer.disconnect();
    const requests = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/'));
    const times = requests.map(({ name, startTime, responseEnd }) => [new URL(name).pathname, startTime, responseEnd]);
    window.started = { ms: performance.now(), modules, requests: times };
  }).observe(document, { childList: true, subtree: true });
}

async function start(context, url, goal, rate = 6) {
  const page = await context.newPage();
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate });
  await page.addInitScript(watchStart, goal);
  page.on('pageerror', (error) => console.error(error));
  await page.goto(url);
  const started = await (await page.waitForFunction(() => window.started, null, { timeout: 30_000 })).jsonValue();
  await page.close();
  return started;
}

/** The longest row of requests of which each left after the answer to the one before. */
function inARow(requests) {
  const row = [];
  for (const request of requests.toSorted((a, b) => a[2] - b[2])) {
    if (request[1] >= (row.at(-1)?.[2] ?? 0)) row.push(request);
  }
  return row.map(([path]) => path);
}

function bytecodeMb(folder) {
  const { bundle } = JSON.parse(readFileSync(join(folder, 'metadata.json'), 'utf8')).fileMetadata.android;
  return statSync(join(folder, bundle)).size / 1e6;
}

/** As `--jitless`, which would also take away what Node's own `fetch` needs. */
const interpretOnly = ['--no-opt', '--no-sparkplug', '--no-maglev', '--regexp-interpret-all'];
/** What has been compiled stays, as the phone has it in its package; garbage is collected within the measured thread. */
const likeThePhone = [...interpretOnly, '--no-flush-bytecode', '--single-threaded', '--expose-gc'];

/** The quickest start of each Android bundle: other work on this machine only adds to it. */
async function startsOnPhone({ url, marketplaceUrl }, emptyFolder) {
  const request = JSON.stringify({ url, marketplaceUrl, emptyFolder, rounds: 3 * ROUNDS });
  const program = [...likeThePhone, '--import', 'tsx', 'scripts/lib/phone_start.mjs', request];
  const { stdout } = await promisify(execFile)(process.execPath, program);
  const quickest = (starts) => {
    const least = (figure) => Math.min(...starts.map((start) => start[figure]));
    return { ms: least('ms'), longest: least('longest') };
  };
  const { empty, signIn } = JSON.parse(stdout.trim().split('\n').at(-1));
  return { empty: quickest(empty), signIn: quickest(signIn) };
}

/** How many modules the Android bundle has run when this text is drawn. */
async function modulesUntil(text, phone) {
  await phone.see(text);
  phone.close();
  return phone.evaluated.length;
}

await buildForBrowser();
for (const [folder, ...form] of [['dist/android_bytecode'], ['dist/android', '--no-bytecode']]) {
  await run('expo', ['export', '-p', 'android', ...form, '--output-dir', folder], { env: quietExpo, show: false });
}
const emptyFolder = await buildEmptyApp();
const app = await startLocalService({ port: 0, staticFolder: resolve(webFolder) });
const empty = await startLocalService({ port: 0, staticFolder: emptyFolder });
const browser = await chromium.launch({ executablePath: await findChromium() });
const newPhone = () => browser.newContext({ viewport: { width: 360, height: 740 }, baseURL: app.url });

const returning = await newPhone();
const firstVisit = await returning.newPage();
await comeHome(firstVisit);
await firstVisit.evaluate(() => window.phone.background());
await firstVisit.close();

const seen = { empty: [], signIn: [], home: [] };
// The first round warms the machine's caches.
for (let round = 0; round <= ROUNDS; round += 1) {
  for (const [name, goal] of Object.entries(goals)) {
    const phone = name === 'home' ? returning : await newPhone();
    const started = await start(phone, name === 'empty' ? empty.url : app.url, goal);
    if (round > 0) seen[name].push(started);
    if (phone !== returning) await phone.close();
  }
}
const phone = await startsOnPhone(app, join(emptyFolder, 'phone'));
app.world.switches.add({ match: '/api/*', times: 1000, delayMs: SLOW_ANSWER_MS });
const { requests } = await start(returning, app.url, goals.home, 1);
const newcomer = { language: 'en-US', place: { latitude: 30.332, longitude: -81.6557 } };
const modulesOfEmpty = await modulesUntil('Empty', openEmptyApp(join(emptyFolder, 'phone')));
const modulesOfApp = await modulesUntil('Create passenger account', openPhone(app, 'passenger', newcomer));
await Promise.all([browser.close(), app.close(), empty.close()]);

const of = (name, figure) => median(seen[name].map((started) => started[figure]));
const beside = (value, base, digits = 0) => `${value.toFixed(digits)} (×${(value / base).toFixed(2)})`.padStart(16);
console.log(`${''.padEnd(24)}${'ms'.padStart(16)}${'modules'.padStart(16)}`);
for (const [name, title] of [
  ['empty', 'empty app'],
  ['signIn', 'to the sign-in form'],
  ['home', 'to the home map'],
]) {
  console.log(
    title.padEnd(24) + ['ms', 'modules'].map((figure) => beside(of(name, figure), of('empty', figure))).join(''),
  );
}
const { empty: least, signIn } = phone;
console.log(`Without a compiler, ms  ${beside(signIn.ms, least.ms)} beside ${least.ms.toFixed()}, to the sign-in form`);
console.log(
  `  its longest stretch   ${beside(signIn.longest, least.longest)} beside ${least.longest.toFixed()}, after the bundle is read`,
);
const onPhone = beside(modulesOfApp, modulesOfEmpty);
console.log(`Modules on the phone    ${onPhone} beside ${modulesOfEmpty}, to the sign-in form`);
const emptyMb = bytecodeMb(emptyFolder);
console.log(
  `Android bytecode, MB    ${beside(bytecodeMb('dist/android_bytecode'), emptyMb, 2)} beside ${emptyMb.toFixed(2)}`,
);
const row = inARow(requests);
console.log(`Before the home map: ${requests.length} requests, ${row.length} in a row\n  ${row.join('\n  ')}`);
