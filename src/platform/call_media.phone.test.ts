/*
 * Checks that stopping a captured microphone reaches the native release calls. A proxy replaces
 * the native module, notes the name of each method called and answers where the library waits for
 * a result.
 */
import { NativeModules } from 'react-native';
import { callMedia } from './call_media';

/** The library's own script runs as it is, over a native half that only takes notes. */
const told: string[] = [];
/**
 * `getUserMedia` reports through a callback, so without this answer `capture` would never resolve.
 */
const answers: Record<string, (...values: never[]) => unknown> = {
  getUserMedia: (_wanted, opened: (id: string, tracks: object[]) => void) =>
    opened('stream', [{ id: 'track', kind: 'audio', enabled: true, readyState: 'live', remote: false }]),
};
NativeModules.WebRTCModule = new Proxy(
  {},
  {
    // Whatever name is looked up gives a function, so the library finds each method it calls. One
    // without an entry in `answers` returns undefined.
    get:
      (_, name: string) =>
      (...values: never[]) => {
        told.push(name);
        return answers[name]?.(...values);
      },
  },
);

test('a stopped microphone is given back to Android, not only muted', async () => {
  jest.spyOn(require('react-native-webrtc').permissions, 'request').mockResolvedValue(true);
  const microphone = await callMedia.capture('microphone');
  microphone.stop();
  expect(told).toEqual(expect.arrayContaining(['mediaStreamTrackRelease', 'mediaStreamRelease']));
});
