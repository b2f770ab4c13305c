/*
 * Defines the one set of props handed to the step bodies, so that they can pass the whole view on
 * to shared controls.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import type { PartnerOnboardingRecord, StepFields } from '../partner_record';
import type { PartnerState } from '../partner_state';
import type { PartnerWizard } from '../partner_wizard';

/** What the body of a step draws from. */
export type StepView = {
  wizard: PartnerWizard;
  state: PartnerState;
  record: PartnerOnboardingRecord;
  /**
   * Values to draw; edits go through `wizard.change`, not into this object.
   */
  fields: StepFields;
  language: AppLanguage;
  t: Translate;
};
