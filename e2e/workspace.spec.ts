import { shoppingCopy } from '../src/marketplace/ui_kit/copy/shopping_copy';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { signInAsBuyer } from './buyer';

marketplaceTest(
  'a buyer abroad chooses a city, changes it, and the back button stays in the shop',
  async ({ page, service }) => {
    const phone = '+992900000157';
    const { operations } = service.world;
    const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
    const radio = (name: string) => page.getByRole('radio', { name });
    const tab = (name: string) => page.getByRole('tab', { name });
    const back = () => page.evaluate('phone.back()');
    const leftApp = page.getByText('The app is in the background');
    await operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
    await signInAsBuyer(page, service, phone);
    await expect(page.getByRole('dialog')).toBeVisible();
    await operations.run('region', { country: 'US' });
    await page.reload();

    await expect(page.getByText('Find a place')).toBeVisible();
    await expectAccessible(page);
    await button('Browse products').click();
    await expect(button('Continue')).toBeDisabled();
    await page.getByRole('combobox', { name: 'Choose a country' }).click();
    await expectAccessible(page);
    await radio('Russia').click();
    await page.getByRole('combobox', { name: shoppingCopy('ru', 'chooseCity') }).click();
    await radio('Москва').click();
    await button('Продолжить').click();

    // The map's page has a way back to the choice.
    await button(shoppingCopy('ru', 'chooseCity')).click();
    await radio('Таджикистан').click();
    await expect(button('Идома')).toBeDisabled();
    await radio('Душанбе').click();
    await expectAccessible(page);
    await button('Интихоби Душанбе').click();
    await button('Боргирии харита ва масирҳо').click();
    await expect(page.getByText('Душанбе · Ивази шаҳр')).toBeVisible();
    await expectAccessible(page);

    await operations.run('switch', { match: '/api/kelvo/onboarding/cities', times: 50, refuse: { status: 503 } });
    await page.reload();
    await button('Фаровон').click();
    await operations.run('clear_switches', {});
    await button(/^Интихоб · /).click();
    await expect(button('Ба сабад')).toBeVisible();
    await back();
    await expect(tab('Ҷойҳо')).toHaveAttribute('aria-selected', 'true');
    await back();
    await button('Интихоби шаҳр').click();
    await expect(radio('Душанбе')).toBeChecked();
    await back();
    await expect(tab('Асосӣ')).toHaveAttribute('aria-selected', 'true');
    await expect(leftApp).toBeHidden();
    await back();
    await expect(leftApp).toBeVisible();
  },
);
