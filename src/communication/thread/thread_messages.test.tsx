import { act, render, screen } from '@testing-library/react-native';
import { createInboxThread } from './inbox_thread';
import { ThreadMessages } from './thread_messages';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a long conversation opens on its end, and what came before follows', () => {
  const open = createInboxThread('long');
  const minute = (at: number) => new Date(Date.UTC(2026, 0, 1, 0, at)).toISOString();
  const messages = Array.from({ length: 40 }, (_, at) => ({ id: `${at}`, body: `Line ${at}`, created_at: minute(at) }));
  open.set({ messages });
  render(<ThreadMessages open={open} />);
  const lines = () => screen.getAllByText(/^Line/).map((line) => line.props.children);
  expect(lines().length).toBeLessThan(messages.length);
  expect(lines().at(-1)).toBe('Line 39');
  while (jest.getTimerCount() > 0) act(() => jest.runOnlyPendingTimers());
  expect(lines()).toEqual(messages.map(({ body }) => body));
});
