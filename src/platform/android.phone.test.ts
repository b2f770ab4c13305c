import { Alert, NativeModules } from 'react-native';
import { getPassengerPushTokenAfterPermission } from '../core_api/session/device_binding';
import { bareReceiver, receiver } from '../test_kit/android/location';
import * as notifications from '../test_kit/android/notifications';
import { clock } from './clock';
import { showAlert } from './dialogs';
import { files } from './files';
import { endAfterSilence } from './http';
import { locationService } from './location';
import { offlineMaps } from './offline_maps';
import { photoLibrary } from './photo_library';
import { push } from './push';
import { driveSocket } from './socket_events';

jest.mock('expo-image-picker', () => ({
  // Android 12, where the library asks for a permission that the manifest doesn't name.
  requestMediaLibraryPermissionsAsync: async () => ({ granted: false }),
  launchImageLibraryAsync: async () => ({
    canceled: false,
    assets: [{ uri: 'file:///cache/a.jpeg', fileName: 'a.heic', mimeType: 'image/heic' }],
  }),
}));

test('every phone opens its pictures, and one that was written anew as JPEG is called so', async () => {
  expect(await photoLibrary.requestPermission()).toBe(true);
  expect(await photoLibrary.pickImage({ quality: 0.5 })).toMatchObject({ mimeType: 'image/jpeg' });
  expect(await photoLibrary.pickImage({ quality: 1 })).toMatchObject({ mimeType: 'image/heic' });
});

test('a new installation on Android 13 is asked for pushes, and a deleted token gets no heir', async () => {
  expect(await getPassengerPushTokenAfterPermission()).toBe('ExponentPushToken[android]');
  expect(notifications.isReachable).toBe(true);
  await push.deleteDeviceToken();
  expect(notifications.isReachable).toBe(false);
});

const everyFix = { accuracy: 'high', timeIntervalMs: 500, distanceIntervalM: 0 } as const;

test('neither poll nor watch brings the system’s location dialog up', async () => {
  await locationService.getCurrentPosition({ accuracy: 'high' });
  const watch = await locationService.watchPosition(everyFix, () => {});
  watch.remove();
  expect(receiver.dialogs).toBe(0);
});

describe('without Google’s services', () => {
  const locate = () => locationService.getCurrentPosition({ accuracy: 'high' });

  beforeEach(() => {
    jest.useFakeTimers();
    receiver.google = false;
  });
  afterEach(() => {
    jest.useRealTimers();
    receiver.google = true;
  });

  test('a package that was built without the library’s native half fails with Google’s refusal alone', async () => {
    await expect(locate()).rejects.toThrow('LocationServices.API is not available');
  });

  test('a phone is found by the network in a house, and followed by satellites until Google finds it', async () => {
    const android = bareReceiver({ sky: 150, network: true });
    NativeModules.RNCGeolocation = android;
    const found = locate();
    await jest.advanceTimersByTimeAsync(1000);
    expect(await found).toMatchObject({ mocked: false, coords: { accuracy: 40 } });
    const heard = jest.fn();
    const watch = await locationService.watchPosition(everyFix, heard);
    android.find(150);
    android.find(6);
    watch.remove();
    android.find(5);
    expect(heard.mock.calls).toMatchObject([[{ mocked: false, coords: { accuracy: 6 } }]]);

    receiver.google = true;
    await locate();
    const followed = await locationService.watchPosition(everyFix, heard);
    jest.advanceTimersByTime(500);
    followed.remove();
    expect(heard.mock.lastCall).toMatchObject([{ coords: { accuracy: 8 } }]);
  });

  test.each([
    ['whom the satellites know only roughly is found so', 150, { coords: { accuracy: 150 } }],
    ['whom nobody finds hears so', undefined, 'lost'],
  ])('%s before who asks gives up', async (_, sky, answer) => {
    // The library keeps the module that it has seen first.
    Object.assign(NativeModules.RNCGeolocation, bareReceiver({ sky, network: false }));
    const heard = jest.fn();
    locate().then(heard, () => heard('lost'));
    await jest.advanceTimersByTimeAsync(9000);
    expect(heard.mock.calls).toMatchObject([[answer]]);
  });
});

test('a permission for the approximate place says so', async () => {
  receiver.accuracy = 'coarse';
  expect(await locationService.getForegroundPermission()).toMatchObject({ status: 'granted', isApproximate: true });
});

