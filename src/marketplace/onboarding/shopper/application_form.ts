/*
 * Holds the rules of the market shopper's application apart from the page that runs it. storedForm
 * turns the server's projection into an editable form, and submissionOf turns the form into what
 * is sent, or null. In between, the birth date stands as typed, and only the submission carries it
 * as YYYY-MM-DD. The photo rules join the two sides: a photo counts if it was just taken, or if
 * the server holds it for an unchanged profile.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';
import { venueName } from '../../discovery/places/commerce_search';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { dotted } from '../../ui_kit/format/dotted';
import { PERSON_DOCUMENT, PORTRAIT } from '../records/evidence_purposes';
import { PAGE_SIZE, readListPage } from '../records/list_page';
import type { PersonOnboarding, RoleApplication } from '../records/person_onboarding';
import { type PersonProfile, personProfileSchema } from '../records/person_profile';

/**
 * Gives the order of the photo buttons, and every purpose listed here is required before the form
 * can be sent.
 */
export const PHOTO_PURPOSES = [PORTRAIT, PERSON_DOCUMENT] as const;
export type PhotoPurpose = (typeof PHOTO_PURPOSES)[number];

/** What is typed, chosen and photographed. The birth date stands as typed. */
export type ApplicationForm = {
  profile: PersonProfile;
  market_id: string;
  /**
   * Only photos taken since the form was last loaded or cleared. Those the server already has are
   * found through the projection's evidence.
   */
  photos: Partial<Record<PhotoPurpose, CameraPhotoPayload>>;
};

export type Market = { id: string; country_code: string; city_id: string; record: Fields };

/**
 * Without a city_name the second part is an empty string, and no territory name is looked up.
 */
export const marketTitle = ({ record, country_code }: Market, language: AppLanguage): string =>
  dotted(venueName(record, language), textOf(record.city_name) && territoryCityName(record, country_code, language));

export function readMarkets(reply: unknown): { markets: Market[]; hasMoreMarkets: boolean } {
  const { items, hasMore } = readListPage(reply);
  const markets = items.map((record) => ({
    id: record.id,
    country_code: textOf(record.country_code),
    city_id: textOf(record.city_id),
    record,
  }));
  // A full page counts as a sign of more, even if the reply doesn't say so. When the list ends
  // exactly at a page's end, this costs one further read that returns nothing.
  return { markets, hasMoreMarkets: hasMore || items.length === PAGE_SIZE };
}

/**
 * Keeps the listed order and drops further markets whose id is already listed: [a, b] with [b, c]
 * gives [a, b, c].
 */
export const joinedMarkets = (listed: Market[], further: Market[]): Market[] => [
  ...listed,
  ...further.filter(({ id }) => !listed.some((market) => market.id === id)),
];

/**
 * Checks the calendar too: "31.02.2000" is turned into "2000-02-31" and fails.
 */
const day = z.iso.date();

/** "YYYY-MM-DD" of a real day that was typed so or day first; else null. */
export const birthDateForApplication = (text: string): string | null =>
  day.safeParse(text.replace(/^(\d{2})[./](\d{2})[./](\d{4})$/, '$3-$2-$1')).data ?? null;

/**
 * Eight characters. "5.3.2000" reaches this length but lacks the two-digit day and month, so it is
 * reported as wrong; "05.03.2" is still too short to be judged.
 */
const SHORTEST_DATE = '5.3.2000'.length;

/** Typed to its end, and no date: with all else filled in, nothing would say why the application can't be sent. */
export const isWrongBirthDate = ({ profile: { birth_date } }: ApplicationForm): boolean =>
  birth_date.length >= SHORTEST_DATE && birthDateForApplication(birth_date) === null;

/**
 * Turns "2000-03-05" into "05.03.2000"; text of another shape, such as an empty string, comes back
 * unchanged.
 */
const dayFirst = (date: string) => date.replace(/^(\d{4})-(\d{2})-(\d{2})$/, '$3.$2.$1');

