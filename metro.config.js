const { join, sep } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});
// The service, its caches and the browser tests aren't part of the app.
const own = ['local_service', 'e2e', '.cache', 'dist'].map((name) => join(__dirname, name) + sep);
config.resolver.blockList = own.map((path) => new RegExp(`^${path.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}`));

module.exports = config;
