const { createHash } = require('node:crypto');
const { readFileSync } = require('node:fs');
const { join, sep } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});
// The build's settings are written into its files: other settings mustn't find the earlier files in the cache.
// The phone reads its edition from the package instead.
const isWrittenIn = (name) => name.startsWith('VESK_') && (name !== 'VESK_EDITION' || process.env.EXPO_OS === 'web');
const settings = Object.entries(process.env).filter(([name]) => name === 'EXPO_OS' || isWrittenIn(name));
config.cacheVersion = createHash('sha256')
  .update(readFileSync(join(__dirname, 'app.config.ts')))
  .update(JSON.stringify(settings.sort()))
  .digest('hex');
// The workbench is this build with another root, so that the two share what has been compiled.
const workbench = process.env.WORKBENCH === '1' && join(__dirname, 'e2e/workbench/workbench.tsx');
// The service, its caches and the browser tests aren't part of the app. The workbench takes its people from the service.
const others = ['.cache', 'dist', ...(workbench ? [] : ['e2e', 'local_service'])];
const own = others.map((name) => join(__dirname, name) + sep);
config.resolver.blockList = own.map((path) => new RegExp(`^${path.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}`));
// zod's entry names its messages in sixty languages, and Metro keeps whatever is named. English is loaded on its own.
const zodLocales = /[\\/]zod[\\/]v4[\\/]locales[\\/]index\.c?js$/;
config.resolver.resolveRequest = (context, name, platform) => {
  if (workbench && name === './src/app/app') return { type: 'sourceFile', filePath: workbench };
  // The phone gets axios in one file; the browser would get it in fifty-five.
  const found = context.resolveRequest(context, name === 'axios' ? 'axios/dist/browser/axios.cjs' : name, platform);
  return found.type === 'sourceFile' && zodLocales.test(found.filePath) ? { type: 'empty' } : found;
};

module.exports = config;
