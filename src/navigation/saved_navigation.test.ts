import { files } from '../platform/files';
import { fillDisk } from '../test_kit/full_disk';
import { resetPhone } from '../test_kit/phone';
import type { PassengerNavigationState } from './navigation_state';
import { persistPassengerNavigationState, restorePassengerNavigationState } from './saved_navigation';

const stack = (...routes: [name: string, rideId?: string][]): PassengerNavigationState => ({
  index: routes.length - 1,
  routes: routes.map(([name, rideId]) => ({ name, params: { rideId } })),
});
const ride = stack(['RequestRide'], ['ActiveRide', '7']);

beforeEach(async () => {
  await resetPhone();
  await persistPassengerNavigationState(ride);
});

test.each<[string, PassengerNavigationState, boolean]>([
  ['a message over the same ride', stack(['ActiveRide', '7'], ['PassengerInboxThreadScreen']), true],
  ['another ride', stack(['ActiveRide', '8']), false],
  [
    'the rating of the ride, under its chat',
    stack(['PassengerRatingScreen', '7'], ['ActiveRideChatScreen', '7']),
    false,
  ],
  ['no ride', stack(['RequestRide']), false],
])('on a full phone a ride’s stack meets %s', async (_, next, isKept) => {
  await fillDisk();
  await persistPassengerNavigationState(next);
  expect(await restorePassengerNavigationState()).toEqual(isKept ? ride : null);
});

test('a stack that finds room only in the place of the old one is kept there', async () => {
  jest.spyOn(files, 'freeBytes').mockResolvedValue(0);
  jest.spyOn(files, 'writeText').mockRejectedValueOnce(new Error('ENOSPC'));
  await persistPassengerNavigationState(stack(['Menu']));
  expect(await restorePassengerNavigationState()).toEqual(stack(['Menu']));
});
