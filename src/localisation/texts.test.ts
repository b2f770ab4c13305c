import { enActionTexts } from './action_texts/en';
import { esActionTexts } from './action_texts/es_419';
import { ruActionTexts } from './action_texts/ru';
import { tgActionTexts } from './action_texts/tg';
import { uzActionTexts } from './action_texts/uz';
import { enPassengerTexts } from './passenger_texts/en';
import { esPassengerTexts } from './passenger_texts/es_419';
import { ruPassengerTexts } from './passenger_texts/ru';
import { tgPassengerTexts } from './passenger_texts/tg';
import { uzPassengerTexts } from './passenger_texts/uz';
import { enPilotTexts } from './pilot_texts/en';
import { esPilotTexts } from './pilot_texts/es_419';
import { ruPilotTexts } from './pilot_texts/ru';
import { tgPilotTexts } from './pilot_texts/tg';
import { uzPilotTexts } from './pilot_texts/uz';

type Texts = Readonly<Record<string, string>>;

const english: Texts = { ...enPassengerTexts, ...enPilotTexts, ...enActionTexts };

const fields = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();
const numbers = (text: string) => text.match(/\d+/g) ?? [];
const latinTerms = (text: string) => [...new Set(text.match(/\b(SOS|XL|HTTP|OTP|ORVA)/g))].sort();
/** Lines that hold nothing but a field; the fare change fills them with whole sentences. */
const lineLayout = (text: string) => text.split('\n').map((line) => (/^\{\w+\}$/.test(line) ? line : 'words'));

test('the English texts are whole: 1233 for passengers with 48 fields, 44 for the pilot, 109 action labels', () => {
  expect([enPassengerTexts, enPilotTexts, enActionTexts].map((texts) => Object.keys(texts).length)).toEqual([
    1233, 44, 109,
  ]);
  expect(new Set(Object.values(enPassengerTexts).flatMap(fields)).size).toBe(48);
  expect(Object.values(english).filter((text) => text.trim() === '')).toEqual([]);
});

describe.each<[string, number, Texts, Texts, Texts]>([
  ['ru', 15, ruPassengerTexts, ruPilotTexts, ruActionTexts],
  ['tg', 26, tgPassengerTexts, tgPilotTexts, tgActionTexts],
  ['es-419', 26, esPassengerTexts, esPilotTexts, esActionTexts],
  ['uz', 0, uzPassengerTexts, uzPilotTexts, uzActionTexts],
])('%s', (_language, gaps, passenger, pilot, action) => {
  const translated: Texts = { ...passenger, ...pilot, ...action };
  const differing = (read: (text: string) => unknown) =>
    Object.keys(translated).filter(
      (key) => JSON.stringify(read(translated[key] ?? '')) !== JSON.stringify(read(english[key] ?? '')),
    );

  test('holds the English keys except those that stay English', () => {
    const missing = Object.keys(english).filter((key) => !(key in translated));
    expect(missing.filter((key) => !/^(map\.offlineGate|language|auth)\./.test(key))).toEqual([]);
    expect(missing).toHaveLength(gaps);
    expect(Object.keys(translated).filter((key) => !(key in english))).toEqual([]);
    expect(Object.keys(translated).filter((key) => translated[key]?.trim() === '')).toEqual([]);
  });

  test('keeps the fields, numbers, Latin terms and lines of the English texts', () => {
    expect(differing(fields)).toEqual([]);
    expect(differing(numbers)).toEqual([]);
    expect(differing(latinTerms)).toEqual([]);
    expect(differing(lineLayout)).toEqual([]);
  });

  test('names the one who receives the goods differently for oneself and for an invited person', () => {
    expect(action['kelvo.confirmSelf']).not.toBe(action['kelvo.recipient.affirm']);
  });
});
