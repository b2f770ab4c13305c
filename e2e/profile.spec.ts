import { buyerAuthText } from '../src/sign_in/buyer_auth_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { signInAsBuyer } from './buyer';
import { profileSteps } from './profile';

marketplaceTest('a newcomer abroad fills the profile over a bad network, and signs out', async ({ page, service }) => {
  const phone = '+992900000156';
  const { operations } = service.world;
  const steps = profileSteps(page);
  const { t, button } = steps;
  // Not by the service: the browser sends a request again by itself when its connection is cut.
  const lose = (path: string, what: 'request' | 'reply') =>
    page.route(
      `**/api/kelvo/onboarding/${path}`,
      async (route) => {
        if (what === 'reply') await route.fetch();
        await route.abort();
      },
      { times: 1 },
    );
  const pressBack = () => page.evaluate('phone.back()');
  await operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
  await signInAsBuyer(page, service, phone);
  await button(buyerAuthText('tg', 'profile')).click();

  await lose('profile', 'reply');
  await steps.saveFirstProfile();
  await expectAccessible(page);

  // A request for a code that never arrived bars every write until it is sent again.
  await steps.open('contact');
  await lose('phone/challenges', 'request');
  await button(t('sendCode')).click();
  await button('Санҷиш').click();
  await button('Такрор').click();
  // Its digits are hidden, and so would be a blank that was copied along.
  await steps.field(t('code')).fill('123 456');
  await expect(steps.field(t('code'))).toHaveValue('123456');
  await expectAccessible(page);
  await pressBack();

  // The phone stands in the United States and has no map of Tajikistan.
  await steps.open('addresses');
  await steps.beginAddress();
  await expect(page.getByRole('combobox', { name: 'Шаҳр: Душанбе' })).toBeVisible();
  await button('Боргирии харита').click();
  await button('Сабти суроға').click();
  await expect(page.getByText('Кӯча ва хонаро нависед')).toBeInViewport();
  await expectAccessible(page);
  await steps.finishAddress();
  await pressBack();

  // Nothing can be asked about a photo, so its wait can only be closed.
  await steps.open('photo');
  await lose('evidence', 'reply');
  await button(t('capture')).click();
  await page.getByText('Иҷозат додан', { exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Акс гирифтан ва фиристодан' }).click();
  await button('Тасдиқи ҳамин акс').click();
  await button('Санҷиш').click();
  await button('Бастани интизорӣ').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Бастани интизорӣ' }).click();
  await expect(button(t('capture'))).toBeEnabled();
  await operations.run('market_photo_review', { phone, approve: false, reason: 'Too dark' });
  await expect(page.getByText('Too dark')).toBeVisible();
  await button(t('photoPreview')).click();
  await expect(page.getByRole('img', { name: t('photoPreview') }).first()).toBeVisible();
  await expectAccessible(page);
  await pressBack();

  await button('Танзимот').click();
  await expect(button('Бехатарӣ')).toBeVisible();
  await expectAccessible(page);
  await button('Баромадан').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Баромадан', exact: true }).click();
  await expect(button(buyerAuthText('tg', 'existing'))).toBeVisible();
});
