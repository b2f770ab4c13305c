// `npm run bench:shop`: what browsing costs, in the built app on a shop of fifty pages, with the processor slowed four
// times. It ends with 1 when a figure is beyond its limit.
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { signInAsBuyer } from '../e2e/buyer';
import { idOf } from '../local_service/marketplace/goods/products';
import { startLocalService } from '../local_service/server';
import { buyerText } from '../src/sign_in/buyer_text';
import { median, report, warnWhenBusy } from './lib/bench_report.mjs';
import { findChromium } from './lib/chromium.mjs';
import { buildForBrowser, webFolder } from './lib/web_build.mjs';

// The service's modules load each other by `require`; an import would make a second copy, with goods of its own.
const { sources } = createRequire(import.meta.url)('../local_service/marketplace/baskets/sources');

const PAGES = 50;
const PER_PAGE = 20;
const SHOP = 'Фаровон';
const isList = (message) => message.url().endsWith('/market-sources');

/**
 * Runs in the page: counts what is drawn inside cards, and times a new page from its answer to the paint of its first
 * cards (`begun`) and of all of them (`whole`).
 */
function watchCards(perPage) {
  const itemOf = (fiber) => (fiber.memoizedProps?.onOpen ? fiber.memoizedProps.item : undefined);
  const cardOf = (fiber) => fiber && (itemOf(fiber)?.source_type ? itemOf(fiber).id : cardOf(fiber.return));
  const known = new Set();
  const shop = { drawnInCards: 0, pages: [] };
  window.shop = shop;
  performance.setResourceTimingBufferSize(10_000);
  window.drawProbe.onDrawn = (drawn) => {
    const cards = drawn.map(cardOf).filter(Boolean);
    shop.drawnInCards += cards.length;
    if (cards.every((id) => known.has(id))) return;
    // A page may be read again before its last cards are drawn: only the answer before its first ones is its own.
    if (known.size % perPage === 0) {
      const answers = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/market-sources'));
      shop.pages.push({ answeredAt: answers.at(-1).responseEnd });
    }
    for (const id of cards) known.add(id);
    const page = shop.pages.at(-1);
    const afterPaint = (note) => requestAnimationFrame(() => setTimeout(note));
    afterPaint(() => {
      page.whole = performance.now() - page.answeredAt;
      page.begun ??= page.whole;
      const endOfCards = [...document.querySelectorAll('[aria-label^="Интихоб · "]')].at(-1);
      page.fillsScreen ??= endOfCards.getBoundingClientRect().bottom > innerHeight;
    });
  };
}

function fillShop(world) {
  const own = [...sources(world).values()].filter(
    ({ venue }) => venue.names.tg.includes(SHOP) && venue.town.countryCode === 'TJ',
  );
  for (let copy = 0; copy < (PAGES + 1) * PER_PAGE; copy++) {
    const source = { ...own[copy % own.length], id: idOf('copy', String(copy)) };
    sources(world).set(source.id, source);
  }
}

async function browse(service, page) {
  const phone = '+992900000156';
  const button = (name) => page.getByRole('button', { name }).first();
  const cards = page.getByRole('button', { name: /^Интихоб · / });
  const pagesDrawn = (count) => page.waitForFunction((least) => window.shop.pages[least - 1]?.whole, count);
  const session = await page.context().newCDPSession(page);
  const thumbnails = new Set();
  page.on('request', (request) => request.url().includes('/thumbnail') && thumbnails.add(request.url()));
  await page.addInitScript({ path: 'scripts/lib/draw_probe.js' });
  await page.addInitScript(watchCards, PER_PAGE);

  fillShop(service.world);
  await service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
  await signInAsBuyer(page, service, phone);
  await button(buyerText('tg', 'browse')).click();
  await button('Боргирии харита ва масирҳо').click();
  await button(SHOP).waitFor({ timeout: 60_000 });
  // The first such question compiles the driver's own code in the page, which else falls between answer and paint.
  await page.waitForFunction(() => window.shop);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await button(SHOP).click();
  await pagesDrawn(1);
  await pause(3000);
  const onPage = await cards.count();
  report(
    thumbnails.size > 0 && thumbnails.size <= onPage / 2,
    `${thumbnails.size} thumbnails fetched for a page of ${onPage} goods`,
  );

  const drawnInCards = () => page.evaluate(() => window.shop.drawnInCards);
  const before = await drawnInCards();
  await page.waitForResponse(isList, { timeout: 40_000 });
  await pause(3000);
  const redrawn = (await drawnInCards()) - before;
  report(before > 0 && redrawn === 0, `an automatic read with nothing new drew ${redrawn} components of cards`);

  const components = [];
  for (let turned = 1; turned < PAGES; turned++) {
    await button('Саҳифаи баъдӣ').click();
    await pagesDrawn(turned + 1);
    await pause(300);
    components.push(await page.evaluate(() => window.drawProbe.all().length));
  }
  const pages = await page.evaluate(() => window.shop.pages);
  const times = pages.map(({ whole }) => whole);
  const [early, late] = [median(times.slice(1, 10)), median(times.slice(-9))];
  report(
    median(times) < 200,
    `from the answer to a painted page: ${median(times).toFixed(0)} ms in the middle, ${times[0].toFixed(0)} ms for the very first`,
  );
  const [{ begun, fillsScreen }] = pages;
  report(
    fillsScreen && begun < 200,
    `the very first page ${fillsScreen ? 'fills' : "doesn't fill"} the screen after ${begun.toFixed(0)} ms`,
  );
  report(
    late < early * 1.25 && components.at(-1) < components[0] * 1.25,
    `early and late of ${times.length} pages: ${early.toFixed(0)} and ${late.toFixed(0)} ms, ${components[0]} and ${components.at(-1)} components`,
  );
}

await buildForBrowser();
warnWhenBusy();
const service = await startLocalService({ port: 0, staticFolder: resolve(webFolder) });
const browser = await chromium.launch({ executablePath: await findChromium() });
try {
  await browse(
    service,
    await browser.newPage({ baseURL: service.marketplaceUrl, viewport: { width: 360, height: 740 } }),
  );
} finally {
  await Promise.all([browser.close(), service.close()]);
}