test('downloads that were cut off by the app’s end leave no heap of parts', async () => {
  const folder = `${files.cacheDirectory}parts/`;
  await files.makeDirectory(folder);
  const killed = jest.spyOn(require('../test_kit/android/file_system'), 'createDownloadResumable');
  killed.mockImplementation((_url, to) => ({
    downloadAsync: () => new Promise(() => void files.writeText(String(to), 'half')),
  }));
  for (let start = 0; start < 3; start += 1)
    void files.download({ url: 'https://maps.example/a', to: `${folder}block` });
  expect(await files.list(folder)).toHaveLength(1);
});

test('an upload may take long, and ends once nothing has moved for a while', async () => {
  jest.useFakeTimers();
  const sending = endAfterSilence(
    1000,
    ({ signal, onUploadProgress }) =>
      new Promise((_, fail) => {
        signal?.addEventListener?.('abort', () => fail(new Error('silent')));
        for (const ms of [900, 1800, 2700]) setTimeout(() => onUploadProgress?.({} as never), ms);
      }),
  );
  const ended = jest.fn();
  sending.catch(ended);
  await jest.advanceTimersByTimeAsync(3600);
  expect(ended).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(200);
  expect(ended).toHaveBeenCalled();
  jest.useRealTimers();
});

test('a pack of one tile file is read from that file', async () => {
  const pack = `${files.documentDirectory}map-pack/TJ/v1/`;
  await files.makeDirectory(pack);
  const style = {
    version: 8,
    sources: { openmaptiles: { type: 'vector', tiles: ['tiles/{z}/{x}/{y}.pbf'] } },
    layers: [],
  };
  await files.writeText(`${pack}style.json`, JSON.stringify(style));
  for (const name of ['tiles.mbtiles', '.archive_install.json']) await files.writeText(pack + name, '{}');
  expect((await offlineMaps.getInstalledMapStyle('TJ', 'v1'))?.sources.openmaptiles).toEqual({
    type: 'vector',
    url: `${pack.replace('file://', 'mbtiles://')}tiles.mbtiles`,
  });
});

test('a reloaded development build finds the tile server that outlived it, and a release tells of the refusal', async () => {
  const refusals = ['Server #2 crashed: Another Server instance is active', 'Server #2 crashed: no such folder'];
  const start = jest.fn().mockResolvedValueOnce('the first').mockRejectedValue(new Error(refusals[0]));
  const made = jest.spyOn(require('@dr.pogodin/react-native-static-server'), 'default');
  made.mockImplementation(() => ({ start }));
  const load = () => {
    let tools: typeof import('./offline_maps/pack_tools') | undefined;
    jest.isolateModules(() => (tools = require('./offline_maps/pack_tools')));
    return tools?.openTileServer();
  };
  expect(await load()).toBe('the first');
  const [[{ port }]] = made.mock.calls as unknown as [[{ port: number }]];
  expect(await load()).toBe(`http://127.0.0.1:${port}`);
  start.mockRejectedValueOnce(new Error(refusals[1]));
  await expect(load()).rejects.toThrow(refusals[1]);

  const build = globalThis as unknown as { __DEV__: boolean };
  build.__DEV__ = false;
  await expect(load()).rejects.toThrow(refusals[0]);
  build.__DEV__ = true;
  made.mockRestore();
});

test('a socket that is left while it connects is closed once it opens', () => {
  // As React Native's, whose Android half has nothing to close before the connection stands.
  const socket = {
    readyState: 0,
    onopen() {},
    close() {
      socket.readyState = socket.readyState === 1 ? 3 : 2;
    },
  };
  const onOpen = jest.fn();
  driveSocket(socket as unknown as WebSocket, { onOpen }).close();
  socket.readyState = 1;
  socket.onopen();
  expect([socket.readyState, onOpen.mock.calls]).toEqual([3, []]);
});

test('a dialog waits until the one before it is answered, by somebody who can have read it', () => {
  const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
  const time = jest.spyOn(clock, 'monotonic').mockReturnValue(0);
  const press = () => alert.mock.lastCall?.[2]?.[0]?.onPress?.();
  const leave = jest.fn();
  showAlert('Ride cancelled', 'It cost 5 TJS', [{ text: 'OK', onPress: leave }], { cancelable: false });
  showAlert('No voice');
  time.mockReturnValue(150);
  press();
  expect(leave).not.toHaveBeenCalled();
  time.mockReturnValue(600);
  press();
  expect(leave).toHaveBeenCalledTimes(1);
  expect(alert.mock.calls.map(([title]) => title)).toEqual(['Ride cancelled', 'Ride cancelled', 'No voice']);
});
