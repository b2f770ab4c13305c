/*
 * Tests what a passenger can say and send: chat and calls with the driver's page, a pilot thread
 * with a picture, and an SOS with its ride check. What the screens show is compared with what the
 * service holds, such as open listeners and stored messages. For the calls, a script put into the
 * pages before they load records connections and device tracks on `window`, and the helpers read
 * them from there. The two tests that need a ride share `comeIntoRide`, which returns the
 * service's running ride.
 */
import type { Page } from '@playwright/test';
import { listenersOf } from '../local_service/communication/ride_chat';
import { threadsOf } from '../local_service/communication/threads';
import { runningRideOf } from '../local_service/rides/driver/ride_operations';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { button, comeHome, maya, noah, reopen } from './passenger';
import config from './playwright.config';
import { pressInSheet, rideSheet } from './ride';

// Chromium gets a made-up camera and microphone and grants them without a prompt, so a call needs
// neither hardware nor a click. `args` takes the place of a list in the config and isn't added to
// it, so a flag needed from there must be repeated here.
test.use({
  launchOptions: {
    ...config.use?.launchOptions,
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      // A machine may have no other network.
      '--allow-loopback-in-peer-connection',
      '--mute-audio',
    ],
  },
});

/**
 * The shape of `window` as the helpers see it inside a page. `watchMedia` puts `peers` and
 * `tracks` there; `phone` doesn't come from it, and must exist before `expectAboveKeyboard` is
 * called.
 */
type Watched = {
  peers: RTCPeerConnection[];
  tracks: MediaStreamTrack[];
  phone: { keyboard: { show(height: number): void; hide(): void } };
};

/** Keeps every peer connection and every track of a device that a page makes. */
function watchMedia(): void {
  // A new tab's blank page has no devices.
  if (!navigator.mediaDevices) return;
  // `Object.assign` returns `window` itself, so what is pushed later can be read by
  // `page.evaluate`. The function is sent to the page as text: apart from types, it can't use
  // anything from this module.
  const watched = Object.assign(window, { peers: [], tracks: [] }) as unknown as Watched;
  // A subclass, so the app gets a connection that works as usual and is merely noted down.
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      watched.peers.push(this);
    }
  };
  // Bound to its object, because the browser refuses a `getUserMedia` that is called without it.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  navigator.mediaDevices.getUserMedia = async (wanted) => {
    const stream = await open(wanted);
    // Tracks are noted in the order in which the devices were opened, and they stay listed after
    // they end. `expectTracks` relies on both.
    watched.tracks.push(...stream.getTracks());
    return stream;
  };
}

/** Sound that isn't silence, or decoded pictures, on the page's last connection. */
const expectArriving = (page: Page, figure: 'totalAudioEnergy' | 'framesDecoded') =>
  expect
    .poll(() =>
      page.evaluate(async (name) => {
        // Before there is a connection the sum stays 0, and the poll asks again. The figures add
        // up over a connection's life, so one above 0 means that something has arrived on it, not
        // that it is arriving at this moment.
        const stats = await (window as unknown as Watched).peers.at(-1)?.getStats();
        let sum = 0;
        stats?.forEach((entry) => {
          if (entry.type === 'inbound-rtp') sum += entry[name] ?? 0;
        });
        return sum;
      }, figure),
    )
    .toBeGreaterThan(0);

/**
 * The whole list is compared, in order: a microphone that is still live fails, and so does a
 * device opened once too often.
 */
const expectTracks = (page: Page, states: string[]) =>
  expect
    .poll(() =>
      page.evaluate(() => (window as unknown as Watched).tracks.map((one) => `${one.kind} ${one.readyState}`)),
    )
    .toEqual(states);

/**
 * The field must lie wholly above a keyboard 300 pixels high: in a window of 740 its lower edge
 * may be at 440 at most, in one of 560 at 260. It polls because the layout takes a moment to move,
 * and puts the keyboard away again for the steps that follow.
 */
async function expectAboveKeyboard(page: Page, label: string): Promise<void> {
  await page.evaluate(() => (window as unknown as Watched).phone.keyboard.show(300));
  await expect
    .poll(async () => {
      const field = await page.getByLabel(label, { exact: true }).boundingBox();
      return field !== null && field.y > 0 && field.y + field.height <= (page.viewportSize()?.height ?? 0) - 300;
    })
    .toBe(true);
  await page.evaluate(() => (window as unknown as Watched).phone.keyboard.hide());
}

