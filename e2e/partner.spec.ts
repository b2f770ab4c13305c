import type { Page } from '@playwright/test';
import { BAHOR } from '../local_service/marketplace/business/businesses';
import { onboardings } from '../local_service/marketplace/business/partner/onboardings';
import { WORKBENCH_PEOPLE } from '../local_service/marketplace/ground/people';
import { workbenchPersonId } from '../local_service/marketplace/ground/workbench_people';
import { saveProfile } from '../local_service/marketplace/profiles/profiles';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil, turnOn } from './buyer';
import { openWorkbench } from './open_workbench';
import { button } from './passenger';

const SEAT = { page: 'seller', as: 'owner', point: BAHOR.pointIds[1] ?? '' } as const;

/** Noise doesn't compress: this PNG is several times what a write may carry. */
const chooseHugePicture = (page: Page) =>
  page.evaluate(async () => {
    const noise = new ImageData(1400, 1400);
    for (let at = 0; at < noise.data.length; at += 1) noise.data[at] = at % 4 === 3 ? 255 : Math.random() * 256;
    const canvas = new OffscreenCanvas(noise.width, noise.height);
    canvas.getContext('2d')?.putImageData(noise, 0, 0);
    const bytes = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
    Reflect.get(window, 'phone').camera.setNext({ bytes, type: 'image/png' });
  });

test('a seller sets a point up: application, contact and venue', async ({ page, service }) => {
  const { phone, fullName: full_name } = WORKBENCH_PEOPLE.owner;
  const profile = { full_name, phone, phone_country_code: 'TJ', person_country_code: 'TJ', saved_addresses: [] };
  saveProfile(service.world, workbenchPersonId('owner'), profile).provedPhone = phone;

  await openWorkbench(page, service, { ...SEAT, tab: 'partnerOnboarding' });
  await page.getByLabel('Legal business name').fill('Bahor LLC');
  await expectAccessible(page);
  const attach = button(page, 'Add document · Location evidence');
  await pressUntil(button(page, 'Save and continue'), attach);
  await chooseHugePicture(page);
  await attach.click();
  await expect(page.getByRole('switch', { name: 'Include in this step' })).toBeChecked({ timeout: 30_000 });

  await button(page, 'Additional actions').click();
  await pressUntil(button(page, 'Contact phone'), page.getByLabel('Reason for this change'));
  await page.getByLabel('Reason for this change').fill('A new stall');
  await turnOn(page.getByRole('switch', { name: /verified phone/ }));
  await page.getByRole('radio', { name: /^Market stall/ }).click();
  await pressUntil(button(page, 'This market stall'), page.getByRole('dialog'));
  await button(page, 'Allow camera for this purpose').click();
  await button(page, 'Capture and submit').click();
  await button(page, 'Confirm this photo').click();
  await turnOn(page.getByRole('switch', { name: /^Include this exact photo/ }));
  await expectAccessible(page);
  service.world.switches.add({ match: 'PUT */contact', refuse: { status: 409 } });
  await button(page, 'Submit for review').click();
  await expect(page.getByText(/^A current requirement needs review/).first()).toBeInViewport();
  const written = page.waitForResponse((reply) => reply.request().method() === 'PUT');
  await button(page, 'Submit for review').click();
  expect((await written).status()).toBe(200);

  // Leaving saves the step with its document.
  await pressUntil(button(page, 'My Venue / branch map'), button(page, 'View as buyer'));
  const [application] = onboardings(service.world).values();
  expect(application?.draft.BUSINESS?.legal_name).toBe('Bahor LLC');
  expect(application?.draft.VENUE?.location_document_ids).toHaveLength(1);
  await expectAccessible(page);
  await pressUntil(button(page, 'View as buyer'), page.getByText('Opening hours', { exact: true }).first());
  await pressUntil(button(page, 'My point'), button(page, 'Operating arrangements'));
  await pressUntil(button(page, 'Operating arrangements'), page.getByLabel('Proposed pickup instructions'));
  await page.getByLabel('Proposed pickup instructions').fill('Ask for Dilshod');
  await pressUntil(button(page, 'Submit proposal'), page.getByText('Saved for review.'));
  await button(page, 'Back').click();
  await expect(button(page, 'Operating arrangements')).toBeVisible();
  await expectAccessible(page);
});
