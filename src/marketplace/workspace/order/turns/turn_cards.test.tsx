import '../../../../test_kit/marketplace_edition';
import { render, screen } from '@testing-library/react-native';
import type { OrderView } from '../order_view';
import { WhoseTurn } from './turn_cards';

test.each([
  ['while the courier has the goods', {}, 1],
  ['but not once they were brought after all', { delivery_summary: { physical_delivery_state: 'DELIVERED' } }, 0],
])('a failed handoff is told of above what the order asks for, %s', (_name, order, count) => {
  const turns = [{ kind: 'cash', place: 'cash:a', title: 'Cash settlement' }];
  const others = ['kelvo.failedHandoff'];
  const view = { order, delivery: { failed_handoff: {} }, turns, others, t: (key: string) => key };
  render(<WhoseTurn view={view as unknown as OrderView} />);
  screen.getByText('Cash settlement');
  expect(screen.queryAllByText('kelvo.failedHandoff').length).toBe(count);
});
