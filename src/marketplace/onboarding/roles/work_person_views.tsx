/*
 * Draws two read-only pieces of the work pages: a header whose texts follow from one mode, and a
 * panel that lists a person's applications and evidence with their states. Neither keeps state of
 * its own. The panel shows what the page's projection holds, and a press on its button goes back
 * to that page, whose next state redraws it.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { codeText } from '../../ui_kit/format/status_text';
import { WorkPageHeader } from '../../ui_kit/looks/work_page/work_page';
import { WorkInfoPanel } from '../../ui_kit/looks/work_page/work_rows';
import { hasEdits, isBusy } from '../page/onboarding_state';
import type { ProfileView } from '../panels/profile_view';
import { applicationState } from '../records/role_form';
import { businessPersonText } from './business_person_copy';
import { PersonFold } from './person_fold';
import { workEligibilityText, workPersonText } from './work_person_copy';

type HeaderProps = {
  language: AppLanguage;
  mode: 'eligibility' | 'ZEMRA' | 'COURIER' | 'personal';
  /** Only a market shopper's header shows it. */
  status?: string;
  onBack: () => void;
};

/**
 * The mode is itself a text key: "ZEMRA" looks up ZEMRA for the title and ZEMRAHint for the
 * subtitle, so a new mode needs both texts. A status given with another mode is ignored.
 */
export function WorkPersonHeader({ language, mode, status, onBack }: HeaderProps) {
  const hint = workPersonText(language, `${mode}Hint`);
  return (
    <WorkPageHeader
      language={language}
      title={workPersonText(language, mode)}
      subtitle={mode === 'ZEMRA' && status ? `${hint} · ${status}` : hint}
      back={onBack}
    />
  );
}

type ProofProps = { view: ProfileView; kind: 'expired' | 'unverified'; hideAction?: boolean };

/** Says why there are no new tasks. It verifies nothing: its button only reads again. */
export function WorkExpiredProof({ view: { page, state, t, language }, kind, hideAction = false }: ProofProps) {
  // Takes its key type from the copy function, so `${kind}Closing` compiles only while both
  // expiredClosing and unverifiedClosing are known keys.
  const text = (key: Parameters<typeof workEligibilityText>[1]) => workEligibilityText(language, key);
  // The projection is null until a read has succeeded. Both lists then default to empty, and each
  // fold shows its "nothing yet" notice.
  const { applications = [], evidence = [] } = state.projection ?? {};
  // Evidence without a decision is shown as PENDING_REVIEW. The button is off during a running or
  // pending write and while there are edits.
  return (
    <>
      <WorkInfoPanel accent icon="circle-alert" title={text(kind)} detail={text('needed')} />
      <PersonFold
        icon="clipboard-check"
        title={businessPersonText(language, 'application')}
        summary={text('applicationsHint')}
      >
        {applications.map((one) => (
          <Notice
            key={one.id}
            text={`${codeText(t, 'och.', one.role_kind, 'och.role')} · ${applicationState(one, t)}`}
          />
        ))}
        {applications.length === 0 && <Notice text={t('och.notSubmitted')} />}
      </PersonFold>
      <PersonFold icon="camera" title={text('evidence')} summary={text('evidenceHint')}>
        {evidence.map(({ id, purpose, decision }) => (
          <Notice
            key={id}
            text={`${codeText(t, 'och.evidence.', purpose, 'och.evidence')} · ${codeText(t, 'och.state.', decision || 'PENDING_REVIEW')}`}
          />
        ))}
        {evidence.length === 0 && <Notice text={t('och.nothing')} />}
      </PersonFold>
      <WorkInfoPanel icon="lock-keyhole" title={text('locked')} detail={text('lockedHint')} />
      <Notice text={text(`${kind}Closing`)} />
      {!hideAction && (
        <Button
          title={text('refresh')}
          disabled={isBusy(state) || state.pending || hasEdits(state)}
          onPress={() => page.read()}
        />
      )}
    </>
  );
}
