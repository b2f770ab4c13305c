/*
 * Draws the last step, which sums up the others and submits them. Each field step is listed with
 * its standing from the record, as a pressable row when a business look is present and as a plain
 * card otherwise. Below come the activation status with its blockers and the submit button. The
 * standings shown are those of the stored record, not of unsaved edits.
 */
import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { statusText } from '../../../ui_kit/format/status_text';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { SectionRow } from '../../point_page/section_row';
import { partnerPresentationText } from '../partner_copy';
import { awaitsSubmission, FIELD_STEPS, type FieldStep } from '../partner_record';
import { isLocked } from '../partner_state';
import { StepGaps, StepStanding } from './step_controls';
import type { StepView } from './step_view';

/**
 * The `Record` type makes a new field step fail to compile until it has an icon here.
 */
const ICONS: Record<FieldStep, OrvaIconName> = {
  BUSINESS: 'file-text',
  VENUE: 'store',
  PICKUP_HOURS: 'clock',
  STAFF: 'users-round',
  PAYMENT: 'wallet',
  FULFILLMENT: 'package',
};

/**
 * Submitting is disabled while the state is locked, and at revision 0, where nothing has been
 * stored yet. The `intent` string changes with the revision or the unresolved command, so two
 * different situations give two different strings.
 */
export function ReviewStep({ wizard, state, record, language, t }: StepView) {
  const look = useBusinessVisual();
  const nameOf = (step: FieldStep) => t(`kelvo.partner.step.${step}`);
  return (
    <>
      {FIELD_STEPS.map((step) => {
        // The standing may be missing for a step, in which case the row gets no subtitle. The row
        // puts the status into its subtitle and needs just the gaps as its body; the card has no
        // subtitle, so `StepStanding` draws both.
        const standing = record.steps[step];
        return look ? (
          <SectionRow
            key={step}
            icon={ICONS[step]}
            title={nameOf(step)}
            subtitle={standing && statusText(standing.status, t)}
            onPress={() => wizard.move(step)}
          >
            <StepGaps standing={standing} t={t} />
          </SectionRow>
        ) : (
          <Card key={step} title={nameOf(step)}>
            <StepStanding standing={standing} t={t} />
          </Card>
        );
      })}
      <BusinessAdvanced>
        <Status value={record.activation?.status} t={t} />
        <Blockers values={record.activation?.blockers} t={t} />
      </BusinessAdvanced>
      <Notice text={t('kelvo.partner.activationBoundary')} />
      <BusinessPrimaryAction
        active={awaitsSubmission(record)}
        heading={partnerPresentationText(language, 'status')}
        intent={JSON.stringify([record.revision, state.unresolved])}
      >
        <Button
          title={t('kelvo.partner.submit')}
          disabled={isLocked(state) || record.revision === 0}
          onPress={wizard.submit}
        />
      </BusinessPrimaryAction>
    </>
  );
}
