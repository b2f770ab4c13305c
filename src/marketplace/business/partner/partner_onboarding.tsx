/*
 * Puts the partner onboarding of one trading point on the screen. PartnerOnboarding makes the
 * wizard, subscribes to its store and hands both down; Step picks the body for the current step
 * and frames it with notices, the lock and the navigation. Edits go from a body to the wizard and
 * come back as new state. The step is drawn once a record has been read; until then a loading
 * notice or a failure is shown, with the menu already in place.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { Button } from '../../ui_kit/controls/button';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { shownFailure, usePointPage, useScrollToTop } from '../point_page/point_page';
import { UnknownResult } from '../point_page/unknown_result';
import { type PointPageProps, useLeaveGuard } from '../seller_page';
import { Progress, StepMenu, StepNavigation } from './partner_navigation';
import type { PartnerStep } from './partner_record';
import { fieldsOnStep, hasConcurrentEdit, isLocked } from './partner_state';
import { createPartnerWizard } from './partner_wizard';
import { BusinessStep } from './steps/business_step';
import { FulfillmentStep } from './steps/fulfillment_step';
import { PaymentStep } from './steps/payment_step';
import { PickupHoursStep } from './steps/pickup_hours_step';
import { ReviewStep } from './steps/review_step';
import { StaffStep } from './steps/staff_step';
import { StepStanding } from './steps/step_controls';
import type { StepView } from './steps/step_view';
import { VenueStep } from './steps/venue_step';

/**
 * The Record type makes the compiler ask for a body for each step, so one added to PARTNER_STEPS
 * fails the type check until it has an entry here.
 */
const BODIES: Record<PartnerStep, ComponentType<StepView>> = {
  BUSINESS: BusinessStep,
  VENUE: VenueStep,
  PICKUP_HOURS: PickupHoursStep,
  STAFF: StaffStep,
  PAYMENT: PaymentStep,
  FULFILLMENT: FulfillmentStep,
  REVIEW: ReviewStep,
};

function Step(view: StepView) {
  const { wizard, state, record, t } = view;
  // Each step has a component of its own, so a change of step unmounts the old body with its local
  // state. Whatever must outlive that belongs in the wizard's store.
  const Body = BODIES[state.step];
  const standing = record.steps[state.step];
  // True during a write and while its outcome is unknown. Discard and merge below wait for writing
  // alone, so edits can still be dropped after a lost reply.
  const locked = isLocked(state);
  return (
    <>
      {standing && (
        <BusinessAdvanced>
          <StepStanding standing={standing} t={t} />
        </BusinessAdvanced>
      )}
      {state.changed && <Notice text={t('kelvo.partner.unsaved')} />}
      {state.saved && <Notice text={t('kelvo.partner.saved')} />}
      {hasConcurrentEdit(state) && (
        <>
          <Notice text={t('kelvo.partner.concurrentEdit')} />
          <Button
            secondary
            title={t('kelvo.partner.mergeEdits')}
            disabled={state.writing}
            onPress={wizard.mergeEdits}
          />
        </>
      )}
      <View collapsable={false} style={locked && styles.untouchable}>
        <FieldsLocked value={locked}>
          <Body {...view} />
        </FieldsLocked>
      </View>
      {state.changed && (
        <Button secondary title={t('kelvo.store.discard')} disabled={state.writing} onPress={wizard.discard} />
      )}
      <StepNavigation {...view} />
    </>
  );
}

/** The seven steps that make a trading point a partner's. Its host starts a new one for another point or person. */
export function PartnerOnboarding(props: PointPageProps) {
  const { business, point, enabled, refreshVersion, language, t } = props;
  // The function runs on the first render only, so later renders keep this wizard with its unsaved
  // edits, and changed props do not make another.
  const [wizard] = useState(() => createPartnerWizard(props));
  const state = useStore(wizard.store);
  const { record, step, writing } = state;
  const failure = shownFailure(state);
  usePointPage(wizard, enabled, refreshVersion);
  useScrollToTop(step, state.refusals);
  // mayLeave does more than answer: it tries to save unsaved changes, and gives false when they
  // cannot be saved, as while an earlier save is unresolved.
  useLeaveGuard(props.registerLeaveGuard, wizard.mayLeave);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step reads what it shows.
  useEffect(() => {
    // Runs again when the step changes or the page becomes enabled, because members and the
    // payment instruction are not part of the record and are read for the step that shows them.
    if (enabled) void wizard.readStep();
  }, [wizard, enabled, step]);
  // While a write is unresolved, Failure gets no read action.
  return (
    <BusinessForm title={t('kelvo.partner.title')}>
      <BusinessAdvanced>
        <Value title={t('kelvo.businessName')} value={business.name} userText />
        <Value title={t('kelvo.point')} value={point.label} userText />
        <BusinessDetails title={t('kelvo.partner.activationBoundary')} identity={point.id}>
          <Notice text={t('kelvo.partner.branchBoundary')} />
          <Notice text={t('kelvo.partner.staffFinancing')} />
        </BusinessDetails>
      </BusinessAdvanced>
      <Progress state={state} t={t} />
      {writing && <ActivityIndicator aria-label={t('kelvo.loading')} color={orvaColors.accent} />}
      {failure ? (
        <Failure error={failure} language={language} t={t} onRead={state.unresolved ? undefined : wizard.readAgain} />
      ) : null}
      <UnknownResult api={props.api} page={wizard} state={state} language={language} t={t} />
      {!record && !failure && <Notice text={t('kelvo.loading')} />}
      <StepMenu wizard={wizard} state={state} t={t} />
      {record && (
        <Step wizard={wizard} state={state} language={language} t={t} record={record} fields={fieldsOnStep(state)} />
      )}
      <AutomaticRead onRead={wizard.refresh} blocked={writing} />
    </BusinessForm>
  );
}

/**
 * Neither the View nor anything inside it takes touches then, which also covers a control that
 * does not heed FieldsLocked.
 */
const styles = StyleSheet.create({ untouchable: { pointerEvents: 'none' } });
