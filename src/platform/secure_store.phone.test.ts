import { secrets } from '../test_kit/android/secure_store';
import { secureStore } from './secure_store';

test('a full phone says that it doesn’t keep what was written, and keeps it once there is room', async () => {
  await secureStore.setItem('token', 'old');
  secrets.disk.isFull = true;
  expect(await secureStore.isKept()).toBe(true);
  await secureStore.setItem('token', 'new');
  expect([await secureStore.getItem('token'), await secureStore.isKept()]).toEqual(['new', false]);
  secrets.disk.isFull = false;
  expect(await secureStore.isKept()).toBe(true);
  secrets.endProcess();
  expect(await secureStore.getItem('token')).toBe('new');
});
