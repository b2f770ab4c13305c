/*
 * Ties an order to the passenger, country, sign-in and screen lifecycle under which it began, and
 * tells later whether that still holds. A scope is worked out anew at each check and compared with
 * the binding. Callers bind before their first wait and check after each one, before they write
 * state. When no scope can be had, markUnknown records the reason.
 */
import { getActiveMobileAppContextCountryCode } from '../../../../app_context/active_context';
import { getAuthGeneration } from '../../../../core_api/core_client';
import type { PassengerRideCreateRuntimeScope } from '../../../../core_api/ride_create_result';
import {
  buildPassengerRideCreateOperationBinding,
  type PassengerRideCreateOperationBinding,
  passengerRideCreateOperationCanCommit,
} from '../../../create/ride_create_controls';
import { isRuntimeScope } from '../../../create/ride_create_intent';
import type { Home } from '../../home';
import type { RideCreateRecoveryReason } from '../../home_state';
import { summaryReady } from '../../selectors';

/** Whose request it is, in which country and under which sign-in; null while any of these is in doubt. */
export function resolveRideCreateRuntimeScope(home: Home): PassengerRideCreateRuntimeScope | null {
  const s = home.get();
  const scope = { passengerId: s.passengerId, countryCode: s.screenCountryCode, authGeneration: s.authGeneration };
  // The screen's copies are compared with the live sign-in and country. Between a change there and
  // the update of the screen the two differ, and no scope is given out.
  const isCurrent =
    scope.authGeneration === getAuthGeneration() && scope.countryCode === getActiveMobileAppContextCountryCode();
  return isCurrent && isRuntimeScope(scope) && summaryReady(s) ? scope : null;
}

/**
 * Passes a null scope on as a null binding, which the caller must treat as not ready.
 */
export function bindRideCreateOperation(home: Home, intentKey: string): PassengerRideCreateOperationBinding | null {
  const scope = resolveRideCreateRuntimeScope(home);
  const { lifecycleGeneration } = home.get();
  return scope && buildPassengerRideCreateOperationBinding({ lifecycleGeneration, scope, intentKey });
}

/**
 * Compares all of the binding, including its sign-in generation. canCommitPress puts the current
 * generation in its place, so a token renewed during a press doesn't end that press, while another
 * passenger or country does.
 */
export const canCommitRideCreateOperation = (home: Home, binding: PassengerRideCreateOperationBinding): boolean =>
  passengerRideCreateOperationCanCommit({
    binding,
    lifecycleGeneration: home.get().lifecycleGeneration,
    scope: resolveRideCreateRuntimeScope(home),
  });

/** A press outlives the token that it began under; what is sent belongs to one. */
export const canCommitPress = (home: Home, binding: PassengerRideCreateOperationBinding): boolean =>
  canCommitRideCreateOperation(home, { ...binding, authGeneration: getAuthGeneration() });

/**
 * Sets both fields in one step, so that the unknown state isn't seen without its reason.
 */
export const markUnknown = (home: Home, recoveryReason: RideCreateRecoveryReason): void =>
  home.set({ intentState: 'UNKNOWN', recoveryReason });
