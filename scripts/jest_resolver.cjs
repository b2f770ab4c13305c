const { existsSync } = require('node:fs');
const { join, sep } = require('node:path');

const platform = join(__dirname, '..', 'src', 'platform') + sep;

/** Resolves as for the phone, but takes the browser's twin of a platform module unless the file's ending is named. */
module.exports = (request, options) => {
  const path = options.defaultResolver(request, options);
  if (!path.startsWith(platform) || /\.web\.tsx?$/.test(path) || /^\..*\.tsx?$/.test(request)) return path;
  const twin = path.replace(/(\.tsx?)$/, '.web$1');
  return existsSync(twin) ? twin : path;
};
