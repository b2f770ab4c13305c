import { getActiveMobileAppContextCountryCode } from '../../app_context/active_context';
import { readUntilAnswered } from '../../core_api/read_until_answered';
import { type DestinationSearchResult, searchDestinationNominatim } from '../../map_clients/geocoding';
import type { GeoPoint } from '../../toolkit/points';

/** A pause in typing of this length sends the search. */
const QUIET_MS = 400;

export type DestinationQuery = { text: string; countryCode: string; origin?: GeoPoint | null; limit: number };

/**
 * One search at a time: a new one or `cancel` ends the one before, whether that still waits, runs or is being answered.
 * An answer for a country that the passenger has left is dropped too. A search that has failed is repeated until it
 * succeeds.
 */
export function createLatestSearch() {
  let running: AbortController | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopAsking = () => {};

  const cancel = () => {
    clearTimeout(timer);
    stopAsking();
    running?.abort();
    running = null;
  };

  return {
    cancel,
    start({ text, ...options }: DestinationQuery, onAnswer: (answer: DestinationSearchResult) => void): void {
      cancel();
      const own = new AbortController();
      running = own;
      const ask = async () => {
        const answer = await searchDestinationNominatim(text, { ...options, signal: own.signal });
        if (running !== own || getActiveMobileAppContextCountryCode() !== options.countryCode) return true;
        if (answer.status === 'ok') running = null;
        onAnswer(answer);
        return answer.status === 'ok';
      };
      timer = setTimeout(() => {
        stopAsking = readUntilAnswered(ask);
      }, QUIET_MS);
    },
  };
}
