/*
 * Runs the wallet's loads and writes and puts their outcome into the wallet state. A load settles
 * which view is shown: guest, verification or the wallet itself. Writes go through settleWrite
 * with two functions, one that sends the request and one that reads the server's state and returns
 * null unless that state shows the write. An accepted code or a claim is followed by a full load,
 * a read mark by a fresh notification page. Flags in the state keep a second code or claim from
 * starting while one is running.
 */
import { getActiveMobileAppContextBrandLabel } from '../../app_context/active_context';
import { failureDetail, failureStatus } from '../../core_api/api_failure';
import { initializeAuth } from '../../core_api/core_client';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { settleWrite } from '../../core_api/settle_write';
import type { TextKey, TranslateText } from '../../localisation/text_keys';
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

/**
 * For reads that the wallet can do without: a failure leaves a null in their place and doesn't
 * stop the others.
 */
const orNull = <T>(read: Promise<T>): Promise<T | null> => read.catch(() => null);

/**
 * The detail may be an object with a code or the code itself. Both come out trimmed and in lower
 * case, ready to be compared.
 */
function getSafeApiDetailCode(error: unknown): string {
  const detail = failureDetail(error);
  return trimmed(isRecord(detail) ? detail.code : detail).toLowerCase();
}

async function readAsGuest(): Promise<Partial<WalletState>> {
  const guestBenefits = await orNull(readBonusBenefits());
  // The empty data is spread first, so it clears what a passenger's load left behind without
  // overwriting the view and the benefits. If the benefits couldn't be read, their null makes the
  // built-in list appear.
  return { ...noWalletData, view: 'guest', guestBenefits };
}

async function readAsPassenger(): Promise<Partial<WalletState>> {
  try {
    // Asked for inside the try, so a missing country becomes a failure in the state and not a
    // rejected load.
    const country = getRequiredBonusCountryCode();
    // The reads run side by side. Only the wallet's own read is left without a fallback, so it
    // alone decides whether the load fails and which status is examined below.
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
    // A session may be taken for valid at the start and still be refused by the server. The
    // passenger then gets the guest view and no error.
    if (status === 401) return readAsGuest();
    // Other refusals with status 403 have nothing to do with verification and are reported as
    // failures below.
    if (status === 403 && getSafeApiDetailCode(error) === 'verification_required') {
      return { ...noWalletData, view: 'verification' };
    }
    // Names no data, so whatever an earlier load stored remains beside the error.
    return { view: 'wallet', failure: { error } };
  }
}

export async function loadBonusWallet(wallet: Wallet): Promise<void> {
  // Numbers the loads so that the last one started wins. If load 5 begins while 4 is waiting, the
  // answer of 4 is dropped, and the loading flag stays up until 5 is done.
  const load = ++wallet.loads;
  wallet.set({ loading: true, failure: null });
  const read = (await initializeAuth()) ? await readAsPassenger() : await readAsGuest();
  if (load === wallet.loads) wallet.set({ ...read, loading: false });
}

export async function shareReferralCode(wallet: Wallet, t: TranslateText): Promise<void> {
  const code = referralCodeOf(wallet.get());
  // The code is taken from the state at the moment of the tap, so it may be gone although a button
  // was drawn for it.
  if (!code) return wallet.alert('bonus.referral', 'bonus.referralCodeUnavailable');
  const policy = wallet.get().wallet?.referral_share_policy;
  const invitation = referralInvitation({ code, contextBrand: getActiveMobileAppContextBrandLabel() }, policy, t);
  // A rejected share is passed over in silence, as the wallet's state doesn't depend on it.
  await shareText(invitation).catch(() => {});
}

/**
 * The keys are typed as unknown so that a failure's detail can be looked up whatever it is. One
 * that isn't listed finds nothing and gets the general message.
 */
const referralRefusals = new Map<unknown, TextKey>([
  ['invalid_referral_code', 'bonus.invalidReferralCode'],
  ['self_referral_not_allowed', 'bonus.selfReferralNotAllowed'],
  ['already_locked', 'bonus.referralAlreadyLinked'],
]);

function referralOutcomeKey(reply: unknown): TextKey {
  const { status, accepted } = referralAcceptReply.parse(reply) ?? {};
  // Tested first, so a link that existed before is reported as such even if the reply also carries
  // the accepted flag.
  if (status === 'already_locked') return 'bonus.referralAlreadyLinked';
  return status === 'accepted' || accepted ? 'bonus.referralAccepted' : 'bonus.referralNotApplied';
}

