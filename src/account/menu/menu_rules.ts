/*
 * Turns a passenger summary into what the menu shows: initials, four figures, a verification
 * prompt and the list of entries. Everything here is a plain function of its arguments, with the
 * translator passed in. A null summary means that nothing has been read, and the caller says
 * through `unread` whether it is still loading or has no data. Absent values inside a summary get
 * defaults of their own, so the two cases must stay apart.
 */
import { isPassengerCapabilityAllowed } from '../../core_api/capability_policy';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import { formatExactDecimalAmount } from '../../localisation/exact_money';
import { fillText } from '../../localisation/fill_text';
import { knownText } from '../../localisation/known_text';
import type { TextKey, TranslateText } from '../../localisation/text_keys';
import type { PassengerRouteName } from '../../navigation/routes';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';

type Summary = PassengerProfileSummary | null;

export function getInitials(name: unknown, phone: unknown): string {
  // A blank name splits into one empty word, which gives no letters and lets the phone take over.
  const words = trimmed(name).split(/\s+/).slice(0, 2);
  // Destructuring takes a whole character, so one made of two code units is not cut in half.
  const letters = words.map(([first = '']) => first.toUpperCase()).join('');
  return letters || trimmed(phone).replace(/\D/g, '').slice(-2) || 'P';
}

export function formatRating(value: unknown, fallback: string): string {
  const rating = numberOrNull(value) ?? 0;
  // Rounded first: 4.85 lies just below its half in a float, and the Bonus card shows it as 4.9.
  return rating > 0 ? (Math.round(rating * 10) / 10).toFixed(1) : fallback;
}

/**
 * Cutting to six decimals removes float noise before rounding: 0.145 * 100 is 14.499999999999998,
 * which would round to 14, but becomes 14.5 and gives 15%.
 */
export const formatPercent = (fraction: number): string => `${Math.round(Number((fraction * 100).toFixed(6)))}%`;

/**
 * An amount that cannot be formatted shows a dash and not a zero.
 */
const formatMenuBonus = (amount: unknown): string => formatExactDecimalAmount(amount) ?? '-';

/** The key of what stands for everything that a summary would tell: nobody is "not verified" because a read failed. */
export type Unread = 'menu.loading' | 'menu.noData';

export type MenuFigure = { label: string; value: string; note: string };

export function menuFigures(
  summary: Summary,
  bonusBalance: unknown,
  t: TranslateText,
  unread: Unread,
): Record<'rating' | 'cancelRate' | 'rides' | 'bonus', MenuFigure> {
  // The bonus balance comes from a separate read, so it is shown even when the summary is missing.
  // The other three values are dashes.
  if (!summary) {
    const blank = (label: TextKey) => ({ label: t(label), value: '-', note: t(unread) });
    return {
      rating: blank('menu.passengerRating'),
      cancelRate: blank('menu.cancelRate30d'),
      rides: blank('menu.rides'),
      bonus: { ...blank('menu.bonusWallet'), value: formatMenuBonus(bonusBalance) },
    };
  }
  // Null and 0 both lead to the "no ratings" note further down; exactly 1 takes the singular text.
  const ratings = numberOrNull(summary.rating_count);
  const rate = summary.cancellation_rate_30d;
  // One of the two counts is enough to show the activity note; whatever else is missing then reads
  // 0, as in "4/0 completed · 0 cancelled".
  const hasRecentRides = typeof summary.completed_30d === 'number' || typeof summary.cancelled_30d === 'number';
  return {
    rating: {
      label: t('menu.passengerRating'),
      value: `★ ${formatRating(summary.rating_avg, t('menu.ratingNew'))}`,
      note: ratings
        ? fillText(t(ratings === 1 ? 'menu.ratingCount.one' : 'menu.ratingCount.other'), { count: ratings })
        : t('menu.noRatingsYet'),
    },
    cancelRate: {
      label: t('menu.cancelRate30d'),
      value: typeof rate === 'number' ? formatPercent(rate) : t('menu.noData'),
      note: hasRecentRides
        ? fillText(t('menu.completedCancelled'), {
            completed: numberOrNull(summary.completed_30d) ?? 0,
            total: numberOrNull(summary.rides_30d) ?? 0,
            cancelled: numberOrNull(summary.cancelled_30d) ?? 0,
          })
        : t('menu.no30dActivity'),
    },
    rides: {
      label: t('menu.rides'),
      value: String(summary.completed_rides_count ?? 0),
      note: fillText(t('menu.total'), { count: summary.rides_count ?? 0 }),
    },
    bonus: {
      label: t('menu.bonusWallet'),
      value: formatMenuBonus(bonusBalance),
      note: fillText(t('menu.accountStatus'), { status: (summary.ban_status || 'active').replaceAll('_', ' ') }),
    },
  };
}

