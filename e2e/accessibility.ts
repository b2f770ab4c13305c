import AxeBuilder from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';

/** Fails on what axe-core finds critical or serious on the screen as it stands. */
export async function expectAccessible(page: Page): Promise<void> {
  // A screen that is still fading in has too little contrast for a moment.
  await expect(async () => {
    const { violations } = await new AxeBuilder({ page })
      .setLegacyMode()
      .options({ resultTypes: ['violations'] })
      // A phone scrolls by touch and by its screen reader, and has no page title.
      .disableRules(['scrollable-region-focusable', 'document-title'])
      .analyze();
    const findings = violations
      .filter(({ impact }) => impact === 'critical' || impact === 'serious')
      .flatMap(({ id, nodes }) =>
        nodes.map(({ html, failureSummary }) => `${id}: ${html.slice(0, 300)}\n${failureSummary}`),
      );
    expect(findings).toEqual([]);
  }).toPass({ timeout: 30_000, intervals: [300] });
}
