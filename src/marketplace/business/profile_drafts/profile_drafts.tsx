/*
 * Draws the screen on which name and description proposals for one business are listed, edited,
 * compared and decided. Page gets a page object and its state from useDraftPage and passes both
 * down as a View. The components below it keep no state of their own: they call the page's methods
 * and are drawn again from the state that results. A draftId of '' means that nothing is open; a
 * draftId with a null record is a proposal that has not been saved yet.
 */
import { Button } from '../../ui_kit/controls/button';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Field } from '../../ui_kit/controls/field';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { Status } from '../../ui_kit/controls/status';
import { Value } from '../../ui_kit/controls/value';
import { dotted } from '../../ui_kit/format/dotted';
import { codeText } from '../../ui_kit/format/status_text';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { isBlocked } from '../drafts/draft_page';
import { historyPaging, Reason } from '../drafts/draft_parts';
import { scopeKey, useDraftPage } from '../drafts/use_draft_page';
import type { BusinessPageProps } from '../seller_page';
import {
  createProfilePage,
  isStale,
  type ProfileDraft,
  type ProfileFacts,
  type ProfilePage,
  type ProfileState,
} from './profile_page';

const STATES = 'kelvo.status.';

type Props = BusinessPageProps & { onApplied: () => unknown };
type View = Props & { page: ProfilePage; state: ProfileState };

/**
 * The optional chaining lets a draft without a base_profile through: dotted then gets undefined
 * for both parts.
 */
const inOneLine = (facts: ProfileFacts | null | undefined) => dotted(facts?.name, facts?.description);

/**
 * A new proposal, another draft and another page of the list are all disabled while the form is
 * dirty, since they could replace what is typed there. Opening and paging only read, so otherwise
 * they wait just for busy; a new proposal also needs an active session and an unblocked page.
 */
function Proposals({ page, state, enabled, t }: View) {
  // drafts is null before the first read and [] when a read found none. The empty notice therefore
  // asks for a length of exactly 0, which null?.length does not give.
  const { drafts, draftId, busy, dirty } = state;
  return (
    // With nothing open they are all that the page has to show: folded, it would be blank.
    <BusinessAdvanced active={draftId !== ''}>
      <BusinessDetails title={t('kelvo.profile.title')} identity={draftId} defaultExpanded={!draftId}>
        <Button
          title={t('kelvo.profile.new')}
          disabled={!enabled || isBlocked(state) || dirty}
          onPress={page.propose}
        />
        {drafts?.map((draft) => (
          <Button
            key={draft.id}
            secondary
            literal
            title={`${draft.data.name} · ${codeText(t, STATES, draft.state)}`}
            disabled={busy || dirty}
            onPress={() => page.open(draft.id)}
          />
        ))}
        {drafts?.length === 0 && !busy && <Notice text={t('kelvo.empty')} />}
        <PageTurns t={t} disabled={busy || dirty} {...cursorPaging(state, (cursor) => page.load({ cursor }))} />
      </BusinessDetails>
    </BusinessAdvanced>
  );
}

/**
 * Compares two parts of the saved record: the base_profile it carries and the facts it proposes.
 * Text typed since the last save is not in this comparison, because that lives in state.name and
 * state.description.
 */
function Difference({ state, t, draft }: View & { draft: ProfileDraft }) {
  const isOpen = draft.state === 'DRAFT';
  return (
    <>
      {isOpen && <Notice text={t('kelvo.profile.diff')} />}
      <Value title={t('kelvo.profile.before')} value={inOneLine(draft.data.base_profile)} userText />
      <Value title={t('kelvo.profile.proposed')} value={inOneLine(draft.data)} userText />
      {/* An applied draft has itself changed the business. */}
      {isOpen && isStale(state) && <Notice text={t('kelvo.profile.stale')} />}
    </>
  );
}

/**
 * Withdrawing asks for less than applying: it sends just the draft's own revision, so neither
 * typed text nor a changed business stands in its way.
 */
function Decision({ page, state, actor, t, draft }: View & { draft: ProfileDraft }) {
  const blocked = isBlocked(state);
  // Applying sends revisions and no text, so unsaved typing would be left out; hence the dirty
  // check. A draft based on business revision 4 is stale once the profile is read at 5. Whoever
  // assisted with the draft cannot apply it here: with assisted_by.actor_id 'u1' the button is
  // disabled for actor 'u1'. A draft without assisted_by passes, as undefined differs from the
  // actor's string.
  const mayApply = !state.dirty && !isStale(state) && draft.data.assisted_by?.actor_id !== actor;
  return (
    <>
      <Button title={t('kelvo.profile.apply')} disabled={blocked || !mayApply} onPress={page.apply} />
      <Button secondary title={t('kelvo.profile.withdraw')} disabled={blocked} onPress={page.withdraw} />
    </>
  );
}

