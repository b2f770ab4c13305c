/*
 * Exports the app and the workbench for the browser, each into its own folder, and skips an export
 * whose inputs are unchanged. A hash of the lock file, some settings and the sources is compared
 * with a stamp in the output folder. The paths are relative, so it has to run from the
 * repository's root.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { quietExpo, run } from './run.mjs';

export const webFolder = 'dist/web';
export const workbenchFolder = 'dist/workbench';
const sources = ['src', 'assets', 'public', 'index.ts', 'app.config.ts', 'babel.config.js', 'metro.config.js'];
const builtIn = /^(VESK_|EXPO_PUBLIC_)/;

/**
 * Sorted, because the hash depends on the order of the files.
 */
function* filesOf(path) {
  if (!statSync(path).isDirectory()) yield path;
  else for (const name of readdirSync(path).sort()) yield* filesOf(join(path, name));
}

function fingerprint(more) {
  const hash = createHash('sha256').update(readFileSync('package-lock.json'));
  for (const name of Object.keys(process.env)
    .filter((key) => builtIn.test(key))
    .sort()) {
    hash.update(`${name}=${process.env[name]}\n`);
  }
  for (const path of [...sources, ...more].flatMap((source) => [...filesOf(source)])) {
    // The path is hashed as well, so a rename counts as a change. An edit to `a.test.ts` doesn't.
    if (!/\.test\.tsx?$/.test(path)) hash.update(path).update(readFileSync(path));
  }
  return hash.digest('hex');
}

export const buildForBrowser = () => build('the app', webFolder, [], '');
export const buildWorkbench = () =>
  build('the workbench', workbenchFolder, ['e2e/workbench', 'local_service/marketplace/ground'], '1');

/** Builds for the browser, unless the last build was made from the same files and settings. */
async function build(title, folder, moreSources, WORKBENCH) {
  // Inside the build, so that it goes when the build goes.
  const stamp = `${folder}/.built-from`;
  const wanted = fingerprint(moreSources);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return false;
  // Removed before the export: a build that breaks off must not pass for a finished one when the
  // sources return to their earlier state.
  rmSync(stamp, { force: true });
  console.log(`Building ${title} for the browser …`);
  await run('expo', ['export', '-p', 'web', '--output-dir', folder], {
    // The settings of a browser build differ from the phone's.
    env: { ...quietExpo, EXPO_OS: 'web', WORKBENCH },
    show: false,
  }).catch((error) => {
    console.error(error.output);
    throw Object.assign(error, { shown: true });
  });
  writeFileSync(stamp, wanted);
  return true;
}
