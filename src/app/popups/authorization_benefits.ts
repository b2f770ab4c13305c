import type { PassengerCapabilityKey } from '../../core_api/capability_policy';
import type { TextKey } from '../../localisation/text_keys';

/** In the order of the screen. */
export const PASSENGER_AUTH_BENEFITS: ReadonlyArray<{ capability: PassengerCapabilityKey; textKeys: TextKey[] }> = [
  { capability: 'trusted_driver', textKeys: ['authBenefits.trustedDriverSelection'] },
  { capability: 'xl_premium', textKeys: ['authBenefits.vehicleTypes'] },
  { capability: 'reservation', textKeys: ['authBenefits.reservations'] },
  { capability: 'route_changes', textKeys: ['authBenefits.routeChanges'] },
  { capability: 'active_ride_message', textKeys: ['authBenefits.driverMessages'] },
  {
    capability: 'personal_bonus',
    textKeys: ['authBenefits.welcomeBonus', 'authBenefits.referral', 'authBenefits.wallet'],
  },
  { capability: 'long_pickup_rsf', textKeys: ['authBenefits.longPickupRsf'] },
];

/** The texts of what verification would open, whatever the order of the locked keys. */
export function benefitTextKeys(lockedKeys: readonly PassengerCapabilityKey[]): TextKey[] {
  return PASSENGER_AUTH_BENEFITS.filter(({ capability }) => lockedKeys.includes(capability)).flatMap(
    ({ textKeys }) => textKeys,
  );
}

/** Height and place of the bar beside a scrolled list; it is never too short to be seen. */
export function scrollThumb({ visible, content, offset }: { visible: number; content: number; offset: number }) {
  const shown = Math.max(visible, 1);
  const share = Math.round((shown / Math.max(content, visible, 1)) * shown);
  const height = Math.max(42, Math.min(Math.max(visible, 42), share));
  const scrolled = Math.min(Math.max(offset / Math.max(1, content - visible), 0), 1);
  return { height, top: scrolled * Math.max(0, visible - height) };
}
