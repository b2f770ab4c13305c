import { defineConfig } from '@playwright/test';
import everyday from '../playwright.config';

export default defineConfig(everyday, {
  testDir: '.',
  testMatch: '*.walk.ts',
  outputDir: '../../.cache/bad_days',
  timeout: 600_000,
  workers: Number(process.env.WORKERS ?? 3),
});
