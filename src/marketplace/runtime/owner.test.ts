/*
 * Runs the customer's runtime against a local service, whose switches drop, refuse or hold chosen
 * requests, and compares what the client believes with the revision that the service really holds.
 * The tests share one service, one sign-in and the single runtime that `customerKelvo` keeps, so
 * their order matters. A write left unsettled by one test would stand in the way of the next, and
 * a test that follows a sign-out has to sign in again.
 */
import '../../test_kit/marketplace_edition';
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { profiles } from '../../../local_service/marketplace/profiles/profiles';
import type { LocalService } from '../../../local_service/server';
import { api, getAccessToken, getSignInGeneration, raiseSignInGeneration, uuidv4 } from '../../core_api/core_client';
import { loginExistingMobileAccount, logout } from '../../core_api/session/mobile_session';
import { startTestService } from '../../test_kit/service';
import { KelvoRuntime } from './kelvo_runtime';
import { customerKelvo } from './owner';
import { useKelvoSession } from './pages/session';

const MAYA = { full_name: 'Maya', phone: '+12695550100', phone_country_code: 'US', person_country_code: 'US' };
const SAVE = 'PUT /api/kelvo/onboarding/profile';
const binding = { installation_id: uuidv4(), app_package: 'app.vesk.passenger', app_version: '1.0.0' };
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  await loginExistingMobileAccount(binding as never, '+12695550100', 'rivers');
});
afterAll(() => service.close());

async function open() {
  const owner = customerKelvo();
  const { result, unmount } = renderHook(() => useKelvoSession(owner, 'BUYER'));
  // The runtime takes no operation before the session has bound a person to it.
  await waitFor(() => expect(result.current.actor).not.toBeNull());
  const actor = result.current.actor ?? '';
  // Read from the service's own records and not from a reply, so it also tells of a write whose
  // answer was lost.
  const revision = () => profiles(service.world).get(actor)?.current_revision ?? 0;
  return { owner, session: result, close: unmount, actor, revision };
}

test('a write whose reply was lost is settled after a restart, and applied once', async () => {
  const { owner, actor, revision } = await open();
  const before = revision();
  service.world.switches.add({ match: SAVE, dropReply: true });
  await expect(owner.api.savePersonProfile({ ...MAYA, expected_revision: before })).rejects.toThrow();

  // A restart leaves nothing but the stored records, so a second runtime gets the same storage.
  // The prefix has to equal the one that the owner builds from its profile, or the journal would
  // look empty.
  const restarted = new KelvoRuntime(api, owner.runtime.storage, 'orva_production_passenger_kelvo', () => 0, uuidv4);
  // The generation matches the `() => 0` above: this runtime counts its sign-ins apart from the
  // real client.
  restarted.enter({ actor, authGeneration: 0, context: 'BUYER' });
  expect(await restarted.reconcile()).toMatchObject({ revision: before + 1 });
  expect([await restarted.pending(), revision()]).toEqual([null, before + 1]);
});

test('a write that never arrived is sent again on request; an old revision is refused', async () => {
  const { owner, revision } = await open();
  const before = revision();
  service.world.switches.add({ match: SAVE, refuse: { status: 502 } });
  await expect(owner.api.savePersonProfile({ ...MAYA, expected_revision: before })).rejects.toThrow();
  const { key = '' } = (await owner.api.pending()) ?? {};
  // Without the second argument this only finds out what became of the write. It hasn't arrived,
  // so the error offers the retry, and the journal keeps the write for the next line.
  await expect(owner.api.resumeBuyerProfileSave(key)).rejects.toThrow(
    'PERSON_PROFILE_ORIGINAL_NOT_SENT_RETRY_AVAILABLE',
  );
  await owner.api.resumeBuyerProfileSave(key, true);
  // The resumed write has raised the revision to `before + 1`, so `before` is now out of date. The
  // 409 is a definite answer and leaves nothing in the journal.
  await expect(owner.api.savePersonProfile({ ...MAYA, expected_revision: before })).rejects.toMatchObject({
    response: { status: 409 },
  });
  expect([await owner.api.pending(), revision()]).toEqual([null, before + 1]);
});

/**
 * Expiring the tokens renews nothing by itself: it takes a request that runs into the expiry.
 */