export async function submitReferralCode(wallet: Wallet): Promise<void> {
  const { referralInput, applying } = wallet.get();
  const code = referralInput.trim().toUpperCase();
  if (applying) return;
  if (!code) return wallet.alert('bonus.referral', 'bonus.enterReferralFirst');
  // Set before the first await, so a second tap already finds the flag and returns.
  wallet.set({ applying: true });
  const { referral } = wallet.get();
  // Only a wallet that was read without a link tells that a later one came with this code.
  const status = referral && !isReferralLinked(referral) ? 'accepted' : 'already_locked';
  // The check answers with an object shaped like the server's reply, so referralOutcomeKey can
  // read either. If the referral wasn't read beforehand, a link found now may be an older one and
  // is reported as already linked.
  const outcome = await settleWrite<unknown>(
    () => passengerBonusAPI.acceptReferral({ referral_code: code }),
    async () => (isReferralLinked(await readBonusReferral(getRequiredBonusCountryCode())) ? { status } : null),
    { refusalIsFinal: true },
  );
  if (outcome.isDone) {
    wallet.set({ referralInput: '' });
    // The wallet is loaded before the message appears, so the page behind it already shows the new
    // link.
    await loadBonusWallet(wallet);
    wallet.alert('bonus.referral', referralOutcomeKey(outcome.result));
  } else {
    const { failure } = outcome;
    const key = referralRefusals.get(failureDetail(failure)) ?? 'bonus.referralAcceptFailed';
    wallet.alert('bonus.referral', key, failure);
  }
  // Released last, so field and button stay locked through the reload as well.
  wallet.set({ applying: false });
}

/** Sends a read mark, shows it on the page held at that moment, and then reads the page again. */
async function markRead(
  wallet: Wallet,
  send: () => Promise<unknown>,
  marked: (page: BonusNotificationPage, readAt: string) => BonusNotificationPage,
): Promise<void> {
  try {
    const outcome = await settleWrite<unknown>(send, async () => {
      const held = await readBonusNotifications(getRequiredBonusCountryCode());
      // Marks a fresh page on trial and compares the counts. With 3 unread, marking an unread item
      // gives 2, so the mark hasn't arrived and the answer is null. If the item is read already,
      // the count stays 3 and the page is returned as proof.
      return marked(held, '').unread_count === held.unread_count ? held : null;
    });
    // Thrown so that a failed write and a failed read end in the same message below.
    if (!outcome.isDone) throw outcome.failure;
    // When the result is the page from the check, it has no item with a date, and the device's
    // clock supplies one.
    const readAt = readMarkReply.parse(outcome.result)?.item?.read_at || new Date(clock.now()).toISOString();
    const page = wallet.get().notifications;
    if (page) wallet.set({ notifications: marked(page, readAt) });
    wallet.set({ notifications: await readBonusNotifications(getRequiredBonusCountryCode()) });
  } catch (error) {
    wallet.alert('bonus.notifications', 'bonus.notificationReadUnavailable', error);
  }
}

/**
 * The count goes down by one only if the item is on the page and still unread, so marking it twice
 * doesn't subtract twice.
 */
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

/**
 * Items that were read before keep their own date.
 */
export const markAllBonusNotificationsRead = (wallet: Wallet): Promise<void> =>
  markRead(wallet, passengerBonusAPI.markAllNotificationsRead, (page, read_at) => ({
    ...page,
    items: page.items.map((item) => (item.read_at ? item : { ...item, read_at })),
    unread_count: 0,
  }));

/** One claim at a time: each carries a key of its own, so the server would refuse the second of a double tap. */
export async function claimBonusCampaign(wallet: Wallet, id: string): Promise<void> {
  // One field serves all campaigns, so a running claim holds back claims of other campaigns too.
  if (wallet.get().claimingId !== null) return;
  wallet.set({ claimingId: id });
  // The function is async so that a missing country arrives as a rejected promise and not as an
  // exception thrown during the call.
  const outcome = await settleWrite<unknown>(
    async () => passengerBonusAPI.claimCampaign(id, { country: getRequiredBonusCountryCode() }),
    async () => {
      const { items } = await readBonusCampaigns(getRequiredBonusCountryCode());
      const campaign = items?.find((item) => item.id === id);
      // A campaign that can still be claimed hasn't been claimed. Otherwise the status of the
      // passenger's claim is the proof, and without one the question stays open as null.
      return campaign?.claimable ? null : (campaign?.passenger_claim?.status ?? null);
    },
  );
  if (outcome.isDone) await loadBonusWallet(wallet);
  else wallet.alert('bonus.campaignBonus', 'bonus.campaignRewardUnavailable', outcome.failure);
  // Cleared after the reload, so no other claim can start from campaigns that are about to be
  // replaced.
  wallet.set({ claimingId: null });
}
