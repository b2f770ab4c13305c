import { useRideCallStore } from '../../communication/calls/ride_call_store';
import { speechEngine } from '../../platform/speech';
import type { RouteResult } from '../../route_guidance/route_result';
import { bareRideBench } from '../../test_kit/bare_ride';
import { phone } from '../../test_kit/phone';
import { at, lineOf, maneuverAt, routeAlong } from '../../test_kit/route_shapes';
import { driverPositionReactions } from '../room/driver_position';
import { driverOnRouteReaction } from '../route/driver_on_route';
import { NavigationSpeechDispatcher } from './speech_dispatcher';
import type { NavigationUtterance } from './speech_planner';
import { pressVoiceButton, selectVoiceStatus, voiceReactions } from './voice';

const open = bareRideBench([...driverPositionReactions, driverOnRouteReaction, ...voiceReactions]);

const cued = (index: number, type: number, name: string) =>
  maneuverAt(index, type, {
    verbalInstructions: {
      ...{ alert: `soon ${name}`, before: name, after: `after ${name}` },
      ...{ depart: null, arrive: null, multiCue: null },
    },
  });

/** Left after 400 m, right after 1000 m, a ferry after 1150 m, and the end after 2000 m. */
const trip = routeAlong(lineOf([0, 0], [400, 0], [400, 600], [550, 600], [1000, 600], [1000, 1000]), {
  maneuvers: [cued(0, 1, 'start'), cued(1, 15, 'left'), cued(2, 10, 'right'), cued(3, 28, 'ferry'), cued(5, 4, 'end')],
  narrationLanguage: 'en-US',
  activeNavigationRevision: 1,
});

function along(metres: number) {
  const east = Math.min(metres, 400) + Math.min(Math.max(0, metres - 1000), 600);
  return at(east, metres - east);
}

async function onTrip(route: RouteResult = trip) {
  const screen = open({ phase: 'in_progress', onwardRuntimeRoute: route });
  // As the ride's socket would say.
  await screen.change({ locationLive: true });
  const press = () => {
    pressVoiceButton(screen.ride);
    return screen.pass();
  };
  /** A frame each second at 10 m/s. Returns what was said, and where. */
  async function drive(fromM: number, toM: number, clockAheadS = 0): Promise<string[]> {
    const heard: string[] = [];
    for (let metres = fromM; metres <= toM; metres += 10) {
      await screen.pass(1000);
      await screen.driveTo(along(metres && metres + 2), clockAheadS);
      heard.push(...phone.speech.spoken.splice(0).map(({ text }) => `${metres} ${text}`));
    }
    return heard;
  }
  return { ...screen, press, drive };
}

afterEach(() => useRideCallStore.getState().clear());

test('over a whole trip each cue comes once, in time', async () => {
  const { press, drive } = await onTrip();
  await press();
  expect(await drive(0, 1990)).toEqual([
    '10 start',
    '200 soon left',
    '360 left',
    '410 after left',
    '800 soon right',
    '960 right',
    '1960 end',
  ]);
});

test('a car that only passed the drop-off is heard to arrive, one that looks for a place to stop is not', async () => {
  const { press, drive, driveTo } = await onTrip();
  await press();
  expect(await drive(1900, 1990)).toEqual(['1960 end']);
  await driveTo(at(1000, 1250));
  expect(await drive(1900, 1990)).toEqual([]);
  await driveTo(at(1000, 1350));
  expect(await drive(1900, 1990)).toEqual(['1960 end']);
});

test('the voice is off at first, catches nothing up, and is cut off by a call', async () => {
  const { press, drive, pass } = await onTrip();
  expect(await drive(0, 300)).toEqual([]);
  await press();
  expect(await drive(310, 370)).toEqual(['360 left']);

  const stop = jest.spyOn(speechEngine, 'stop');
  useRideCallStore.getState().setIncoming('r1', 'c1');
  await pass();
  expect(stop).toHaveBeenCalledTimes(1);
  expect(await drive(380, 900)).toEqual([]);
  useRideCallStore.getState().clear();
  expect(await drive(910, 970)).toEqual(['960 right']);
});

test('a renewed token cuts off nothing that is being said', async () => {
  const { press, drive, change } = await onTrip();
  await press();
  await drive(0, 360);
  const stop = jest.spyOn(speechEngine, 'stop');
  await change({ authGeneration: 99 });
  expect(stop).not.toHaveBeenCalled();
});

