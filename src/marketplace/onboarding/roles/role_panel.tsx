/*
 * Offers the roles that fit the page's context and draws the application of the chosen one. The
 * panel prepares its parts once, such as status, review, place and evidence, and each look then
 * arranges them in its own order and leaves some out. Edits go to page.editRole and are read back
 * from state.roleForm, while status, review and blockers come from the current application. Only
 * the plain look has save and submit buttons here.
 */
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { maySaveRole, maySubmitRole, saveRoleDraft, submitRole } from '../page/role_writes';
import { RoleEvidence } from '../panels/evidence_panels';
import { Instant } from '../panels/instant';
import type { ProfileView } from '../panels/profile_view';
import { applicationState, currentApplication } from '../records/role_form';
import { businessPersonText } from './business_person_copy';
import { BusinessPersonLead, BusinessPersonLegal } from './business_person_views';
import { CourierForm } from './courier_form';
import { PersonFold } from './person_fold';
import type { PersonProps } from './person_look';
import { workPersonLegalText, workPersonNoCarText } from './work_person_copy';
import { WorkPlace } from './work_place';

/**
 * Offered when the context is SELLER. Each code is also the end of a title's key, so a new role
 * needs a text under och. as well.
 */
const SELLER_ROLES = ['BUSINESS_REPRESENTATIVE', 'STAFF_HELPER'];
/**
 * Offered in every context other than SELLER.
 */
const WORK_ROLES = ['COURIER'];

/**
 * A press only reports the role to the page; the checked button follows state.role. There is no
 * button to go back to no role.
 */
export function RoleChoice({ page, state, t }: ProfileView) {
  return (
    <Card title={t('och.role')}>
      <Notice text={t('och.independent')} />
      {(page.context === 'SELLER' ? SELLER_ROLES : WORK_ROLES).map((role) => (
        <Button
          key={role}
          title={t(`och.${role}`)}
          checked={role === state.role}
          onPress={() => page.selectRole(role)}
        />
      ))}
    </Card>
  );
}

/** The selected role's application. In the business and the work look the page's footer saves and submits it. */
export function RolePanel({ view, look }: PersonProps) {
  const { page, state, t, language } = view;
  const { role, roleForm } = state;
  // There may be no application yet, so what is read from it below has to cope with undefined.
  const application = currentApplication(state);
  // The data is read leniently, field by field, instead of being taken for a known shape.
  const { valid_until, review_reason } = fieldsOf(application?.data);
  // Spread into each look's own control, so the looks differ in the wording of the declaration but
  // write the same field.
  const legal = {
    value: roleForm.legal_capacity_declared,
    onChange: (legal_capacity_declared: boolean) => page.editRole({ legal_capacity_declared }),
  };
  // Left out of the business look, whose header already shows the status.
  const status = <Value title={t('och.role')} value={applicationState(application, t)} />;
  // The reason is drawn only when the application carries one, so an application without it leaves
  // no empty row.
  const review = (
    <>
      <Instant title={t('och.validUntil')} at={textOf(valid_until)} language={language} />
      {review_reason ? <Value title={t('och.reviewReason')} value={review_reason} userText /> : null}
    </>
  );
  const blockers = <Blockers values={application?.blockers} t={t} />;
  const place = <WorkPlace view={view} look={look} />;
  // Null for the other roles. The work and the plain look put a notice in its place by `??`, and
  // the business look draws nothing there.
  const courier = role === 'COURIER' ? <CourierForm view={view} look={look} /> : null;
  const evidence = <RoleEvidence {...view} />;

  // The evidence is folded, while the blockers stay outside the fold so that they are seen without
  // opening it.
  if (look === 'business') {
    return (
      <>
        <BusinessPersonLead language={language} helper={role === 'STAFF_HELPER'} />
        {review}
        {place}
        <BusinessPersonLegal language={language} {...legal} />
        {courier}
        <PersonFold icon="file-text" title={businessPersonText(language, 'evidence')}>
          {evidence}
        </PersonFold>
        {blockers}
      </>
    );
  }
  // Status and review share a card at the top. The evidence is folded here too, with the blockers
  // below it.
  if (look === 'work') {
    return (
      <>
        <Card>
          {status}
          {review}
        </Card>
        {place}
        <Toggle title={workPersonLegalText(language)} {...legal} />
        {courier ?? <Notice text={workPersonNoCarText(language)} />}
        <PersonFold icon="file-text" title={t('och.evidence.PERSON_DOCUMENT')}>
          {evidence}
        </PersonFold>
        {blockers}
      </>
    );
  }
  // The only look that edits handling_notes. Saving and submitting are separate steps with
  // separate conditions, and the evidence stands between their buttons, in the order in which a
  // person works through them.
  return (
    <Card title={t(`och.${role}`)}>
      {status}
      {review}
      {blockers}
      {place}
      <Toggle title={t('och.legal')} {...legal} />
      <Field
        title={t('och.handling')}
        multiline
        value={roleForm.handling_notes}
        onChange={(handling_notes) => page.editRole({ handling_notes })}
      />
      {courier ?? <Notice text={t('och.noCar')} />}
      <Button title={t('och.save')} disabled={!maySaveRole(state)} onPress={() => saveRoleDraft(page)} />
      {evidence}
      <Button title={t('och.submit')} disabled={!maySubmitRole(state)} onPress={() => submitRole(page)} />
    </Card>
  );
}