/**
 * Automatic progress is switched off before the ride is added, so that the ride stays in `status`
 * until the test moves it. The passenger is already home when the ride appears, and the app is
 * opened again to find it.
 */
async function comeIntoRide(page: Page, { world }: LocalService, phone: string, status: string) {
  world.operations.run('rides', { automatic: false });
  await comeHome(page, phone);
  world.operations.run('add_ride', { phone, status });
  // A map that follows a moving car takes all of a busy machine.
  world.operations.run('driver_is_late', { phone });
  await reopen(page);
  await expect(rideSheet(page)).toBeVisible({ timeout: 30_000 });
  return runningRideOf(world, phone);
}

test("chat, a voice call and a video call between the app and the driver's page", async ({
  page,
  context,
  service,
}) => {
  await context.addInitScript(watchMedia);
  const ride = await comeIntoRide(page, service, maya, 'driver_arrived');
  // Counted in the service, so that a connection which the app has left open or opened twice shows
  // up, whatever the screen says.
  const passengerSockets = (channel: 'messages' | 'call') =>
    listenersOf(service.world, ride.id, channel).filter(({ role }) => role === 'passenger').length;
  const driver = await context.newPage();
  await driver.goto('/control/driver');
  await expect.poll(() => passengerSockets('messages')).toBe(1);
  await driver.getByLabel('Message', { exact: true }).fill('I am by the bakery');
  await button(driver, 'Send').click();

  await page.getByText('I am by the bakery').click();
  const chat = page.getByTestId('chat-messages');
  await expect(chat).toContainText('I am by the bakery');
  await button(page, 'Quick reply: On my way').click();
  await page.getByLabel('Type a message').fill('In a red coat, with two bags. Could you open the boot, please?');
  await expectAboveKeyboard(page, 'Type a message');
  // The largest "Display size" leaves as little.
  await page.setViewportSize({ width: 320, height: 560 });
  await expectAboveKeyboard(page, 'Send');
  await page.setViewportSize({ width: 360, height: 740 });
  await button(page, 'Send').click();
  await expect(driver.getByRole('listitem')).toHaveText([/bakery/, 'On my way', /red coat/]);
  await expect(chat.getByText('Read', { exact: true })).toHaveCount(2);
  expect([passengerSockets('messages'), passengerSockets('call')]).toEqual([1, 1]);
  await expectAccessible(page);

  await button(page, 'Call').click();
  await button(driver, 'Answer').click();
  await expect(page.getByText('In call')).toBeVisible();
  for (const side of [page, driver]) await expectArriving(side, 'totalAudioEnergy');
  await expectAccessible(page);
  await button(page, 'Hang up').click();
  // Hanging up must let go of the microphone on both sides, whichever side pressed the button.
  for (const side of [page, driver]) await expectTracks(side, ['audio ended']);

  await button(driver, 'Call the passenger').click();
  await expect(page.getByText('Incoming call...')).toBeVisible();
  // Ringing alone mustn't open the microphone: the one track listed is still that of the first
  // call.
  await expectTracks(page, ['audio ended']);
  await button(page, 'Answer').click();
  await expect(page.getByText('In call')).toBeVisible();
  await page.getByRole('switch', { name: 'Video' }).click();
  await expectArriving(driver, 'framesDecoded');
  await button(driver, 'Camera on').click();
  await expectArriving(page, 'framesDecoded');
  await expectArriving(page, 'totalAudioEnergy');
  await expect(page.locator('video')).toHaveCount(2);
  await button(driver, 'Camera off').click();
  await expect(page.getByText('Video is off')).toBeVisible();

  // The end of the ride takes the chat's screen away, in the middle of the call.
  service.world.operations.run('ride_next', { phone: maya });
  service.world.operations.run('ride_next', { phone: maya });
  // The microphone of the first call, then the microphone and the camera of the second. The
  // passenger never switched the camera off, so its track shows that losing the screen stops the
  // devices too.
  await expectTracks(page, ['audio ended', 'audio ended', 'video ended']);
  await expect.poll(() => passengerSockets('messages') + passengerSockets('call')).toBe(0);
});

