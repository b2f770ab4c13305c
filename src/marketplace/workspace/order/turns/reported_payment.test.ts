import { act, renderHook } from '@testing-library/react-native';
import { createStore } from 'zustand/vanilla';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import type { PanelFacts } from './buyer_turns';
import { useReportedPayment } from './reported_payment';

test.each<[string, PanelFacts, unknown]>([
  ['at a pickup until its panel has read anew', { pickups: {} }, 'a'],
  ['elsewhere no longer than its report has no answer', {}, undefined],
])('a reported payment is not asked for, %s', (_name, panels, settled) => {
  const openWrite = createStore<object>(() => ({ lost: { body: { attempt_id: 'a' } } }));
  const api = { openWrite } as unknown as KelvoAPI;
  const { result, rerender } = renderHook((told: PanelFacts) => useReportedPayment(api, told), {
    initialProps: panels,
  });
  expect(result.current).toBe('a');
  act(() => openWrite.setState({ lost: null }));
  expect(result.current).toBe(settled);
  rerender({ pickups: {} });
  expect(result.current).toBeUndefined();
});