const marketsOf = (application: RoleApplication | undefined) => listOf(fieldsOf(application?.data).market_ids);

export const shopperApplications = (projection: PersonOnboarding | null): RoleApplication[] =>
  projection?.applications.filter(({ role_kind }) => role_kind === 'ZEMRA') ?? [];

export const applicationFor = (projection: PersonOnboarding | null, marketId: string): RoleApplication | undefined =>
  shopperApplications(projection).find((application) => marketsOf(application).includes(marketId));

/**
 * An approved application counts as well: both states close the form and make a leftover draft for
 * that market obsolete.
 */
export const isUnderReview = (application: RoleApplication | undefined): boolean =>
  application?.state === 'SUBMITTED' || application?.state === 'APPROVED';

/** The form as the server has it. Of several applications, the one for the market on show stays on show. */
export function storedForm(projection: PersonOnboarding, shownMarket: string): ApplicationForm {
  const stored = projection.profile?.data;
  // Before a profile is stored, the server's seed fills the form. The birth date is still left
  // blank, since it is taken from the stored profile alone.
  const profile = stored ?? personProfileSchema.parse({ ...fieldsOf(projection.profile_seed), saved_addresses: [] });
  const [firstMarket] = marketsOf(shopperApplications(projection)[0]);
  return {
    profile: { ...profile, birth_date: dayFirst(stored?.birth_date ?? '') },
    market_id: applicationFor(projection, shownMarket) ? shownMarket : textOf(firstMarket),
    photos: {},
  };
}

/** Photos belong to one revision of the profile. */
export const heldPhotos = ({ evidence }: PersonOnboarding, purpose: PhotoPurpose, revision: number) =>
  evidence.filter((one) => one.purpose === purpose && one.profile_revision === revision && one.decision !== 'REJECTED');

/**
 * A photo just taken is enough by itself. One held by the server counts only for the current
 * profile revision and only while name, phone and birth date equal the stored ones, so typing the
 * old values back makes it count again.
 */
export function hasPhoto(
  projection: PersonOnboarding,
  { profile, photos }: ApplicationForm,
  purpose: PhotoPurpose,
): boolean {
  if (photos[purpose]) return true;
  if (!projection.profile) return false;
  const { data, current_revision } = projection.profile;
  // Both dates are compared as YYYY-MM-DD. A typed date that can't be read becomes an empty string
  // and matches only an empty stored one.
  const isUnchanged =
    profile.full_name === data.full_name &&
    profile.phone === data.phone &&
    (birthDateForApplication(profile.birth_date) ?? '') === data.birth_date;
  return isUnchanged && heldPhotos(projection, purpose, current_revision).length > 0;
}

export type Submission = Pick<ApplicationForm, 'profile' | 'photos'> & { market: Market };

/** What would be sent; null while the form is incomplete. */
export function submissionOf(
  projection: PersonOnboarding | null,
  form: ApplicationForm,
  markets: Market[],
): Submission | null {
  const { profile, photos } = form;
  // Looks only among the markets loaded so far, so a market from a page not yet loaded leaves the
  // form incomplete.
  const market = markets.find(({ id }) => id === form.market_id);
  const birth_date = birthDateForApplication(profile.birth_date);
  if (!projection || !market?.country_code || !market.city_id) return null;
  if (!birth_date || !profile.full_name.trim() || !profile.phone.trim()) return null;
  if (!PHOTO_PURPOSES.every((purpose) => hasPhoto(projection, form, purpose))) return null;
  // With `||` a blank country code, too, is replaced by the market's country.
  const countries = {
    person_country_code: profile.person_country_code || market.country_code,
    phone_country_code: profile.phone_country_code || market.country_code,
  };
  // The converted birth_date must come after the spread profile, or the typed text would overwrite
  // it.
  return { market, photos, profile: { ...profile, ...countries, birth_date } };
}
