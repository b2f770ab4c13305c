import { enActionTexts } from './action_texts/en';
import { type AppLanguage, normalizeLanguage } from './languages';
import { enPassengerTexts } from './passenger_texts/en';
import { enPilotTexts } from './pilot_texts/en';
import type { ActionTexts, PilotTexts } from './text_keys';

type Texts = Readonly<Record<string, string>>;

/**
 * The first that has a key speaks: merged into one they would cost a fifth of what the app evaluates at its start. Only
 * passenger texts fall back to English; a missing pilot or marketplace text shows its key.
 */
type Layers = readonly Texts[];

const englishTexts: Layers = [enActionTexts, enPilotTexts, enPassengerTexts];

const loadedTexts = new Map<AppLanguage, Layers>([['en', englishTexts]]);

async function read(
  ...files: [passenger: Promise<Texts>, pilot: Promise<PilotTexts>, action: Promise<ActionTexts>]
): Promise<Layers> {
  const [passenger, pilot, action] = await Promise.all(files);
  return [action, pilot, passenger, enPassengerTexts];
}

const readTexts: Record<AppLanguage, () => Promise<Layers>> = {
  en: async () => englishTexts,
  ru: () =>
    read(
      import('./passenger_texts/ru').then((file) => file.ruPassengerTexts),
      import('./pilot_texts/ru').then((file) => file.ruPilotTexts),
      import('./action_texts/ru').then((file) => file.ruActionTexts),
    ),
  tg: () =>
    read(
      import('./passenger_texts/tg').then((file) => file.tgPassengerTexts),
      import('./pilot_texts/tg').then((file) => file.tgPilotTexts),
      import('./action_texts/tg').then((file) => file.tgActionTexts),
    ),
  'es-419': () =>
    read(
      import('./passenger_texts/es_419').then((file) => file.esPassengerTexts),
      import('./pilot_texts/es_419').then((file) => file.esPilotTexts),
      import('./action_texts/es_419').then((file) => file.esActionTexts),
    ),
  uz: () =>
    read(
      import('./passenger_texts/uz').then((file) => file.uzPassengerTexts),
      import('./pilot_texts/uz').then((file) => file.uzPilotTexts),
      import('./action_texts/uz').then((file) => file.uzActionTexts),
    ),
};

type EditionTexts = (language: AppLanguage) => Promise<Texts>;

let readEditionTexts: EditionTexts | undefined;

/** An edition's own catalogue, named before the first screen. From then on English too has to be loaded. */
export function setEditionTexts(reader: EditionTexts): void {
  if (reader === readEditionTexts) return;
  readEditionTexts = reader;
  loadedTexts.clear();
}

export function hasLanguageTexts(language: AppLanguage): boolean {
  return loadedTexts.has(language);
}

/** Never fails: a language that cannot be read now shows English and is read again at the next call. */
export async function loadLanguageTexts(language: AppLanguage): Promise<void> {
  if (loadedTexts.has(language)) return;
  const reader = readEditionTexts;
  try {
    const [texts, edition] = await Promise.all([readTexts[language](), reader?.(language)]);
    if (reader !== readEditionTexts) return await loadLanguageTexts(language);
    loadedTexts.set(language, edition ? [edition, ...texts] : texts);
  } catch (error) {
    console.warn('[language] texts not read', language, error);
    if (language !== 'en') await loadLanguageTexts('en');
  }
}

/**
 * The text of a key with its {fields} unfilled, or the key itself when it has none.
 * A language whose texts have not been loaded speaks English.
 */
export function translate(language: unknown, key: string): string {
  const layers = loadedTexts.get(normalizeLanguage(language)) ?? loadedTexts.get('en') ?? englishTexts;
  return layers.find((texts) => Object.hasOwn(texts, key))?.[key] ?? key;
}

/** What a language chooser says of itself. */
export function getLanguageCopy(language: unknown): { title: string; subtitle: string; saved: string } {
  return {
    title: translate(language, 'language.title'),
    subtitle: translate(language, 'language.subtitle'),
    saved: translate(language, 'language.saved'),
  };
}
