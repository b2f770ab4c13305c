/*
 * Runs the endpoint modules against a local service, so that requests, replies and retries are
 * checked together. `meet` adds a switch that changes how the service answers a matching request,
 * `operate` runs a named operation on its world, and the world's clock is moved by hand. The
 * service and the signed-in passenger are set up once and shared by the tests, so whatever a test
 * changes reaches the next one. The hook after each test puts the driver settings back and
 * finishes the active ride.
 */
import type { LocalService } from '../../../local_service/server';
import type { Switch } from '../../../local_service/switches';
import { TOWN_COUNTRIES } from '../../../local_service/town/countries';
import { files } from '../../platform/files';
import { startTestService } from '../../test_kit/service';
import { setAccessToken, uuidv4 } from '../core_client';
import type { PassengerFarePresentationKind } from '../fare/prepared_presentation';
import { getPassengerMobileDeviceBinding } from '../session/device_binding';
import { loginExistingMobileAccount } from '../session/mobile_session';
import { communicationAPI } from './communication_api';
import { rideClassesAPI } from './ride_classes_api';
import { ridesAPI } from './rides_api';
import { usersAPI } from './users_api';

const phone = '+12695550100';
const town = TOWN_COUNTRIES[0] as (typeof TOWN_COUNTRIES)[number];
const destination = { lat: town.center.lat + 0.008, lon: town.center.lon + 0.008 };
const order = {
  ride_type: 'ECONOMY',
  payment_method: 'cash',
  dispatch_type: 'single_offer',
  from_lat: town.center.lat,
  from_lon: town.center.lon,
  to_lat: destination.lat,
  to_lon: destination.lon,
};

const signIn = async (who: string) =>
  loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), who, 'rivers');

let service: LocalService;
let passengerId: string;
beforeAll(async () => {
  service = await startTestService();
  await signIn(phone);
  passengerId = String((await usersAPI.getMe()).id);
});
afterAll(() => service.close());

const meet = (entry: Switch) => service.world.switches.add(entry);
const operate = (name: string, input: object = {}) => service.world.operations.run(name, input);
/**
 * A ride left active would make the next test's order fail with 409, as the first test shows. The
 * loop moves the ride on one status at a time and ends only at `completed`; without an active ride
 * nothing is run.
 */
const endRide = async () => {
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  if (ride) while ((operate('ride_next', { phone }) as { status: string }).status !== 'completed');
};
afterEach(async () => {
  // Undoes the `driversAccept: false` and the closed class that tests below set, so that they
  // don't reach the next test.
  operate('rides', { driversAccept: true, closed: {} });
  await endRide();
});

test('the key tells what became of a ride request, whatever became of its reply', async () => {
  const key = uuidv4();
  const unseen = { result: 'UNKNOWN', reason: 'RIDE_CREATE_REQUEST_NOT_OBSERVED', retry_same_key_only: true };
  expect(await ridesAPI.getRideCreateResult(key)).toEqual(unseen);

  // The service handles the order but its reply is lost, so the caller sees a failure although the
  // ride exists. The key then finds that ride, and ordering again with the same key returns its id
  // instead of making a second one.
  meet({ match: 'POST /api/rides/', dropReply: true });
  await expect(ridesAPI.createRide(order, key)).rejects.toThrow();
  const created = await ridesAPI.getRideCreateResult(key);
  expect(created).toMatchObject({ result: 'CREATED', dispatch_type: 'single_offer', country_code: 'US' });
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  expect(ride).toMatchObject({ id: (created as { ride_id: string }).ride_id, status: 'matching' });
  expect(await ridesAPI.createRide(order, key)).toMatchObject({ id: ride?.id });

  // While the first ride is still matching, a new key is refused. That refusal is final for the
  // key: asking about it later gives the same error code and says that another key is needed.
  const second = uuidv4();
  await expect(ridesAPI.createRide(order, second)).rejects.toMatchObject({ response: { status: 409 } });
  expect(await ridesAPI.getRideCreateResult(second)).toEqual({
    result: 'TERMINAL_REQUIRES_NEW_KEY',
    error_code: 'active_ride_exists',
    retry_same_key_only: false,
  });
});

test('an order sent with an expired token is sent again under the same key: one ride', async () => {
  meet({ match: 'POST /api/rides/', expireTokens: true });
  const ride = (await ridesAPI.createRide(order, uuidv4())) as { id: string };
  const rides = (await ridesAPI.getPassengerRides(passengerId)) as Array<{ id: string; status: string }>;
  // Rides finished after earlier tests may be in the list too, so only those still matching are
  // counted. Two entries here would mean that the repeated order had made a second ride.
  expect(rides.filter(({ status }) => status === 'matching').map(({ id }) => id)).toEqual([ride.id]);
});

test('nothing is sent without a payment method that can be chosen and a usable key', async () => {
  // The key `x` is unusable as well, yet the payment method is named in the error because it is
  // checked first.
  await expect(ridesAPI.createRide({ ...order, payment_method: 'card' }, 'x')).rejects.toThrow(
    'explicit_selectable_payment_method_required',
  );
  // Taking the hyphens out leaves the same digits, but the key is still refused.
  await expect(ridesAPI.createRide(order, uuidv4().replaceAll('-', ''))).rejects.toThrow(
    'explicit_ride_create_idempotency_key_required',
  );
});

