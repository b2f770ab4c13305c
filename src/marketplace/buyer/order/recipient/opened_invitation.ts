/*
 * Holds the one invitation that is open, and makes sure that a press acts only on the very state
 * the user saw. State objects are compared by identity, so any replacement in the store voids
 * presses made on the former one. `start` must run for the invitation to close when the app stops
 * being active, and the function it returns ends that and closes too.
 */
import { createStore } from 'zustand';
import { steadyAppState } from '../../../../platform/system_dialogs';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { recipientDecisionBinding } from '../../recipient/recipient_bindings';
import { type RecipientInbox, recipientInboxSchema } from '../../recipient/recipient_records';
import type { RunWrite } from '../order_reads';

export type RecipientAPI = Pick<KelvoAPI, 'recipientIssue' | 'recipientInbox' | 'recipientDecision'>;
export type Decision = 'AFFIRM' | 'DECLINE' | 'CONSENT' | 'SENT';
export type OpenedState = { inbox: RecipientInbox | null; consent: boolean };

/** The invitation on screen and its tick, for one revision of an order. */
export function createOpenedInvitation(api: RecipientAPI, order: { id: string; current_revision: number }) {
  const store = createStore<OpenedState>(() => ({ inbox: null, consent: false }));
  // Counts closings, so that a slow answer can tell it is late: opened at 0, closed to 1 while
  // waiting, and the answer is dropped.
  let epoch = 0;

  function close(): void {
    epoch += 1;
    store.setState({ inbox: null, consent: false });
  }

  /** `seen` is the state that was drawn under the finger; any change since then voids the press. */
  const isStill = (seen: OpenedState) => store.getState() === seen && steadyAppState.current() === 'active';

  return {
    store,
    close,
    start(): () => void {
      const end = steadyAppState.subscribe((state) => state !== 'active' && close());
      return () => {
        end();
        close();
      };
    },
    open(challengeId: string, run: RunWrite) {
      const own = epoch;
      return run(async () => {
        const inbox = recipientInboxSchema.parse(await api.recipientInbox(order.id, challengeId));
        const { order_id, order_revision } = inbox.disclosure;
        const isMeant =
          inbox.challenge_id === challengeId && order_id === order.id && order_revision === order.current_revision;
        if (own === epoch && isMeant && inbox.can_open) store.setState({ inbox, consent: false });
      });
    },
    changeConsent(seen: OpenedState, consent: boolean): void {
      if (seen.inbox && isStill(seen)) store.setState({ consent });
    },
    async decide(seen: OpenedState, action: Decision, run: RunWrite): Promise<void> {
      const { inbox, consent } = seen;
      if (!inbox || !isStill(seen) || (action === 'CONSENT' && inbox.disclosure.recipient_is_payer !== true)) return;
      await run(async () => {
        // The runner may begin the write later than the press, so the state is checked again right
        // before sending.
        if (!isStill(seen)) return;
        // A refusal never carries the tick, even if it was set.
        const body = recipientDecisionBinding(order, inbox, action, action !== 'DECLINE' && consent);
        await api.recipientDecision(inbox.challenge_id, body);
        // If another state took over during the request, it stays on screen.
        if (isStill(seen)) close();
      });
    },
  };
}
