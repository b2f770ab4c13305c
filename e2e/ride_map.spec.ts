import { expectAccessible } from './accessibility';
import { pixelsOnMap } from './map_pixels';
import { button, comeHome, maya, type PhoneWindow } from './passenger';
import { expect, expectPlateInFoldedSheet, rideSheet, test } from './ride';

/** The grey of the line ahead of the car. */
const ROUTE = [98, 101] as const;

test.use({ secondTapMs: 150 });

test('the camera goes with the car, the overview shows the rest, and the line outlasts the network', async ({
  page,
  service,
}) => {
  const run = (name: string, values = {}) => service.world.operations.run(name, { phone: maya, ...values });
  const lineShows = () => expect.poll(() => pixelsOnMap(page, ROUTE)).toBeGreaterThan(200);
  const pickup = page.getByTestId('pickup');
  const routeEnd = page.getByTestId('route-end');
  await comeHome(page);
  await run('rides', { automatic: false });
  await run('add_ride', { status: 'in_progress' });
  await run('driver_is_late');
  await page.reload();
  await expect(button(page, 'Expand bottom panel')).toBeVisible({ timeout: 30_000 });
  await expect(routeEnd).not.toBeInViewport();
  await expect(pickup).toBeInViewport();
  await lineShows();

  for (let step = 0; step < 5; step++) await run('driver_step', { metres: 60 });
  // The faster the car, the more the camera shows: the place that it has left may still lie behind the sheet.
  const sheetAbovePickupPx = async () => {
    const [pin, sheet] = await Promise.all([pickup.boundingBox(), rideSheet(page).boundingBox()]);
    return pin && sheet ? pin.y + pin.height - sheet.y : 0;
  };
  await expect.poll(sheetAbovePickupPx).toBeGreaterThan(0);
  await expect(page.getByTestId('driver-road-badge')).toBeVisible();
  await expectPlateInFoldedSheet(page);
  // The folded sheet cuts off neither the road's name nor the button beside it.
  const sheetTop = (await rideSheet(page).boundingBox())?.y ?? 0;
  for (const control of [page.getByTestId('driver-road-badge'), button(page, 'Route overview')]) {
    const { y, height } = (await control.boundingBox()) ?? { y: sheetTop, height: 1 };
    expect(y + height).toBeLessThan(sheetTop);
  }

  // At its edge nothing but the picture beside the finger says that the button has changed.
  await button(page, 'Route overview').click({ position: { x: 2, y: 22 } });
  await expect(routeEnd).toBeInViewport();
  await button(page, 'Compass: north up').click();
  await expect(button(page, 'Compass: follow heading')).toBeVisible();
  await expectAccessible(page);

  await page.evaluate(() => (window as unknown as PhoneWindow).phone.network.off());
  await run('cut_sockets');
  await button(page, 'Center map').click();
  await expect(routeEnd).not.toBeInViewport();
  await lineShows();
});
