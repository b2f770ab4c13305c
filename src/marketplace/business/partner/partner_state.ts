import { profileReferenceActor } from '../../onboarding/roles/profile_reference';
import type { BusinessMembership } from '../business_records';
import type { PointPageState } from '../point_page/point_page';
import type { VenueRecord } from '../point_page/venue_record';
import type { EditSet } from './partner_edits';
import type { PartnerOnboardingRecord, PartnerStep, ReceivingInstruction, StepFields } from './partner_record';

export type PartnerState = PointPageState & {
  step: PartnerStep;
  record: PartnerOnboardingRecord | null;
  venue: VenueRecord | null;
  edits: EditSet;
  /** The revision that the edits were last aligned with. */
  baseRevision: number;
  /** What has been changed on this step since then; null while nothing is unsaved. */
  changed: StepFields | null;
  saved: boolean;
  /** Null until the step has read them. */
  members: BusinessMembership[] | null;
  instruction: ReceivingInstruction | null;
  account: string;
};

const NO_FIELDS: StepFields = {};

export const fieldsOnStep = ({ step, edits }: PartnerState): StepFields =>
  step === 'REVIEW' ? NO_FIELDS : edits[step];

export const isLocked = (state: PartnerState): boolean => state.writing || state.unresolved;

/** A newer record has arrived while edits were unsaved. */
export const hasConcurrentEdit = ({ record, changed, baseRevision }: PartnerState): boolean =>
  record !== null && changed !== null && record.revision !== baseRevision;

export function invitedAccount({ account }: PartnerState): string | null {
  const id = profileReferenceActor(account) ?? account.trim();
  return /^[a-f0-9-]{36}$/i.test(id) ? id : null;
}

export const recipientOf = ({ edits: { PAYMENT }, instruction }: PartnerState) => ({
  recipient_label: PAYMENT.proposed_recipient_label ?? instruction?.data.recipient_label ?? '',
  receiving_identifier: PAYMENT.proposed_receiving_identifier ?? instruction?.data.receiving_identifier ?? '',
});

export const isRecipientComplete = (state: PartnerState): boolean =>
  Object.values(recipientOf(state)).every((text) => text.trim()) && Boolean(state.record?.requirements?.currency_code);
