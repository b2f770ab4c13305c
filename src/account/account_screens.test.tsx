/*
 * Drives the account screens and the wallet flows against a local service started for each test,
 * so that a test can compare what the passenger reads with what the service holds. A test signs
 * in, adds switches that refuse a request or drop its reply, and then presses through the screen
 * or calls the flow. The order matters: a switch has to be in place before the press whose request
 * it is meant to meet. The helpers share `service`, which is replaced before each test, so they
 * work only while a test runs.
 */
import { act, configure, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { type Person, requiredPerson } from '../../local_service/accounts/people';
import { threadsOf } from '../../local_service/communication/threads';
import { walletOf } from '../../local_service/payments/bonus';
import type { LocalService } from '../../local_service/server';
import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { PassengerInboxScreen } from '../communication/inbox/inbox_screen';
import { uuidv4 } from '../core_api/core_client';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { secureStore } from '../platform/secure_store';
import { PassengerHistoryScreen } from '../post_ride/history/history_screen';
import { phone, resetPhone } from '../test_kit/phone';
import { drawInApp, drawRoute } from '../test_kit/render';
import { startTestService } from '../test_kit/service';
import { MenuScreen } from './menu/menu_screen';
import { PassengerAvatarImage } from './passenger_avatar_image';
import { PassengerPaymentMethodsScreen } from './payment_methods_screen';
import { PassengerProfileDetailsScreen } from './profile/profile_details_screen';
import { MyReservationsScreen } from './reservations/reservations_screen';
import { SettingsScreen } from './settings/settings_screen';
import { PassengerSupportScreen } from './support_screen';
import { PassengerVerificationScreen } from './verification/verification_screen';
import { claimBonusCampaign, loadBonusWallet, shareReferralCode, submitReferralCode } from './wallet/wallet_flows';
import { WalletScreen } from './wallet/wallet_screen';
import { createWallet } from './wallet/wallet_state';

// Jest lifts this call above the imports, so the screens already import the mocked hook. Its
// return value is set before each test.
jest.mock('../app_context/mobile_app_context_provider', () => ({ useMobileAppContext: jest.fn() }));
jest.setTimeout(30_000);
// One wait gives up after 10 seconds, well within the 30 of a test, so a text that never appears
// fails with the query's own message and not with a bare timeout.
configure({ asyncUtilTimeout: 10_000 });

const MAYA = '+12695550100';
const NOAH = '+12695550101';

let service: LocalService;

/**
 * Signs in through the app's own session code, then returns the service's record of the person.
 * Tests keep that record and read it again after a press to see what was really stored.
 */
async function signIn(number: string): Promise<Person> {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), number, 'rivers');
  return requiredPerson(service.world, number);
}
/**
 * The tests count on a switch being used up by one request and on switches with the same match
 * being taken in the order they were added. That is why a retry right after a single refusal gets
 * through.
 */
const answer = (match: string, status: number, body?: unknown) =>
  service.world.switches.add({ match, refuse: { status, body } });
/**
 * Finds the path by inclusion, so a short piece such as "/verification" also matches longer paths
 * that contain it.
 */
const sent = (method: string, path: string) =>
  service.world.requests.filter((request) => request.method === method && request.path.includes(path));
/**
 * Waits for the text to appear before pressing. It fails if two elements carry the same text, so a
 * test must name something unique on the screen.
 */
const press = async (text: string | RegExp) => void fireEvent.press(await screen.findByText(text));
const type = async (label: string, text: string) => fireEvent.changeText(await screen.findByLabelText(label), text);

/** The stack starts a timer with each move; this one ends after it. */
async function arriveAt(route: string): Promise<void> {
  await screen.findByText(`Route ${route}`);
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
}

// The context is set twice because it is reached in two ways: through the active context outside
// components, and through the mocked hook inside them.
beforeEach(async () => {
  service = await startTestService();
  await resetPhone();
  phone.region.set({ languageTags: ['en-US'] });
  const context = { country_code: 'US' } as MobileAppContext;
  setActiveMobileAppContext(context);
  jest.mocked(useMobileAppContext).mockReturnValue({ context } as ReturnType<typeof useMobileAppContext>);
});
// Restoring here also undoes a spy whose test failed before it could restore it, so a locked store
// cannot leak into the next test.
afterEach(async () => {
  jest.restoreAllMocks();
  await act(() => service.close());
});

