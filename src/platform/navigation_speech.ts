import { clock } from './clock';
import { speechEngine } from './speech';
import type { Voice } from './speech.types';

/** Each owner's voice; null while it is looked for. */
const voices = new Map<string, Voice | null>();
/** Whose words the engine was given last. */
let speaker: string | null = null;

const primary = (language: string) => language.toLowerCase().split(/[-_]/)[0];

/**
 * Spoken guidance over the phone's one engine. Every user names itself by an owner text, so that the late calls of one
 * that is ending don't cut off the next.
 */
export const VeskNavigationSpeech = {
  /** True when an installed voice speaks the language, in its region or another. */
  async prepare(owner: string, language: string): Promise<boolean> {
    voices.set(owner, null);
    const fitting = (await speechEngine.voices()).filter((voice) => primary(voice.language) === primary(language));
    const voice = fitting.find((one) => one.language.toLowerCase() === language.toLowerCase()) ?? fitting[0];
    if (!voice || !voices.has(owner)) return false;
    voices.set(owner, voice);
    return true;
  },

  /** Settles when the voice begins. What hasn't begun when it expires is not said at all. */
  async speak(owner: string, _utteranceId: string, text: string, expiresAtMs: number): Promise<void> {
    const voice = voices.get(owner);
    if (!voice || clock.now() >= expiresAtMs) return;
    speaker = owner;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const expired = new Promise<'expired'>((expire) => {
      timer = setTimeout(() => expire('expired'), expiresAtMs - clock.now());
    });
    const outcome = await Promise.race([speechEngine.say(text, voice), expired]).finally(() => clearTimeout(timer));
    if (outcome === 'expired') await VeskNavigationSpeech.stop(owner);
  },

  async stop(owner: string): Promise<void> {
    if (speaker !== owner) return;
    speaker = null;
    await speechEngine.stop();
  },

  release(owner: string): void {
    voices.delete(owner);
    VeskNavigationSpeech.stop(owner).catch(() => undefined);
  },
};
