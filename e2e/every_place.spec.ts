// Opens every route, tab and workbench page. The fixture fails a test at any error that this brings to the console.

import type { JSHandle, Page, Request } from '@playwright/test';
import type { NavigationContainerRef } from '@react-navigation/native';
import type { World } from '../local_service/world';
import type { Workspace } from '../src/marketplace/workspace/store/buyer_store';
import type { PassengerRoutes } from '../src/navigation/routes';
import { buyerText } from '../src/sign_in/buyer_text';
import { everyBuyerTab, everyRoute, everySellerTab, WELL_READ } from '../src/test_kit/every_place';
import { expect, marketplaceTest, test } from './app_test';
import { pressUntil, signInAsBuyer } from './buyer';
import { openWorkbench } from './open_workbench';
import { comeHome, maya } from './passenger';

type Fiber = { child?: Fiber; sibling?: Fiber; memoizedProps?: { value?: object }; stateNode: { current: Fiber } };

/** The value of the React context that has this member: the built app offers no other door to navigator and stores. */
const provided = <Value>(page: Page, member: string) =>
  page.waitForFunction((wanted) => {
    const find = (fiber?: Fiber): object | undefined => {
      const value = fiber?.memoizedProps?.value;
      return wanted in Object(value) ? value : fiber && (find(fiber.child) ?? find(fiber.sibling));
    };
    const root = Object.entries(document.getElementById('root') ?? {}).find(([key]) => /^__reactContainer/.test(key));
    return find((root?.[1] as Fiber | undefined)?.stateNode.current);
  }, member) as Promise<JSHandle<Value>>;

/** Gives the wait for a page that shows something and has had the answers to its requests. */
function watchRequests(page: Page): (place: string) => Promise<void> {
  const open = new Set<Request>();
  let hasAsked = false;
  page.on('request', (request) => {
    if (request.isNavigationRequest()) open.clear();
    if (!/\/api\/|\.js$/.test(request.url())) return;
    open.add(request);
    hasAsked = true;
  });
  page.on('requestfinished', (request) => open.delete(request));
  page.on('requestfailed', (request) => open.delete(request));
  return async (place) => {
    hasAsked = true;
    const isDrawn = async () => {
      const hasText = (await page.locator('#root').innerText()).trim() !== '';
      const isQuiet = !hasAsked && open.size === 0;
      hasAsked = open.size > 0;
      return hasText && isQuiet;
    };
    await expect.poll(isDrawn, { message: `${place} is drawn`, intervals: [150], timeout: 30_000 }).toBe(true);
  };
}

async function openEveryRoute(page: Page, world: World, phone: string): Promise<void> {
  const drawn = watchRequests(page);
  const navigator = await provided<NavigationContainerRef<PassengerRoutes>>(page, 'resetRoot');
  for (const route of everyRoute(world, phone)) {
    await navigator.evaluate((navigation, only) => navigation.resetRoot({ index: 0, routes: [only] }), route);
    await drawn(route.name);
  }
}

async function openTabs(page: Page, tabs: { tab: string }[]): Promise<void> {
  const drawn = watchRequests(page);
  const shown = await provided<{ workspace: { get(): object; set(place: object): void } }>(page, 'workspace');
  for (const place of tabs) {
    await shown.evaluate(({ workspace }, next) => workspace.set(next), place);
    await drawn(place.tab);
    await expect
      .poll(() => shown.evaluate(({ workspace }) => workspace.get()))
      .toMatchObject({ tab: place.tab, ...WELL_READ });
  }
}

test("every route of the passenger's edition opens", async ({ page, service }) => {
  test.slow();
  await comeHome(page);
  await openEveryRoute(page, service.world, maya);
});

marketplaceTest("every tab and route of the marketplace's edition opens", async ({ page, service }) => {
  marketplaceTest.slow();
  const { world } = service;
  const phone = '+992900000156';
  const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
  await world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null, countryCode: 'TJ' });
  await signInAsBuyer(page, service, phone);
  await button(buyerText('tg', 'browse')).click();
  await button('Боргирии харита ва масирҳо').click();
  await button('Бозори Сабз').click();
  await pressUntil(button(/^Интихоб · /), button('Ба сабад'));

  const shown = await provided<{ workspace: Workspace }>(page, 'workspace');
  await openTabs(page, everyBuyerTab(world, phone, await shown.evaluate(({ workspace }) => workspace.get())));
  await openEveryRoute(page, world, phone);
});

test('every page that the workbench lists opens', async ({ page, service }) => {
  const drawn = watchRequests(page);
  await page.goto(service.workbenchUrl ?? '');
  await expect(page.getByRole('heading', { name: 'seller', exact: true })).toBeVisible();
  for (const name of await page.getByRole('heading').allTextContents()) {
    await page.goto(new URL(`/?page=${name}`, service.workbenchUrl ?? '').href);
    await expect(page.getByRole('button').first()).toBeVisible();
    await drawn(name);
  }
});

test("every tab of the seller's workspace opens, in both looks", async ({ page, service }) => {
  const { point, tabs } = everySellerTab(service.world);
  const seat = { page: 'seller', as: 'owner', point } as const;
  for (const address of [seat, { ...seat, look: 'plain' } as const]) {
    await openWorkbench(page, service, address);
    await openTabs(page, tabs);
  }
});
