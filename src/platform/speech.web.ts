import { simulatedSpeech } from './browser_phone/speech.web';
import type { SpeechEngine } from './speech.types';

const VOICES_WAIT_MS = 500;

const synthesis = (): SpeechSynthesis | undefined => globalThis.speechSynthesis;

let voicesLoaded: Promise<void> | undefined;

/** A browser knows its voices only some time after it was first asked, and one without any never says so. */
function loadBrowserVoices(): Promise<void> {
  voicesLoaded ??= new Promise((loaded) => {
    if (synthesis()?.getVoices().length !== 0) return loaded();
    synthesis()?.addEventListener('voiceschanged', () => loaded(), { once: true });
    setTimeout(loaded, VOICES_WAIT_MS);
  });
  return voicesLoaded;
}

export const speechEngine: SpeechEngine = {
  async voices() {
    await loadBrowserVoices();
    return simulatedSpeech.languages().map((language) => ({ id: language, language }));
  },
  say(text, { language }) {
    simulatedSpeech.spoken.push({ text, language });
    const voices = synthesis()?.getVoices() ?? [];
    const voice = voices.find(({ lang, localService }) => localService && lang.startsWith(language.slice(0, 2)));
    if (!voice) return Promise.resolve();
    return new Promise((begun, failed) => {
      const utterance = Object.assign(new SpeechSynthesisUtterance(text), { voice, lang: voice.lang });
      utterance.onstart = () => begun();
      utterance.onerror = ({ error }) => failed(new Error(error));
      synthesis()?.speak(utterance);
    });
  },
  stop: async () => synthesis()?.cancel(),
};
