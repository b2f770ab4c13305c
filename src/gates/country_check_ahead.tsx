import { useEffect } from 'react';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { createCountryCheck } from './country_check';

/** Checks the country of the last start, so that its answer is known before the home screen's gate asks for it. */
export function CountryCheckAhead() {
  const countryCode = useMobileAppContext().context?.country_code;
  useEffect(() => (countryCode ? createCountryCheck(countryCode).run() : undefined), [countryCode]);
  return null;
}
