import { resolve } from 'node:path';
import { type BrowserContext, test as base, expect } from '@playwright/test';
import { type LocalService, startLocalService } from '../local_service/server';

/** What Chromium itself says of a request that the service refused or cut. */
const NETWORK_LINE = /^(Failed to load resource: |WebSocket connection to '.*' failed)/;

function collectErrors(context: BrowserContext, errors: Set<string>): void {
  context.on('weberror', (thrown) => errors.add(thrown.error().stack || String(thrown.error())));
  context.on('console', (line) => {
    if (line.type() === 'error' && !NETWORK_LINE.test(line.text())) errors.add(line.text());
  });
}

/** A test with the built app and a local service of its own; `service.world` moves the other side. */
export const test = base.extend<{ service: LocalService; appUrl: string; pageErrors: Set<string> }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures that are needed from this pattern.
  service: async ({}, use) => {
    const service = await startLocalService({
      port: 0,
      staticFolder: resolve(process.env.WEB_FOLDER ?? 'dist/web'),
      workbenchFolder: resolve('dist/workbench'),
    });
    await use(service);
    await service.close();
  },
  appUrl: async ({ service }, use) => use(service.url),
  baseURL: async ({ service }, use) => use(service.url),
  // An uncaught error or an error in the console of any page fails the test, also in a second person's context.
  pageErrors: [
    async ({ browser, context }, use) => {
      const errors = new Set<string>();
      const watch = (opened: BrowserContext) => collectErrors(opened, errors);
      watch(context);
      browser.on('context', watch);
      await use(errors);
      browser.off('context', watch);
      expect([...errors], 'errors in the pages').toEqual([]);
    },
    { auto: true },
  ],
});

/** The same, with the app in the marketplace's edition. */
export const marketplaceTest = test.extend({
  baseURL: async ({ service }, use) => use(service.marketplaceUrl ?? ''),
});

export { expect };
