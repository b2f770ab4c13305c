/*
 * Runs agents' messages and subjects through the two localising functions and compares the outcome
 * with the exact text a passenger sees. The table covers bodies shown in Russian, including rows
 * where nothing may change; the test after it takes ride checks and subjects. The catalogue behind
 * `t` is English throughout while the language argument varies, which shows which of the two a
 * branch draws on.
 */
import { translate } from '../../localisation/translate';
import { localizePassengerAgentMessageBody, localizePassengerAgentSubject } from './agent_texts';
import { completionLetters } from './verification_letters';

const t = (key: string) => translate('en', key);
/**
 * 'RU ', with capitals and a trailing space, has to be read as Russian, so every row also
 * exercises the tidying of the language code.
 */
const inRussian = (body: string) => localizePassengerAgentMessageBody(body, 'RU ', t);

// In the first row the extra spaces around the name are captured with it and go when it is
// trimmed. In the second, neither the lower-case prefix nor the line break keeps the sentence from
// being recognised.
test.each([
  [
    'a greeting, an amount and a sentence of the finance agent',
    'Finance Agent: Thank you for verifying your account.\n\nHi  Dana Lee .\n\n25 Bonus was added to your Bonus Wallet.',
    'Финансовый агент: Спасибо, что прошли верификацию.\n\nЗдравствуйте, Dana Lee.\n\nВ кошелёк Bonus зачислено: 25 Bonus.',
  ],
  [
    'the news that somebody is verified',
    'onboarding agent:  Congratulations! Your Passenger\n profile has been confirmed.',
    'Поздравляем! Ваш профиль пассажира подтверждён.',
  ],
  [
    'a message of a reservation',
    'Dana, your reservation is active. The driver has started heading to your pickup point.',
    'Dana, Ваш предзаказ активен. Водитель выехал к месту посадки.',
  ],
  [
    'the letter of verification in another language',
    completionLetters.uz,
    'Поздравляем! Ваш профиль пассажира подтверждён.',
  ],
  [
    'the letter as the server writes it',
    `Your passenger verification is complete. Passport/ID and selfie were approved.

Congratulations, your account is now verified. You can now use the full passenger experience:
- keep up to three Trusted Drivers in each city after qualifying completed shared rides
- choose one available Trusted Driver before ordinary driver search and send that driver a personal request
- ride with the selected Trusted Driver after the driver voluntarily accepts; if the request cannot continue, choose another Trusted Driver or use ordinary search
- trusted passenger profile for drivers
- smoother matching with verified account status
- access to eligible XL and Premium ride types
- reservations up to 7 days ahead
- ride stops and destination changes when available
- SOS Ride Check support during active rides
- in-ride messaging with your driver
- welcome Bonus and eligible loyalty rewards

Thank you for completing verification.`,
    'Поздравляем! Ваш профиль пассажира подтверждён.',
  ],
  ['a word that every object knows', 'constructor', null],
  ['what a person wrote', 'The driver has started heading to your pickup point.', null],
])('%s', (_, english, russian) => {
  // Null in a row means the message must come back exactly as it was. 'constructor' is such a row
  // because a plain property lookup would find it on the prototype of a table.
  expect(inRussian(english)).toBe(russian ?? english);
});

test('a ride check speaks through the catalogue, and unknown subjects stay as they came', () => {
  // The expected text is English although the language is Russian: a ride check takes its words
  // from `t` alone.
  expect(inRussian('Ride Check agent:  We will look for\nanother driver for this ride.')).toBe(
    t('safety.rideCheckMessage.findAnotherDriver'),
  );
  expect(localizePassengerAgentSubject(' Ride Check - GPS anomaly ', 'es-419')).toBe(
    'Control del viaje: anomalía del GPS',
  );
  // A known subject loses its outer spaces even in English; an unknown one keeps them.
  expect(localizePassengerAgentSubject(' Ride Check - GPS anomaly ', 'en')).toBe('Ride Check - GPS anomaly');
  expect(localizePassengerAgentSubject(' Lost umbrella ', 'es-419')).toBe(' Lost umbrella ');
});
