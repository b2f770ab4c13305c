/*
 * Holds what the buyer has entered about who receives the order, judges it and turns it into the
 * part sent with the confirmation. An order for the buyer is valid whatever the other fields hold,
 * and adds nothing.
 */
import { bareNumber } from '../../../toolkit/copied_number';

/** Texts stand as typed; they are trimmed only when judged and sent. */
export type RecipientEntry = {
  kind: 'SELF' | 'THIRD_PARTY';
  name: string;
  phone: string;
  timing: string;
  payer: 'ORDERER' | 'RECIPIENT';
};

export const initialRecipient: RecipientEntry = { kind: 'SELF', name: '', phone: '', timing: '', payer: 'ORDERER' };

/**
 * Takes a plus and 8 to 15 digits, the first not zero: +12345678 passes, +1234567 doesn't.
 */
export const isInternationalPhone = (phone: string): boolean => /^\+[1-9][0-9]{7,14}$/.test(bareNumber(phone));

const isFilled = (text: string, longest: number) => text.trim() !== '' && text.trim().length <= longest;

export const recipientValid = ({ kind, name, phone, timing }: RecipientEntry): boolean =>
  kind === 'SELF' || (isFilled(name, 100) && isInternationalPhone(phone) && isFilled(timing, 500));

/** What the recipient adds to the confirmation of a basket. */
export function recipientConfirmation(entry: RecipientEntry, isMultiVenue: boolean) {
  if (entry.kind === 'SELF') return {};
  // Even complete details are refused for a basket of one venue.
  if (!recipientValid(entry) || !isMultiVenue) throw new Error('KELVO_RECIPIENT_DETAILS_REQUIRED');
  const { name, phone, timing, payer } = entry;
  return { recipient_details: { name: name.trim(), phone: bareNumber(phone), timing_context: timing.trim(), payer } };
}