test('a pilot thread with a photo: only the own service gets the session', async ({ page, service }) => {
  const { world } = service;
  await comeHome(page);
  world.operations.run('pilot', { phone: maya });
  // Collects the headers of requests to another host, whose picture the support's answer will
  // point to.
  const foreign: Record<string, string>[] = [];
  await page.route('http://pictures.test/**', async (route) => {
    foreign.push(await route.request().allHeaders());
    await route.fulfill({ status: 404 });
  });

  await page.getByRole('button', { name: /^Inbox/ }).click();
  await expect(page.getByRole('tab', { name: 'Dialogs' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('button', { name: /Pilot programme/ }).click();
  await button(page, 'Choose image').click();
  await expect(button(page, 'Remove image')).toBeVisible();
  await page.getByLabel('Write a message').fill('The map froze here');
  await expectAboveKeyboard(page, 'Write a message');
  // With the upload refused, the failure must come into view by itself. "Send again" must then be
  // enough, without the text or the picture being entered anew.
  world.switches.add({ match: 'POST /api/communication/*/attachments', refuse: { status: 503 } });
  await button(page, 'Send reply').click();
  await expect(page.getByText('Could not send. Try again.')).toBeInViewport();
  await button(page, 'Send again').click();

  // The service gives a pilot's picture to its owner's session only.
  const photo = button(page, 'Photo').locator('img');
  await expect(photo).toHaveAttribute('src', /^blob:/);
  // An image that couldn't be decoded has a natural width of 0, so this proves more than the
  // presence of an address.
  await expect(photo).toHaveJSProperty('naturalWidth', 960);
  await button(page, 'Photo').click();
  // Read while the dialog is open, since the address goes away with it. After "Back" a fetch of it
  // inside the page must fail, which shows that the blob was released and doesn't stay in memory.
  const enlarged = await page.getByRole('dialog').locator('img').getAttribute('src');
  await button(page, 'Back').click();
  const isReadable = (address: string) => fetch(address).then(Boolean, () => false);
  await expect.poll(() => page.evaluate(isReadable, enlarged ?? '')).toBe(false);

  world.operations.run('support_answers', { phone: maya, attachment_url: 'http://pictures.test/a.png' });
  await expect(page.getByText('Could not load image')).toBeInViewport();
  await expect(page.getByLabel('Write a message')).toBeInViewport();
  // One entry without a value: the picture was asked for once, and the passenger's session wasn't
  // sent along.
  expect(foreign.map(({ authorization }) => authorization)).toEqual([undefined]);
  await expectAccessible(page);
});

test('an unverified passenger sends an SOS and takes part in the ride check', async ({ page, service }) => {
  const ride = await comeIntoRide(page, service, noah, 'in_progress');
  await pressInSheet(page, 'SOS');
  await button(page, 'Send SOS').click();
  await expect(page.getByText(/Operations has been alerted/)).toBeVisible();
  await button(page, 'OK').click();

  const panel = page.getByTestId('ride-check');
  await expect(panel).toContainText('I am monitoring this ride check');
  await expect(page.getByText('Ride Check agent')).toBeHidden();
  await page.getByLabel('Reply to operations...').fill('He is driving too fast');
  await expectAboveKeyboard(page, 'Reply to operations...');
  await button(page, 'Send emergency reply').click();
  await button(page, 'Take emergency photo').click();
  await expect(panel.locator('img')).toHaveJSProperty('naturalWidth', 960);
  await expectAccessible(page);

  await button(page, 'Close emergency chat').click();
  await button(page, 'Close on my side').click();
  await expect(panel).toBeHidden();
  // Closing hides the panel on the passenger's side, yet the thread is still held by the service.
  // The slice passes over the first two messages and takes the third and fourth, which must be the
  // reply and the photo in the order they were sent.
  const check = threadsOf(service.world, ride.personId).find(({ key }) => key.endsWith(':sos'));
  expect(check?.messages.map(({ body }) => body).slice(2, 4)).toEqual([
    'He is driving too fast',
    'Emergency photo attached.',
  ]);
});
