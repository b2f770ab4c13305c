import type { enActionTexts } from './action_texts/en';
import type { enPassengerTexts } from './passenger_texts/en';
import type { enPilotTexts } from './pilot_texts/en';

export type PassengerTextKey = keyof typeof enPassengerTexts;
/** What a component may name. The marketplace's catalogue checks its own keys, which are often made of codes. */
export type TextKey = PassengerTextKey | keyof typeof enPilotTexts | keyof typeof enActionTexts | `kelvo.${string}`;
export type TranslateText = (key: TextKey) => string;
/** For rules that make a key out of a code: as a method's, its parameter also takes a `t` that knows its keys. */
export type Translate = { text(key: string): string }['text'];

/** Failure texts that Russian, Tajik and Spanish show in English. */
type EnglishFailureKey =
  | 'language.saveError'
  | 'auth.networkErrorMessage'
  | 'map.offlineGate.retry'
  | 'map.offlineGate.openSettingsFailedTitle'
  | 'map.offlineGate.openSettingsFailedMessage'
  | 'map.offlineGate.noConnectionTitle'
  | 'map.offlineGate.noConnectionMessage'
  | 'map.offlineGate.updateDevBuildTitle'
  | 'map.offlineGate.networkModuleMissingMessage'
  | 'map.offlineGate.updateBuildTitle'
  | 'map.offlineGate.nativeModuleMissingMessage'
  | 'map.offlineGate.installFailedTitle'
  | 'map.offlineGate.invalidArchiveMessage'
  | 'map.offlineGate.installFailedMessage'
  | 'map.offlineGate.fileSystemMissingMessage';

/** The map pack gate's ready state, which Tajik and Spanish show in English too. */
type EnglishMapGateKey =
  | 'map.offlineGate.required'
  | 'map.offlineGate.mobileData'
  | 'map.offlineGate.mobileDataTitle'
  | 'map.offlineGate.mobileDataMessage'
  | 'map.offlineGate.cancel'
  | 'map.offlineGate.continue'
  | 'map.offlineGate.downloadMissing'
  | 'map.offlineGate.readyTitle'
  | 'map.offlineGate.readyMessage'
  | 'map.offlineGate.regionsTitle'
  | 'map.offlineGate.region.wholeCountry';

type Texts<Key extends string> = Readonly<Record<Key, string>>;

export type RuPassengerTexts = Texts<Exclude<PassengerTextKey, EnglishFailureKey>>;
export type TgPassengerTexts = Texts<Exclude<PassengerTextKey, EnglishFailureKey | EnglishMapGateKey>>;
export type EsPassengerTexts = TgPassengerTexts;
export type UzPassengerTexts = Texts<PassengerTextKey>;

export type PilotTexts = Texts<keyof typeof enPilotTexts>;
export type ActionTexts = Texts<keyof typeof enActionTexts>;
