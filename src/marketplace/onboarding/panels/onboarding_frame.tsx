import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { sendAgain, settleLost } from '../../runtime/pages/send_again';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { Frame, type FrameProps } from '../../ui_kit/frame/frame';
import { ScrollToRefusal } from '../../ui_kit/frame/frame_scroll';
import { upload } from '../page/evidence_writes';
import { isBusy, isOutdated } from '../page/onboarding_state';
import { PORTRAIT } from '../records/evidence_purposes';
import { buyerFormText } from './profile_copy';
import type { ProfileView } from './profile_view';

type Props = Pick<FrameProps, 'title' | 'back' | 'header' | 'footer' | 'pageKey' | 'shoppingLanguage'> & {
  view: ProfileView;
  /** Stands above the profile's notice. Like the children, it shows once the profile is read. */
  lead?: ReactNode;
  children: ReactNode;
};

/** What the page has in every context: its notices, the ways out of a lost write and the camera. */
export function OnboardingFrame({ view, lead, children, ...frame }: Props) {
  const { page, state, t, language, enabled, identity, sessionError } = view;
  const { api } = page.owner;
  const { verdict } = useStore(api.openWrite);
  const settle = (wayOut: () => Promise<unknown>) => () => page.run(() => page.settle(wayOut), { settles: true });
  // The frame has no words for a refused code, and would say that the details couldn't be updated.
  const isTold = state.notice === 'codeRefused' && !state.error?.startsWith('KELVO_');
  const error = isTold ? sessionError : (state.error ?? sessionError);
  const showsStale = state.stale && !isBusy(state);
  return (
    <Frame
      {...frame}
      t={t}
      readIdentity={identity}
      inactive={!enabled && !sessionError}
      busy={isBusy(state)}
      error={error}
      onRefresh={() => page.read()}
      pending={state.pending && state.unresolved?.mode !== 'retry'}
      onReconcile={state.unresolved ? () => page.read() : settle(api.reconcile)}
      onRetryOriginal={settle(() => sendAgain(api))}
      onAbandon={() => page.run(() => settleLost(api, api.abandonUnsettledOriginal), { settles: true })}
      verdict={verdict}
    >
      <ScrollToRefusal count={state.refusals} />
      {!state.projection && !error && <Notice text={t('kelvo.loading')} />}
      {showsStale && <Notice text={t('och.staleDraft')} />}
      {showsStale &&
        (isOutdated(state) ? (
          <Button title={t('och.discardRefresh')} secondary disabled={state.pending} onPress={() => page.discard()} />
        ) : (
          <Button title={t('kelvo.refresh')} secondary onPress={() => page.read()} />
        ))}
      {state.projection && (
        <>
          {lead}
          {state.notice && <Notice text={buyerFormText(language, state.notice)} />}
          {children}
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
