import { secureStore } from './secure_store';

test('a value counts in UTF-8 bytes, and what is refused leaves the earlier value', async () => {
  const longest = 'ў'.repeat(1024);
  await secureStore.setItem('a.b-c_1', longest);
  await expect(secureStore.setItem('a.b-c_1', `${longest}x`)).rejects.toThrow('secure_store_value_too_long');
  expect(await secureStore.getItem('a.b-c_1')).toBe(longest);
  await secureStore.deleteItem('a.b-c_1');
  await secureStore.deleteItem('a.b-c_1');
  expect(await secureStore.getItem('a.b-c_1')).toBeNull();
});

test.each(['', 'a b', 'ключ', 'a/b'])('the key "%s" is refused by every operation', async (key) => {
  await expect(secureStore.setItem(key, 'x')).rejects.toThrow('secure_store_key_invalid');
  await expect(secureStore.getItem(key)).rejects.toThrow('secure_store_key_invalid');
  await expect(secureStore.deleteItem(key)).rejects.toThrow('secure_store_key_invalid');
});
