import type { Page } from '@playwright/test';

const BETWEEN_NOTICE_AND_SHEET = { x: 0, y: 160, width: 360, height: 320 };

/** How much of the map has this grey. */
export async function pixelsOnMap(
  page: Page,
  [darkest, lightest]: readonly [number, number],
  clip = BETWEEN_NOTICE_AND_SHEET,
): Promise<number> {
  const picture = await page.screenshot({ clip });
  return page.evaluate(
    async ({ bytes, darkest, lightest }) => {
      const image = await createImageBitmap(new Blob([new Uint8Array(bytes)]));
      const canvas = new OffscreenCanvas(image.width, image.height).getContext('2d');
      canvas?.drawImage(image, 0, 0);
      const data = canvas?.getImageData(0, 0, image.width, image.height).data ?? new Uint8ClampedArray();
      let count = 0;
      for (let at = 0; at < data.length; at += 4) {
        if (data.subarray(at, at + 3).every((part) => part >= darkest && part <= lightest)) count += 1;
      }
      return count;
    },
    { bytes: [...picture], darkest, lightest },
  );
}
