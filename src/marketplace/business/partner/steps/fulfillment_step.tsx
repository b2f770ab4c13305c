/*
 * Draws the step about preparing and handing over orders. Its switches and texts are bound by
 * field name, so each edit goes straight into the wizard's changes for the present step, and
 * nothing is sent until that step is saved.
 */
import { Notice } from '../../../ui_kit/controls/notice';
import { StepSwitch, StepText } from './step_controls';
import type { StepView } from './step_view';

export function FulfillmentStep(view: StepView) {
  return (
    <>
      <StepSwitch view={view} name="supports_accept_decline" textKey="kelvo.partner.acceptDecline" />
      <StepSwitch view={view} name="prepare_before_courier" textKey="kelvo.partner.prepareFirst" />
      <StepSwitch view={view} name="general_handoff_photo_required" textKey="kelvo.partner.generalPhoto" />
      <StepText view={view} name="packaging_instructions" textKey="kelvo.partner.packaging" multiline />
      <StepText view={view} name="handoff_instructions" textKey="kelvo.partner.handoffInstructions" multiline />
      <Notice text={view.t('kelvo.partner.policyTerms')} />
    </>
  );
}
