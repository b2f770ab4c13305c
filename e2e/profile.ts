import { expect, type Page } from '@playwright/test';
import type { LocalService } from '../local_service/server';
import { PERSON_TEXTS } from '../src/marketplace/ui_kit/copy/onboarding/person_texts';
import { PLACE_TEXTS } from '../src/marketplace/ui_kit/copy/onboarding/place_texts';
import { buyerText } from '../src/sign_in/buyer_text';

const TEXTS = { ...PERSON_TEXTS, ...PLACE_TEXTS };

/** A buyer's steps on the profile's pages, in Tajik. Each starts and ends on the index, unless it says otherwise. */
export function profileSteps(page: Page) {
  const t = (key: keyof typeof TEXTS) => TEXTS[key][2];
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const field = (name: string) => page.getByLabel(name, { exact: true });
  const open = (section: 'personal' | 'contact' | 'addresses' | 'photo') => button(buyerText('tg', section)).click();
  const back = () => button('Бозгашт').click();
  const saved = () => expect(page.getByText('Сабт шуд', { exact: true })).toBeVisible();

  return {
    t,
    button,
    field,
    open,
    back,
    /** From the personal section, which a newcomer finds open. */
    async saveFirstProfile() {
      await button('Идома додан').click();
      await saved();
    },
    async provePhone(service: LocalService, phone: string, isOpen = false) {
      if (!isOpen) await open('contact');
      await button(t('sendCode')).click();
      await expect(field(t('code'))).toBeVisible();
      const { code } = (await service.world.operations.run('market_phone_code', { phone })) as { code: string };
      await field(t('code')).fill(code);
      await button(t('confirmCode')).click();
      await expect(page.getByText(t('phoneState.SYNTHETIC_TEST_VERIFIED'))).toBeVisible();
      await button('Идома додан').click();
    },
    /** From the addresses; ends in the editor, with the country's first city. */
    async beginAddress() {
      await button(t('addAddress')).click();
      await page.getByRole('combobox', { name: 'Шаҳр' }).click();
      await page.getByRole('radio').first().click();
    },
    /** From the editor, whose map is installed; ends on the addresses. */
    async finishAddress() {
      await expect(async () => {
        await page.getByTestId('address-map').click();
        await expect(field(t('street'))).not.toHaveValue('', { timeout: 1500 });
      }).toPass({ timeout: 40_000 });
      await field('Хона ё ҷойи вохӯрӣ').fill('12');
      await button('Сабти суроға').click();
      await saved();
    },
  };
}
