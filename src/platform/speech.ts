import type { SpeechEngine } from './speech.types';

const system = () => require('expo-speech') as typeof import('expo-speech');

/** Android's own flag doesn't come through the library; engines mark such voices in their names. */
const NEEDS_NETWORK = /network/i;

export const speechEngine: SpeechEngine = {
  async voices() {
    const voices = await system().getAvailableVoicesAsync();
    return voices
      .filter(({ identifier }) => !NEEDS_NETWORK.test(identifier))
      .map(({ identifier, language }) => ({ id: identifier, language }));
  },
  say: (text, voice) =>
    new Promise((begun, failed) => {
      // The library makes a locale of the whole text, which names no language when it holds a region.
      const language = voice.language.split('-')[0];
      const settle = () => begun();
      system().speak(text, {
        language,
        voice: voice.id,
        onStart: settle,
        onDone: settle,
        onStopped: settle,
        onError: failed,
      });
    }),
  stop: () => system().stop(),
};
