import { type ReactNode, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../localisation/languages';
import { onBackButton } from '../../platform/back_button';
import { buyerText } from '../../sign_in/buyer_text';
import type { KelvoOwner } from '../runtime/owner';
import { type KelvoSessionState, useKelvoSession } from '../runtime/pages/session';
import { useProtocolChanges } from '../runtime/wake/protocol_changes';
import { CameraCapture } from '../ui_kit/camera/camera_capture';
import { Button } from '../ui_kit/controls/button';
import { Notice } from '../ui_kit/controls/notice';
import type { Translate } from '../ui_kit/copy/language_from_t';
import { onboardingTranslate } from '../ui_kit/copy/onboarding_copy';
import { Frame } from '../ui_kit/frame/frame';
import { type AddressMapPicker, AddressSection } from './buyer/address_section';
import { ContactSection, PersonalSection, PhotoSection, PORTRAIT } from './buyer/person_sections';
import { buyerFormText, profileText } from './buyer/profile_copy';
import { ProfileFooter } from './buyer/profile_footer';
import { ProfileHeader } from './buyer/profile_header';
import { BuyerProfileIndex, type ProfileIndexExtras } from './buyer/profile_index';
import { OnboardingPage } from './page/onboarding_page';
import { isBusy, type OnboardingState } from './page/onboarding_state';
import { upload } from './page/profile_writes';
import type { BuyerLocation } from './records/saved_address';

type Props = ProfileIndexExtras & {
  owner: KelvoOwner;
  context: 'BUYER';
  language: AppLanguage;
  t: Translate;
  AddressMapPicker: AddressMapPicker;
  /** Where a new address starts. */
  buyerLocation?: BuyerLocation | null;
  /** Stands under the index only. */
  buyerNavigationFooter?: ReactNode;
  onBack: () => void;
};

/** A person's own profile: name, phone check, addresses and photo. Another sign-in gets a fresh page. */
export function OnboardingWorkspace(props: Props) {
  const session = useKelvoSession(props.owner, props.context);
  const identity = JSON.stringify([session.actor, session.generation]);
  return <OnboardingContent key={identity} {...props} session={session} identity={identity} />;
}

function titleOf({ section, editedAddress }: OnboardingState, language: AppLanguage): string {
  if (section === 'addresses') return profileText(language, editedAddress === null ? 'addressList' : 'addressHeading');
  return section ? buyerText(language, section) : profileText(language, 'heading');
}

/** From an address to the list, from a section to the index. False on the index. */
function stepUp(page: OnboardingPage): boolean {
  const { section, editedAddress } = page.get();
  if (section === null) return false;
  page.set(section === 'addresses' && editedAddress !== null ? { editedAddress: null } : { section: null });
  return true;
}

function OnboardingContent({ session, identity, ...props }: Props & { session: KelvoSessionState; identity: string }) {
  const { owner, language } = props;
  const t = useMemo(() => onboardingTranslate(language, props.t), [language, props.t]);
  const [page] = useState(() => new OnboardingPage(owner, session));
  const state = useStore(page.store);
  const enabled = session.active && session.actor !== null;

  // A layout effect ends first: the last draft is stored before the session leaves the runtime.
  useLayoutEffect(() => page.open(), [page]);
  useLayoutEffect(() => page.follow(session), [page, session]);
  useEffect(() => onBackButton(() => stepUp(page)), [page]);
  useProtocolChanges(
    owner.watchProtocol,
    identity,
    enabled,
    () => page.serverChanged(),
    () => page.set({ stale: true }),
  );

  const { projection, section } = state;
  const view = { page, state, t, language };
  const settle = (action: () => Promise<unknown>) => () => page.run(action, { settles: true });
  return (
    <Frame
      t={t}
      header={
        <ProfileHeader
          title={titleOf(state, language)}
          backLabel={t('kelvo.back')}
          onBack={() => stepUp(page) || props.onBack()}
        />
      }
      shoppingLanguage={language}
      pageKey={`${identity}:${section}:${state.editedAddress}`}
      readIdentity={identity}
      inactive={!enabled}
      busy={isBusy(state)}
      error={state.error ?? session.error}
      onRefresh={() => page.read()}
      pending={state.pending && !state.unresolved}
      onReconcile={settle(owner.api.reconcile)}
      onRetryOriginal={settle(owner.api.retryLifecycleOriginal)}
      onAbandon={owner.runtime.mayAbandonOriginal() ? settle(owner.api.abandonUnsettledOriginal) : undefined}
      footer={
        <>
          {projection && <ProfileFooter {...view} buyerLocation={props.buyerLocation} />}
          {section === null && props.buyerNavigationFooter}
        </>
      }
    >
      {!projection && !state.error && <Notice text={t('kelvo.loading')} />}
      {state.stale && !isBusy(state) && <Notice text={t('och.staleDraft')} />}
      {state.stale && state.dirty && !isBusy(state) && (
        <Button title={t('och.discardRefresh')} secondary disabled={state.pending} onPress={() => page.discard()} />
      )}
      {projection && (
        <>
          {section === null && (
            <BuyerProfileIndex
              language={language}
              onOpen={(opened) => page.set({ section: opened })}
              onAccess={props.onAccess}
              accessLabel={props.accessLabel}
              languageControl={props.languageControl}
            />
          )}
          {state.notice && <Notice text={buyerFormText(language, state.notice)} />}
          {section === 'personal' && <PersonalSection {...view} />}
          {section === 'contact' && <ContactSection {...view} />}
          {section === 'addresses' && <AddressSection {...view} MapPicker={props.AddressMapPicker} enabled={enabled} />}
          {section === 'photo' && <PhotoSection {...view} />}
        </>
      )}
      <CameraCapture
        visible={enabled && state.cameraPurpose !== null}
        purpose={state.cameraPurpose ?? PORTRAIT}
        t={t}
        onCancel={() => page.closeCamera()}
        onCapture={(photo) => upload(page, photo)}
      />
    </Frame>
  );
}
