/*
 * Holds the state behind the wallet screen and the hooks that reach it. `createWallet` joins a
 * screen store with two plain fields, `loads` and `alert`, which flows and screen change in place
 * without a redraw. The screen provides the result through `WalletContext`; components below it
 * read slices with `useWalletValue` and pass the whole object from `useWallet` to the flows.
 */
import { createContext } from 'react';
import type { CurrentUser } from '../../core_api/endpoints/users_api';
import type { TextKey } from '../../localisation/text_keys';
import { trimmed } from '../../toolkit/lenient_values';
import { useScreen, useScreenValue } from '../../toolkit/screen/screen_context';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import type {
  BonusBenefitsReply,
  BonusCampaignList,
  BonusNotificationPage,
  BonusReferralReply,
  BonusWalletReply,
} from './bonus_records';

export type WalletSectionName = 'referral' | 'ride' | 'notifications' | 'campaigns';

export type WalletState = {
  loading: boolean;
  view: 'guest' | 'verification' | 'wallet';
  wallet: BonusWalletReply | null;
  referral: BonusReferralReply | null;
  notifications: BonusNotificationPage | null;
  campaigns: BonusCampaignList | null;
  user: CurrentUser | null;
  guestBenefits: BonusBenefitsReply | null;
  failure: { error: unknown } | null;
  openSection: WalletSectionName | null;
  referralInput: string;
  applying: boolean;
  claimingId: string | null;
};

export type Wallet = ScreenStore<WalletState> & {
  /** The number of the latest load; only its answer is taken. */
  loads: number;
  /** Says something in a dialog, unless the screen has been closed. What the failure has to say comes first. */
  alert: (titleKey: TextKey, messageKey: TextKey, failure?: unknown) => void;
};

/**
 * The data that belongs to one person, all of it absent. A new wallet starts from it; a field
 * added to the loaded data needs its null here too.
 */
export const noWalletData = {
  wallet: null,
  referral: null,
  notifications: null,
  campaigns: null,
  user: null,
  guestBenefits: null,
} as const;

/**
 * `loading` starts as true, so the "guest" in `view` is a placeholder that the screen does not
 * draw before a load has ended.
 */
export function createWallet(): Wallet {
  const store = createScreenStore<WalletState>({
    ...noWalletData,
    loading: true,
    view: 'guest',
    failure: null,
    openSection: null,
    referralInput: '',
    applying: false,
    claimingId: null,
  });
  return { ...store, loads: 0, alert: () => {} };
}

/**
 * The referral reply goes before the user record, and an empty code in it falls through to the
 * user's.
 */
export const referralCodeOf = ({ referral, user }: WalletState): string =>
  trimmed(referral?.referral_code || user?.referral_code).toUpperCase();

/**
 * Either sign is enough: a known referrer, or a lock without one. No reply counts as not linked.
 */
export const isReferralLinked = (referral: BonusReferralReply | null): boolean =>
  !!(referral?.accepted_referral?.referrer_passenger_id || referral?.accepted_referral?.locked);

export const WalletContext = createContext<Wallet | null>(null);
export const useWallet = (): Wallet => useScreen(WalletContext);
export const useWalletValue = <T>(select: (state: WalletState) => T): T => useScreenValue(useWallet(), select);
