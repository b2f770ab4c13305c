/** While a pre-ride is in one of these, the passenger still waits for their own driver's answer. */
export const TRUSTED_DRIVER_PENDING_STATES: readonly string[] = [
  'pre_ride_ready',
  'options_presented',
  'offer_active',
  'terminal_choice',
];

/** The ride went on to whoever is free. */
const FALLBACK_STATES: readonly string[] = ['standard_dispatch_active', 'airport_matching_active'];

const isOneOf = (states: readonly string[], state: unknown) =>
  typeof state === 'string' && states.includes(state.trim().toLowerCase());

export const isTrustedDriverPendingState = (state: unknown): boolean => isOneOf(TRUSTED_DRIVER_PENDING_STATES, state);

export const isTrustedDriverFallbackState = (state: unknown): boolean => isOneOf(FALLBACK_STATES, state);
