/*
 * Mounts the venue page of a seller's point: it makes one page object, follows its store and hands
 * page, state and workspace to the sections. The hooks tie that object to reading, scrolling and
 * the guard against leaving. Sections appear once a workspace has been read, and their fields are
 * locked while a write runs or its result is unresolved. With a look the menu switches between
 * sections; without one all sections are drawn together.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { BusinessMenu } from '../../ui_kit/looks/business/business_groups';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { isBusy, shownFailure, usePointPage, useScrollToTop } from '../point_page/point_page';
import { UnknownResult } from '../point_page/unknown_result';
import { useLeaveGuard } from '../seller_page';
import { BusinessVenue } from './business_venue';
import { PlainVenue } from './plain_venue';
import { createVenuePage, isUnsaved, type VenueSection } from './venue_page';
import type { VenueProps } from './venue_parts';

function OpenVenue(props: VenueProps) {
  const { canPayments, enabled, refreshVersion, language, t } = props;
  const look = useBusinessVisual();
  // The initializer runs once per mount, so the page keeps the api, business and point of the
  // first draw. Props that change later don't reach it.
  const [page] = useState(() => createVenuePage(props));
  const state = useStore(page.store);
  const { workspace } = state;
  const failure = shownFailure(state);
  usePointPage(page, enabled, refreshVersion);
  useScrollToTop(state.section, state.refusals);
  useLeaveGuard(props.registerLeaveGuard, page.mayLeave);
  const { registerEditor } = props;
  const isDeeper = look !== null && state.section !== 'summary';
  useEffect(() => {
    // While a look shows a section other than the summary, the parent holds a callback that leads
    // back to the summary. The cleanup takes it back on return or unmount, so the parent isn't
    // left with a callback to a page that is gone.
    if (!isDeeper) return;
    registerEditor(() => page.openSection('summary'));
    return () => registerEditor(null);
  }, [registerEditor, isDeeper, page]);
  const opens = (section: VenueSection) => ({
    checked: section === state.section,
    // `openSection` also ends the buyer's view when the summary is left. The plain page keeps that
    // view, since there the section merely marks the menu's checked entry.
    onPress: () => (look ? page.openSection(section) : page.set({ section, failure: null })),
  });
  const menu = (
    <BusinessAdvanced>
      <BusinessMenu>
        <Button title={t('kelvo.store.myVenue')} {...opens('summary')} />
        {workspace?.can_propose && <Button title={t('kelvo.store.proposeCorrection')} {...opens('correction')} />}
        {canPayments && <Button title={t('kelvo.store.paymentSetup')} {...opens('payment')} />}
      </BusinessMenu>
    </BusinessAdvanced>
  );
  const Sections = look ? BusinessVenue : PlainVenue;
  // A failure offers another read only with no unsent edits and no unresolved result. The menu
  // comes first when there is a look, even before the workspace is there; the plain page waits for
  // the workspace.
  return (
    <BusinessForm title={t('kelvo.store.myVenue')}>
      {look && menu}
      {isBusy(state) && <Notice text={t('kelvo.loading')} />}
      {failure ? (
        <Failure
          error={failure}
          language={language}
          t={t}
          onRead={isUnsaved(state) || state.unresolved ? undefined : page.readAgain}
        />
      ) : null}
      <UnknownResult api={props.api} page={page} state={state} language={language} t={t} />
      <AutomaticRead onRead={page.load} blocked={isBusy(state) || isUnsaved(state)} />
      {!look && workspace && menu}
      {workspace && (
        <FieldsLocked value={state.writing || state.unresolved}>
          <Sections {...props} page={page} state={state} workspace={workspace} />
        </FieldsLocked>
      )}
    </BusinessForm>
  );
}

/** A point's published facts, their correction and its ways of payment. Other rights start it afresh. */
export function SellerVenueWorkspace(props: VenueProps) {
  // `createVenuePage` takes `canPayments` once, so a change needs a new instance. When the key
  // goes from 'false' to 'true', React unmounts the old page, and its unsent edits go with it.
  return <OpenVenue key={String(props.canPayments)} {...props} />;
}