describe('verification', () => {
  const open = () => drawRoute('PassengerVerificationScreen', PassengerVerificationScreen);
  async function typeDetails(firstName = 'Noah'): Promise<void> {
    await type('First name', firstName);
    await type('Last name', 'Newman');
    await type('Home address', '5 Elm Street');
    await type('Phone', '+1 269 555 0101');
  }

  // The first switch makes the opening read fail, so the form is reached only through the retry.
  // Choosing a photo before anything is saved is turned down with a hint.
  test('a submit that fails after the draft was saved can be repeated', async () => {
    const noah = await signIn(NOAH);
    answer('GET /api/passenger/verification', 503);
    await open();
    await press('Tap to retry');
    await press('Choose');
    await screen.findByText('Save your details before adding an avatar.');
    await typeDetails(' Noah ');
    answer('POST /api/passenger/verification/submit', 503);
    await press('Send for review');
    await screen.findByText('Could not save verification details.');
    await press('Send for review');
    await screen.findByText('Sent for review');
    // The name was typed as " Noah " and is stored without its spaces.
    expect(noah).toMatchObject({ verification: 'SUBMITTED', details: { firstName: 'Noah' } });
    // Two presses, but one PUT: the draft was stored at the first press, so the second repeats
    // only the submit that failed.
    expect(sent('PUT', '/verification')).toHaveLength(1);
    expect(screen.queryByText('Save draft')).toBeNull();
  });

  // Each dropped reply means that the service did the work and the phone did not hear of it. The
  // screen has to read the state again and report success, because a blind repeat would carry the
  // old revision.
  test('finds what arrived although its answer was lost: the next try would name a revision that is over', async () => {
    const noah = await signIn(NOAH);
    await open();
    await typeDetails();
    service.world.switches.add({ match: 'PUT /api/passenger/verification', dropReply: true });
    await press('Save draft');
    await screen.findByText('Draft saved');
    service.world.switches.add({ match: 'POST /api/passenger/verification/avatar', dropReply: true });
    await press('Choose');
    await screen.findByText('Avatar sent for moderation');
    service.world.switches.add({ match: 'POST /api/passenger/verification/submit', dropReply: true });
    await press('Send for review');
    await screen.findByText('Sent for review');
    // The draft, the avatar and the submit account for the three revisions.
    expect(noah).toMatchObject({ verification: 'SUBMITTED', verificationRevision: 3 });
  });

  // Here the look that should settle a lost answer fails as well, so the screen truly does not
  // know. It has to admit the failure and still allow a later save to go through.
  test('can be corrected and saved after a photo or a save of which nothing was known', async () => {
    const noah = await signIn(NOAH);
    await open();
    await typeDetails();
    await press('Save draft');
    await screen.findByText('Draft saved');

    // The write arrives but its reply is dropped, and the read that would reveal the result is
    // refused. Both switches are needed: with the read intact the screen would find the write and
    // report success.
    const loseBoth = (write: string) => {
      service.world.switches.add({ match: write, dropReply: true });
      answer('GET /api/passenger/verification', 503);
    };
    loseBoth('POST /api/passenger/verification/avatar');
    await press('Choose');
    await screen.findByText('Could not upload the avatar.');
    // A conflict with no readable state behind it must not pass for a photo that arrived, even
    // though the first one did.
    answer('GET /api/passenger/verification', 503);
    answer('POST /api/passenger/verification/avatar', 409);
    await press('Choose');
    await waitFor(() => expect(screen.getByText('Could not upload the avatar.')).toBeTruthy());
    expect(screen.queryByText('Avatar sent for moderation')).toBeNull();
    // Removes switches that no request has used, so that they cannot hit the save that follows.
    service.world.switches.clear();
    await type('Home address', '7 Elm Street');
    // The look before the save gets through.
    service.world.switches.add({ match: 'GET /api/passenger/verification' });
    // Three steps in a row: the bare switch above lets the first read pass, the PUT lands without
    // a reply, and the second read is refused. Without the bare switch the refusal would be spent
    // on the first read.
    loseBoth('PUT /api/passenger/verification');
    await press('Save draft');
    await screen.findByText('We could not connect right now. Please try again.');
    // The service already holds the new address although the screen has just reported a failure.
    expect(noah.details?.address).toBe('7 Elm Street');

    // As it was saved at first, which the phone still remembers.
    await type('Home address', '5 Elm Street');
    await press('Save draft');
    await screen.findByText('Draft saved');
    // A comparison with the remembered draft alone would find nothing changed, skip the write and
    // leave "7 Elm Street" in place.
    expect(noah.details?.address).toBe('5 Elm Street');
  });

  test('a refused avatar says why', async () => {
    await signIn(MAYA);
    await open();
    // All four refusals happen on one open screen, so each message also has to replace the one
    // before it, and choosing has to stay possible after each failure.
    for (const [status, text] of [
      [413, 'Choose an image smaller than 5 MB.'],
      [415, 'Choose a valid JPEG, PNG or WebP image.'],
      [409, 'Profile details changed. Reopen this screen before trying again.'],
      [500, 'Could not upload the avatar.'],
    ] as const) {
      answer('POST /api/passenger/verification/avatar', status);
      await press('Choose');
      await screen.findByText(text);
    }
  });
});

