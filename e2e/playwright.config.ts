import { defineConfig } from '@playwright/test';

export default defineConfig({
  testDir: '.',
  globalSetup: require.resolve('./build_pages.mjs'),
  outputDir: '../.cache/e2e',
  timeout: 120_000,
  expect: { timeout: 15_000 },
  reporter: 'list',
  workers: 4,
  fullyParallel: true,
  use: {
    viewport: { width: 360, height: 740 },
    hasTouch: true,
    locale: 'en-US',
    launchOptions: { executablePath: process.env.CHROMIUM || '/usr/bin/chromium' },
    // Filming a map that is drawn without a GPU takes much of the machine: TRACE=1 for a test that fails.
    trace: process.env.TRACE ? 'retain-on-failure' : 'off',
    screenshot: 'only-on-failure',
  },
});
