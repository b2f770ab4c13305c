import { enActionTexts } from './action_texts/en';
import { esActionTexts } from './action_texts/es_419';
import { ruActionTexts } from './action_texts/ru';
import { tgActionTexts } from './action_texts/tg';
import { uzActionTexts } from './action_texts/uz';
import type { AppLanguage } from './languages';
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
import type { ActionTexts } from './text_keys';

// Every language at once, for tools and tests. A screen goes through `translate`, which loads only its own language.

type Catalogue = Readonly<Record<AppLanguage, Readonly<Record<string, string>>>>;

export const PASSENGER_TRANSLATIONS: Catalogue = {
  en: enPassengerTexts,
  ru: ruPassengerTexts,
  tg: tgPassengerTexts,
  'es-419': esPassengerTexts,
  uz: uzPassengerTexts,
};

const paymentSelector =
  /^payments\.(chooseMethod\w*|\w*[sS]elector\w*|loadingMethods|catalogUnavailable|retry|comingSoon|available|unavailable)$/;

const paymentTexts = (texts: Catalogue[AppLanguage]) =>
  Object.fromEntries(
    Object.entries(texts).filter(([key]) => key.startsWith('phoneTransfer.') || paymentSelector.test(key)),
  );

/** What the choice of a payment method and a transfer to the driver say. */
export const PASSENGER_PAYMENT_TRANSLATIONS: Omit<Catalogue, 'en'> = {
  ru: paymentTexts(ruPassengerTexts),
  tg: paymentTexts(tgPassengerTexts),
  'es-419': paymentTexts(esPassengerTexts),
  uz: paymentTexts(uzPassengerTexts),
};

export const PILOT_TRANSLATIONS: Catalogue = {
  en: enPilotTexts,
  ru: ruPilotTexts,
  tg: tgPilotTexts,
  'es-419': esPilotTexts,
  uz: uzPilotTexts,
};

/** The order in which `MOBILE_ACTION_COPY` holds the texts of a key. */
export const MOBILE_ACTION_LANGUAGES = ['en', 'ru', 'tg', 'uz', 'es-419'] as const;

type ActionTuple = readonly [en: string, ru: string, tg: string, uz: string, es419: string];

/** The labels of the marketplace's actions. */
export const MOBILE_ACTION_COPY = Object.fromEntries(
  (Object.keys(enActionTexts) as (keyof ActionTexts)[]).map((key) => [
    key,
    [enActionTexts[key], ruActionTexts[key], tgActionTexts[key], uzActionTexts[key], esActionTexts[key]],
  ]),
) as unknown as Readonly<Record<keyof ActionTexts, ActionTuple>>;