async function renewToken() {
  service.world.operations.run('expire_tokens');
  await api.get('/kelvo/basket');
}

/** Lets the request's 401 arrive after another request has renewed the token. */
async function refuseLate<T>(match: string, ask: () => T): Promise<{ asked: T }> {
  // The hold has to stand before the request goes out, and the renewal has to be over before the
  // release. Otherwise the 401 would concern the present token.
  const held = service.world.switches.hold({ match, refuse: { status: 401, body: { detail: 'token_expired' } } });
  const asked = ask();
  await held.arrived;
  await renewToken();
  held.release();
  // Wrapped in an object, since an async function that returned the promise itself would wait for
  // it to settle.
  return { asked };
}

test('a refusal of the token before the present one denies nobody and fails no write', async () => {
  const owner = customerKelvo();
  // Else the user of the last test's read is still at hand.
  raiseSignInGeneration();
  const { asked: session } = await refuseLate('GET /api/users/me', () =>
    renderHook(() => useKelvoSession(owner, 'BUYER')),
  );
  await waitFor(() => expect(session.result.current).toMatchObject({ actor: expect.any(String), error: null }));

  const before = profiles(service.world).get(session.result.current.actor ?? '')?.current_revision ?? 0;
  // The late 401 leads to a second sending with the renewed token, and the revision still rises by
  // one.
  const { asked } = await refuseLate(SAVE, () => owner.api.savePersonProfile({ ...MAYA, expected_revision: before }));
  expect(await asked).toMatchObject({ revision: before + 1 });
});

test('a token that is renewed under a write is no new person, and a sign-out is', async () => {
  const { owner, session, revision } = await open();
  const [token, signIn, before] = [getAccessToken(), getSignInGeneration(), revision()];
  service.world.switches.add({ match: SAVE, expireTokens: true });
  expect(await owner.api.savePersonProfile({ ...MAYA, expected_revision: before })).toMatchObject({
    revision: before + 1,
  });
  expect(getAccessToken()).not.toBe(token);
  // An unchanged count of sign-ins and a session still at its first binding show that the renewal
  // went unnoticed by the page.
  expect([getSignInGeneration(), session.current.revision]).toEqual([signIn, 1]);

  await act(logout);
  await waitFor(() => expect(session.current).toMatchObject({ actor: null, error: 'kelvo.denied' }));
  await expect(owner.api.personOnboarding()).rejects.toThrow('KELVO_CONTEXT_INACTIVE');
});

test('a write that is refused late doesn’t go out for the next person', async () => {
  // The test before has ended with a sign-out.
  await loginExistingMobileAccount(binding as never, '+12695550100', 'rivers');
  const { owner, revision } = await open();
  const before = revision();
  const held = service.world.switches.hold({ match: SAVE, refuse: { status: 401, body: { detail: 'token_expired' } } });
  const asked = owner.api
    .savePersonProfile({ ...MAYA, full_name: 'Late', expected_revision: before })
    .catch(() => 'refused');
  await held.arrived;
  await act(() => loginExistingMobileAccount(binding as never, '+12695550101', 'rivers'));
  // Spied on only now, when the first PUT has already reached the service, so a PUT seen here
  // could only be a repetition under the second person's sign-in.
  const sent = jest.spyOn(api, 'request');
  held.release();
  expect(await asked).toBe('refused');
  expect(sent.mock.calls.filter(([{ method }]) => method?.toUpperCase() === 'PUT')).toEqual([]);
});

test('a half-typed profile is forgotten at the sign-out, with no page of the shop open', async () => {
  await loginExistingMobileAccount(binding as never, '+12695550100', 'rivers');
  const { owner, actor, close } = await open();
  await owner.runtime.saveBuyerProfileDraft({ base_revision: 0, profile: { saved_addresses: [] } });
  const draft = () => owner.runtime.storage.getItem(owner.runtime.key('buyer_profile_draft', { actor }));
  expect(await draft()).toContain(actor);
  // With the page gone, nothing but the runtime's own subscription to sign-ins can clear the
  // draft.
  close();
  await logout();
  // Polled, because that subscription starts the clearing without `logout` waiting for it.
  await waitFor(async () => expect(await draft()).toBeNull());
});
