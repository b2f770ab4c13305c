import { useEffect, useLayoutEffect } from 'react';
import { readAgain } from '../../../toolkit/once_online';
import { reactionsOf, startReactions } from '../../../toolkit/screen/reactions';
import type { ScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import { type KelvoSessionState, useKelvoSession } from '../../runtime/pages/session';
import { useProtocolChanges } from '../../runtime/wake/protocol_changes';
import type { EngineState, PageEngine } from './page_engine';

/** A workspace of any context: its own store, with the engine over it. */
export type Driven<State> = ScreenStore<State> & PageEngine & { owner: KelvoOwner };

/**
 * Reads each view as it opens, again at each return to the app, and after a lost read until one succeeds. What became of
 * a lost write it asks by itself, once there is a connection; only the person has it sent again. Returns its end.
 */
export function startWorkspace<State extends EngineState<unknown>>(workspace: Driven<State>): () => void {
  // Each read of the page ends with that, too, but on a bad network many fail before.
  const hearOfTheOpenWrite = reactionsOf<Driven<State>, State>()(
    ({ session }) => [session.active, session.revision],
    ({ owner, noteOpenWrite, isBound }) => {
      noteOpenWrite();
      if (isBound()) owner.api.unsettled().catch(() => undefined);
    },
  );
  const readTheView = reactionsOf<Driven<State>, State>()(
    ({ session }) => [workspace.view(), session.active, session.revision],
    () => {
      void workspace.refresh();
      return workspace.dropReads;
    },
  );
  const repeatALostRead = reactionsOf<Driven<State>, State>()(
    ({ session }) => [session.active && workspace.isReadLost()],
    ({ get, isReadLost, repeatLostRead }) =>
      get().session.active && isReadLost() ? readAgain(repeatLostRead) : undefined,
  );
  const askAfterTheLostWrite = reactionsOf<Driven<State>, State>()(
    ({ pending, sendings, session }) => [pending && session.active, sendings],
    ({ get, askAfterLostWrite }) => (get().pending && get().session.active ? readAgain(askAfterLostWrite) : undefined),
  );
  const endReactions = startReactions(workspace, [
    hearOfTheOpenWrite,
    readTheView,
    repeatALostRead,
    askAfterTheLostWrite,
  ]);
  const endListening = workspace.owner.api.openWrite.subscribe(workspace.noteOpenWrite);
  return () => {
    endListening();
    endReactions();
  };
}

/** Binds the workspace to the person's session for as long as the component is drawn. */
export function useWorkspaceSession<State extends EngineState<unknown>>(workspace: Driven<State>): KelvoSessionState {
  const { owner, context } = workspace;
  const session = useKelvoSession(owner, context);
  useLayoutEffect(() => workspace.follow(session), [workspace, session]);
  useLayoutEffect(() => () => workspace.follow(), [workspace]);
  useEffect(() => startWorkspace(workspace), [workspace]);
  useProtocolChanges(
    owner.watchProtocol,
    JSON.stringify([session.actor, session.generation]),
    session.active && session.actor !== null,
    // The frame hears the wake too, and reads once a running write has ended.
    () => undefined,
    workspace.lose,
  );
  return session;
}
