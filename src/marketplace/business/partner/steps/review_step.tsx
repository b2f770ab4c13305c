import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { SectionRow } from '../../point_page/section_row';
import { FIELD_STEPS, type FieldStep } from '../partner_record';
import { isLocked } from '../partner_state';
import { StepStanding } from './step_controls';
import type { StepView } from './step_view';

const ROWS: [FieldStep, OrvaIconName][] = [
  ['BUSINESS', 'file-text'],
  ['VENUE', 'clock'],
  ['STAFF', 'users-round'],
  ['PAYMENT', 'wallet'],
  ['FULFILLMENT', 'package'],
];

export function ReviewStep({ wizard, state, record, t }: StepView) {
  const look = useBusinessVisual();
  const nameOf = (step: FieldStep) => t(`kelvo.partner.step.${step}`);
  return (
    <>
      {look &&
        ROWS.map(([step, icon]) => (
          <SectionRow
            key={step}
            icon={icon}
            title={nameOf(step)}
            subtitle={nameOf(step)}
            onPress={() => wizard.move(step)}
          />
        ))}
      <BusinessAdvanced>
        {FIELD_STEPS.map((step) => (
          <Card key={step} title={nameOf(step)}>
            <StepStanding standing={record.steps[step]} t={t} />
          </Card>
        ))}
        <Status value={record.activation?.status} t={t} />
        <Blockers values={record.activation?.blockers} t={t} />
        <Notice text={t('kelvo.partner.activationBoundary')} />
        <Button
          title={t('kelvo.partner.submit')}
          disabled={isLocked(state) || record.revision === 0}
          onPress={wizard.submit}
        />
      </BusinessAdvanced>
    </>
  );
}