// The picture is fetched as a data URI, so the limits on its type and length are checked on the
// text of the reply.
test('an avatar is asked of the core API alone, shown only as a small JPEG, and gone with the sign-in', async () => {
  await signIn(MAYA);
  const jpeg = (length: number) => ({ data_uri: 'data:image/jpeg;base64,'.padEnd(length, 'A') });
  // The replies are taken in this order: a PNG, a JPEG one character too long, and a JPEG of
  // exactly 700,000 characters. The first two leave the reload sign, hence two presses; the third
  // is shown, which makes the limit inclusive.
  for (const reply of [{ data_uri: 'data:image/png;base64,AAAA' }, jpeg(700_001), jpeg(700_000)]) {
    answer('GET /api/passenger-avatars/*', 200, reply);
  }
  // The address names a foreign host, yet the local service's switches answer it. That works only
  // if the app takes the avatar's path or id from it and asks its own API.
  const uri = `https://elsewhere.example/api/passenger-avatars/${'a'.repeat(36)}`;
  await drawInApp(<PassengerAvatarImage uri={uri} size={64} />);
  await press('↻');
  await press('↻');
  const picture = await screen.findByTestId('passenger-avatar', { includeHiddenElements: true });
  expect(picture.props.source.uri).toHaveLength(700_000);
  // Signing in as somebody else must take the loaded picture off the screen, although the
  // component stays mounted with the same address.
  await act(() => signIn(NOAH));
  expect(screen.queryByTestId('passenger-avatar', { includeHiddenElements: true })).toBeNull();
  await screen.findByText('↻');
});

