/*
 * Drives the contact page against a mocked runtime and checks which photos it lists, when a
 * submission goes out and what a read does to the person's choices. `open` returns a page that is
 * loaded and filled in so that it could be submitted, and the tests change it from there. The
 * `contact` answer is a shared mutable object, so a test can alter it between two reads.
 */
import { ACTOR, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import { atRest } from '../../../test_kit/point_page';
import { createPointContact, listedPhotos, maySubmit } from './point_contact';

const photo = (id: string, change = {}) => ({
  id,
  purpose: 'POINT_ENTRY',
  subject_id: 'building',
  subject_revision: 3,
  business_id: 'shop',
  ...change,
});

async function open(phone: object = { verified: true }) {
  const { api, answer } = runtimeBench('SELLER');
  const contact = { point_revision: 3, physical_point_id: 'building', market_kind: 'STORE' };
  // Just 'own' passes `listedPhotos`; the others each miss by one field: revision, subject,
  // business or purpose.
  const evidence = [
    photo('own'),
    photo('old', { subject_revision: 2 }),
    photo('elsewhere', { subject_id: 'source' }),
    photo('foreign', { business_id: 'other' }),
    photo('face', { purpose: 'WORKING_PORTRAIT' }),
  ];
  const person = { actor_user_id: ACTOR, phone, evidence, applications: [] };
  answer.mockImplementation(async ({ url }) => (url?.endsWith('/me') ? person : contact));
  // The two ids differ on purpose: requests go to 'source', while photos must belong to the
  // 'building' that the reply names.
  const point = { id: 'stall', source_point_id: 'source' };
  const page = createPointContact({ api, business: { id: 'shop' }, point, actor: ACTOR });
  page.open();
  await page.load();
  page.set({ reason: 'New point', usesPhone: true, plate: 'PRESENT', photos: ['own'] });
  const writes = () => answer.mock.calls.map(([call]) => call).filter(({ method }) => method !== 'GET');
  return { page, answer, contact, writes };
}

test('only the photos of this place at its present revision are listed, and ten at most are chosen', async () => {
  const { page } = await open();
  const { loaded } = page.get();
  expect(loaded && listedPhotos(loaded, 'shop').map(({ id }) => id)).toEqual(['own']);
  // With 'own' already chosen these ten make eleven, so 'j' is cut off.
  for (const id of 'abcdefghij') page.includePhoto(id, true);
  expect(page.get().photos).toEqual(['own', ...'abcdefghi']);
});

test.each([
  [{ verified: true }, {}, true],
  [{ required: false }, {}, true],
  [{ verified: false }, {}, false],
  [{ verified: true }, { usesPhone: false }, false],
  [{ verified: true }, { reason: ' ' }, false],
  [{ verified: true }, { photos: [] }, false],
])('with the phone %j and %j the request is sent: %s', async (phone, change, isSent) => {
  const { page, writes } = await open(phone);
  page.set(change);
  await page.submit();
  // `submit` resolves before the read that follows a write has ended.
  await atRest(page);
  const sent = { url: '/kelvo/onboarding/businesses/shop/points/source/contact', data: { point_revision: 3 } };
  expect(writes()).toMatchObject(isSent ? [sent] : []);
});

test('a read waits for the camera, and keeps the choices until their terms change', async () => {
  const { page, answer, contact } = await open();
  page.set({ purpose: 'POINT_ENTRY' });
  answer.mockClear();
  await page.load();
  expect(answer).not.toHaveBeenCalled();

  // Closing the camera starts the read owed since `load` was held. Its failure keeps the choices
  // but marks them stale, which blocks submitting.
  answer.mockRejectedValueOnce(noConnection());
  page.closeCamera();
  await atRest(page);
  expect([page.get().photos, maySubmit(page.get())]).toEqual([['own'], false]);
  await page.load();
  expect(maySubmit(page.get())).toBe(true);

  contact.point_revision = 4;
  await page.load();
  expect(page.get()).toMatchObject({ usesPhone: false, plate: '', photos: [], reason: 'New point' });
});
