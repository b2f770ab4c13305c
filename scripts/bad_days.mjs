// `npm run bad-days -- ride`: walks the app through bad weather, once for each of SEEDS (1-40), WORKERS (3) at a time.
import { findChromium } from './lib/chromium.mjs';
import { installPackages } from './lib/install.mjs';
import { run } from './lib/run.mjs';

try {
  installPackages();
  await run('playwright', ['test', '--config', 'e2e/bad_days/playwright.config.ts', ...process.argv.slice(2)], {
    env: { CHROMIUM: await findChromium() },
  });
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
