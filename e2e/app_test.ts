import { resolve } from 'node:path';
import { test as base, expect } from '@playwright/test';
import { type LocalService, startLocalService } from '../local_service/server';

/** A test with the built app and a local service of its own; `service.world` moves the other side. */
export const test = base.extend<{ service: LocalService; appUrl: string }>({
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
});

/** The same, with the app in the marketplace's edition. */
export const marketplaceTest = test.extend({
  baseURL: async ({ service }, use) => use(service.marketplaceUrl ?? ''),
});

export { expect };
