/*
 * Draws the staff page: the member list, the invitation field, the grant form and the history of
 * the open member. StaffWorkspace holds one store page and hands it down with the translator
 * through StaffContext. The components below read slices of its state and call its methods on a
 * press, and the store has the last word on whether an action goes ahead. The workspace also ties
 * the store to the host: it checks for held writes, guards against leaving with edits and scrolls
 * up to a refusal.
 */
import { useContext, useEffect, useMemo, useState } from 'react';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { normalizeProfileReference } from '../../onboarding/roles/profile_reference';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Value } from '../../ui_kit/controls/value';
import { businessCopy } from '../../ui_kit/copy/business_copy';
import { languageFromT } from '../../ui_kit/copy/language_from_t';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { isBusy, shownFailure, usePointPage } from '../point_page/point_page';
import { type BusinessPageProps, useLeaveGuard } from '../seller_page';
import { GrantForm } from './grant_form';
import { staffCopy } from './staff_copy';
import { createStaffPage, StaffContext, useStaff, useStaffState } from './staff_store';

function Members() {
  const { page, t } = useStaff();
  // May be absent. The invited notice takes its language from it, so without it an invited member
  // gets the ordinary status instead.
  const look = useBusinessVisual();
  // Opening is switched off over unsaved edits because the store's select would ignore the press
  // without a word.
  const { members, isOff } = useStaffState((state) => ({
    members: state.members,
    isOff: isBusy(state) || state.unsaved,
  }));
  // Members are null until they have been read, and then nothing is drawn.
  return members?.map((member) => (
    <Card key={member.id} title={t('kelvo.business.staff')}>
      {member.display_name ? <Value userText title={t('kelvo.partner.employee')} value={member.display_name} /> : null}
      {look && member.status === 'INVITED' ? (
        <Notice text={staffCopy(look.language, 'invited')} />
      ) : (
        <Status value={member.status} t={t} />
      )}
      <Value title={t('kelvo.membership')} value={member.role && businessCopy(languageFromT(t), member.role)} />
      <Button secondary title={t('kelvo.open')} disabled={isOff} onPress={() => page.select(member)} />
    </Card>
  ));
}

/**
 * The reference field appears only for a new invitation, as the person behind an existing
 * membership is not edited here. With a member open, a button leads back to a blank invitation.
 */
function Invitee() {
  const { page, t } = useStaff();
  // An unresolved write turns off the invite button but not the discard button: discarding clears
  // only the form, and the write stays unresolved.
  const { reference, isNew, unsaved, busy, pending } = useStaffState((state) => ({
    unsaved: state.unsaved,
    reference: state.editor.reference,
    isNew: state.open === null,
    busy: isBusy(state),
    pending: state.unresolved,
  }));
  return (
    <>
      {!isNew && (
        <Button
          secondary
          title={t('kelvo.business.invite')}
          disabled={busy || pending}
          onPress={page.beginInvitation}
        />
      )}
      {unsaved && <Button secondary title={t('kelvo.store.discard')} disabled={busy} onPress={page.discard} />}
      {isNew && (
        <>
          <Field
            title={t('kelvo.business.individualId')}
            value={reference}
            onChange={(typed) => page.edit({ reference: normalizeProfileReference(typed) })}
          />
          <Notice text={t('kelvo.business.profileReferenceHelp')} />
        </>
      )}
    </>
  );
}

/**
 * Filled by select and emptied together with the form, so the entries belong to the open member.
 * Revisions serve as keys and must not repeat within one history.
 */
function History() {
  const { t } = useStaff();
  return useStaffState((state) => state.history).map(({ revision, status, reason }) => (
    <Card key={revision} title={t('kelvo.history')}>
      <Status value={status} t={t} />
      <Value reason title={t('kelvo.reason')} value={reason} />
    </Card>
  ));
}

function Page({ business, language }: BusinessPageProps) {
  const { page, t } = useStaff();
  // While holdsReads is true the automatic read is blocked and the failure card offers no retry,
  // so a reload does not run over edits. A pending write takes away the retry too, but not the
  // automatic read. isEmpty needs a list that was read: null members do not count as nobody.
  const { error, pending, writing, isEmpty, holdsReads } = useStaffState((state) => ({
    error: shownFailure(state),
    pending: state.unresolved,
    writing: state.writing,
    isEmpty: state.members?.length === 0,
    holdsReads: isBusy(state) || state.unsaved,
  }));
  // Fields are locked during a write only, so typing can go on while the list is being read.
  return (
    <FieldsLocked value={writing}>
      <BusinessForm title={t('kelvo.business.staff')}>
        <BusinessAdvanced>
          <BusinessDetails title={t('kelvo.business.staff')} identity={business.id}>
            <Notice text={t('kelvo.business.staffBoundary')} />
          </BusinessDetails>
        </BusinessAdvanced>
        {error ? (
          <Failure
            error={error}
            language={language}
            t={t}
            onRead={holdsReads || pending ? undefined : page.readAgain}
          />
        ) : null}
        {pending && <Notice text={t('kelvo.pendingIntent')} />}
        <AutomaticRead onRead={page.load} blocked={holdsReads} />
        {isEmpty && !error && <Notice text={staffCopy(language, 'nobody')} />}
        <Members />
        <Invitee />
        <GrantForm />
        <BusinessAdvanced>
          <History />
        </BusinessAdvanced>
      </BusinessForm>
    </FieldsLocked>
  );
}

export function StaffWorkspace({ onUnsettled, ...host }: BusinessPageProps & { onUnsettled: () => unknown }) {
  // refreshVersion serves purely as a trigger: when it changes, the page asks again whether a
  // write is still held.
  const { api, business, t, refreshVersion, registerLeaveGuard } = host;
  // Kept for the life of the mount. A later change of api, business or onUnsettled does not reach
  // this page, so another business needs a new mount.
  const [page] = useState(() => createStaffPage(api, business, onUnsettled));
  // Memoised because a new object on each render would make every consumer of the context render
  // again.
  const staff = useMemo(() => ({ page, t }), [page, t]);
  usePointPage(page, true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the host reads after it has settled a write.
  useEffect(() => void page.notePending(), [page, refreshVersion]);
  // mayLeave raises the refusal itself, so an attempt to leave that is turned down also shows its
  // reason.
  useLeaveGuard(registerLeaveGuard, async () => page.mayLeave());

  const scrollToTop = useContext(FrameScrollContext);
  // Compares the count and not the failure, so meeting the same refusal twice scrolls twice. What
  // subscribe returns becomes the cleanup of the effect.
  useEffect(
    () => page.store.subscribe((now, before) => now.refusals > before.refusals && scrollToTop?.()),
    [page, scrollToTop],
  );
  return (
    <StaffContext value={staff}>
      <Page {...host} />
    </StaffContext>
  );
}
