/** While a pre-ride is in one of these, the passenger still waits for their own driver's answer. */
export const TRUSTED_DRIVER_PENDING_STATES: readonly string[] = [
  'pre_ride_ready',
  'options_presented',
  'offer_active',
  'terminal_choice',
];

export function isTrustedDriverPendingState(state: unknown): boolean {
  return typeof state === 'string' && TRUSTED_DRIVER_PENDING_STATES.includes(state.trim().toLowerCase());
}