describe('the wallet', () => {
  // Replaces the wallet's alert with a recorder that keeps only the messages, so the flows run
  // without a screen. The messages arrive here as text keys.
  function walletWithAlerts() {
    const wallet = createWallet();
    const alerts: string[] = [];
    wallet.alert = (_title, message) => alerts.push(message);
    return { wallet, alerts };
  }

  test('shows no balance that it has not read, and keeps the one that it has', async () => {
    await signIn(MAYA);
    answer('GET /api/passenger/bonus/wallet', 503);
    await drawRoute('WalletScreen', WalletScreen);
    // Nothing has been read yet, so all three amounts show a dash and not a zero that could be
    // taken for a real balance.
    expect(await screen.findAllByText('—')).toHaveLength(3);
    await press('Tap to retry');
    await screen.findAllByText('500.00 Bonus');
    answer('GET /api/passenger/bonus/wallet', 503);
    await press('Refresh');
    await screen.findByText('Bonus Wallet unavailable');
    // The refresh failed, but an amount was read before it. No dash may come back in its place.
    expect(screen.queryByText('—')).toBeNull();

    // What is refused is the reading of the notifications, not the request that marks one as read.
    answer('GET /api/passenger/bonus/notifications', 503);
    await press('Bonus notifications (1)');
    await press('Mark read');
    await screen.findByText('Notification read state is unavailable.');
    // The text is matched whole, so a heading that still carried its "(1)" would not be counted
    // here.
    expect(screen.getAllByText('Bonus notifications')).toHaveLength(2);
  });

  // The two refusals need different ways out: 401 means that nobody is signed in, while the 403
  // names the verification that is missing.
  test.each([
    [401, undefined, 'Sign in', 'Login'],
    [403, { detail: 'VERIFICATION_REQUIRED' }, 'Start verification', 'PassengerVerificationScreen'],
  ])('refused with %i leads on', async (status, body, action, route) => {
    await signIn(MAYA);
    answer('GET /api/passenger/bonus/wallet', status, body);
    await drawRoute('WalletScreen', WalletScreen);
    await press(action);
    await arriveAt(route);
  });

  test('claims once on a double tap', async () => {
    await signIn(MAYA);
    const { wallet, alerts } = walletWithAlerts();
    // Both calls start before either has an answer, as with a double tap. The second must neither
    // claim again nor raise an alert.
    await Promise.all([claimBonusCampaign(wallet, 'new_in_town'), claimBonusCampaign(wallet, 'new_in_town')]);
    expect(alerts).toEqual([]);
    // 515.00 is the opening 500.00 with a single reward of 15.00 on top.
    expect(wallet.get().wallet?.wallet?.balance).toBe('515.00');
    answer('POST /api/passenger/bonus/campaigns/*', 409, { detail: { code: 'closed' } });
    await claimBonusCampaign(wallet, 'ten_rides');
    expect(alerts).toEqual(['bonus.campaignRewardUnavailable']);
  });

  test('takes a reward and a code that arrived for what they are when the answer was lost', async () => {
    await signIn(MAYA);
    const { wallet, alerts } = walletWithAlerts();
    // The claim is carried out and only its reply is lost. The flow has to find the reward by
    // reading the wallet again, so no alert is raised and the balance includes it.
    service.world.switches.add({ match: 'POST /api/passenger/bonus/campaigns/*', dropReply: true });
    await claimBonusCampaign(wallet, 'new_in_town');
    expect(alerts).toEqual([]);
    expect(wallet.get().wallet?.wallet?.balance).toBe('515.00');

    wallet.set({ referralInput: requiredPerson(service.world, NOAH).referralCode });
    service.world.switches.add({ match: 'POST /api/passenger/bonus/referral/accept', dropReply: true });
    await submitReferralCode(wallet);
    // The acceptance is announced although its reply never came, because the link can be found
    // afterwards.
    expect(alerts).toEqual(['bonus.referralAccepted']);
  });

  test('takes no older link for a code that never arrived', async () => {
    await signIn(MAYA);
    const { wallet, alerts } = walletWithAlerts();
    wallet.set({ referralInput: requiredPerson(service.world, NOAH).referralCode });
    await submitReferralCode(wallet);
    // With this read refused, the reload cannot tell the wallet about the link to Noah's code made
    // a moment ago.
    answer('GET /api/passenger/bonus/referral', 503);
    await loadBonusWallet(wallet);
    wallet.set({ referralInput: 'OTHER' });
    // "OTHER" never takes effect. The look that follows finds a link, but it is the older one, so
    // the answer must be "already linked" and not "accepted".
    answer('POST /api/passenger/bonus/referral/accept', 503);
    await submitReferralCode(wallet);
    expect(alerts).toEqual(['bonus.referralAccepted', 'bonus.referralAlreadyLinked']);
  });

  test("links one other passenger's code, and both are rewarded after the ride", async () => {
    const { world } = service;
    world.operations.run('review_verification', { phone: NOAH });
    // Only Noah signs in. Maya's record is read straight from the service, since a second sign-in
    // would replace his session.
    const [noah, maya] = [await signIn(NOAH), requiredPerson(world, MAYA)];
    const { wallet, alerts } = walletWithAlerts();
    // The wallet has not been loaded yet, so there is no code to share. This gives the first alert
    // in the list below.
    await shareReferralCode(wallet, String);
    // One input for each answer, in the order of the expected alerts: blank, unknown, his own,
    // Maya's, and one more after the link exists. Maya's code is sent in lower case with spaces
    // around it and must still be recognised.
    for (const referralInput of [' ', 'NOBODY', noah.referralCode, ` ${maya.referralCode.toLowerCase()} `, 'AGAIN']) {
      wallet.set({ referralInput });
      await submitReferralCode(wallet);
    }
    expect(alerts).toEqual([
      'bonus.referralCodeUnavailable',
      'bonus.enterReferralFirst',
      'bonus.invalidReferralCode',
      'bonus.selfReferralNotAllowed',
      'bonus.referralAccepted',
      'bonus.referralAlreadyLinked',
    ]);
    world.operations.run('add_ride', { phone: NOAH, status: 'completed' });
    // The sums are in hundredths: 510.00 for Maya, whose code was used, and 505.00 for Noah, who
    // used it. They are due only once his ride is completed.
    expect([maya, noah].map((person) => walletOf(world, person).hundredths)).toEqual([51_000, 50_500]);
  });
});

