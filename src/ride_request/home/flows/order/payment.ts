/*
 * Loads the payment methods for the current country and sign-in and keeps the passenger's choice
 * only as long as the catalogue bears it out. When a catalogue is given up, the choice moves to
 * restoredPaymentSelection and is tried against the next one that arrives. An epoch in home.work
 * lets only the latest of several overlapping loads write its result.
 */
import { getActiveMobileAppContextCountryCode } from '../../../../app_context/active_context';
import { isRefusal } from '../../../../core_api/api_failure';
import { getSignInGeneration } from '../../../../core_api/core_client';
import type { SelectablePaymentMethod } from '../../../../core_api/ride_create_result';
import {
  canCommitPassengerPaymentCatalog,
  isCatalogPaymentMethodSelectable,
  isSamePassengerPaymentCatalogScope,
  shouldPreservePassengerPaymentIntentAfterCatalogRefresh,
} from '../../../payment/payment_catalog';
import { passengerPaymentMethodsAPI } from '../../../payment/payment_methods_api';
import type { Home } from '../../home';
import { whenever } from '../../home';
import { noBonusPreview, undecidedBonus } from '../../home_state';
import { readUntilThere } from './summary';

type Reset = { preserveRestoredSelection?: boolean };

/**
 * Drops the choice together with the bonus state that hangs on it. The waiting choice goes too,
 * unless the caller asks to keep it.
 */
export function resetPaymentSelection(home: Home, { preserveRestoredSelection = false }: Reset = {}): void {
  home.set({ preferredPaymentMethod: null, paymentMethod: null, ...noBonusPreview, ...undecidedBonus(home.get()) });
  if (!preserveRestoredSelection) home.set({ restoredPaymentSelection: null });
}

export function resetPaymentCatalog(home: Home, options?: Reset): void {
  resetPaymentSelection(home, options);
  home.set({ paymentMethodCatalog: null, paymentCatalogScope: null });
}

/** The choice waits for a catalogue that offers it again. */
function forgetPaymentCatalog(home: Home): void {
  const { paymentCatalogScope: scope, paymentMethod: method, bonusSplitSelected, bonusSelectionTouched } = home.get();
  // Without a scope and a method there is nothing new to save, and a choice already waiting from
  // before stays.
  if (scope && method) {
    const bonus = { bonusSplitSelected, bonusSplitUserTouched: bonusSelectionTouched };
    home.set({ restoredPaymentSelection: { ...scope, ...bonus, method, isOfTrip: true } });
  }
  // Comes after the choice has been set aside, and needs the flag, or the reset would wipe what
  // was just saved.
  resetPaymentCatalog(home, { preserveRestoredSelection: true });
}

/** There is no default: the passenger always chooses. */
export function selectPaymentMethod(home: Home, method: SelectablePaymentMethod): void {
  const { paymentMethodCatalog, screenCountryCode: countryCode } = home.get();
  // A method the catalogue doesn't offer leaves the state untouched; applyRestoredPaymentSelection
  // tells by this whether its method was taken.
  if (!isCatalogPaymentMethodSelectable(paymentMethodCatalog, method)) return;
  home.set({ paymentMethod: method, preferredPaymentMethod: { countryCode, method } });
}

/** Takes the choice that waits as soon as there is a catalogue to hold it against. */
export function applyRestoredPaymentSelection(home: Home): void {
  const { restoredPaymentSelection: restored, paymentMethodCatalog, paymentCatalogScope } = home.get();
  if (!restored || !paymentMethodCatalog) return;
  // Also clears the waiting choice, which is why it was read beforehand: it gets one try and is
  // gone if scope or method doesn't fit.
  resetPaymentSelection(home);
  if (!isSamePassengerPaymentCatalogScope(paymentCatalogScope, restored.countryCode, restored.signIn)) return;
  selectPaymentMethod(home, restored.method);
  // The bonus settings are restored only along with their method.
  if (home.get().paymentMethod === null) return;
  home.set({ bonusSplitSelected: restored.bonusSplitSelected, bonusSelectionTouched: restored.bonusSplitUserTouched });
}

export async function loadPaymentMethodCatalog(home: Home): Promise<void> {
  const { screenCountryCode: countryCode, paymentCatalogScope: previousScope, signIn } = home.get();
  // If one load takes epoch 5 and a second takes 6, the first finds 5 against 6 on its return and
  // leaves without touching even the loading flag, which now belongs to the second.
  const requestEpoch = ++home.work.paymentCatalogEpoch;
  // A catalogue of another country or sign-in goes before the request, so its methods can't be
  // chosen during the wait.
  if (!isSamePassengerPaymentCatalogScope(previousScope, countryCode, signIn)) forgetPaymentCatalog(home);
  home.set({ paymentMethodCatalogLoading: true, paymentMethodCatalogError: false });

  let isRefused = false;
  const response = await passengerPaymentMethodsAPI.getCatalog(countryCode).catch((failure) => {
    isRefused = isRefusal(failure);
    return null;
  });
  if (requestEpoch !== home.work.paymentCatalogEpoch) return;
  // Read after the wait, because the active country may have changed since the request.
  const currentCountryCode = getActiveMobileAppContextCountryCode();
  const requested = { requestedCountryCode: countryCode, requestedSignIn: signIn };
  const catalog = canCommitPassengerPaymentCatalog({
    ...requested,
    response,
    currentCountryCode,
    requestEpoch,
    currentEpoch: home.work.paymentCatalogEpoch,
    currentSignIn: getSignInGeneration(),
  });
  home.set({ paymentMethodCatalogLoading: false, paymentMethodCatalogRefused: isRefused });
  if (!catalog) {
    forgetPaymentCatalog(home);
    // A failure for a country that has been left isn't shown as an error.
    return home.set({ paymentMethodCatalogError: countryCode === currentCountryCode });
  }
  home.set({ paymentMethodCatalog: catalog, paymentCatalogScope: { countryCode, signIn } });
  // A waiting choice takes precedence; otherwise the present one stays only if the new catalogue
  // still supports it.
  const { restoredPaymentSelection, preferredPaymentMethod: selection } = home.get();
  if (restoredPaymentSelection) applyRestoredPaymentSelection(home);
  else if (
    !shouldPreservePassengerPaymentIntentAfterCatalogRefresh({ ...requested, previousScope, selection, catalog })
  ) {
    resetPaymentSelection(home);
  }
}

/**
 * A refusal ends the repeated reading just as a catalogue does; a new sign-in or return still
 * loads again.
 */
export const paymentReactions = [
  whenever((s) => [s.signIn, s.returnCount], loadPaymentMethodCatalog),
  readUntilThere(
    (s) => s.paymentMethodCatalog !== null || s.paymentMethodCatalogRefused,
    (home) => home.get().paymentMethodCatalogLoading,
    loadPaymentMethodCatalog,
  ),
];
