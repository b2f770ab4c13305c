import { createStore, type StoreApi } from 'zustand';
import type { MobileCountry } from '../app_context/mobile_app_context';
import { getSignInGeneration, whileSamePerson } from '../core_api/core_client';
import { loadStoredLanguagePreference } from '../localisation/language_preference';
import { isEarlierMapReady, isMapPackGateEnabled, isMapReady, readMapReadiness } from '../map_packs/map_readiness';
import { createSharedFlights } from '../toolkit/shared_flights';
import { decideFirstLaunchLanguageGate } from './first_launch_language';

/** What the passenger still has to choose or install before the home screen. */
export type RideGateCountryResult = {
  mapPackReady: boolean;
  routingGraphReady: boolean;
  languageGateRequired: boolean;
};

/** The last answer for each country, for every gate of the process. */
const results = new Map<MobileCountry, RideGateCountryResult>();

/** The check that the start has begun is seldom over when the gate asks: it goes on there. */
const share = createSharedFlights<RideGateCountryResult>();

export const needsMaps = ({ mapPackReady, routingGraphReady }: RideGateCountryResult) =>
  !(mapPackReady && routingGraphReady);

/** Lets the home screen open at once, while the check still runs behind it. */
function knownReadyCountry(countryCode: MobileCountry): RideGateCountryResult | null {
  const known = results.get(countryCode);
  return known && !needsMaps(known) && !known.languageGateRequired ? known : null;
}

export type CountryCheck = {
  /** Null until the check has finished. */
  answer: StoreApi<{ result: RideGateCountryResult | null }>;
  /** Checks once. After the returned function was called, or another sign-in, nothing changes the answer. */
  run: () => () => void;
  /** Takes over what the passenger has done at a gate. */
  amend: (change: Partial<RideGateCountryResult>) => void;
};

export function createCountryCheck(countryCode: MobileCountry): CountryCheck {
  const isSamePerson = whileSamePerson();
  const answer = createStore(() => ({ result: knownReadyCountry(countryCode) }));
  let running = 0;

  function commit(result: RideGateCountryResult): void {
    results.set(countryCode, result);
    answer.setState({ result });
  }

  async function check(): Promise<RideGateCountryResult> {
    const language = await loadStoredLanguagePreference();
    const { mapPackReady, routingGraphReady } = await findMaps(countryCode);
    const languageGateRequired = decideFirstLaunchLanguageGate(language) === 'show';
    return { mapPackReady, routingGraphReady, languageGateRequired };
  }

  const isCurrent = () => running > 0 && isSamePerson();

  return {
    answer,
    run() {
      running += 1;
      void share(`${getSignInGeneration()} ${countryCode}`, check).then((result) => isCurrent() && commit(result));
      return () => {
        running -= 1;
      };
    },
    amend(change) {
      const { result } = answer.getState();
      if (result && isCurrent()) commit({ ...result, ...change });
    },
  };
}

/** Maps that can't be proved count as missing; a build without the map gate asks for none. */
async function findMaps(countryCode: MobileCountry) {
  const ready = { mapPackReady: true, routingGraphReady: true };
  if (!isMapPackGateEnabled()) return ready;
  try {
    const offered = await readMapReadiness(countryCode);
    const isReady = isMapReady(offered) || (await isEarlierMapReady(countryCode, offered.manifest));
    return isReady ? ready : offered;
  } catch {
    return { mapPackReady: false, routingGraphReady: false };
  }
}
