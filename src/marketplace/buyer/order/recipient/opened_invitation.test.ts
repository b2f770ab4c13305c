/*
 * Exercises the opened invitation against a stubbed API: which answers reach the screen, which
 * presses are dropped, and what happens when the app leaves the foreground. A shared helper opens
 * the challenge 'asked' for revision 2 and hands back the spies, and the tests then press with
 * states read earlier or just now. The stop function of the latest invitation is kept so that it
 * can be ended after the test.
 */
import { phone, resetPhone } from '../../../../test_kit/phone';
import type { RunWrite } from '../order_reads';
import { createOpenedInvitation } from './opened_invitation';

const disclosure = { order_id: 'order', order_revision: 2, recipient_is_payer: true };
const inbox = {
  challenge_id: 'asked',
  purpose: 'PAYER_CONSENT',
  state: 'AWAITING',
  can_open: true,
  proof: 'proof',
  disclosure,
};
const run: RunWrite = (write) => write();

let end = () => {};
afterEach(async () => {
  end();
  await resetPhone();
});

/**
 * `changes` are laid over a good answer, so a test spoils just the field it is about. `seen` reads
 * the store when called; a result kept in a variable is therefore a view that may have gone stale.
 */
async function opened(changes = {}) {
  const api = {
    recipientIssue: jest.fn(),
    recipientInbox: async () => ({ ...inbox, ...changes }),
    recipientDecision: jest.fn(),
  };
  const invitation = createOpenedInvitation(api, { id: 'order', current_revision: 2 });
  end = invitation.start();
  await invitation.open('asked', run);
  return { ...invitation, sent: api.recipientDecision, seen: invitation.store.getState };
}

test.each([{ challenge_id: 'other' }, { can_open: false }, { disclosure: { ...disclosure, order_revision: 1 } }])(
  'an answer with %j is not shown',
  async (changes) => expect((await opened(changes)).seen().inbox).toBeNull(),
);

test('a press on a view whose tick has been taken back sends nothing', async () => {
  const { seen, sent, changeConsent, decide } = await opened();
  changeConsent(seen(), true);
  const ticked = seen();
  // This replaces the state object, so `ticked` still says true but is no longer what the store
  // holds.
  changeConsent(ticked, false);
  await decide(ticked, 'CONSENT', run);
  expect(sent).not.toHaveBeenCalled();
  changeConsent(seen(), true);
  await decide(seen(), 'CONSENT', run);
  expect(sent).toHaveBeenCalledWith('asked', { proof: 'proof', action: 'CONSENT', payer_consent: true });
  expect(seen().inbox).toBeNull();
});

test('a tick and a consent go to nobody but the payer who saw the terms', async () => {
  const { seen, sent, open, changeConsent, decide, close } = await opened();
  const before = seen();
  // The second opening stores a new object with the same content, which is enough to make `before`
  // stale.
  await open('asked', run);
  changeConsent(before, true);
  expect(seen().consent).toBe(false);
  changeConsent(seen(), true);
  // The runner begins only after the view was closed.
  await decide(seen(), 'CONSENT', (write) => {
    close();
    return write();
  });
  const other = await opened({ disclosure: { ...disclosure, recipient_is_payer: false } });
  other.changeConsent(other.seen(), true);
  await other.decide(other.seen(), 'CONSENT', run);
  expect([...sent.mock.calls, ...other.sent.mock.calls]).toEqual([]);
});

test('an invitation, and so a handoff code, leaves the screen with the app', async () => {
  const { seen } = await opened({ purpose: 'HANDOFF' });
  phone.app.background();
  expect(seen().inbox).toBeNull();
});
