/*
 * Draws the step that chooses which members work at this point and what they are responsible for.
 * Authorisation and duties are edits of the step and wait for its save. An invitation is
 * different: the account is kept in the store beside the edits, and the button sends it at once.
 */
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import type { BusinessMembership } from '../../business_records';
import { authorization, isEligibleEmployee, RESPONSIBILITIES, responsibilitiesOf, switched } from '../partner_edits';
import { invitedAccount, isLocked } from '../partner_state';
import type { StepView } from './step_view';

/**
 * One member's card. The duties appear after the member is authorised, and a missing
 * `membership_ids` list counts as not authorised.
 */
function Employee({ view: { wizard, fields, t }, member }: { view: StepView; member: BusinessMembership }) {
  const isAuthorized = fields.membership_ids?.includes(member.id);
  const held = responsibilitiesOf(fields, member.id);
  // Replaces one member's duties and carries the others along. With `{ m1: ['x'] }` held, giving
  // m2 the duty y sends `{ m1: ['x'], m2: ['y'] }`.
  const hold = (list: string[]) =>
    wizard.change({ internal_responsibilities: { ...fields.internal_responsibilities, [member.id]: list } });
  return (
    <Card title={`${t('kelvo.partner.employee')} · ${member.display_name || member.user_id}`}>
      <Toggle
        title={t('kelvo.partner.authorizeHere')}
        value={isAuthorized}
        onChange={(isOn) => wizard.change(authorization(fields, member.id, isOn))}
      />
      {isAuthorized &&
        RESPONSIBILITIES.map((duty) => (
          <Toggle
            key={duty}
            title={t(`kelvo.partner.role.${duty}`)}
            value={held.includes(duty)}
            onChange={(isOn) => hold(switched(held, duty, isOn))}
          />
        ))}
    </Card>
  );
}

export function StaffStep(view: StepView) {
  const { wizard, state, t } = view;
  // Stays undefined until the members have been read, so the notice about having no staff appears
  // for a list that was read and came out empty, not while loading. The account field writes with
  // `wizard.set` rather than `change`: a typed account is no unsaved edit and does not trigger a
  // save on leaving.
  const employees = state.members?.filter((member) => isEligibleEmployee(member, wizard.point));
  return (
    <>
      <Notice text={t('kelvo.work.employeeSeparate')} />
      {employees?.map((member) => (
        <Employee key={member.id} view={view} member={member} />
      ))}
      {employees?.length === 0 && <Notice text={t('kelvo.partner.noStaff')} />}
      <Field
        title={t('kelvo.partner.individualAccount')}
        value={state.account}
        onChange={(account) => wizard.set({ account })}
      />
      <Button
        secondary
        title={t('kelvo.partner.invite')}
        disabled={isLocked(state) || !invitedAccount(state)}
        onPress={wizard.invite}
      />
      <Notice text={t('kelvo.partner.invitationBoundary')} />
    </>
  );
}