/**
 * The rest of the state is gathered in "at" for historyPaging. Inside the map, "state" is the
 * state of that one revision and not the page's. An empty history hides the whole section, its
 * page buttons included.
 */
function History({ page, state: { history, draftId, busy, ...at }, t, language }: View) {
  if (history.length === 0) return null;
  return (
    <BusinessDetails title={t('kelvo.history')} identity={draftId}>
      {history.map(({ revision, state, reason }) => (
        <Reason key={revision} t={t} language={language} title={codeText(t, STATES, state)} reason={reason} />
      ))}
      <PageTurns
        {...historyPaging(at, page.turnHistory)}
        t={t}
        titles={[t('kelvo.previous'), t('kelvo.history')]}
        disabled={busy}
      />
    </BusinessDetails>
  );
}

/**
 * Serves saved and unsaved proposals alike. While record is null the form and Save are shown, but
 * Difference and Decision are left out, because both need a saved draft. Once the record has left
 * DRAFT, the fields, Save and Decision go, and the comparison and history stay.
 */
function Proposal(view: View) {
  const { page, state, grantScope, t } = view;
  const { record, draftId, profile, name, description, pending } = state;
  // Save is disabled by this and also by a name that is blank after trimming, so '   ' cannot be
  // saved from here.
  const locked = isBlocked(state);
  // A proposal without a record counts as DRAFT; without that fallback a new one would have no
  // fields to fill in.
  const isEditable = (record?.state ?? 'DRAFT') === 'DRAFT';
  // The array is new on each render, but its JSON text is equal as long as the draft, both
  // revisions, the typed text and the pending write are. For an unsaved proposal the missing
  // revision becomes null, as in ["id",null,7,...] with the business at revision 7.
  const intent = [draftId, record?.current_revision, profile.current_revision, name, description, pending];
  return (
    <FieldsLocked value={locked}>
      <Status value={record?.state ?? 'DRAFT'} t={t} />
      {isEditable && (
        <>
          <Field title={t('kelvo.businessName')} value={name} onChange={(text) => page.edit({ name: text })} />
          <Field
            multiline
            title={t('kelvo.businessDescription')}
            value={description}
            onChange={(text) => page.edit({ description: text })}
          />
        </>
      )}
      {record && <Difference {...view} draft={record} />}
      {isEditable && (
        <BusinessPrimaryAction title={t('kelvo.place.save')} intent={JSON.stringify(intent)}>
          <Button title={t('kelvo.profile.save')} disabled={locked || !name.trim()} onPress={page.save} />
        </BusinessPrimaryAction>
      )}
      {record && isEditable && grantScope?.mode !== 'ASSISTED_ONBOARDING' && <Decision {...view} draft={record} />}
      {state.dirty && (
        <Button secondary title={t('kelvo.store.discard')} disabled={state.busy} onPress={page.discard} />
      )}
      <History {...view} />
    </FieldsLocked>
  );
}

/**
 * The current name and description are shown from state.profile, which is read again with the list
 * and with each opened draft, and not from the business prop.
 */
function Page(props: Props) {
  const { t, business, onApplied } = props;
  const { page, state, recovery } = useDraftPage<ProfileState, ProfilePage>(props, () =>
    createProfilePage(props, onApplied),
  );
  const view = { ...props, page, state };
  return (
    <BusinessForm title={t('kelvo.profile.title')}>
      <BusinessAdvanced>
        <BusinessDetails title={t('kelvo.profile.before')} identity={business.id}>
          <Notice text={t('kelvo.profile.help')} />
          <Value title={t('kelvo.businessName')} value={state.profile.name} userText />
          <Value title={t('kelvo.businessDescription')} value={state.profile.description} userText />
        </BusinessDetails>
      </BusinessAdvanced>
      {recovery}
      <Proposals {...view} />
      {state.draftId !== '' && <Proposal {...view} />}
    </BusinessForm>
  );
}

/** Proposals for a business's public name and description, which its owner applies. */
export function ProfileDrafts(props: Props) {
  // A changed key makes React discard the old Page and mount a new one, so text typed under one
  // scope does not turn up under another.
  return <Page key={scopeKey(props)} {...props} />;
}
