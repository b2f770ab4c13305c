/*
 * Writes a tiny Expo project into a cache folder, exports it twice and returns the folder of the
 * result. The project has no packages of its own: Metro is pointed at the `node_modules` of the
 * working directory, which must therefore be the repository's root. A stamp beside the output
 * tells a later call whether the exports still fit.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { quietExpo, run } from './run.mjs';

const emptyApp = resolve('.cache/empty_app');

/** One empty screen on the same framework and navigator, built for browser and phone: what any app's start costs. */
export async function buildEmptyApp() {
  const built = join(emptyApp, 'dist');
  const stamp = join(emptyApp, 'built-for');
  // The stamp holds the whole text of the lock file and of this module, so an edit to the
  // templates below builds anew too.
  const wanted = readFileSync('package-lock.json', 'utf8') + readFileSync(new URL(import.meta.url), 'utf8');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return built;
  console.log('Building the empty app …');
  mkdirSync(emptyApp, { recursive: true });
  const files = {
    'package.json': JSON.stringify({ name: 'empty-app', version: '1.0.0', main: 'index.js' }),
    'app.json': JSON.stringify({
      expo: { name: 'Empty', slug: 'empty', platforms: ['web', 'android'], web: { output: 'single' } },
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
  // `run` looks up `expo` from the caller's working directory, not from `cwd`. `built` is
  // absolute, so it means the same folder in both.
  await run('expo', ['export', '-p', 'web', '-p', 'android', '--output-dir', built], {
    cwd: emptyApp,
    env: quietExpo,
    show: false,
  });
  const asScript = ['export', '-p', 'android', '--no-bytecode', '--output-dir', join(built, 'phone')];
  await run('expo', asScript, { cwd: emptyApp, env: quietExpo, show: false });
  // Written last: `run` rejects when an export fails, so the next call tries again.
  writeFileSync(stamp, wanted);
  return built;
}
