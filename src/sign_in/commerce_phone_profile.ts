import { useState } from 'react';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { useCommerceRegion } from '../localisation/commerce_region';
import {
  type PhoneIdentityProfile,
  registrationPhoneIdentityProfile,
  suggestedAccessPhoneProfile,
} from './phone_identity';

/** The marketplace's country, else the one suggested when the screen first showed: it must not change under a number. */
export function useCommercePhoneProfile(context: MobileAppContext | null): PhoneIdentityProfile | null {
  const [suggested] = useState(() => suggestedAccessPhoneProfile(context));
  const { enabled, country } = useCommerceRegion();
  return (enabled ? registrationPhoneIdentityProfile(country) : null) ?? suggested;
}