test("a driver's clock may run ahead by half a minute", async () => {
  const { press, drive, driveTo } = await onTrip();
  await press();
  expect(await drive(0, 210, 25)).toEqual(['10 start', '200 soon left']);
  await driveTo(along(370), 31);
  expect(phone.speech.spoken).toEqual([]);
});

test('a position that is ten seconds old says nothing', async () => {
  const { ride, press, change } = await onTrip();
  await press();
  const location = { ...along(380), ts: Date.now() / 1000 - 10.1 };
  await change({ lastDriverFrame: location, remoteDriverPresentation: { location, bearing: 0 } });
  expect([ride.get().driverOnRoute.upcoming?.distanceAheadMeters, phone.speech.spoken]).toEqual([
    expect.closeTo(20, 0),
    [],
  ]);
});

test('a new edition of the route is spoken although it counts its turns from the start, which is not said again', async () => {
  const { press, drive, change } = await onTrip();
  await press();
  await drive(0, 700);
  const onwardRuntimeRoute = routeAlong(lineOf([400, 302], [400, 600], [900, 600]), {
    maneuvers: [cued(0, 1, 'start'), cued(1, 10, 'right'), cued(2, 4, 'end')],
    narrationLanguage: 'en-US',
    activeNavigationRevision: 2,
  });
  await change({ onwardRuntimeRoute });
  expect(await drive(710, 970)).toEqual(['800 soon right', '960 right']);
});

test.each([
  ['a phone without the voice', 'ru-RU', /^Unable to prepare an offline voice/],
  ['a route without narration', null, /^This route has no voice-guidance data/],
])('%s is explained only when the passenger asks', async (_, narrationLanguage, message) => {
  phone.speech.install(['en-US']);
  const { ride, press } = await onTrip({ ...trip, narrationLanguage });
  expect([ride.get().voiceStatus, phone.dialogs.current()]).toEqual(['unavailable', null]);
  await press();
  expect(phone.dialogs.current()?.message).toMatch(message);
});

test('the voice is being prepared until the car has a route of its own, and only then can it be missing', async () => {
  phone.speech.install(['en-US']);
  const ordered = { ...trip, narrationLanguage: null };
  const { ride, change } = open({ phase: 'in_progress', overviewRoute: ordered });
  const shown = async (state: Parameters<typeof change>[0]) => {
    await change(state);
    return selectVoiceStatus(ride.get());
  };
  expect(await shown({ locationLive: true })).toBe('preparing');
  expect(await shown({ onwardRuntimeRoute: trip })).toBe('ready');
  expect(await shown({ onwardRuntimeRoute: null })).toBe('preparing');
  expect(await shown({ onwardRuntimeRoute: { ...trip, narrationLanguage: 'ru-RU' } })).toBe('unavailable');
  expect(await shown({ screenFocused: false })).toBe('preparing');
  expect(await shown({ screenFocused: true, onwardRuntimeRoute: { ...ordered } })).toBe('unavailable');
});

test('the voice is there although a restart without a network leaves the profile unread', async () => {
  const { ride, change } = await onTrip();
  await change({ heldProfile: null });
  expect(selectVoiceStatus(ride.get())).toBe('ready');
});

test('a voice that was installed meanwhile is found by the retry, and the choice ends with the banner', async () => {
  phone.speech.install([]);
  const { ride, press, drive, change } = await onTrip();
  phone.speech.install(['en-GB']);
  await press();
  expect(await drive(190, 200)).toEqual(['200 soon left']);
  await change({ routeEditMode: 'stop' });
  await change({ routeEditMode: null });
  expect(ride.get()).toMatchObject({ voiceEnabled: false, voiceStatus: 'ready' });
});

test('of the cues that wait for a slow voice only the newest is said, unless it has expired', async () => {
  const said: string[] = [];
  const dispatcher = new NavigationSpeechDispatcher(
    {
      stop: async () => {},
      async speak({ text }) {
        said.push(text);
        await new Promise((_, fail) => setTimeout(fail, 2000));
      },
    },
    Date.now,
  );
  const say = (text: string, lifeMs: number) =>
    dispatcher.replace({ text, expiresAtMs: Date.now() + lifeMs } as NavigationUtterance);
  void say('first', 3000);
  await jest.advanceTimersByTimeAsync(0);
  void say('overtaken', 3000);
  void say('newest', 3000);
  await jest.advanceTimersByTimeAsync(2000);
  void say('expired', 1000);
  await jest.advanceTimersByTimeAsync(4000);
  expect(said).toEqual(['first', 'newest']);
});
