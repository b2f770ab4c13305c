/*
 * Draws the ways between the partner steps: a progress strip, a menu and the buttons at the foot
 * of a step. The components keep no state of their own; they read the wizard's state and call its
 * move, save and advance. PARTNER_STEPS decides the numbering and what is previous or next. Moving
 * is barred by a running write alone, while saving also waits for an unresolved reply or an
 * unmerged concurrent edit.
 */
import { StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import { BusinessMenu } from '../../ui_kit/looks/business/business_groups';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { partnerPresentationText } from './partner_copy';
import { awaitsSubmission, PARTNER_STEPS } from './partner_record';
import { hasConcurrentEdit, isLocked } from './partner_state';
import type { StepView } from './steps/step_view';

type Props = Pick<StepView, 'wizard' | 'state' | 't'>;

export function Progress({ state: { step }, t }: Omit<Props, 'wizard'>) {
  if (!useBusinessVisual() || step === 'REVIEW') return null;
  // Three parts stand for seven steps: BUSINESS marks one, and VENUE to FULFILLMENT mark two,
  // since REVIEW has returned above.
  const reached = step === 'BUSINESS' ? 1 : 2;
  return (
    <View style={styles.progress}>
      {['BUSINESS', 'VENUE', 'REVIEW'].map((part, at) => (
        <View key={part} style={[styles.part, at < reached && styles.reached]}>
          <OrvaText style={businessStyles.label}>{t(`kelvo.partner.step.${part}`)}</OrvaText>
        </View>
      ))}
    </View>
  );
}

/**
 * The buttons are barred by writing and not by isLocked, so after a lost reply the person can
 * still change steps.
 */
export function StepMenu({ wizard, state, t }: Props) {
  return (
    <BusinessAdvanced>
      <BusinessMenu>
        {PARTNER_STEPS.map((step, at) => (
          <Button
            key={step}
            title={`${at + 1}. ${t(`kelvo.partner.step.${step}`)}`}
            checked={step === state.step}
            disabled={state.writing}
            onPress={() => wizard.move(step)}
          />
        ))}
      </BusinessMenu>
    </BusinessAdvanced>
  );
}

export function StepNavigation({ wizard, state, record, language, t }: StepView) {
  const look = useBusinessVisual();
  const { step, baseRevision, edits, unresolved, writing } = state;
  const at = PARTNER_STEPS.indexOf(step);
  // An index outside the array gives undefined, which hides the button: BUSINESS looks up -1 and
  // has no previous, REVIEW looks up 7 and has no next.
  const [previous, next] = [PARTNER_STEPS[at - 1], PARTNER_STEPS[at + 1]];
  const cannotSave = isLocked(state) || hasConcurrentEdit(state);
  // On REVIEW the main action leads back to BUSINESS, and it is left out once the application
  // awaits submission. Its intent string changes with the step, either revision, the edits or the
  // unresolved flag.
  return (
    <>
      <BusinessAdvanced>
        {next && <Button title={t('kelvo.partner.saveStep')} disabled={cannotSave} onPress={wizard.save} />}
        <VisibleActions>
          {previous && (
            <Button secondary title={t('kelvo.previous')} disabled={writing} onPress={() => wizard.move(previous)} />
          )}
          {next && (
            <Button title={t('kelvo.partner.next')} disabled={cannotSave} onPress={() => wizard.advance(next)} />
          )}
        </VisibleActions>
      </BusinessAdvanced>
      {look && (next || !awaitsSubmission(record)) && (
        <BusinessPrimaryAction
          heading={partnerPresentationText(language, next ? 'application' : 'status')}
          intent={JSON.stringify([step, record.revision, baseRevision, edits, unresolved])}
        >
          <Button
            title={partnerPresentationText(language, next ? 'saveNext' : 'continueFill')}
            disabled={next ? cannotSave : writing}
            onPress={() => wizard.advance(next ?? 'BUSINESS')}
          />
        </BusinessPrimaryAction>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  progress: { flexDirection: 'row', gap: 8, marginVertical: 6 },
  part: { flex: 1, paddingTop: 6, borderTopWidth: 4, borderColor: orvaColors.border },
  reached: { borderColor: orvaColors.accent },
});
