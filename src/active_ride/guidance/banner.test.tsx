/*
 * Tests what the guidance banner shows at each stage of a ride, by its texts and their order. A
 * case opens a bare ride with the driver-on-route reaction, moves the driver to a point and draws
 * the banner for that state. Two further tests cover the wait timers and the wording of single
 * turns.
 */
import { act, screen } from '@testing-library/react-native';
import { translate } from '../../localisation/translate';
import { bareRideBench, stopAt } from '../../test_kit/bare_ride';
import { drawInApp } from '../../test_kit/render';
import { at, lineOf, maneuverAt, routeAlong } from '../../test_kit/route_shapes';
import { CurrentRide } from '../ride_context';
import type { RideState } from '../ride_state';
import { driverOnRouteReaction } from '../route/driver_on_route';
import { RideGuidanceBanner } from './ride_guidance_banner';
import { localizeTurnInstruction } from './turn_instruction';

const open = bareRideBench([driverOnRouteReaction]);

/**
 * The line runs 900, 100, 100 and 900 m, which makes 2,000 m in 300 s. Maneuvers sit at points 1,
 * 2 and 4, so the bend at point 3 has none.
 */
const trip = routeAlong(lineOf([0, 0], [900, 0], [900, 100], [1000, 100], [1000, 1000]), {
  maneuvers: [
    maneuverAt(1, 15, { streetName: 'Rudaki', sign: { exits: ['12'], branches: [], toward: ['Airport'] } }),
    maneuverAt(2, 10, { instruction: 'Поверните направо.', streetName: 'street' }),
    maneuverAt(4, 4),
  ],
  durationSeconds: 300,
});

async function draw(state: Partial<RideState>, east: number, north = 0) {
  const opened = open({ ...state, voiceStatus: 'ready' }, { to_address: '1 School Lane' });
  // The driver is moved before the banner is drawn, so the first texts already belong to the new
  // position.
  await opened.driveTo(at(east, north));
  await drawInApp(
    <CurrentRide value={opened.ride}>
      <RideGuidanceBanner />
    </CurrentRide>,
  );
  return opened;
}
const texts = () => screen.queryAllByText(/\w/).map(({ props }) => props.children);

const onTrip = { phase: 'in_progress', onwardRuntimeRoute: trip } as const;
const approach = ['Driver is on the way', 'Be ready at the pickup point to avoid paid waiting.'];

// At 500 m, 1,500 m are left, shown as 1.5 km, and 300 s × 1,500 / 2,000 = 225 s is shown as 4
// min. The turn at 900 m is then 400 m away. The turn after it is announced from 200 m but not yet
// from 400 m. The placeholder name "street" is not shown, and 40 m before the end already reads as
// arrived.
test.each<[string, Partial<RideState>, [number, number?], string[]]>([
  ['without a route to the pickup', { phase: 'driver_arriving' }, [0], [...approach, 'Updating arrival time...']],
  [
    'on the way to the pickup',
    { phase: 'driver_arriving', pickupRuntimeRoute: trip },
    [500],
    [...approach, 'Arrives in 4 min', '1.5 km to pickup'],
  ],
  [
    "with the trip's own route alone",
    { phase: 'driver_arriving', continuityRoute: trip },
    [500],
    [...approach, 'Updating arrival time...'],
  ],
  [
    'after a stop, before the next route',
    { phase: 'in_progress', onwardRuntimeRoute: { ...trip, activeNavigationTargetKind: 'stop' } },
    [500],
    ['On the way to destination'],
  ],
  ['far from a turn', onTrip, [500], ['400 m', 'Rudaki', 'Turn left', 'Exit 12 · Airport']],
  ['before two turns', onTrip, [700], ['200 m', 'Rudaki', 'Turn left', 'Exit 12 · Airport', 'Then · Turn right']],
  ['before a street without a name', onTrip, [900, 50], ['50 m', 'Turn right', 'Then · You have arrived']],
  ['after the last turn', onTrip, [1000, 500], ['On the way to destination']],
  ['at the drop-off', onTrip, [1000, 960], ['1 School Lane', 'You have arrived', '0 m']],
  [
    'at a stop',
    { ...onTrip, rideStops: stopAt(at(700), 'waiting_paid') },
    [700],
    ['200 m', 'Waiting at stop', 'Paid waiting is running'],
  ],
  ['during a route edit', { ...onTrip, routeEditMode: 'stop' }, [500], []],
])('the banner %s', async (_, state, [east, north], expected) => {
  await draw(state, east, north);
  expect(texts()).toEqual(expected);
});

test("the wait timers run by the server's clock, and the paid one stops at half an hour", async () => {
  // The server's time is 178 s after the arrival, which leaves 2 of the 180 free seconds. The
  // moment of receipt ties that time to the phone's clock, whatever date the phone has.
  const wait = {
    waitState: { arrived_at: '2020-01-01T10:00:00Z', included_wait_seconds: 180 },
    waitServerNowMs: Date.parse('2020-01-01T10:02:58Z'),
    waitServerNowReceivedAtMs: Date.now(),
  };
  const { pass, change } = await draw({ phase: 'waiting', ...wait }, 0);
  expect(texts().slice(2)).toEqual(['Check the car plate before boarding', 'Free', '0:02', 'Paid', '0:00']);
  // 178 + 22 = 200 s since the arrival: the free time is used up and 20 s are paid.
  await act(() => pass(22_000));
  await act(() => change({ paidWaitSeconds: 20, paidWaitFee: 1.5, paidWaitCurrency: 'TJS' }));
  expect(texts().slice(3)).toEqual(['Free', '0:00', 'Paid', '0:20', '+1.50 TJS']);
  // Setting the clock fires no timers, so a further second has to pass before the banner is drawn
  // with the new time.
  jest.setSystemTime(Date.now() + 3_600_000);
  await act(() => pass(1000));
  expect(texts()).toContain('30:00');
});

// A known type wins over the instruction: 10 with "Turn left" reads as a right turn, and the type
// may also come as text. Without a type the instruction is searched, where the U-turn goes before
// the right turn named beside it. Wording that is not recognised gives null.
test.each([
  [10, 'Turn left', 'Turn right'],
  ['26', '', 'Enter the roundabout'],
  [37, 'Merge right onto Main Street', 'Keep right'],
  [0, 'Head north', 'Continue straight'],
  [null, 'Make a U-turn and turn right', 'Make a U-turn'],
  [null, 'Take the lift', null],
])('type %j with "%s" reads %j', (maneuverType, instruction, expected) => {
  expect(localizeTurnInstruction({ maneuverType, instruction, t: (key) => translate('en', key) })).toBe(expected);
});