test('the menu opens nothing that needs the passenger before it knows them', async () => {
  await signIn(MAYA);
  answer('GET /api/passengers/me/summary', 503);
  await drawRoute('Menu', MenuScreen);
  await screen.findByText('Profile unavailable');
  await press('Ride history');
  await screen.findByText('Ride history is loading coming soon');
  await screen.findByText('Maya Rivers');
  await press('Ride history');
  await arriveAt('PassengerHistoryScreen');
});

test('an e-mail address outlives a failed save and a failed load, and can be cleared', async () => {
  const maya = await signIn(MAYA);
  await drawRoute('PassengerProfileDetailsScreen', PassengerProfileDetailsScreen);
  await type('Email address', 'maya');
  await press('Save email');
  await screen.findByText('Enter a valid email address');
  // The spaces around the address must be gone by the time it is stored, as the check of Maya's
  // record below shows.
  await type('Email address', ' maya@example.org ');
  answer('PATCH /api/users/me', 503);
  await press('Save email');
  await screen.findByText('Could not save email');
  // For this refusal the screen shows the service's own sentence, while the 503 before it leads to
  // the general text.
  answer('PATCH /api/users/me', 409, { detail: 'This address belongs to another account.' });
  await press('Save email');
  await screen.findByText('This address belongs to another account.');
  // The save takes effect without a reply and must be reported as saved, not as a third failure.
  service.world.switches.add({ match: 'PATCH /api/users/me', dropReply: true });
  await press('Save email');
  await screen.findByText('Email saved');
  expect(maya.email).toBe('maya@example.org');
  // The reload fails after a good save. The field has to keep its address, otherwise the next save
  // could clear it by accident.
  answer('GET /api/passengers/me/summary', 502);
  await press('↻');
  await screen.findByText('Tap to retry');
  expect(screen.getByLabelText('Email address').props.value).toBe('maya@example.org');
  await type('Email address', '');
  await press('Save email');
  await screen.findByText('Email cleared');
  // An emptied field is stored as null and not as an empty text.
  expect(maya.email).toBeNull();
});

