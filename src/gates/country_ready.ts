import type { MobileAppContext } from '../app_context/mobile_app_context';
import type { MobileAppContextValue } from '../app_context/mobile_app_context_owner';

/** Null for a country in which no ride can be priced. Currency and unit were proved when the context was read. */
function buildCountryReadySignature(context: MobileAppContext): string | null {
  const { country_code: country, currency, measurement, pricing_policy_version: policy } = context;
  if (!context.supported || policy === null) return null;
  return [country, currency.currency_code, measurement.distance_unit, policy].join('|');
}

/** For a card that tells what the app has found out about the passenger's country. @public */
export function buildCountryReadySummary(context: MobileAppContext | null, address: string) {
  const signature = context && buildCountryReadySignature(context);
  if (!context || !signature || !address.trim()) return null;
  return {
    countryCode: context.country_code,
    countryName: context.country_name ?? '',
    address: address.trim(),
    currencyCode: context.currency.currency_code,
    currencySymbol: context.currency.currency_symbol ?? '',
    distanceUnit: context.measurement.distance_unit,
    signature,
  };
}

/** Whether the server's country is complete, and confirmed by the phone's own fix in this process. */
export function canPrepareCountryReadySummary({
  context,
  freshCountryCode,
  resolvedLocation,
  mapReady,
}: Pick<MobileAppContextValue, 'context' | 'freshCountryCode' | 'resolvedLocation'> & { mapReady: boolean }): boolean {
  if (!context || !resolvedLocation || !mapReady) return false;
  const country = context.country_code;
  const resolution = context.country_resolution;
  return (
    buildCountryReadySignature(context) !== null &&
    !context.fallback_used &&
    freshCountryCode === country &&
    resolution?.supported === true &&
    resolution.country_code === country &&
    resolution.gps_country_code === country
  );
}
