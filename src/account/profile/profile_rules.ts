/*
 * Turns the profile summary and the user account into the texts of the profile screen, and holds
 * the rules for comparing and accepting email addresses. The functions are pure: what they need,
 * the language included, is passed in. Missing values mostly end as a dash, through value or a
 * check of their own, so a row keeps its place when its field is absent.
 */
import type { CurrentUser } from '../../core_api/endpoints/users_api';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import { formatDateTime, readMoment } from '../../localisation/dates';
import type { AppLanguage } from '../../localisation/languages';
import type { TextKey } from '../../localisation/text_keys';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { formatPercent } from '../menu/menu_rules';

const value = (field: unknown): string => trimmed(field) || '—';

/**
 * A text that cannot be read as a date is shown as it came, so the information is not lost; the
 * dash is left for when there is no text at all.
 */
export function dateValue(text: string | null | undefined, language: AppLanguage): string {
  const moment = readMoment(text);
  return moment ? formatDateTime(moment, language, { padded: true }) : value(text);
}

/**
 * The average is converted first, so a number sent as text works too: "4.567" with a count of 12
 * gives "4.57 (12)". An undefined average becomes NaN and ends as a dash, and a missing count is
 * shown as 0.
 */
function ratingValue({ rating_avg, rating_count }: PassengerProfileSummary): string {
  const rating = Number(rating_avg);
  return Number.isFinite(rating) ? `${rating.toFixed(2)} (${rating_count ?? 0})` : '—';
}

export const identityTexts = ({ full_name, phone }: PassengerProfileSummary) => ({
  name: value(full_name),
  phone: value(phone),
});

/** The key of each row's label, with its value. */
export function profileRows(
  summary: PassengerProfileSummary,
  user: CurrentUser | null,
  language: AppLanguage,
): [labelKey: TextKey, value: string][] {
  // Kept as a number or null so that a rate of 0 is formatted as a percentage; a plain truthiness
  // test below would turn it into a dash.
  const cancellationRate = numberOrNull(summary.cancellation_rate_30d);
  // Where both sources have a field, the summary wins and the user fills in only for null or
  // undefined. With a null user, the rows that rest on the user alone, such as language and
  // referral code, show a dash. Counts fall back to 0, and an empty or missing ban_status reads as
  // 'active'.
  return [
    ['profile.passengerId', value(summary.passenger_id ?? user?.id)],
    ['profile.fullName', value(summary.full_name ?? user?.full_name)],
    ['profile.phone', value(summary.phone ?? user?.phone)],
    ['profile.firstName', value(summary.first_name)],
    ['profile.lastName', value(summary.last_name)],
    ['profile.residenceAddress', value(summary.residence_address)],
    ['profile.verificationPhone', value(summary.verification_phone)],
    ['profile.country', value(summary.country_code ?? user?.country_code)],
    ['profile.city', value(summary.city_name ?? summary.city_id ?? user?.city_id)],
    ['profile.language', value(user?.language)],
    ['profile.referralCode', value(user?.referral_code)],
    ['profile.accountStatus', summary.ban_status || 'active'],
    ['profile.rating', ratingValue(summary)],
    ['profile.completedRides', value(summary.completed_rides_count ?? 0)],
    ['profile.totalRides', value(summary.rides_count ?? 0)],
    ['profile.cancelledRides', value(summary.cancelled_rides_count ?? 0)],
    ['profile.rides30d', value(summary.rides_30d ?? 0)],
    ['profile.cancellationRate30d', cancellationRate === null ? '—' : formatPercent(cancellationRate)],
    ['profile.wallet', value(`${summary.wallet_balance ?? 0} ${summary.currency ?? ''}`)],
    ['profile.lastRide', dateValue(summary.last_ride_at, language)],
    ['profile.createdAt', dateValue(summary.created_at ?? user?.created_at, language)],
  ];
}

/** The empty address is one too: it clears the stored one. */
export const isSavableEmail = (address: string, phoneOnlyDomain: string): boolean =>
  address === '' || (address.includes('@') && !address.endsWith(`@${phoneOnlyDomain}`));

export const isSameEmail = (a: unknown, b: unknown): boolean => trimmed(a).toLowerCase() === trimmed(b).toLowerCase();
