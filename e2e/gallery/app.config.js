// The app's own settings, read by the app's own reader, under another entry.
const { getConfig } = require('expo/config');
const { resolve } = require('node:path');

const { exp } = getConfig(resolve(__dirname, '../..'), { skipSDKVersionRequirement: true });

module.exports = {
  name: 'Gallery',
  slug: 'gallery',
  platforms: ['web'],
  web: { bundler: 'metro', output: 'single' },
  experiments: exp.experiments,
  extra: exp.extra,
};
