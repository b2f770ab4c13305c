import { type Home, raise, setHomeState, whenever } from '../home';
import type { HomeState } from '../home_state';
import { isPickupPolicyCode } from '../rules/failures';
import {
  isCreateInteractionLocked,
  isDestinationChosen,
  isLookingForRequest,
  isPreview,
  isQuoteLoading,
  quoteReady,
} from '../selectors';
import { placeMapCenter } from './camera';
import { notify, requireConfirmedPickup } from './notices';
import { loadMapFare } from './quote';

/** A pickup that can't be proved has already been told of, and is what the passenger can mend. */
function tellOfMissingQuote(home: Home): void {
  const code = home.get().routeErrorCode?.trim().toLowerCase() ?? '';
  if (isPickupPolicyCode(code)) return;
  const isOutside = code === 'routing_graph_outside_coverage';
  notify(home, isOutside ? 'home.routeOutsideCoverage' : 'payments.quoteUnavailableShort');
}

/** Opens only with a price, and only if the trip wasn't edited while that was on its way. */
export async function openRoutePreview(home: Home, reason: string, { restoreExact = false } = {}): Promise<void> {
  if (!requireConfirmedPickup(home)) return;
  // What the caller has just changed cancels the price that is on its way; that must not be this one.
  home.react();
  const generation = raise(home, 'routeEditGeneration');
  home.set({ openingPreviewFor: generation, routeErrorCode: null });
  const quote = await loadMapFare(home, { restoreExact });
  const s = home.get();
  if (s.routeEditGeneration !== generation) return;
  home.set({ openingPreviewFor: null });
  if (!s.screenVisible) return;
  if (quote) setHomeState(home, 'ROUTE_PREVIEW', reason);
  else tellOfMissingQuote(home);
}

export function retryRoute(home: Home): void {
  home.set({ routeErrorCode: null });
  void openRoutePreview(home, 'route_retry', { restoreExact: true });
}

/** False while a ride request holds the screen. */
export function abandonCreateOperation(home: Home): boolean {
  if (isLookingForRequest(home.get())) return true;
  if (isCreateInteractionLocked(home.get())) return false;
  raise(home, 'lifecycleGeneration');
  home.work.createOperation = null;
  return true;
}

function returnToDestination(home: Home, reason: string): void {
  raise(home, 'routeEditGeneration');
  home.set({ stage: 'destination' });
  setHomeState(home, 'DESTINATION', reason);
  placeMapCenter(home, home.get().destination, 350);
}

export function backFromRoutePreview(home: Home): void {
  if (abandonCreateOperation(home)) returnToDestination(home, 'back_from_route_preview');
}

const lacksQuote = (s: HomeState) => isPreview(s) && s.screenVisible && !quoteReady(s);

const isWaiting = (s: HomeState) => isCreateInteractionLocked(s) || isQuoteLoading(s) || s.mapFareStatus === 'loading';

function recoverMissingQuote(home: Home) {
  if (!lacksQuote(home.get())) return home.set({ missingQuoteRecoveryTried: false });
  if (isWaiting(home.get())) return;
  // A turn later: whoever took the price away may be about to ask for the next.
  const timer = setTimeout(() => {
    if (home.get().missingQuoteRecoveryTried) {
      tellOfMissingQuote(home);
      returnToDestination(home, 'route_preview_missing_quote');
    } else {
      home.set({ missingQuoteRecoveryTried: true });
      void openRoutePreview(home, 'route_preview_recover_missing_quote');
    }
  });
  return () => clearTimeout(timer);
}

/**
 * A price that was left for another page has to be asked for again before it can be booked, and that needn't wait for a
 * press. If it fails, the price stays on view, and the press asks.
 */
async function renewLeftQuote(home: Home): Promise<void> {
  const s = home.get();
  const isHeld = isCreateInteractionLocked(s) && !isLookingForRequest(s);
  if (!s.screenVisible || !s.quoteRefreshRequired || !isPreview(s) || !quoteReady(s) || isHeld) return;
  const quote = await loadMapFare(home, { restoreExact: true });
  if (!quote) home.set({ routeErrorCode: null });
}

function followUpMode(home: Home): void {
  const { homeState, stage, adjustMode } = home.get();
  if (homeState === 'PICKUP' || homeState === 'DESTINATION') setHomeState(home, 'ADJUST_LOCATION', 'stage_active');
  if (homeState !== 'ROUTE_PREVIEW' && adjustMode !== 'stop') home.set({ adjustMode: stage });
}

function enterMode(home: Home): void {
  const s = home.get();
  home.set({ snapTo: isPreview(s) ? 'expanded' : 'collapsed', destinationPinRevealed: isDestinationChosen(s) });
}

export const modeReactions = [
  whenever((s) => [s.homeState, s.stage, s.adjustMode], followUpMode),
  whenever((s) => [s.homeState, s.stage], enterMode),
];

/** After those that take a price away. */
export const previewQuoteReactions = [
  whenever((s) => [s.screenVisible], renewLeftQuote),
  whenever((s) => [lacksQuote(s), isWaiting(s), s.missingQuoteRecoveryTried], recoverMissingQuote),
];
