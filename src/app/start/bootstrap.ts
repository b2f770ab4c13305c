import { getAccessToken } from '../../core_api/core_client';
import { isKelvoBuyer, kelvoProfile } from '../../core_api/edition_profile';
import { startSession } from '../../core_api/session/start_session';
import type { AppLanguage } from '../../localisation/languages';
import { setEditionTexts } from '../../localisation/translate';
import { resolvePassengerActiveRideInitialNavigationState } from '../../navigation/active_ride_lookup';
import { clearPassengerNavigationState, restorePassengerNavigationState } from '../../navigation/saved_navigation';
import { chooseFirstScreen, type FirstScreen, type StartFacts } from './first_screen';

const readMarketplaceTexts = async (language: AppLanguage) =>
  (await import('../../marketplace/texts/catalogue')).readCatalogue(language);

/**
 * Brings the session back and finds out what the passenger shall see first. Never fails. `onSession` hears when the
 * session is settled, while the server is still asked for the rest.
 */
export async function bootstrap(
  onSession: (session: StartFacts['session']) => void,
): Promise<FirstScreen & Pick<StartFacts, 'session'>> {
  let session: StartFacts['session'] = 'failed';
  let runningRide: StartFacts['runningRide'] = null;
  let savedStack: StartFacts['savedStack'] = null;
  try {
    if (kelvoProfile()) setEditionTexts(readMarketplaceTexts);
    session = (await startSession()).kind;
    onSession(session);
    if (session === 'signed_in') {
      runningRide = isKelvoBuyer() ? null : await resolvePassengerActiveRideInitialNavigationState();
      savedStack = runningRide ? null : await restorePassengerNavigationState();
      // The server may have ended the session at any of these reads.
      if (!getAccessToken()) session = 'signed_out';
    }
  } catch {
    session = 'failed';
  }
  const first = chooseFirstScreen({ session, runningRide, savedStack });
  if (first.forgetSavedStack) await clearPassengerNavigationState();
  return { ...first, session };
}
