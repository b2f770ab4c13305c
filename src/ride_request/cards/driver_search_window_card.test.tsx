/*
 * Checks the countdown card under fake timers: what it shows, when it calls at the deadline, and
 * which ride records make it draw nothing. The tests start from one window of 90 seconds and
 * change a single thing about it. A small wrapper plays the part of a screen that reads again
 * after each call.
 */
import { act, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { drawInApp } from '../../test_kit/render';
import { PassengerDriverSearchWindowCard, type SearchedRide } from './driver_search_window_card';

const searchWindow = {
  window_id: 'window',
  server_now: '2026-05-01T10:00:00Z',
  deadline_at: '2026-05-01T10:01:30Z',
  window_seconds: 90,
  vehicle_class: 'ECONOMY',
};
const projection = {
  available: false,
  rechoice_required: false,
  reason: 'SEARCH_IN_PROGRESS',
  ride_id: 'ride',
  expected_version: 7,
  vehicle_class: 'ECONOMY',
  search_window: searchWindow,
};
/**
 * Spaces, a version in text and a class in small letters are deliberate: the card has to tidy them
 * before it compares them with the projection.
 */
const ride: SearchedRide = { id: ' ride ', version: '7', ride_type: 'economy', dispatch_continuation: projection };

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());
/**
 * Runs the timers inside `act`, so that the redraws they cause are done before the next check.
 */
const pass = (ms: number) => act(async () => jest.advanceTimersByTime(ms));

test('counts down by itself and calls at the deadline and eleven times after it', async () => {
  const onDeadlineElapsed = jest.fn();
  const drawn = await drawInApp(<PassengerDriverSearchWindowCard ride={ride} onDeadlineElapsed={onDeadlineElapsed} />);
  expect(screen.getByText('1:30')).toBeTruthy();
  await pass(1000);
  expect(screen.getByText('1:29')).toBeTruthy();
  // Brings the time to 89.9 seconds, just short of the deadline.
  await pass(88_900);
  expect(onDeadlineElapsed).not.toHaveBeenCalled();
  await pass(100);
  expect(onDeadlineElapsed.mock.calls).toEqual([['window']]);
  // Far more than the eleven seconds that the further calls take, so a thirteenth would be
  // noticed.
  await pass(60_000);
  expect(onDeadlineElapsed).toHaveBeenCalledTimes(12);
  expect(screen.getByText('0:00')).toBeTruthy();
  drawn.unmount();
});

/** Each call leads to a read, which finds the same window open still. */
function PolledCard({ onCall }: { onCall: () => void }) {
  const [reads, setReads] = useState(0);
  // Kept in state so that the callback stays the same, and what changes between draws is the read.
  const [poll] = useState(() => () => {
    onCall();
    setReads((count) => count + 1);
  });
  // Starts at the deadline and moves 1 ms on with each read, so the card takes each for a new
  // observation with no time left.
  const server_now = new Date(Date.parse(searchWindow.deadline_at) + reads).toISOString();
  const read = { ...projection, search_window: { ...searchWindow, server_now } };
  return <PassengerDriverSearchWindowCard ride={{ ...ride, dispatch_continuation: read }} onDeadlineElapsed={poll} />;
}

test('a server that is late after the deadline is asked once a second, however fast it answers', async () => {
  const onCall = jest.fn();
  const drawn = await drawInApp(<PolledCard onCall={onCall} />);
  // Small steps let React draw the new read between calls; a single jump would run the timers
  // before it arrived. One call comes at once and four more follow about a second apart.
  for (let ms = 0; ms < 4500; ms += 50) await pass(50);
  expect(onCall).toHaveBeenCalledTimes(5);
  drawn.unmount();
});

// Each case spoils one condition. The deadline moved to 10:02:00, for instance, leaves 120 seconds
// in a window of 90.
test.each<[string, SearchedRide]>([
  ['another class', { ...ride, ride_type: 'XL' }],
  ['a version that is no count', { ...ride, version: 7.5 }],
  ['a choice that is due', { ...ride, dispatch_continuation: { ...projection, rechoice_required: true } }],
  [
    'more time left than the window has',
    {
      ...ride,
      dispatch_continuation: {
        ...projection,
        search_window: { ...searchWindow, deadline_at: '2026-05-01T10:02:00Z' },
      },
    },
  ],
  ['no search at all', { ...ride, dispatch_continuation: null }],
])('draws nothing for %s', async (_, other) => {
  await drawInApp(<PassengerDriverSearchWindowCard ride={other} />);
  expect(screen.queryByText('Finding nearby drivers')).toBeNull();
});
