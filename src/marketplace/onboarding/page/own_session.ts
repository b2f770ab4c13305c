import { steadyAppState } from '../../../platform/system_dialogs';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';

/** The person of this session is still the one who is signed in. */
export const isOwnSession = (owner: KelvoOwner, { actor, generation }: KelvoSessionState): boolean =>
  actor !== null && owner.authGeneration() === generation;

export const isInFront = (owner: KelvoOwner, session: KelvoSessionState): boolean =>
  session.active && isOwnSession(owner, session) && steadyAppState.current() === 'active';
