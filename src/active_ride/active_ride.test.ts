/*
 * Checks two pieces of timing on the ride screen: when the map counts as ready to be handed over,
 * and how long a toast stays. Both call the flows directly on an opened ride, the second with fake
 * timers.
 */
import { rideScreenBench } from '../test_kit/ride_screen';
import { onMapFrameRendered } from './handoff';
import { onMapStyleLoaded, onMapWillStartLoading } from './layout';
import { selectLineIdentity } from './route/shown_route';
import { hideToast, showToast } from './toast';

const bench = rideScreenBench();

test('the map is handed over once, by a frame that was drawn with its style and the route', async () => {
  const { ride, reaches, handoffs } = await bench.open('accepted');
  await reaches((s) => s.pickupRuntimeRoute && selectLineIdentity(s));
  const drawFrame = () => {
    ride.react();
    onMapFrameRendered(ride);
  };
  drawFrame();
  onMapStyleLoaded(ride);
  // This frame follows the style with no `ride.react()` between them, and the style then starts
  // loading again; neither may lead to a handoff.
  onMapFrameRendered(ride);
  onMapWillStartLoading(ride);
  drawFrame();
  expect(handoffs).toEqual([]);
  onMapStyleLoaded(ride);
  drawFrame();
  drawFrame();
  expect(handoffs).toEqual(['ready']);
});

test('a toast stays for its own 15 s, also when it came while another faded', async () => {
  const { ride } = await bench.open('matching');
  jest.useFakeTimers();
  const shownAfter = (ms: number) => {
    jest.advanceTimersByTime(ms);
    return ride.get().toast?.id;
  };
  // The first toast is still in the state 100 ms after it was hidden, because it is fading. The
  // second arrives then: it must still be there 15,100 ms later and be gone at 15,140, so the
  // first one's timers may not cut it short.
  showToast(ride, { id: 'first', kind: 'system', body: '' });
  hideToast(ride);
  const shown = [shownAfter(100)];
  showToast(ride, { id: 'second', kind: 'chat', body: '' });
  shown.push(shownAfter(15_100), shownAfter(40));
  jest.useRealTimers();
  expect(shown).toEqual(['first', 'second', undefined]);
});
