/*
 * Checks that `hide` outdates a showing begun before it: the late secret is dropped, while a fresh
 * `expect` shows the same one.
 */
import { act, renderHook } from '@testing-library/react-native';
import { serverNow } from '../../../core_api/server_clock';
import { useShownCode } from './shown_code';

test('a code that was closed while it was on its way stays closed', () => {
  const secret = { code: '123456', deadline: new Date(serverNow() + 60_000).toISOString() };
  const { result } = renderHook(() => useShownCode('challenge'));
  const draw = result.current.expect();
  act(() => result.current.hide());
  act(() => void draw(secret));
  expect(result.current.secret).toBeNull();
  act(() => void result.current.expect()(secret));
  expect(result.current.secret).toEqual(secret);
  // Hiding also clears the closing timer that the accepted secret started.
  act(() => result.current.hide());
});