// Each row gives a screen, the text it uses for an empty list and a text that proves a later
// successful read. Noah has no reservations, so there the empty text is wrong offline and right
// once connected.
test.each([
  ['MyReservationsScreen', MyReservationsScreen, 'No reservations', 'No reservations'],
  ['PassengerHistoryScreen', PassengerHistoryScreen, 'No rides yet', 'Cash confirmed'],
  ['PassengerInboxScreen', PassengerInboxScreen, 'No messages yet', 'Finance Agent - Welcome Bonus'],
  ['WalletScreen', WalletScreen, 'No Bonus activity yet', 'Welcome gift'],
] as const)('without a connection %s says so instead of "nothing"', async (route, Screen, nothing, afterwards) => {
  const { id: passengerId } = await signIn(NOAH);
  service.world.operations.run('review_verification', { phone: NOAH });
  // The network goes down only after signing in and the review, because the sign-in itself needs
  // the service.
  phone.network.off();
  await drawRoute(route, Screen as never, { passengerId } as never);
  await screen.findByText('We could not connect right now. Please try again.');
  expect(screen.queryByText(nothing)).toBeNull();
  phone.network.on();
  // The screens word their retry button differently, so either text will do.
  await press(/^(Tap to retry|Try again)$/);
  await screen.findByText(afterwards);
});

test('a part of the wallet that could not be read claims no lack of offers or notifications', async () => {
  await signIn(MAYA);
  answer('GET /api/passenger/bonus/notifications', 503);
  answer('GET /api/passenger/bonus/campaigns', 503);
  await drawRoute('WalletScreen', WalletScreen);
  // Each section must offer a retry where its empty text would stand. The search for the retry
  // fails on two matches, so only one may be on the screen at a time.
  for (const [section, nothing] of [
    ['Bonus notifications', 'No new notifications yet.'],
    ['Rewards and offers', 'There are no available offers or rewards right now.'],
  ] as const) {
    await press(section);
    await screen.findByText('Tap to retry');
    expect(screen.queryByText(nothing)).toBeNull();
  }
  await press('Tap to retry');
  await screen.findByText('Bonus notifications (1)');
});

test('payment methods are read again after a failure, and after a token that was only renewed', async () => {
  await signIn(MAYA);
  // An empty catalog with status 200 is treated as a failed read. The screen offers another try
  // and does not call the methods unavailable.
  answer('POST /api/passenger/payment-methods/catalog', 200, { methods: [] });
  await drawRoute('PassengerPaymentMethodsScreen', PassengerPaymentMethodsScreen);
  await screen.findByText('Try again');
  expect(screen.queryByText('Unavailable')).toBeNull();
  // The next read meets an expired token, which has to be renewed on the way. A renewal for the
  // same passenger must not cause the fresh list to be thrown away.
  service.world.operations.run('expire_tokens');
  await press('Try again');
  await screen.findAllByText('Available');
});

test('a support report that opened no thread keeps its text', async () => {
  await signIn(MAYA);
  await drawRoute('PassengerSupportScreen', PassengerSupportScreen);
  // Two letters remain of the subject once its spaces are trimmed, which is too few, so the button
  // stays disabled even though the message is filled in.
  await type('Subject', ' No ');
  await type('Message', 'A bag is in the car');
  expect(screen.getByRole('button', { name: 'Send support report' })).toBeDisabled();
  await type('Subject', 'Lost bag');
  await press('Mark as emergency');
  // The reply is a 200 but names no thread, so it does not count as sent.
  answer('POST /api/communication/support-reports', 200, {});
  await press('Send emergency report');
  await screen.findByText('Send failed');
  await press('OK');
  // Nothing is typed again before this press, so it can succeed only if the subject, the message
  // and the emergency mark were kept.
  await press('Send emergency report');
  await screen.findByText('Emergency report sent');
  await press('OK');
  expect(screen.getByLabelText('Message').props.value).toBe('');
  // After a success the form starts afresh: the message is empty and the emergency mark is off
  // again.
  expect(screen.getByText('Mark as emergency')).toBeTruthy();
});

test('a support report whose answer was lost is told as sent, and each press sends one', async () => {
  const { id } = await signIn(MAYA);
  await drawRoute('PassengerSupportScreen', PassengerSupportScreen);
  // Counts the threads in the service itself, so reports that arrived without the screen knowing
  // are included.
  const reports = () => threadsOf(service.world, id).filter(({ subject }) => subject === 'Lost bag');
  const sendUnanswered = async () => {
    await type('Subject', 'Lost bag');
    await type('Message', 'It is blue');
    service.world.switches.add({ match: 'POST /api/communication/support-reports', dropReply: true });
    await press('Send support report');
  };
  await sendUnanswered();
  await screen.findByText('Support report sent');
  await press('OK');
  expect(reports()).toHaveLength(1);

  // Now the inbox cannot be read either, so the screen says that sending failed although the
  // report has arrived.
  answer('GET /api/communication/my/inbox', 503);
  await sendUnanswered();
  await screen.findByText('Send failed');
  await press('OK');
  await press('Send support report');
  await screen.findByText('Support report sent');
  // One from the first round, one that arrived unnoticed in the second, and one from pressing
  // again after the failure.
  expect(reports()).toHaveLength(3);
});

