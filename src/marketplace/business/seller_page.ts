import { useEffect, useEffectEvent } from 'react';
import type { AppLanguage } from '../../localisation/languages';
import type { KelvoAPI } from '../runtime/api/kelvo_api';
import type { Translate } from '../ui_kit/copy/language_from_t';
import type { Business, GrantScope, TradingPoint } from './business_records';

/** Answers whether the page may be left. It may save first, or show why not. */
export type LeaveGuard = () => Promise<boolean>;

/** What the seller's workspace gives a page of one business. For another business or person it starts a new page. */
export type BusinessPageProps = {
  api: KelvoAPI;
  business: Business;
  actor: string;
  generation: number | null;
  /** The session is active. */
  enabled: boolean;
  t: Translate;
  language: AppLanguage;
  /** Of a temporary onboarding helper. */
  grantScope: GrantScope | null;
  /** Rises with each read of the workspace. */
  refreshVersion: number;
  registerLeaveGuard: (guard: LeaveGuard | null) => void;
  /** While the page has an editor open, what closes it: the way back leads out of the editor first. */
  registerEditor: (close: (() => unknown) | null) => void;
};

export type PointPageProps = BusinessPageProps & { point: TradingPoint };

export function useLeaveGuard(register: BusinessPageProps['registerLeaveGuard'], guard: LeaveGuard): void {
  const ask = useEffectEvent(guard);
  useEffect(() => {
    register(() => ask());
    return () => register(null);
  }, [register]);
}
