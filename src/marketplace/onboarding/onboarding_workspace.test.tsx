/*
 * Draws the whole profile page for a courier over a fake server and a fake phone, and checks what
 * the person sees and how often the page reads. Requests are counted by their address, and fake
 * timers carry the tests through the waiting times between reads. Going to the background, losing
 * the network and losing the wake connection are each set off by hand. One helper prepares all of
 * this and waits for the first read.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Switch } from 'react-native';
import { ACTOR, idOf, noConnection, runtimeBench } from '../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../test_kit/marketplace_texts';
import { phone } from '../../test_kit/phone';
import type { KelvoOwner } from '../runtime/owner';
import type { ProtocolWatch } from '../runtime/wake/protocol_watch';
import { OnboardingWorkspace, type SharedSession } from './onboarding_workspace';

/**
 * The pin is confirmed from the start, so a test can see the confirmation being taken back.
 */
const ADDRESS = { id: idOf(1), country_code: 'TJ', city_id: idOf(2), lat: '38.5', lon: '68.7', map_confirmed: true };
/**
 * The same actor as in the server's answer, and active, without which the page isn't enabled.
 */
const SESSION = { actor: ACTOR, generation: 1, active: true, error: null, revision: 1 };

/** Tells the page that the wake connection, or an attempt at one, has failed. */
let loseWakes: () => void;

/**
 * Draws the page inside a shared session that fits it, unless the argument replaces a part of that
 * session.
 */
async function drawForCourier(shared: Partial<SharedSession> = {}) {
  const t = await loadMarketplaceTexts();
  const { runtime, api, answer, sent } = runtimeBench('COURIER');
  // Each answer hands out this very object, so a test that changes its revision changes what the
  // next read brings.
  const profile = { current_revision: 1, data: { full_name: 'Iris Vale', saved_addresses: [ADDRESS] } };
  // Requests other than the person's own record get an empty list.
  answer.mockImplementation(async ({ url }) =>
    url?.endsWith('/me') ? { actor_user_id: ACTOR, profile, evidence: [], applications: [] } : [],
  );
  // No wake ever arrives here; only the callback for a lost connection is kept.
  const watchProtocol: ProtocolWatch = (_receive, lost) => {
    loseWakes = lost;
    return () => {};
  };
  const owner = { runtime, api, authGeneration: () => 1, watchProtocol } as unknown as KelvoOwner;
  // The argument is spread last, so another owner or context takes the place of the one that fits.
  const sharedSession = { owner, context: 'COURIER', value: SESSION, ...shared } as const;
  render(
    <OnboardingWorkspace
      owner={owner}
      context="COURIER"
      sharedSession={sharedSession}
      language="en"
      t={t}
      onBack={() => {}}
    />,
  );
  // Lets the first read finish before the test goes on.
  await act(async () => {});
  return { sent, answer, profile };
}

// Each case differs from the page in one thing, the context or the owner, and that is enough to
// refuse the session.
test.each([{ context: 'ZEMRA' as const }, { owner: {} as KelvoOwner }])(
  'a shared session with %j is refused, and nothing is read',
  async (other) => {
    const { sent } = await drawForCourier(other);
    expect(screen.getByText('This context is not authorized for your account.')).toBeOnTheScreen();
    expect(sent()).toEqual([]);
  },
);

test("on a courier's address card another latitude takes the confirmation back, and another street doesn't", async () => {
  await drawForCourier();
  const confirmed = () => screen.UNSAFE_getByType(Switch).props.value;
  fireEvent.changeText(await screen.findByLabelText('Street / area'), 'Rudaki');
  expect(confirmed()).toBe(true);
  // The comma that some keyboards give becomes a point, and the new latitude takes the
  // confirmation with it.
  fireEvent.changeText(screen.getByLabelText('Selected latitude'), '38,6');
  expect(confirmed()).toBe(false);
  expect(screen.getByLabelText('Selected latitude')).toHaveDisplayValue('38.6');
});

test('after a lost read the page reads once more by itself, and whenever the network is back', async () => {
  const { answer, sent } = await drawForCourier();
  const field = () => screen.getByLabelText('Street / area');
  // The read made while drawing counts too, so the numbers below start from one.
  const reads = () => sent().filter((request) => request.endsWith('/me')).length;
  fireEvent.changeText(field(), 'Rudaki');
  jest.useFakeTimers();
  const online = answer.getMockImplementation();
  answer.mockRejectedValue(noConnection());
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  // The second read follows the return to the foreground and is lost.
  expect(reads()).toBe(2);
  await act(() => jest.advanceTimersByTimeAsync(20_000));
  // In twenty seconds without a connection the page tries once more, not every two seconds.
  expect(reads()).toBe(3);
  phone.network.off();
  answer.mockImplementation(online);
  await act(async () => phone.network.on());
  await act(() => jest.advanceTimersByTimeAsync(5000));
  jest.useRealTimers();
  // The fourth read comes from the network's return, not from a timer.
  expect(reads()).toBe(4);
  expect(screen.queryByText(/^Server state changed/)).toBeNull();
  // The revision is still 1, so the typed street stays and no conflict is announced.
  expect(field()).toHaveDisplayValue('Rudaki');
});

test('while the wake connection fails again and again, the page reads once, also after a slow read that is lost', async () => {
  const { answer, sent } = await drawForCourier();
  const reads = () => sent().filter((request) => request.endsWith('/me')).length;
  const online = answer.getMockImplementation();
  jest.useFakeTimers();
  // The next request hangs for seven seconds and then fails, longer than the two seconds after
  // which a stale page reads again.
  answer.mockImplementationOnce(() => new Promise((_, fail) => setTimeout(() => fail(noConnection()), 7000)));
  act(() => loseWakes());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  // A return to the foreground during the slow read must not add a second one beside it.
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await act(() => jest.advanceTimersByTimeAsync(7000));
  // The one made while drawing, and the slow one.
  expect(reads()).toBe(2);
  answer.mockImplementation(online);
  // The connection fails again after growing pauses. Were each failure to start a read, there
  // would be more than the one that is still due.
  for (const pause of [2000, 4000, 8000]) {
    await act(() => jest.advanceTimersByTimeAsync(pause));
    act(() => loseWakes());
  }
  await act(() => jest.advanceTimersByTimeAsync(5000));
  jest.useRealTimers();
  expect(reads()).toBe(3);
  expect(screen.queryByText(/^Server state changed/)).toBeNull();
});

test('unsaved edits are offered for discarding once a read has shown another profile, not for a lost connection', async () => {
  const { answer, profile } = await drawForCourier();
  fireEvent.changeText(screen.getByLabelText('Street / area'), 'Rudaki');
  jest.useFakeTimers();
  // Only one request is lost; the next is answered again.
  answer.mockRejectedValueOnce(noConnection());
  act(() => phone.app.background());
  act(() => phone.app.foreground());
  await act(() => jest.advanceTimersByTimeAsync(1000));
  jest.useRealTimers();
  expect(screen.getByText('Could not update details.')).toBeOnTheScreen();
  // A lost read says nothing about the profile on the server, so there is no reason yet to give up
  // the edits.
  expect(screen.queryByText('Discard changes')).toBeNull();

  // Now the server holds a revision that the edits weren't made on.
  profile.current_revision = 2;
  await act(async () => fireEvent.press(screen.getByText('Refresh current state')));
  expect(screen.getByText('Discard changes')).toBeOnTheScreen();
  expect(screen.getByLabelText('Street / area')).toHaveDisplayValue('Rudaki');
});
