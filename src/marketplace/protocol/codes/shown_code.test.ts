import { act, renderHook } from '@testing-library/react-native';
import { useShownCode } from './shown_code';

test('a code that was closed while it was on its way stays closed', () => {
  const secret = { code: '123456', deadline: '2030-01-01T00:01:00Z' };
  const { result } = renderHook(() => useShownCode('challenge', () => Date.parse('2030-01-01T00:00:00Z')));
  const draw = result.current.expect();
  act(() => result.current.hide());
  act(() => void draw(secret));
  expect(result.current.secret).toBeNull();
  act(() => void result.current.expect()(secret));
  expect(result.current.secret).toEqual(secret);
  act(() => result.current.hide());
});
