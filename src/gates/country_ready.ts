import type { MobileAppContextValue } from '../app_context/mobile_app_context_owner';

/** Whether the server's country is complete, and confirmed by the phone's own fix in this process. */
export function canPrepareCountryReadySummary({
  context,
  freshCountryCode,
  resolvedLocation,
}: Pick<MobileAppContextValue, 'context' | 'freshCountryCode' | 'resolvedLocation'>): boolean {
  if (!context || !resolvedLocation) return false;
  const country = context.country_code;
  const resolution = context.country_resolution;
  return (
    context.supported &&
    !context.fallback_used &&
    context.pricing_policy_version !== null &&
    freshCountryCode === country &&
    resolution?.supported === true &&
    resolution.country_code === country &&
    resolution.gps_country_code === country
  );
}