test('a support report that arrived at the first press is not told as failed at the second', async () => {
  await signIn(MAYA);
  await drawRoute('PassengerSupportScreen', PassengerSupportScreen);
  await type('Subject', 'Lost bag');
  await type('Message', 'It is blue');
  service.world.switches.add({ match: 'POST /api/communication/support-reports', dropReply: true });
  answer('GET /api/communication/my/inbox', 503);
  await press('Send support report');
  await screen.findByText('Send failed');
  await press('OK');
  // Until the first report is too old for anybody who looks only for what the second press has left.
  await act(() => new Promise((resolve) => setTimeout(resolve, 2200)));
  // The second report never arrives. The look afterwards must reach back to the first press and
  // find that report, or the passenger would be told of a failure and send it once more.
  answer('POST /api/communication/support-reports', 503);
  await press('Send support report');
  await screen.findByText('Support report sent');
});

test('the history tells what a cancellation cost, and offers no receipt of a ride that was cancelled unpaid', async () => {
  await signIn(NOAH);
  const { operations } = service.world;
  const { id } = operations.run('add_ride', { phone: NOAH, status: 'driver_arrived' }) as { id: string };
  // The driver has to have waited before the ride is cancelled; that is where the waiting charge
  // in the history comes from.
  operations.run('driver_has_waited', { phone: NOAH });
  await ridesAPI.cancelRide(id, uuidv4());
  await drawRoute('PassengerHistoryScreen', PassengerHistoryScreen);
  const unpaid = await screen.findAllByText('No completed payment receipt for this cancelled ride');
  // Only the form of the amount is checked, as its value depends on the waiting time.
  expect(screen.getByText(/^We could not charge \d\.\d\d USD for paid waiting/)).toBeTruthy();
  const rides = screen.getAllByText(/^From: /).length;
  // Each ride shows one "From:" line, so their number is the number of rides. Taking away the
  // unpaid cancellations leaves exactly those that may offer a receipt.
  expect(screen.getAllByText('Tap to view receipt')).toHaveLength(rides - unpaid.length);
});

test('who signs out is led to the password that signing in again needs', async () => {
  await signIn(MAYA);
  await drawRoute('Settings', SettingsScreen);
  await press('Clear passenger session on this device');
  await screen.findByText(/set it in “Password and recovery” first/);
  // The dialog belongs to the phone and not to the drawn tree, so it is pressed through the test
  // phone. `act` applies the navigation that the press sets off.
  act(() => phone.dialogs.press('Password and recovery'));
  await arriveAt('AccountSecurity');
});

test('a sign-out that leaves something on the phone says so, and can be tried again', async () => {
  await signIn(MAYA);
  await drawRoute('Settings', SettingsScreen);
  async function signOut() {
    await press('Clear passenger session on this device');
    // Waits on the dialog's title because a screen query cannot be relied on for a phone dialog,
    // and pressing before it is open would miss it.
    await waitFor(() => expect(phone.dialogs.current()?.title).toBe('Sign out'));
    act(() => phone.dialogs.press('Sign out'));
  }
  // Every deletion fails until the spy is restored, so the first sign-out cannot clear the phone
  // and has to say so. The second runs against the working store and reaches the login.
  const refusal = jest.spyOn(secureStore, 'deleteItem').mockRejectedValue(new Error('The store is locked'));
  await signOut();
  await screen.findByText('Sign out failed');
  refusal.mockRestore();
  await press('OK');
  await signOut();
  await arriveAt('Login');
});
