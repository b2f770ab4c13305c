import { getActiveMobileAppContextBrandLabel } from '../../app_context/active_context';
import { failureDetail, failureStatus, isDefiniteRefusal } from '../../core_api/api_failure';
import { initializeAuth } from '../../core_api/core_client';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import type { Translate } from '../../localisation/text_keys';
import { clock } from '../../platform/clock';
import { shareText } from '../../platform/share';
import { isRecord, trimmed } from '../../toolkit/lenient_values';
import {
  getRequiredBonusCountryCode,
  readBonusBenefits,
  readBonusCampaigns,
  readBonusNotifications,
  readBonusReferral,
  readBonusWallet,
} from './bonus_reads';
import { type BonusNotificationPage, readMarkReply, referralAcceptReply } from './bonus_records';
import { referralInvitation } from './bonus_texts';
import { isReferralLinked, noWalletData, referralCodeOf, type Wallet, type WalletState } from './wallet_state';

const orNull = <T>(read: Promise<T>): Promise<T | null> => read.catch(() => null);

function getSafeApiDetailCode(error: unknown): string {
  const detail = failureDetail(error);
  return trimmed(isRecord(detail) ? detail.code : detail).toLowerCase();
}

async function readAsGuest(): Promise<Partial<WalletState>> {
  const guestBenefits = await orNull(readBonusBenefits());
  return { ...noWalletData, view: 'guest', guestBenefits };
}

async function readAsPassenger(): Promise<Partial<WalletState>> {
  try {
    const country = getRequiredBonusCountryCode();
    const [wallet, referral, notifications, campaigns, user] = await Promise.all([
      readBonusWallet(country),
      orNull(readBonusReferral(country)),
      orNull(readBonusNotifications(country)),
      orNull(readBonusCampaigns(country)),
      orNull(usersAPI.getMe()),
    ]);
    return { view: 'wallet', wallet, referral, notifications, campaigns, user, guestBenefits: null };
  } catch (error) {
    const status = failureStatus(error);
    if (status === 401) return readAsGuest();
    if (status === 403 && getSafeApiDetailCode(error) === 'verification_required') {
      return { ...noWalletData, view: 'verification' };
    }
    return { view: 'wallet', failure: { error } };
  }
}

export async function loadBonusWallet(wallet: Wallet): Promise<void> {
  const load = ++wallet.loads;
  wallet.set({ loading: true, failure: null });
  const read = (await initializeAuth()) ? await readAsPassenger() : await readAsGuest();
  if (load === wallet.loads) wallet.set({ ...read, loading: false });
}

export async function shareReferralCode(wallet: Wallet, t: Translate): Promise<void> {
  const code = referralCodeOf(wallet.get());
  if (!code) return wallet.alert('bonus.referral', 'bonus.referralCodeUnavailable');
  const policy = wallet.get().wallet?.referral_share_policy;
  const invitation = referralInvitation({ code, contextBrand: getActiveMobileAppContextBrandLabel() }, policy, t);
  await shareText(invitation).catch(() => {});
}

const referralRefusals = new Map<unknown, string>([
  ['invalid_referral_code', 'bonus.invalidReferralCode'],
  ['self_referral_not_allowed', 'bonus.selfReferralNotAllowed'],
  ['already_locked', 'bonus.referralAlreadyLinked'],
]);

function referralOutcomeKey(reply: unknown): string {
  const { status, accepted } = referralAcceptReply.parse(reply) ?? {};
  if (status === 'already_locked') return 'bonus.referralAlreadyLinked';
  return status === 'accepted' || accepted ? 'bonus.referralAccepted' : 'bonus.referralNotApplied';
}

export async function submitReferralCode(wallet: Wallet): Promise<void> {
  const { referralInput, applying } = wallet.get();
  const code = referralInput.trim().toUpperCase();
  if (applying) return;
  if (!code) return wallet.alert('bonus.referral', 'bonus.enterReferralFirst');
  wallet.set({ applying: true });
  try {
    const reply = await passengerBonusAPI.acceptReferral({ referral_code: code }).catch(async (error) => {
      // A code that is linked since came with this request, whose answer was lost.
      const isRefused = isDefiniteRefusal(error);
      const referral = isRefused ? null : await orNull(readBonusReferral(getRequiredBonusCountryCode()));
      if (!isReferralLinked(referral)) throw error;
      return { accepted: true };
    });
    wallet.set({ referralInput: '' });
    await loadBonusWallet(wallet);
    wallet.alert('bonus.referral', referralOutcomeKey(reply));
  } catch (error) {
    wallet.alert('bonus.referral', referralRefusals.get(failureDetail(error)) ?? 'bonus.referralAcceptFailed', error);
  } finally {
    wallet.set({ applying: false });
  }
}

/** Sends a read mark, shows it on the page held at that moment, and then reads the page again. */
async function markRead(
  wallet: Wallet,
  send: () => Promise<unknown>,
  marked: (page: BonusNotificationPage, readAt: string) => BonusNotificationPage,
): Promise<void> {
  try {
    const readAt = readMarkReply.parse(await send())?.item?.read_at || new Date(clock.now()).toISOString();
    const page = wallet.get().notifications;
    if (page) wallet.set({ notifications: marked(page, readAt) });
    wallet.set({ notifications: await readBonusNotifications(getRequiredBonusCountryCode()) });
  } catch (error) {
    wallet.alert('bonus.notifications', 'bonus.notificationReadUnavailable', error);
  }
}

export const markBonusNotificationRead = (wallet: Wallet, id: string): Promise<void> =>
  markRead(
    wallet,
    () => passengerBonusAPI.markNotificationRead(id),
    (page, read_at) => ({
      ...page,
      items: page.items.map((item) => (item.id === id && !item.read_at ? { ...item, read_at } : item)),
      unread_count: page.unread_count - (page.items.some((item) => item.id === id && !item.read_at) ? 1 : 0),
    }),
  );

export const markAllBonusNotificationsRead = (wallet: Wallet): Promise<void> =>
  markRead(wallet, passengerBonusAPI.markAllNotificationsRead, (page, read_at) => ({
    ...page,
    items: page.items.map((item) => (item.read_at ? item : { ...item, read_at })),
    unread_count: 0,
  }));

/** One claim at a time: each carries a key of its own, so the server would refuse the second of a double tap. */
export async function claimBonusCampaign(wallet: Wallet, id: string): Promise<void> {
  if (wallet.get().claimingId !== null) return;
  wallet.set({ claimingId: id });
  try {
    const country = getRequiredBonusCountryCode();
    await passengerBonusAPI.claimCampaign(id, { country }).catch(async (error) => {
      // The reward may have come and only the answer be lost.
      const campaigns = await orNull(readBonusCampaigns(country));
      const campaign = campaigns?.items?.find((item) => item.id === id);
      if (campaign?.claimable || !campaign?.passenger_claim?.status) throw error;
    });
    await loadBonusWallet(wallet);
  } catch (error) {
    wallet.alert('bonus.campaignBonus', 'bonus.campaignRewardUnavailable', error);
  } finally {
    wallet.set({ claimingId: null });
  }
}