test('after a search without a driver, another class or price is agreed to exactly as it was offered', async () => {
  operate('rides', { driversAccept: false });
  const { id: rideId } = (await ridesAPI.createRide(order, uuidv4())) as { id: string };
  // Read anew before each step, because executing an agreed fare gives the ride another version
  // and a step has to name the current one.
  const version = async () => ((await ridesAPI.getRide(rideId)) as { version: number }).version;
  // Moves the clock past the end of the search; with `driversAccept` off, no driver has taken the
  // ride by then.
  service.world.clock.advance(180_000);

  const kind: PassengerFarePresentationKind = { type: 'RIDE_TYPE_REBIND', requested_ride_type: 'XL' };
  const key = uuidv4();
  // One lookup serves both before and after the preparation: the same key and version read
  // `ABSENT` first and `PREPARED` once the fare has been prepared.
  const lookup = { rideId, prepareIdempotencyKey: key, expectedVersion: await version(), kind };
  expect(await ridesAPI.getFareReconsentPrepareStatus(lookup)).toMatchObject({ status: 'ABSENT' });
  const prepared = await ridesAPI.prepareRetryDispatchFare({
    rideId,
    expectedVersion: await version(),
    rideType: 'XL',
    idempotencyKey: key,
  });
  expect(await ridesAPI.getFareReconsentPrepareStatus(lookup)).toMatchObject({ status: 'PREPARED' });
  expect(await ridesAPI.getFareReconsentStatus({ rideId, prepared, kind })).toMatchObject({ status: 'PREPARED' });
  const executed = await ridesAPI.executeRetryDispatchFare({ rideId, prepared, expectedVersion: await version() });
  // The ride must carry the version that the execution reported and the exact total that was
  // prepared, not a price worked out again.
  expect(await ridesAPI.getRide(rideId)).toMatchObject({
    ride_type: 'XL',
    version: executed.resulting_version,
    price: prepared.proposed_quote.total_exact,
  });

  // The search for the new class runs out too, which opens the other way on: a prepared
  // continuation that the passenger declines.
  service.world.clock.advance(180_000);
  const choice = { rideId, expectedVersion: await version(), optionKind: 'STANDARD_2' } as const;
  const nextKey = uuidv4();
  const uplift = await ridesAPI.prepareDispatchContinuation({ ...choice, idempotencyKey: nextKey });
  const outcome = { ...choice, prepareIdempotencyKey: nextKey };
  expect(await ridesAPI.getDispatchContinuationPrepareStatus(outcome)).toMatchObject({ prepare_status: 'READY' });
  await ridesAPI.declineDispatchContinuation({ rideId, prepared: uplift });
  expect(await ridesAPI.getDispatchContinuationStatus({ rideId, prepared: uplift })).toMatchObject({
    status: 'DECLINED',
  });
});

test('a stop is priced, agreed to and on the way', async () => {
  // The ride is placed in the world as already accepted, so this test needs neither an order nor a
  // search.
  const ride = operate('add_ride', { phone, status: 'accepted' }) as { id: string; version: number };
  const prepared = await ridesAPI.prepareRouteQuote({
    rideId: ride.id,
    expectedVersion: ride.version,
    mutationType: 'ADD_STOP',
    mutation: { lat: town.center.lat - 0.004, lon: town.center.lon, address: null, label: 'Passenger stop' },
  });
  // The version from before the quote is sent again, so the test also relies on preparation
  // leaving the ride's version as it was.
  await ridesAPI.acceptRouteQuote({ rideId: ride.id, expectedVersion: ride.version, prepared });
  expect((await ridesAPI.getRideStops(ride.id)).stops).toMatchObject([{ label: 'Passenger stop', status: 'pending' }]);
});

