/*
 * Checks with a fake clock that the list of assignable employees follows the start and end of
 * their grants, without asking the server again.
 */
import { act, render, screen } from '@testing-library/react-native';
import { runtimeBench } from '../../../test_kit/marketplace';
import { StaffAssignmentChooser } from './staff_assignment_chooser';

const NOON = Date.parse('2030-01-01T12:00:00Z');
/**
 * Minutes relative to noon, negative for the past.
 */
const at = (minutes: number) => new Date(NOON + minutes * 60_000).toISOString();

beforeEach(() => jest.useFakeTimers({ now: NOON }));
afterEach(() => jest.useRealTimers());

test('an employee comes and goes with their grant while the card stays on screen', async () => {
  const { api, answer } = runtimeBench('SELLER');
  const employee = (display_name: string, valid_from: string, valid_until: string) => ({
    id: display_name,
    display_name,
    role: 'MEMBER',
    status: 'ACTIVE',
    permissions: ['fulfillment_manage'],
    current_revision: 1,
    grant_scope: { mode: 'STAFF', actions: [], valid_from, valid_until },
  });
  // Former's grant ends exactly at noon, and an end is exclusive, so that name must be absent from
  // the start.
  answer.mockResolvedValue([
    employee('Early', at(-60), at(90)),
    employee('Late', at(90), at(60 * 24 * 60)),
    employee('Former', at(-60), at(0)),
  ]);
  render(
    <StaffAssignmentChooser
      api={api}
      business="b"
      point="p"
      enabled
      disabled={false}
      t={String}
      onSelect={jest.fn()}
    />,
  );
  // Labels come back as their lower-case keys through String, so a leading capital picks out the
  // employees.
  const offered = () =>
    screen.queryAllByRole('button', { name: /^[A-Z]/ }).map((button) => button.props.accessibilityLabel);
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  expect(offered()).toEqual(['Early']);
  // Lands on minute 90 exactly: Early has just ended and Late has just begun.
  await act(() => jest.advanceTimersByTimeAsync(89 * 60_000));
  expect(offered()).toEqual(['Late']);
  expect(answer).toHaveBeenCalledTimes(1);
});
