import { buyerText } from '../src/sign_in/buyer_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { signInAsBuyer } from './buyer';

marketplaceTest('a new buyer fills a basket at two venues', async ({ page, service }) => {
  const phone = '+992900000156';
  const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
  await service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
  await signInAsBuyer(page, service, phone);
  await button(buyerText('tg', 'browse')).click();
  await button('Боргирии харита ва масирҳо').click();

  for (const venue of ['Фаровон', 'Мағозаи сари кӯча']) {
    await page.getByRole('tab', { name: 'Асосӣ' }).click();
    await button(venue).click();
    await button(/^Интихоб · /).click();
    await button('Ба сабад').click();
    await expect(page.getByText('Ба сабад илова шуд.')).toBeVisible();
  }
  await expect(page.getByRole('button', { name: 'Зиёд кардани миқдор' })).toHaveCount(2);
  await expectAccessible(page);

  await button('Идомаи фармоиш').click();
  await expect(page.getByRole('tablist')).toBeHidden();
});
