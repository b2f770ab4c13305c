/*
 * Asks the server for the passenger's Bonus data and passes each reply through its schema, so
 * callers work with checked records. The wallet, referral, notification and campaign reads take a
 * country, which callers get from the function that insists on one. Failures are left to the
 * caller, except in the balance read, which turns them into null.
 */
import { getActiveMobileAppContextCountryCode } from '../../app_context/active_context';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { readReply } from '../../core_api/reply';
import {
  bonusBenefitsReply,
  bonusCampaignList,
  bonusNotificationPage,
  bonusReferralReply,
  bonusWalletReply,
} from './bonus_records';

const NOTIFICATION_PAGE_SIZE = 8;

/**
 * Throws instead of returning nothing, so a caller that asks for the country first never sends a
 * request without one.
 */
export function getRequiredBonusCountryCode(): string {
  const country = getActiveMobileAppContextCountryCode();
  if (!country) throw new Error('country_required');
  return country;
}

export const readBonusWallet = async (country: string) =>
  readReply(bonusWalletReply, await passengerBonusAPI.getWallet({ country }), 'bonus_wallet_invalid');

export const readBonusReferral = async (country: string) =>
  bonusReferralReply.parse(await passengerBonusAPI.getReferral({ country }));

export const readBonusNotifications = async (country: string) =>
  bonusNotificationPage.parse(await passengerBonusAPI.getNotifications({ country, limit: NOTIFICATION_PAGE_SIZE }));

export const readBonusCampaigns = async (country: string) =>
  bonusCampaignList.parse(await passengerBonusAPI.getCampaigns({ country }));

export const readBonusBenefits = async () => bonusBenefitsReply.parse(await passengerBonusAPI.getBenefitsPublic());

/** Null when it can't be told, for whatever reason. */
export async function readBonusBalance(): Promise<string | number | null> {
  // A missing country, a failed request and an unreadable reply all end in the catch. A balance of
  // 0 is kept, as only null and undefined are replaced.
  try {
    return (await readBonusWallet(getRequiredBonusCountryCode())).wallet?.balance ?? null;
  } catch {
    return null;
  }
}
