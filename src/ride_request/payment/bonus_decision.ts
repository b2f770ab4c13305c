import { isDefiniteStatus } from '../../core_api/api_failure';
import type { PassengerCapability } from '../passenger_summary_scope';
import type { ServerFigure } from '../records';

/** Names the fare, the route and the choices for which a split was asked; null when no split can be asked. */
export function buildPassengerBonusPreviewScopeKey(scope: {
  countryCode: string | null | undefined;
  cityId: string | null | undefined;
  rideType: string | null | undefined;
  paymentMethod: string | null | undefined;
  fareExact: string;
  pricingSnapshotKey: string | null | undefined;
  routeIdentityKey: string | null | undefined;
  minimumFareApplied: unknown;
  minimumFareAmount: ServerFigure;
  minimumFareDistanceKm: ServerFigure;
  trustedDriverSelected: unknown;
}): string | null {
  const textOrNull = (value: ServerFigure) => String(value ?? '').trim() || null;
  const country = scope.countryCode?.trim().toUpperCase() ?? '';
  const rideType = scope.rideType?.trim().toUpperCase() ?? '';
  const method = scope.paymentMethod?.trim().toLowerCase() ?? '';
  const isFare = /^(0|[1-9]\d*)(\.\d+)?$/.test(scope.fareExact) && /[1-9]/.test(scope.fareExact);
  const canPayPart = method === 'cash' || method === 'phone_transfer';
  if (!/^[A-Z]{2}$/.test(country) || !rideType || !canPayPart || !isFare || !scope.routeIdentityKey) return null;
  return JSON.stringify([
    'passenger_bonus_preview_scope_v2',
    country,
    textOrNull(scope.cityId),
    rideType,
    method,
    scope.fareExact,
    textOrNull(scope.pricingSnapshotKey),
    scope.routeIdentityKey,
    scope.minimumFareApplied === true,
    textOrNull(scope.minimumFareAmount),
    textOrNull(scope.minimumFareDistanceKm),
    scope.trustedDriverSelected === true,
  ]);
}

/** A failed preview must not hold up the ride: only a missing sign-in does. */
export const isPassengerBonusPreviewOutage = ({ status }: { status: number | null }): boolean => status !== 401;

/** The server won't have this Bonus, so the passenger's own choice of it falls; a failure that may pass leaves it. */
export const isPassengerBonusPreviewRefused = ({ status }: { status: number | null }): boolean =>
  status !== 401 && isDefiniteStatus(status);

export const isPassengerBonusPreviewReadyForCreate = (preview: {
  requestedScopeKey: string | null;
  stateScopeKey: string | null;
  hasPreview: boolean;
  loading: boolean;
  error: boolean;
}): boolean =>
  !!preview.requestedScopeKey &&
  preview.requestedScopeKey === preview.stateScopeKey &&
  preview.hasPreview &&
  !preview.loading &&
  !preview.error;

/** Whether the ride has to wait until it is known if Bonus pays for a part. */
export function passengerBonusPreviewResolutionRequired(choice: {
  paymentMethodSelected: boolean;
  bonusSelected: boolean;
  bonusSelectionTouched: boolean;
  passengerCapability: PassengerCapability;
}): boolean {
  if (!choice.paymentMethodSelected) return false;
  if (choice.bonusSelectionTouched && !choice.bonusSelected) return false;
  return choice.bonusSelected || choice.passengerCapability !== 'INELIGIBLE';
}

export function passengerBonusCreateDecisionReady(decision: {
  previewResolutionRequired: boolean;
  previewReady: boolean;
  previewUnavailable: boolean;
  previewCanUseBonus: boolean;
  bonusSelected: boolean;
}): boolean {
  if (!decision.previewResolutionRequired) return true;
  if (decision.previewUnavailable && !decision.bonusSelected) return true;
  return decision.previewReady && decision.previewCanUseBonus && decision.bonusSelected;
}
