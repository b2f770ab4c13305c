/*
 * Draws the step for the details of the business: fixed text fields, further fields the record's
 * requirements ask for, the responsible people and the documents. Values come from `fields`, and
 * edits go back through `wizard.change`, mostly by way of `StepText`. The member toggles depend on
 * `state.members`, which is null until the step's own read has answered.
 */
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { Value } from '../../../ui_kit/controls/value';
import { BusinessDetails } from '../../../ui_kit/looks/business/business_groups';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { switched } from '../partner_edits';
import { Documents, StepText } from './step_controls';
import type { StepView } from './step_view';

export function BusinessStep(view: StepView) {
  const { wizard, state, record, fields, t } = view;
  // Both are replaced as a whole on each edit, so the handlers must carry the old entries along.
  // With `{ a: '1' }` held, typing "2" into field `b` sends `{ a: '1', b: '2' }`; sending `b`
  // alone would lose `a`.
  const { governed_fields: governed, responsible_user_ids: responsible } = fields;
  // DOCUMENT requirements are left out here because `Documents` makes attach buttons of them.
  const asked = record.requirements?.fields.filter(({ kind }) => kind === 'TEXT') ?? [];
  // An empty display name falls back to the unknown text as well, as does a responsible person who
  // is missing from the members. Toggles are offered for ACTIVE members with a user id, yet the
  // line above them still names the others held.
  const nameOf = (person: string) =>
    state.members?.find(({ user_id }) => user_id === person)?.display_name || t('kelvo.unknown');
  return (
    <>
      <StepText view={view} name="legal_name" textKey="kelvo.partner.legalName" />
      <StepText view={view} name="display_name" textKey="kelvo.partner.displayName" />
      <StepText view={view} name="contact_phone" textKey="kelvo.partner.contactPhone" />
      <StepText view={view} name="contact_email" textKey="kelvo.partner.contactEmail" />
      <BusinessAdvanced>
        <Notice text={t('kelvo.partner.governedFields')} />
      </BusinessAdvanced>
      {!record.requirements?.configured && <Notice text={t('kelvo.partner.policyMissing')} />}
      {asked.map(({ key, label, required }) => (
        <Field
          key={key}
          title={required ? `${label} · ${t('kelvo.partner.required')}` : label}
          value={governed?.[key]}
          onChange={(text) => wizard.change({ governed_fields: { ...governed, [key]: text } })}
        />
      ))}
      <BusinessAdvanced>
        <Value title={t('kelvo.partner.responsible')} value={responsible?.map(nameOf).join(', ')} />
        {state.members?.map(({ id, user_id, status }) =>
          status === 'ACTIVE' && user_id ? (
            <Toggle
              key={id}
              title={`${t('kelvo.partner.responsible')} · ${nameOf(user_id)}`}
              value={responsible?.includes(user_id)}
              onChange={(isOn) => wizard.change({ responsible_user_ids: switched(responsible, user_id, isOn) })}
            />
          ) : null,
        )}
      </BusinessAdvanced>
      <BusinessDetails title={t('kelvo.partner.document')} identity={wizard.point.id}>
        <Documents view={view} step="BUSINESS" />
      </BusinessDetails>
    </>
  );
}
