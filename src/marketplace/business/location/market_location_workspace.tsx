/*
 * Shows a point's location in its market: what is published now, the proposal with its history,
 * and the editor. One draft page object feeds all the parts through a shared `view`, and their
 * buttons call back into it. The market's time zone comes with the list read and decides whether
 * dates can be entered and saved. While a published location is on screen, it is read again when
 * its validity is due to change.
 */
import { useEffect } from 'react';
import { venueName } from '../../discovery/places/commerce_search';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { businessDate } from '../../ui_kit/format/business_dates';
import { codeText } from '../../ui_kit/format/status_text';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { displayName } from '../business_records';
import { awaitsSending, isBlocked } from '../drafts/draft_page';
import { Pager, Reason, RevisionCards } from '../drafts/draft_parts';
import { scopeKey, useDraftPage } from '../drafts/use_draft_page';
import type { PointPageProps } from '../seller_page';
import { LocationEditor, type LocationView } from './location_editor';
import { createLocationPage, type LocationPage, type LocationState, subjectOf } from './location_page';
import { type CurrentLocation, type Participation, resyncDelay } from './participation';

const STATES = 'kelvo.location.state.';

/**
 * Shows the location as the server last reported it, apart from the proposal below, which may
 * differ from it. An empty label counts as not published.
 */
function Published({
  page,
  id,
  location,
  zone,
  t,
  language,
}: LocationView & { id: string; location: CurrentLocation }) {
  const { point_label, valid_until, blockers, next_validity_boundary, server_time, placement_revision } = location;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another placement is waited for afresh.
  useEffect(() => {
    // A fresh reply brings a new server time or boundary, which runs this effect again and sets
    // the next timer. After a failed read the stale location has no boundary, so the delay is null
    // and the waiting ends.
    const delay = resyncDelay(next_validity_boundary, server_time);
    // The returned function calls off the old timer before the next is set, and on unmount.
    return delay === null ? undefined : page.resyncAfter(id, delay);
  }, [page, id, next_validity_boundary, server_time, placement_revision]);
  return (
    <>
      <Value title={t('kelvo.location.current')} value={point_label || t('kelvo.location.notPublished')} userText />
      <Value title={t('kelvo.location.status')} value={codeText(t, STATES, location.state)} />
      {valid_until ? (
        <Value title={t('kelvo.location.until')} value={businessDate(valid_until, language, zone)} />
      ) : null}
      {blockers.length > 0 && <Blockers values={blockers} t={t} />}
    </>
  );
}

/**
 * Submitting is offered in the state DRAFT alone. It is disabled while `dirty`, because a submit
 * names the saved revision and would leave the edits out. Turning the history waits for the same
 * reason to clear: the edits have to be saved or discarded first.
 */
function Proposal({ page, state, proposal, t, language }: LocationView & { proposal: Participation }) {
  const { busy, dirty } = state;
  const words = { t, language };
  return (
    <>
      <Value title={t('kelvo.location.status')} value={codeText(t, STATES, proposal.state)} />
      <Reason {...words} reason={proposal.reason} />
      {proposal.state === 'DRAFT' && (
        <BusinessPrimaryAction active={awaitsSending(state)} intent={String(proposal.current_revision)}>
          <Button title={t('kelvo.place.submit')} disabled={isBlocked(state) || dirty} onPress={page.submit} />
        </BusinessPrimaryAction>
      )}
      <RevisionCards {...words} state={state} prefix={STATES} disabled={busy || dirty} onTurn={page.turnHistory} />
    </>
  );
}

function Page(props: PointPageProps) {
  const { t, language, point } = props;
  // `props` serves twice: as the hook's page props and as the scope, with its `point`, from which
  // the page is created.
  const { page, state, recovery } = useDraftPage<LocationState, LocationPage>(props, () => createLocationPage(props));
  const { record, draftId, market, busy, dirty } = state;
  // Undefined until the market has been read, and possibly missing after that. Without a zone no
  // validity window can be built, so a new draft can't be started and Save stays disabled.
  const zone = market?.venue_facts?.operating_timezone;
  const view = { page, state, zone, t, language };
  const label = displayName(point, language, t);
  const noZone = t('kelvo.location.timezoneMissing');
  // An empty `draftId` offers the button for a new location. Once there is an id the editor takes
  // its place, until the record is SUBMITTED; from then on the proposal shows without a form. The
  // missing zone is announced only when no work is running, so the notice doesn't appear in the
  // middle of a read.
  return (
    <BusinessForm title={t('kelvo.location.title')}>
      <BusinessAdvanced>
        <BusinessDetails title={t('kelvo.location.current')} identity={point.id}>
          <Notice text={t('kelvo.location.boundary')} />
        </BusinessDetails>
        <BusinessDetails title={label} identity={point.id}>
          <Value title={t('kelvo.point')} value={label} userText />
          {market && (
            <>
              <Value title={t('kelvo.market')} value={venueName(market, language)} userText />
              <Value title={t('kelvo.location.timezone')} value={zone || noZone} zone={Boolean(zone)} />
            </>
          )}
        </BusinessDetails>
      </BusinessAdvanced>
      {recovery}
      {market && !zone && !busy && <Notice text={noZone} />}
      {record?.current_location && <Published {...view} id={record.id} location={record.current_location} />}
      <Pager t={t} disabled={busy || dirty} {...cursorPaging(state, (cursor) => page.load({ cursor }))} />
      {draftId === '' && (
        <Button title={t('kelvo.location.new')} disabled={isBlocked(state) || !zone} onPress={page.setUp} />
      )}
      {draftId !== '' && record?.state !== 'SUBMITTED' && <LocationEditor {...view} />}
      {record && <Proposal {...view} proposal={record} />}
      {dirty && <Button secondary title={t('kelvo.store.discard')} disabled={busy} onPress={page.discard} />}
    </BusinessForm>
  );
}

/** Where a point stands in its market, and for how long. */
export function MarketLocationWorkspace(props: PointPageProps) {
  // The point and its subject join the actor, business and grant in the key. If one of them
  // changes, the page is built anew and no draft carries over to another point.
  return <Page key={scopeKey(props, props.point.id, subjectOf(props.point))} {...props} />;
}
