import { writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { LocalService } from '../../local_service/server';
import { type test as appTest, expect } from '../app_test';
import { Weather } from './weather';

export type Walk = { page: Page; service: LocalService; weather: Weather; seed: number };

/** SEEDS is "7", "1-36" or "3,9,20-24". */
function seeds(): number[] {
  const ranges: string = process.env.SEEDS ?? '1-36';
  return ranges.split(',').flatMap((range) => {
    const [first = 1, last = first] = range.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index);
  });
}

/** One test for each seed. Each leaves a diary of its requests and faults in its folder of `.cache/bad_days`. */
export function walks(test: typeof appTest, name: string, walk: (day: Walk) => Promise<void>): void {
  for (const seed of seeds()) {
    test(`${name} ${seed}`, async ({ page, service }, info) => {
      const weather = new Weather(page, service.world, seed);
      const crashes: string[] = [];
      page.on('pageerror', (error) => crashes.push(error.stack ?? error.message));
      await weather.install();
      try {
        await walk({ page, service, weather, seed });
        expect(crashes).toEqual([]);
      } finally {
        writeFileSync(info.outputPath('diary.txt'), weather.diary.join('\n'));
        console.log(`${name} ${seed}: ${JSON.stringify(weather.faults)}`);
      }
    });
  }
}
