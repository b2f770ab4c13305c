import type { Page } from '@playwright/test';
import type { LocalService } from '../../local_service/server';
import { type test as appTest, expect } from '../app_test';
import { Weather } from './weather';

export type Walk = { page: Page; service: LocalService; weather: Weather; seed: number };

/** Without a GPU, painting would take most of a walk's time: the map stays blank, and there are five frames a second. */
const DRAW_LITTLE = `
  for (const name of ['drawArrays', 'drawElements', 'clear']) WebGL2RenderingContext.prototype[name] = () => {};
  window.requestAnimationFrame = (draw) => setTimeout(() => draw(performance.now()), 200 - (performance.now() % 200));
  window.cancelAnimationFrame = (frame) => clearTimeout(frame);
`;

/** SEEDS is "7", "1-40" or "3,9,20-24". */
function seeds(): number[] {
  const ranges: string = process.env.SEEDS ?? '1-40';
  return ranges.split(',').flatMap((range) => {
    const [first = 1, last = first] = range.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index);
  });
}

/** One test for each seed. Each leaves a diary of its requests and faults in its folder of `.cache/bad_days`. */
export function walks(test: typeof appTest, name: string, walk: (day: Walk) => Promise<void>): void {
  for (const seed of seeds()) {
    test(`${name} ${seed}`, async ({ page, service }, info) => {
      const weather = new Weather(page, service.world, seed, info.outputPath('diary.txt'));
      const crashes: string[] = [];
      page.on('pageerror', (error) => crashes.push(error.stack ?? error.message));
      await page.addInitScript(DRAW_LITTLE);
      await weather.install();
      try {
        await walk({ page, service, weather, seed });
        expect(crashes).toEqual([]);
      } finally {
        console.log(`${name} ${seed}: ${JSON.stringify(weather.faults)}`);
      }
    });
  }
}
