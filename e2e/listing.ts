import { expect, type Page } from '@playwright/test';
import { pressUntil } from './buyer';

type Listing = { title: string; price: string /** Of the catalogue, by its English name. */; product?: string };

/** From a point's list of products, in the business look and in English, to the published listing's editor. */
export async function publishListing(tab: Page, { title, price, product = 'Apples' }: Listing): Promise<void> {
  const button = (name: string | RegExp) => tab.getByRole('button', { name, exact: true });
  const match = tab.getByRole('radio', { name: `Use this match · ${product}` });
  await pressUntil(button('Add product'), match);
  await match.click();
  await tab.getByLabel('Listing name').fill(title);
  await tab.getByLabel(/^Price per unit/).fill(price);
  await button(/^Take photo/).click();

  const camera = tab.getByRole('dialog', { name: 'Product photo' });
  const shutter = camera.getByRole('button', { name: 'Capture and submit' });
  await pressUntil(camera.getByRole('button', { name: 'Allow camera for this purpose' }), shutter);
  await shutter.click();
  await camera.getByRole('button', { name: 'Confirm this photo' }).click();
  await expect(camera).toBeHidden();
  await button('Publish').click();
  await expect(button('Pause')).toBeEnabled();
  await expect(button('Publish')).toBeHidden();
}
