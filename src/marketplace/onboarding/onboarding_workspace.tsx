import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../localisation/languages';
import { readAgain, wheneverBack } from '../../toolkit/once_online';
import { isWorkContext, type KelvoContext } from '../runtime/core/scope';
import type { KelvoOwner } from '../runtime/owner';
import { type KelvoSessionState, useKelvoSession } from '../runtime/pages/session';
import { useProtocolChanges } from '../runtime/wake/protocol_changes';
import { Notice } from '../ui_kit/controls/notice';
import type { Translate } from '../ui_kit/copy/language_from_t';
import { onboardingTranslate } from '../ui_kit/copy/onboarding_copy';
import { Frame } from '../ui_kit/frame/frame';
import { BuyerProfile, type BuyerProfileInputs } from './buyer/buyer_profile';
import { OnboardingPage } from './page/onboarding_page';
import { isOutdated } from './page/onboarding_state';
import { PersonPage } from './roles/person_page';
import { SimpleKelvoBoyApplication } from './shopper/simple_application';

/** The session of a work page around this one. */
export type SharedSession = { owner: KelvoOwner; context: KelvoContext; value: KelvoSessionState };

type Props = BuyerProfileInputs & {
  owner: KelvoOwner;
  context: KelvoContext;
  initialRole?: string;
  sharedSession?: SharedSession;
  language: AppLanguage;
  t: Translate;
  onSettled?: OnboardingPage['onSettled'];
};

const READ_AGAIN_MS = 2000;

/** A person's own profile: name, phone check, addresses, photos and applications for work. */
export function OnboardingWorkspace(props: Props) {
  const { sharedSession: shared, t } = props;
  if (!shared) return <OwnSessionOnboarding {...props} />;
  if (shared.owner === props.owner && shared.context === props.context) return contentOf(props, shared.value);
  return (
    <Frame t={t} title="ORVA Work" back={props.onBack}>
      <Notice text={t('kelvo.denied')} />
    </Frame>
  );
}

function OwnSessionOnboarding(props: Props) {
  return contentOf(props, useKelvoSession(props.owner, props.context));
}

/** Another sign-in, context or work role gets a fresh page. */
function contentOf(props: Props, session: KelvoSessionState) {
  const identity = JSON.stringify([session.actor, session.generation]);
  const role = isWorkContext(props.context) ? props.initialRole : '';
  if (props.context === 'ZEMRA' && role === 'ZEMRA') {
    return <SimpleKelvoBoyApplication key={identity} {...props} session={session} identity={identity} />;
  }
  return (
    <OnboardingContent key={`${identity}:${props.context}:${role}`} {...props} session={session} identity={identity} />
  );
}

function OnboardingContent({ session, identity, ...props }: Props & { session: KelvoSessionState; identity: string }) {
  const { owner, context, language } = props;
  const t = useMemo(() => onboardingTranslate(language, props.t), [language, props.t]);
  const [page] = useState(() => new OnboardingPage(owner, context, session, props.initialRole));
  const state = useStore(page.store);
  const enabled = session.active && session.actor !== null;

  // A layout effect ends first: the last draft is stored before the session leaves the runtime.
  useLayoutEffect(() => page.open(), [page]);
  useLayoutEffect(() => page.follow(session), [page, session]);
  useLayoutEffect(() => {
    page.onSettled = props.onSettled;
  });
  // A save of the profile itself is settled by the page's read.
  const isLost = enabled && state.pending && !state.unresolved;
  const { count } = useStore(owner.api.openWrite);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sending may be lost again.
  useEffect(() => (isLost ? readAgain(() => page.askAfterLostWrite()) : undefined), [page, isLost, count]);
  // Nothing can be saved meanwhile. Once, since the form can't be touched during a read.
  const isStale = enabled && state.stale && !isOutdated(state);
  useEffect(() => {
    if (!isStale) return;
    // The page may have gone stale during a read, which may be lost, too.
    const readOnce = () => {
      if (page.get().loading) timer = setTimeout(readOnce, READ_AGAIN_MS);
      else void page.read();
    };
    let timer = setTimeout(readOnce, READ_AGAIN_MS);
    const stopListening = wheneverBack(() => page.read());
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [page, isStale]);
  useProtocolChanges(
    owner.watchProtocol,
    identity,
    enabled,
    () => page.serverChanged(),
    () => page.wakesLost(),
  );

  const sessionError = session.active ? session.error : null;
  const view = { page, state, t, language, identity, enabled, sessionError };
  if (page.isBuyer) return <BuyerProfile {...props} view={view} />;
  return <PersonPage view={view} cameForRole={Boolean(props.initialRole)} onBack={props.onBack} />;
}
