/*
 * Turns the engine's state and the open write into the props of a frame, and hands its buttons
 * back to the engine. The selected state is narrowed to the view now shown, so a recovery or read
 * time from another view isn't passed on. Inside the frame, a component that draws nothing watches
 * both stores and answers a fruitless press with an alert or a scroll to the top. The camera is
 * laid over the page while the engine holds a request for it.
 */
import { type ReactNode, useContext, useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import { useScreenValue } from '../../../toolkit/screen/screen_context';
import { sendAgain, settleLost } from '../../runtime/pages/send_again';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Notice } from '../../ui_kit/controls/notice';
import { kitText } from '../../ui_kit/copy/kit_text';
import { Frame, type FrameProps } from '../../ui_kit/frame/frame';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { FrameWaysOut } from '../../ui_kit/frame/unsettled_write';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import type { EngineState } from './page_engine';
import type { Driven } from './workspace_session';

type Props<State> = Pick<
  FrameProps,
  't' | 'title' | 'back' | 'header' | 'toolbar' | 'footer' | 'pageKey' | 'shoppingLanguage' | 'children'
> & {
  workspace: Driven<State>;
  language: AppLanguage;
  /** The pages have something of their own to wait for. */
  waiting?: boolean;
  /** For a look with a frame of its own. */
  draw?: (frame: FrameProps) => ReactNode;
};

type WayOut = { text: string; onPress: () => void };

/**
 * Why a press came to nothing is told at the top of the page, and its button may lie far below. An open question comes to
 * the finger instead: whoever looks through a long catalogue would lose their place, and each press ends there.
 */
function TellWhyNot<State extends EngineState<unknown>>({
  store,
  owner,
  t,
  language,
  wayOut,
}: Pick<Driven<State>, 'store' | 'owner'> & Pick<FrameProps, 't'> & { language: AppLanguage; wayOut: WayOut }) {
  // Both contexts are read down here because what a frame provides reaches only the components
  // drawn inside it.
  const scrollToTop = useContext(FrameScrollContext);
  const isOffered = useContext(FrameWaysOut) !== null;
  // As an effect event it sees the current language and way out, though the subscription below
  // isn't renewed when they change.
  const tellOpenQuestion = useEffectEvent(() =>
    showAlert(recoveryMessage('unknown', language), undefined, [
      { text: t('kelvo.cancel'), style: 'cancel' },
      ...(isOffered ? [wayOut] : []),
    ]),
  );
  useEffect(
    () =>
      store.subscribe((now, before) => {
        // `refusals` only grows, so going from 2 to 3 marks one new press: with `pending` it
        // raises the alert, otherwise it scrolls. A failure counts only while `writing` is still
        // true, which leaves out those found without a press. `run` clears `failure` at its start,
        // so the same failure twice scrolls twice.
        if (now.refusals > before.refusals && now.pending) tellOpenQuestion();
        else if (now.refusals > before.refusals || (now.writing && now.failure && !before.failure)) scrollToTop();
      }),
    [store, scrollToTop],
  );
  const { openWrite } = owner.api;
  // What a check has found stands there, too.
  useEffect(
    () => openWrite.subscribe(({ verdict }) => verdict && store.getState().writing && scrollToTop()),
    [openWrite, store, scrollToTop],
  );
  return null;
}

/** The frame with the engine's states, the ways out of a lost reply, and the camera. */
export function WorkspaceFrame<State extends EngineState<unknown>>({
  workspace,
  language,
  waiting = false,
  draw = (frame) => <Frame {...frame} />,
  children,
  ...page
}: Props<State>) {
  const { api, watchProtocol } = workspace.owner;
  const { actor, generation, active, error } = useScreenValue(workspace, (state) => state.session);
  const { isSending, verdict } = useStore(api.openWrite);
  const { camera, ...engine } = useScreenValue(workspace, (state) => ({
    busy: state.loading || state.writing,
    pending: state.pending,
    error: state.failure,
    recovery: state.recovery?.view === workspace.view() ? state.recovery : null,
    lastReadAt: state.projection?.view === workspace.view() ? state.projection.lastReadAt : null,
    camera: state.projection && state.cameraRequest,
  }));
  // While `waiting`, the children are held back and the frame is inactive, unless the session has
  // an error: then it stays active to show the notice.
  const isReady = actor !== null && !waiting;
  const onReconcile = () => workspace.settle(api.reconcile);
  const onRetryOriginal = () => workspace.settle(() => sendAgain(api));
  // With no verdict yet, the way out is to ask what became of the write; sending it again is
  // offered only after a check has ended in `LIFECYCLE_RETRY_AVAILABLE`.
  const wayOut =
    verdict === LIFECYCLE_RETRY_AVAILABLE
      ? { text: kitText(language, 'retryOriginal'), onPress: onRetryOriginal }
      : { text: page.t('kelvo.reconcile'), onPress: onReconcile };
  // `draw` is called as a plain function, not mounted as a component, so hooks used directly in it
  // would belong to this one.
  return draw({
    ...page,
    ...engine,
    verdict,
    busy: engine.busy || isSending,
    recoveryLanguage: language,
    inactive: !active || !(isReady || error),
    readIdentity: JSON.stringify([actor, generation]),
    watchProtocol: actor && active ? watchProtocol : undefined,
    onRefresh: workspace.refresh,
    onReconcile,
    onRetryOriginal,
    // Goes through `run` and not `settle`, so `onSettled` isn't told of an abandoned write. The
    // `true` lets it past the pending check, which would otherwise reject the very press that ends
    // the pending state.
    onAbandon: () => workspace.run(() => settleLost(api, api.abandonUnsettledOriginal), undefined, true),
    children: (
      <>
        <TellWhyNot store={workspace.store} owner={workspace.owner} t={page.t} language={language} wayOut={wayOut} />
        {error && <Notice text={error === 'kelvo.denied' ? page.t(error) : recoveryMessage('connection', language)} />}
        {isReady && children}
        {camera && (
          <CameraCapture
            visible
            purpose={camera.purpose}
            t={page.t}
            onCancel={workspace.closeCamera}
            onCapture={workspace.sendPhoto}
          />
        )}
      </>
    ),
  });
}
