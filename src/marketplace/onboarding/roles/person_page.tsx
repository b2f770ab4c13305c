/*
 * Puts the profile page together: the look is found first, and it picks the header, the footer and
 * one of three bodies inside the shared frame. All parts read the same view, so an edit in a body
 * also changes the footer's action and the notices at the top. With no role chosen a body shows
 * the person's own details, and with one it adds the panel of that role's application.
 */
import { isWorkContext } from '../../runtime/core/scope';
import { Notice } from '../../ui_kit/controls/notice';
import { PrimaryButton } from '../../ui_kit/looks/business_page/business_frame';
import { hasEdits } from '../page/onboarding_state';
import { OnboardingFrame } from '../panels/onboarding_frame';
import type { ProfileView } from '../panels/profile_view';
import { workPhoneExpired, workPhoneTrouble } from '../records/person_onboarding';
import { applicationState, currentApplication } from '../records/role_form';
import { businessPersonText } from './business_person_copy';
import { BusinessPersonHeader } from './business_person_views';
import { BusinessOwnPerson, PlainOwnPerson, WorkOwnPerson } from './own_person';
import { footerAction } from './person_actions';
import { PersonFold } from './person_fold';
import { type PersonProps, usePersonLook } from './person_look';
import { RoleChoice, RolePanel } from './role_panel';
import { WorkExpiredProof, WorkPersonHeader } from './work_person_views';

/**
 * Only the plain body uses `cameForRole`, to decide whether the person's details start folded.
 */
type Props = {
  view: ProfileView;
  /** The page was opened with a role. */
  cameForRole: boolean;
  /**
   * Goes to the frame, and to the look's own header when there is one.
   */
  onBack: () => void;
};

/** The profile of a seller, a courier or a market shopper, and their application for a role. */
export function PersonPage({ view, cameForRole, onBack }: Props) {
  const { page, state, t } = view;
  const look = usePersonLook(page.context);
  // The plain look gets no footer because its cards hold their own save and submit buttons. In the
  // other looks footerAction may return null as well, and then no button is drawn.
  const action = look === 'plain' ? null : footerAction({ view, look });
  return (
    <OnboardingFrame
      view={view}
      title={t('och.title')}
      back={onBack}
      header={look !== 'plain' && <Header view={view} look={look} onBack={onBack} />}
      footer={action && <PrimaryButton {...action} />}
    >
      {look !== 'business' && state.savedOnServer && <Notice text={t('och.saved')} />}
      {look !== 'business' && hasEdits(state) && <Notice text={t('och.unsaved')} />}
      {look === 'plain' && <PlainBody view={view} cameForRole={cameForRole} />}
      {look === 'business' && <BusinessBody view={view} />}
      {look === 'work' && <WorkBody view={view} />}
    </OnboardingFrame>
  );
}

/**
 * Drawn for the business and the work look only. The status is that of the current application,
 * put into words by applicationState.
 */
function Header({ view: { state, t, language }, look, onBack }: PersonProps & { onBack: () => void }) {
  const { role } = state;
  const shared = { language, onBack, status: applicationState(currentApplication(state), t) };
  if (look === 'business') return <BusinessPersonHeader {...shared} role={role} />;
  // Roles other than these two, and null, are headed as 'personal'.
  const subject = role === 'ZEMRA' || role === 'COURIER' ? role : 'personal';
  // A trouble with the phone outranks the role: a COURIER whose verification has expired sees
  // 'eligibility', not 'COURIER'.
  return <WorkPersonHeader {...shared} mode={workPhoneTrouble(state.projection) ? 'eligibility' : subject} />;
}

/**
 * Top to bottom: the expiry if there is one, the person, the choice of a role, then the chosen
 * role's application.
 */
function PlainBody({ view, cameForRole }: Omit<Props, 'onBack'>) {
  const { page, state } = view;
  // Narrower than in WorkBody, which shows any trouble with the phone: here only an expired one
  // counts, and only in a work context.
  const hasExpired = isWorkContext(page.context) && workPhoneExpired(state.projection);
  return (
    <>
      {hasExpired && <WorkExpiredProof view={view} kind="expired" />}
      <PlainOwnPerson view={view} cameForRole={cameForRole} />
      <RoleChoice {...view} />
      {state.role !== null && <RolePanel view={view} look="plain" />}
    </>
  );
}

/**
 * What matters more stands open. Without a role these are the person's details, with the choice of
 * a role folded; with a role it is the application, and details and choice share one fold.
 */
function BusinessBody({ view }: { view: ProfileView }) {
  const { state, t, language } = view;
  if (state.role === null) {
    return (
      <>
        <BusinessOwnPerson view={view} />
        <PersonFold key="roles" icon="users-round" title={t('och.role')}>
          <RoleChoice {...view} />
        </PersonFold>
      </>
    );
  }
  // This fold and the one above are both the second child of their fragment. Without different
  // keys React would take them for the same fold, and choosing a role in the open one would leave
  // the details open.
  return (
    <>
      <RolePanel view={view} look="business" />
      <PersonFold key="details" title={businessPersonText(language, 'details')}>
        <BusinessOwnPerson view={view} />
        <RoleChoice {...view} />
      </PersonFold>
    </>
  );
}

/**
 * The proof is drawn with `hideAction` here, unlike in the plain body. The role choice isn't
 * offered in this look, so a role has to be set before this body is drawn.
 */
function WorkBody({ view }: { view: ProfileView }) {
  const trouble = workPhoneTrouble(view.state.projection);
  return (
    <>
      {trouble && <WorkExpiredProof view={view} kind={trouble} hideAction />}
      <WorkOwnPerson view={view} />
      {view.state.role !== null && <RolePanel view={view} look="work" />}
    </>
  );
}
