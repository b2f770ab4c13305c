import { buildForBrowser, buildWorkbench } from '../scripts/lib/web_build.mjs';

/** Before any browser test, also one that is run alone: else it would test the pages that were built last. */
export default async function buildPages() {
  await buildForBrowser();
  await buildWorkbench();
}
