const USUAL_LANGUAGES = ['en-US', 'ru-RU', 'es-ES'];

let languages = USUAL_LANGUAGES;

/** The phone's voices and what they said. It is heard too where the browser has a voice for the language. */
export const simulatedSpeech = {
  /** Newest last. */
  spoken: [] as { text: string; language: string }[],
  languages: (): string[] => languages,
  /** The voices that are installed from now on; none plays a phone without a speech engine. */
  install(installed: string[]): void {
    languages = installed;
  },
  reset(): void {
    languages = USUAL_LANGUAGES;
    simulatedSpeech.spoken.length = 0;
  },
};
