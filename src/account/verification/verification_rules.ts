/*
 * Gives the server's verification reply a fixed shape and answers questions about it, with no
 * state and no requests. The schema makes the record, `formFromTruth` makes a form of it, and
 * `formKey` makes a string of the form, by which typed details are compared with those the server
 * holds. The remaining functions judge whether a form is complete, what a status permits, how a
 * capability stands and which text a failed upload gets.
 */
import { z } from 'zod';
import { serverRecord, serverText } from '../../core_api/reply';
import type { TextKey } from '../../localisation/text_keys';
import { asItLooks } from '../../toolkit/copied_number';
import { fieldsOf } from '../../toolkit/lenient_values';

/**
 * An empty status reads as 'NOT_STARTED'. A revision that isn't a whole number becomes 0 without
 * failing the record: '3' gives 3, while 2.5 or 'x' gives 0, which `uploadAvatar` treats as
 * details not yet saved.
 */
export const passengerVerificationRecord = z.object({
  passenger_verification_status: serverText.transform((status) => status || 'NOT_STARTED'),
  /** Below 1 until the details have been saved once. */
  verification_revision: z.coerce.number().int().catch(0),
  first_name: serverText,
  last_name: serverText,
  residence_address: serverText,
  verification_phone: serverText,
  avatar_url: serverText,
  review_reason: serverText,
  effective_capabilities: serverRecord.nullish().catch(null),
});

export type PassengerVerificationRecord = z.infer<typeof passengerVerificationRecord>;

export type PassengerVerificationForm = { firstName: string; lastName: string; address: string; phone: string };

export const formFromTruth = (record: PassengerVerificationRecord | null): PassengerVerificationForm => ({
  firstName: record?.first_name ?? '',
  lastName: record?.last_name ?? '',
  address: record?.residence_address ?? '',
  phone: record?.verification_phone ?? '',
});

/**
 * Fields are trimmed and the phone goes through `asItLooks`, as when a draft is sent, so spaces at
 * the ends don't count as a change. The separator keeps neighbours apart: without it 'ab' and 'c'
 * would give the same key as 'a' and 'bc'.
 */
export const formKey = ({ firstName, lastName, address, phone }: PassengerVerificationForm): string =>
  [firstName, lastName, address, asItLooks(phone)].map((field) => field.trim()).join('\u0000');

/**
 * After an optional plus, the phone needs 7 to 40 characters, and spaces, brackets and hyphens
 * count along with digits. '+12 345 67' has nine after the plus and passes; '12345' has five and
 * fails.
 */
export const isFormValid = ({ firstName, lastName, address, phone }: PassengerVerificationForm): boolean =>
  firstName.trim() !== '' &&
  lastName.trim() !== '' &&
  address.trim().length >= 5 &&
  /^\+?[\d ()-]{7,40}$/.test(asItLooks(phone));

export const isUnderReview = (record: PassengerVerificationRecord): boolean =>
  record.passenger_verification_status === 'SUBMITTED';

/** Only these can be sent for review as they stand. */
export const isDraft = (record: PassengerVerificationRecord): boolean =>
  ['DRAFT', 'NEEDS_CHANGES'].includes(record.passenger_verification_status);

/** As the server has sent it: the app's own rule that some features are always open doesn't count here. */
export function capabilityState(
  record: PassengerVerificationRecord,
  key: string,
): 'available' | 'afterApproval' | 'unavailable' {
  // Only the boolean true opens a capability; the text 'true' or a 1 doesn't.
  const { allowed, reason } = fieldsOf(record.effective_capabilities?.[key]);
  if (allowed === true) return 'available';
  return reason === 'VERIFICATION_REQUIRED' ? 'afterApproval' : 'unavailable';
}

/**
 * Keys match by type as well as value, so a status held as the text '413' would miss the number
 * 413 and get the general message.
 */
const avatarRefusals = new Map<unknown, TextKey>([
  [413, 'passengerVerification.avatarTooLarge'],
  [415, 'passengerVerification.avatarUnsupported'],
  [409, 'passengerVerification.avatarRefreshRequired'],
]);

/**
 * Takes whatever was thrown; an error without a listed `avatarStatus`, such as the one for an
 * unread record, also gets the general message.
 */
export const avatarFailureKey = (error: unknown): TextKey =>
  avatarRefusals.get(fieldsOf(error).avatarStatus) ?? 'passengerVerification.avatarFailed';
