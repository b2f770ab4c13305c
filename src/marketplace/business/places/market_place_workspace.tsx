/*
 * Shows the page where a business drafts, submits and withdraws its requests for a place at a
 * market. Page obtains one page object with its state and passes both to the request list, the
 * editor and the opened request, whose buttons call the object's methods. The state of the opened
 * request decides which parts appear: the editor for a draft or a rejected request, the submit
 * button for a draft, and a closing notice for an approved one.
 */
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { codeText } from '../../ui_kit/format/status_text';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { awaitsSending, isBlocked } from '../drafts/draft_page';
import { Pager, Reason, RevisionCards } from '../drafts/draft_parts';
import { scopeKey, useDraftPage } from '../drafts/use_draft_page';
import type { BusinessPageProps } from '../seller_page';
import { placeText } from './place_choices';
import { PlaceEditor, type PlaceView } from './place_editor';
import { createPlacePage, type PlacePage, type PlaceState } from './place_page';
import type { PlaceRequest } from './place_records';

const STATES = 'kelvo.place.state.';
const EDITABLE = ['DRAFT', 'REJECTED'];
/**
 * Comes to DRAFT, REJECTED and SUBMITTED. A submitted request can therefore be withdrawn but not
 * edited, and an approved one neither.
 */
const WITHDRAWABLE = [...EDITABLE, 'SUBMITTED'];

/**
 * Renders nothing only when the list is empty and no cursor is set. An empty page reached by a
 * cursor still appears, so that its pager can lead back. Resuming another request is barred while
 * there are unsaved edits, and page.open checks the same again.
 */
function Requests({ page, state, t, language }: PlaceView) {
  const { requests, busy, dirty, draftId } = state;
  if (requests.length === 0 && !state.cursor) return null;
  return (
    // With nothing open they are all that the page has to show: folded, it would be blank.
    <BusinessAdvanced active={draftId !== ''}>
      <BusinessDetails title={t('kelvo.place.currentState')} identity={draftId} defaultExpanded={!draftId}>
        {requests.map((request) => (
          <Card key={request.id} title={codeText(t, STATES, request.state)}>
            <Reason t={t} language={language} reason={request.reason} />
            <Button
              secondary
              title={t('kelvo.place.resume')}
              disabled={busy || dirty}
              onPress={() => page.open(request)}
            />
          </Card>
        ))}
        <Pager t={t} disabled={busy} {...cursorPaging(state, (cursor) => page.load({ cursor }))} />
      </BusinessDetails>
    </BusinessAdvanced>
  );
}

/**
 * Shows the saved request beside the editor. Submitting sends just the revision and a reason, not
 * the form, so it is disabled while edits are unsaved; withdrawing does not depend on the form and
 * stays possible. A helper sees a notice in place of both buttons. A rejected request offers no
 * submit button, only the editor and withdrawal.
 */
function OpenedRequest({
  page,
  state,
  request,
  isHelper,
  ...words
}: PlaceView & { request: PlaceRequest; isHelper: boolean }) {
  const { t } = words;
  const { point_snapshot } = request.data;
  const blocked = isBlocked(state);
  return (
    <>
      <Value title={t('kelvo.place.currentState')} value={codeText(t, STATES, request.state)} />
      <Reason {...words} reason={request.reason} />
      {point_snapshot && <Value title={t('kelvo.point')} value={placeText(t, point_snapshot)} userText />}
      {isHelper && <Notice text={t('kelvo.staffScope.help')} />}
      {!isHelper && request.state === 'DRAFT' && (
        <BusinessPrimaryAction active={awaitsSending(state)} intent={String(request.current_revision)}>
          <Button title={t('kelvo.place.submit')} disabled={blocked || state.dirty} onPress={page.submit} />
        </BusinessPrimaryAction>
      )}
      {!isHelper && WITHDRAWABLE.includes(request.state) && (
        <Button secondary title={t('kelvo.place.withdraw')} disabled={blocked} onPress={page.withdraw} />
      )}
      {request.state === 'APPROVED' && <Notice text={t('kelvo.place.approvedBoundary')} />}
      <RevisionCards {...words} state={state} prefix={STATES} disabled={state.busy} onTurn={page.turnHistory} />
    </>
  );
}

/**
 * onAccepted is called when a write comes back with the request in state APPROVED.
 */
type Props = BusinessPageProps & { onAccepted: () => unknown };

function Page(props: Props) {
  const { t, language, business, enabled, grantScope, onAccepted } = props;
  const { page, state, recovery } = useDraftPage<PlaceState, PlacePage>(props, () =>
    createPlacePage(props, onAccepted),
  );
  // A new draft has a draftId but no record until it is saved. Its state then counts as DRAFT, so
  // the editor opens while the saved request's part stays away. With an empty draftId the editor
  // is not shown.
  const { record, draftId, dirty, busy } = state;
  const view = { page, state, t, language };
  return (
    <BusinessForm title={t('kelvo.place.title')}>
      <BusinessAdvanced>
        <BusinessDetails title={t('kelvo.place.cityMarket')} identity={business.id}>
          <Notice text={t('kelvo.place.boundary')} />
        </BusinessDetails>
      </BusinessAdvanced>
      {recovery}
      <Requests {...view} />
      <BusinessAdvanced active={draftId !== ''}>
        <Button
          secondary={draftId !== ''}
          title={t('kelvo.place.new')}
          disabled={!enabled || isBlocked(state) || dirty}
          onPress={page.newDraft}
        />
      </BusinessAdvanced>
      {draftId !== '' && EDITABLE.includes(record?.state ?? 'DRAFT') && <PlaceEditor {...view} />}
      {record && <OpenedRequest {...view} request={record} isHelper={grantScope?.mode === 'ASSISTED_ONBOARDING'} />}
      {dirty && <Button secondary title={t('kelvo.store.discard')} disabled={busy} onPress={page.discard} />}
    </BusinessForm>
  );
}

/** Where a business asks for a place at a market. */
export function MarketPlaceWorkspace(props: Props) {
  // A changed scope key remounts the page, so that a draft, a search or a list from one scope is
  // not carried into another.
  return <Page key={scopeKey(props)} {...props} />;
}
