import { buyerText } from '../src/sign_in/buyer_text';
import { expect, marketplaceTest } from './app_test';
import { signInAsBuyer } from './buyer';

marketplaceTest('the second address signs a buyer in, on a phone of its own', async ({ page, service }) => {
  const phone = '+992900000155';
  await service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
  await signInAsBuyer(page, service, phone);
  const browse = page.getByRole('button', { name: buyerText('tg', 'browse') });
  await expect(browse).toBeVisible({ timeout: 20_000 });

  await page.reload();
  await expect(browse).toBeVisible({ timeout: 20_000 });

  await page.goto(service.url);
  await expect(page.getByRole('button', { name: 'Create passenger account' })).toBeVisible();
});