test('the classes that can be ordered come with the reason of those that can not', async () => {
  operate('rides', { closed: { PREMIUM: 'no_eligible_premium_supply_in_current_city' } });
  // The spaces and lower case in the country code are deliberate: the query has to be answered all
  // the same.
  const query = { countryCode: ' us ', cityId: town.cityId, pickup: town.center, destination };
  const reasons = async () => {
    const { options } = await rideClassesAPI.getAvailability(query);
    return Object.values(options).map(({ reason }) => reason);
  };
  // The reasons follow the order ECONOMY, XL, PREMIUM, so the closed class is the last one.
  expect(await reasons()).toEqual(['AVAILABLE', 'AVAILABLE', 'NO_ELIGIBLE_PREMIUM_SUPPLY']);
  operate('availability_source', { available: false });
  expect(await reasons()).toEqual(['SOURCE_UNAVAILABLE', 'SOURCE_UNAVAILABLE', 'SOURCE_UNAVAILABLE']);
  // The hook after each test doesn't reset this source, so it has to be made available again here.
  operate('availability_source', { available: true });

  // XL stands in both lists, which makes the reply contradict itself.
  const overlapping = { available_types: ['ECONOMY', 'XL', 'PREMIUM'], unavailable_types: ['XL'] };
  const option = (ride_type: string) => ({ ride_type, available: true });
  const body = {
    ok: true,
    country_code: 'US',
    region: 'US',
    city_id: town.cityId,
    dispatch_availability_source_status: 'AVAILABLE',
    options: ['ECONOMY', 'XL', 'PREMIUM'].map(option),
    ...overlapping,
  };
  const match = 'POST /api/marketplace/availability';
  // `refuse` with status 200 puts a whole reply in place of the real one. The body is accepted
  // once without the overlap, so the failure that follows can come only from XL being listed
  // twice.
  meet({ match, refuse: { status: 200, body: { ...body, unavailable_types: [] } } });
  expect(await reasons()).toEqual(['AVAILABLE', 'AVAILABLE', 'AVAILABLE']);
  meet({ match, refuse: { status: 200, body } });
  // The service answered 200; the 502 is how the client reports a reply that it can't accept.
  await expect(reasons()).rejects.toMatchObject({
    response: { status: 502, data: { detail: { code: 'marketplace_availability_invalid' } } },
  });
});

test('what the server leaves out of the waiting time, or sends in another form, reads as null', async () => {
  // The fee is text and not a number, so it must read as null, while the 30 seconds are kept. The
  // ride id is missing and is filled in from the argument.
  const body = { paid_wait_seconds: 30, paid_wait_fee: '1.50' };
  meet({ match: 'GET /api/rides/*/wait_passenger', refuse: { status: 200, body } });
  expect(await ridesAPI.getRideWaitPassenger('7')).toMatchObject({
    ride_id: '7',
    wait_state: null,
    paid_wait_seconds: 30,
    paid_wait_fee: null,
    paid_wait_fee_cap: null,
    currency: null,
  });
});

test('photos go up as forms, and a refusal says why', async () => {
  const uri = `${files.cacheDirectory}photo.jpg`;
  await files.writeBytes(uri, new Uint8Array([0xff, 0xd8, 0xff, 0xe0]));
  await communicationAPI.createSupportReport({ subject: 'A lost bag', body: 'It is blue.' });
  const [thread] = (await communicationAPI.getInbox()).threads;
  const message = await communicationAPI.uploadThreadImage(thread?.id ?? '', { uri, clientIntentId: uuidv4() });
  expect(message).toMatchObject({ body: 'Photo attached.', sender_role: 'passenger' });
  expect(await ridesAPI.uploadPassengerAvatar({ uri, expectedRevision: 3 })).toMatchObject({
    verification_revision: 4,
  });
  // The first upload raised the revision from 3 to 4, so expecting 3 again is a conflict.
  await expect(ridesAPI.uploadPassengerAvatar({ uri, expectedRevision: 3 })).rejects.toMatchObject({
    message: 'passenger_avatar_upload_failed',
    avatarStatus: 409,
  });
});

test('a photo goes up once although the token has run out, and never as that of whoever signs in meanwhile', async () => {
  const uri = `${files.cacheDirectory}photo.jpg`;
  await files.writeBytes(uri, new Uint8Array([0xff, 0xd8, 0xff, 0xe0]));
  const record = async () => (await ridesAPI.getPassengerVerification()) as { verification_revision: number };
  const upload = async (expectedRevision: number) => ridesAPI.uploadPassengerAvatar({ uri, expectedRevision });
  // Read from the service and not written as a number, because uploads in other tests move the
  // revision as well.
  const { verification_revision: held } = await record();
  const uploads = () => service.world.requests.filter(({ path }) => path.endsWith('/verification/avatar')).length;

  // The held token still looks valid to the client, so the first attempt is answered with 401 and
  // the photo is sent again with a new token.
  operate('expire_tokens');
  expect(await upload(held)).toMatchObject({ verification_revision: held + 1 });
  const before = uploads();
  // This token's own `exp` lies far in the past, so it is renewed before anything is sent. That is
  // why the count below rises by exactly one.
  setAccessToken(`.${btoa('{"exp":1}')}.`);
  expect(await upload(held + 1)).toMatchObject({ verification_revision: held + 2 });
  expect(uploads()).toBe(before + 1);

  operate('expire_tokens');
  const { arrived, release } = service.world.switches.hold({ match: 'POST /api/passenger/verification/avatar' });
  // The failure is caught into a value at once, since the promise may reject while the test is
  // still waiting for other steps.
  const late = upload(0).catch((failure: unknown) => failure);
  await arrived;
  // Someone else signs in while the upload is held at the service. Its 401 must then be returned
  // as it is: the count of `before + 2` is the previous upload plus this single attempt.
  await signIn('+12695550101');
  release();
  expect(await late).toMatchObject({ avatarStatus: 401 });
  expect(uploads()).toBe(before + 2);
  // The hook that follows looks for the first passenger's active ride, so that passenger has to be
  // signed in again.
  await signIn(phone);
});
