import type { LocalService } from '../../local_service/server';
import { files } from '../platform/files';
import { startTestService } from '../test_kit/service';
import { failureStatus, mayWorkLater } from './api_failure';
import { getAccessToken } from './core_client';
import { communicationAPI } from './endpoints/communication_api';
import { ridesAPI } from './endpoints/rides_api';
import { usersAPI } from './endpoints/users_api';
import { getPassengerMobileDeviceBinding } from './session/device_binding';
import { loginExistingMobileAccount } from './session/mobile_session';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
});
afterAll(() => service.close());

const PAGE = '<!DOCTYPE html><title>We are back soon</title>';
const answer = (match: string, status: number, body: unknown = PAGE) =>
  service.world.switches.add({ match, refuse: { status, body } });

test('a write that a page has answered was not done', async () => {
  answer('POST /api/communication/support-reports', 200);
  await expect(communicationAPI.createSupportReport({ subject: 'SOS', emergency: true })).rejects.toThrow();

  answer('POST /api/communication/my/inbox/*/attachments', 200);
  const uri = `${files.cacheDirectory}photo.jpg`;
  await files.writeBytes(uri, new Uint8Array([1]));
  await expect(communicationAPI.uploadThreadImage('a', { uri })).rejects.toThrow('foreign_reply');
});

test.each([
  [404, PAGE, null],
  [403, 'RBAC: access denied', null],
  [404, { detail: 'ride_not_found' }, 404],
  [404, '', null],
  // These hold whoever says them.
  [413, PAGE, 413],
  [429, PAGE, 429],
  [503, PAGE, 503],
])('%i with %j counts as %p', async (status, body, counts) => {
  answer('GET /api/rides/*', status, body);
  const failure = await ridesAPI.getRide('a6583e91-00ec-45d4-bd98-3b44ec9d60ab').catch((error: unknown) => error);
  expect(failureStatus(failure)).toBe(counts);
  expect(mayWorkLater(failure)).toBe(![404, 413].includes(Number(counts)));
});

test("a page's 403 doesn't end the session", async () => {
  service.world.operations.run('expire_tokens');
  answer('POST /api/auth/mobile/session/resume', 403);
  await expect(usersAPI.getMe(0)).rejects.toMatchObject({ kind: 'retryable' });
  expect(getAccessToken()).not.toBeNull();
});
