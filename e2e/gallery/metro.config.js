const { resolve } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const app = resolve(__dirname, '../..');
const config = getDefaultConfig(__dirname);
config.watchFolders = [resolve(app, 'src'), resolve(app, 'assets'), resolve(app, 'node_modules')];
config.resolver.nodeModulesPaths = [resolve(app, 'node_modules')];

module.exports = config;