/**
 * A missing or empty status counts as not started. Upper case makes the comparisons below, and the
 * text key built from it, independent of how the status was written.
 */
const verificationStatusOf = (summary: PassengerProfileSummary): string =>
  (summary.passenger_verification_status || 'NOT_STARTED').toUpperCase();

/**
 * `as const` keeps the titles and bodies as literal text keys, which the translator's type needs.
 * The pending prompt has no action, since the passenger can only wait.
 */
const prompts = {
  pending: {
    tone: 'warning',
    icon: '…',
    title: 'menu.verificationPendingTitle',
    body: 'menu.verificationPendingBody',
    action: null,
  },
  rejected: {
    tone: 'danger',
    icon: '!',
    title: 'menu.verificationRejectedTitle',
    body: 'menu.verificationRejectedBody',
    action: 'passengerVerification.updateProfile',
  },
  open: {
    tone: 'success',
    icon: '✓',
    title: 'menu.verificationDefaultTitle',
    body: 'menu.verificationDefaultBody',
    action: 'menu.verificationStart',
  },
} as const;

/** Its texts are keys. */
export function verificationPrompt(summary: Summary) {
  if (!summary) return null;
  const status = verificationStatusOf(summary);
  if (status === 'APPROVED') return null;
  if (status === 'SUBMITTED') return prompts.pending;
  // Any other status, including one unknown here, falls through to the invitation to start.
  return status === 'NEEDS_CHANGES' || status === 'REVOKED' ? prompts.rejected : prompts.open;
}

/** The routes that need the passenger's id, each with the text that stands in while it is unknown. */
export const routesOfPassenger = {
  MyReservationsScreen: 'menu.reservationsLoading',
  PassengerHistoryScreen: 'menu.rideHistoryLoading',
  WalletScreen: 'menu.walletLoading',
} as const;

export function menuEntries(summary: Summary, unread: Unread, t: TranslateText) {
  // While the summary is unknown the entry is not shown as locked, so a failed read does not look
  // like a missing verification.
  const trusts = !summary || isPassengerCapabilityAllowed(summary, 'trusted_driver');
  // A status without a text of its own leaves the subtitle empty and does not show a raw key.
  const verification = summary
    ? (knownText(t, `passengerVerification.status.${verificationStatusOf(summary)}`) ?? '')
    : t(unread);
  // The type parameter keeps each route as its own literal. With a plain route name, `MenuRoute`
  // below would widen to every route of the app.
  const entry = <Route extends PassengerRouteName>(route: Route, icon: string, title: string, subtitle: string) => ({
    route,
    icon,
    title,
    subtitle,
  });
  return [
    entry('PassengerProfileDetailsScreen', 'ID', t('settings.profileDetails'), t('settings.profileDetailsSubtitle')),
    entry(
      'PassengerVerificationScreen',
      summary?.passenger_verified ? '✓' : 'ID',
      t('passengerVerification.title'),
      verification,
    ),
    entry(
      'TrustedDriversScreen',
      trusts ? '✓' : '🔒',
      t('trusted_driver.title'),
      t(trusts ? 'trusted_driver.menu_subtitle' : 'trusted_driver.locked_verification'),
    ),
    entry('MyReservationsScreen', 'R', t('menu.reservations'), t('menu.reservationsSubtitle')),
    entry('PassengerHistoryScreen', '↗', t('menu.rideHistory'), t('menu.rideHistorySubtitle')),
    entry('WalletScreen', '₮', t('menu.bonusWallet'), t('menu.bonusWalletSubtitle')),
    entry('PassengerPaymentMethodsScreen', '💳', t('menu.paymentMethods'), t('menu.paymentMethodsSubtitle')),
    entry('PassengerSavedPlacesScreen', '⌂', t('menu.savedPlaces'), t('menu.savedPlacesSubtitle')),
    entry('PassengerInboxScreen', '✉', t('menu.inbox'), t('menu.inboxSubtitle')),
    entry('PassengerSupportScreen', '?', t('menu.support'), t('menu.supportSubtitle')),
    entry('PlatformRulesScreen', '§', t('platformRules.menuTitle'), t('platformRules.menuSubtitle')),
    entry('Settings', '⚙', t('menu.settings'), t('menu.settingsSubtitle')),
  ];
}

/**
 * Derived from the list, so adding or removing an entry changes this type too.
 */
export type MenuRoute = ReturnType<typeof menuEntries>[number]['route'];
