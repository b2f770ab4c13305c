import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { createPointPage, IDLE } from './point_page';

test("no second write follows a failed one while the journal can't be read", async () => {
  const store = createScreenStore({ ...IDLE });
  const api = { unsettled: () => Promise.reject(new Error('storage')) } as unknown as KelvoAPI;
  const page = createPointPage(api, store, { read: async () => null, onRead: () => {} });
  page.open();
  expect(await page.command(() => Promise.reject(new Error('no answer')))).toBe(false);
  const second = jest.fn(async () => ({}));
  await page.command(second);
  expect(second).not.toHaveBeenCalled();
});
