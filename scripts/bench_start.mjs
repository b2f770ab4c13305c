// `npm run bench:start`: time from opening the page to its first drawn screen at a sixfold slowed processor, beside
// the same figure for an empty app on the same packages. Both alternate in one run, so that the ratio holds anywhere.
import { createReadStream, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import { extname, join, resolve } from 'node:path';
import { findChromium } from './lib/chromium.mjs';
import { installPackages } from './lib/install.mjs';
import { quietExpo, run } from './lib/run.mjs';
import { buildForBrowser, webFolder } from './lib/web_build.mjs';

const rounds = Number(process.env.ROUNDS ?? 9);
const emptyApp = resolve('.cache/empty_app');

async function buildEmptyApp() {
  const built = join(emptyApp, 'dist');
  const stamp = join(emptyApp, 'built-for');
  const wanted = readFileSync('package-lock.json', 'utf8');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return built;
  console.log('Building the empty app …');
  mkdirSync(emptyApp, { recursive: true });
  const files = {
    'package.json': JSON.stringify({ name: 'empty-app', version: '1.0.0', main: 'index.js' }),
    'app.json': JSON.stringify({
      expo: { name: 'Empty', slug: 'empty', platforms: ['web'], web: { output: 'single' } },
    }),
    'babel.config.js': `module.exports = (api) => { api.cache(true); return { presets: ['babel-preset-expo'] }; };`,
    'metro.config.js': `
      const config = require('expo/metro-config').getDefaultConfig(__dirname);
      const packages = ${JSON.stringify(resolve('node_modules'))};
      config.watchFolders = [packages];
      config.resolver.nodeModulesPaths = [packages];
      config.transformer.getTransformOptions = async () => ({
        transform: { experimentalImportSupport: true, inlineRequires: true },
      });
      module.exports = config;`,
    'index.js': `
      import { NavigationContainer } from '@react-navigation/native';
      import { createStackNavigator } from '@react-navigation/stack';
      import { registerRootComponent } from 'expo';
      import { Text } from 'react-native';
      const Stack = createStackNavigator();
      const Empty = () => <Text>Empty</Text>;
      registerRootComponent(() => (
        <NavigationContainer>
          <Stack.Navigator><Stack.Screen name="Empty" component={Empty} /></Stack.Navigator>
        </NavigationContainer>
      ));`,
  };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(emptyApp, name), text);
  await run('expo', ['export', '-p', 'web', '--output-dir', built], { cwd: emptyApp, env: quietExpo, show: false });
  writeFileSync(stamp, wanted);
  return built;
}

const types = { '.html': 'text/html', '.js': 'text/javascript', '.png': 'image/png', '.ttf': 'font/ttf' };

/** Serves a built app; what isn't there, the back end's answers included, is a plain 404. */
function serve(folder) {
  const server = http.createServer((request, response) => {
    const path = new URL(request.url, 'http://host').pathname;
    const file = join(folder, path === '/' ? 'index.html' : decodeURIComponent(path));
    if (!file.startsWith(folder) || !existsSync(file)) return response.writeHead(404).end();
    response.writeHead(200, { 'Content-Type': types[extname(file)] ?? 'application/octet-stream' });
    createReadStream(file).pipe(response);
  });
  return new Promise((ready) => server.listen(0, '127.0.0.1', () => ready(server)));
}

async function timeToFirstScreen(browser, server) {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 } });
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  await page.addInitScript(() => {
    const look = () => {
      const drawn = document.getElementById('root')?.textContent;
      if (drawn) requestAnimationFrame(() => setTimeout(() => (window.firstScreen = performance.now())));
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
  await page.goto(`http://127.0.0.1:${server.address().port}/`);
  const time = await (await page.waitForFunction(() => window.firstScreen, null, { timeout: 60_000 })).jsonValue();
  await context.close();
  return time;
}

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

installPackages();
await buildForBrowser();
const servers = { app: await serve(resolve(webFolder)), empty: await serve(await buildEmptyApp()) };
// Not above: on a fresh clone the package has only just been installed.
const { chromium } = await import('@playwright/test');
const browser = await chromium.launch({ executablePath: await findChromium() });
const times = { app: [], empty: [] };
for (let round = 0; round <= rounds; round += 1) {
  for (const [name, server] of Object.entries(servers)) {
    const time = await timeToFirstScreen(browser, server);
    // The first round warms the machine's caches.
    if (round > 0) times[name].push(time);
  }
}
await browser.close();
for (const server of Object.values(servers)) server.close();
const [app, empty] = [median(times.app), median(times.empty)];
console.log(
  `First screen: app ${Math.round(app)} ms, empty app ${Math.round(empty)} ms, ratio ${(app / empty).toFixed(2)}`,
);
