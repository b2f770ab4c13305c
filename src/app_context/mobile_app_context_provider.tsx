/*
 * Creates one context owner per mounted provider, starts it in an effect, and hands its current
 * value to the components below through React context.
 */
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createMobileAppContextOwner, type MobileAppContextValue } from './mobile_app_context_owner';

const BLOCKED: MobileAppContextValue = {
  context: null,
  ready: true,
  status: 'blocked',
  initialResolutionComplete: true,
  freshCountryCode: null,
  resolvedLocation: null,
  locationIssue: 'context_error',
  refresh: async () => null,
};

const ProvidedContext = createContext(BLOCKED);

/** Blocked outside a provider. */
export const useMobileAppContext = (): MobileAppContextValue => useContext(ProvidedContext);

export function MobileAppContextProvider({ children }: { children: ReactNode }) {
  // useState gets the function itself, not its result, so React creates the owner on mounting and
  // keeps it for later renders.
  const [owner] = useState(createMobileAppContextOwner);
  useEffect(() => owner.run(), [owner]);
  return <ProvidedContext value={useStore(owner.value)}>{children}</ProvidedContext>;
}
