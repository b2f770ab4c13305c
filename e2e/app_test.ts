import { resolve } from 'node:path';
import { type BrowserContext, test as base, expect, type Locator, type Page } from '@playwright/test';
import { type LocalService, startLocalService } from '../local_service/server';

/** What Chromium itself says of a request that the service refused or cut. */
const NETWORK_LINE = /^(Failed to load resource: |WebSocket connection to '.*' failed)/;

function collectErrors(context: BrowserContext, errors: Set<string>): void {
  context.on('weberror', (thrown) => errors.add(thrown.error().stack || String(thrown.error())));
  context.on('console', (line) => {
    if (line.type() === 'error' && !NETWORK_LINE.test(line.text())) errors.add(line.text());
  });
}

/** Each click becomes the two taps of a finger that taps everything twice, and looks only then. */
function tapTwice(page: Page, pauseMs: number): () => void {
  const locators: Locator = Object.getPrototypeOf(page.locator('html'));
  const { click, check } = locators;
  locators.click = async function (this: Locator, options) {
    // The other side's page is no phone.
    if (options?.trial || this.page().url().includes('/control')) return click.call(this, options);
    await click.call(this, { ...options, trial: true });
    const box = await this.boundingBox();
    if (!box) throw new Error('It went just before the tap');
    const { x, y } = options?.position ?? { x: box.width / 2, y: box.height / 2 };
    const tap = () => this.page().touchscreen.tap(box.x + x, box.y + y);
    // A finger doesn't wait until a busy page has answered.
    const first = tap();
    await this.page().waitForTimeout(pauseMs);
    await Promise.all([first, tap()]);
    await this.page().waitForTimeout(500);
  };
  locators.check = async function (this: Locator, options) {
    if (!(await this.isChecked(options))) await this.click(options);
    if (!(await this.isChecked(options))) throw new Error('The second tap took it back');
  };
  return () => Object.assign(locators, { click, check });
}

/** A test with the built app and a local service of its own; `service.world` moves the other side. */
export const test = base.extend<{
  service: LocalService;
  appUrl: string;
  pageErrors: Set<string>;
  secondTapMs: number;
  hand: undefined;
}>({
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
  secondTapMs: [Number(process.env.TWICE ?? 0), { option: true }],
  hand: [
    async ({ page, secondTapMs }, use) => {
      const rest = secondTapMs > 0 ? tapTwice(page, secondTapMs) : () => {};
      await use(undefined);
      rest();
    },
    { auto: true },
  ],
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
