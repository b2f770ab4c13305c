import type { CurrentUser } from '../../core_api/endpoints/users_api';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import { formatDateTime, readMoment } from '../../localisation/dates';
import type { AppLanguage } from '../../localisation/languages';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { formatPercent } from '../menu/menu_rules';

export const textOrDash = (field: unknown): string => trimmed(field) || '—';

export function dateValue(text: string | null | undefined, language: AppLanguage): string {
  const moment = readMoment(text);
  return moment ? formatDateTime(moment, language, { padded: true }) : textOrDash(text);
}

function ratingValue({ rating_avg, rating_count }: PassengerProfileSummary): string {
  const rating = Number(rating_avg);
  return Number.isFinite(rating) ? `${rating.toFixed(2)} (${rating_count ?? 0})` : '—';
}

/** The key of each row's label, with its value. */
export function profileRows(
  summary: PassengerProfileSummary,
  user: CurrentUser | null,
  language: AppLanguage,
): [labelKey: string, value: string][] {
  const cancellationRate = numberOrNull(summary.cancellation_rate_30d);
  return [
    ['profile.passengerId', textOrDash(summary.passenger_id ?? user?.id)],
    ['profile.fullName', textOrDash(summary.full_name ?? user?.full_name)],
    ['profile.phone', textOrDash(summary.phone ?? user?.phone)],
    ['profile.firstName', textOrDash(summary.first_name)],
    ['profile.lastName', textOrDash(summary.last_name)],
    ['profile.residenceAddress', textOrDash(summary.residence_address)],
    ['profile.verificationPhone', textOrDash(summary.verification_phone)],
    ['profile.country', textOrDash(summary.country_code ?? user?.country_code)],
    ['profile.city', textOrDash(summary.city_name ?? summary.city_id ?? user?.city_id)],
    ['profile.language', textOrDash(user?.language)],
    ['profile.referralCode', textOrDash(user?.referral_code)],
    ['profile.accountStatus', summary.ban_status || 'active'],
    ['profile.rating', ratingValue(summary)],
    ['profile.completedRides', textOrDash(summary.completed_rides_count ?? 0)],
    ['profile.totalRides', textOrDash(summary.rides_count ?? 0)],
    ['profile.cancelledRides', textOrDash(summary.cancelled_rides_count ?? 0)],
    ['profile.rides30d', textOrDash(summary.rides_30d ?? 0)],
    ['profile.cancellationRate30d', cancellationRate === null ? '—' : formatPercent(cancellationRate)],
    ['profile.wallet', textOrDash(`${summary.wallet_balance ?? 0} ${summary.currency ?? ''}`)],
    ['profile.lastRide', dateValue(summary.last_ride_at, language)],
    ['profile.createdAt', dateValue(summary.created_at ?? user?.created_at, language)],
  ];
}

/** The empty address is one too: it clears the stored one. */
export const isSavableEmail = (address: string, phoneOnlyDomain: string): boolean =>
  address === '' || (address.includes('@') && !address.endsWith(`@${phoneOnlyDomain}`));

export const isSameEmail = (a: unknown, b: unknown): boolean => trimmed(a).toLowerCase() === trimmed(b).toLowerCase();
