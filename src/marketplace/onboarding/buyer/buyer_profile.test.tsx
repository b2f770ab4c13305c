import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Text } from 'react-native';
import { ACTOR, idOf, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone } from '../../../test_kit/phone';
import type { KelvoOwner } from '../../runtime/owner';
import { useKelvoSession } from '../../runtime/pages/session';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { OnboardingWorkspace } from '../onboarding_workspace';
import type { ProfileSection } from '../page/onboarding_state';
import type { AddressMapPicker } from './address_section';

jest.mock('../../runtime/pages/session', () => ({ useKelvoSession: jest.fn() }));

const POINT = { lat: '38.500000', lon: '68.700000' };
const HOME = {
  ...{ ...POINT, id: idOf(1), label: 'HOME', country_code: 'TJ', city_id: idOf(2), map_confirmed: true },
  ...{ street_or_area: 'Rudaki', house_or_building: '12' },
};

/** The map, whose pin is moved by a press on its name. */
const FakeMap: AddressMapPicker = ({ onDraftPoint }) => (
  <>
    <Text onPress={() => onDraftPoint({ ...POINT, address: 'Rudaki', isGuess: true })}>Phone’s place</Text>
    <Text onPress={() => onDraftPoint({ ...POINT, address: '' })}>Tap</Text>
    <Text onPress={() => onDraftPoint({ lat: '38.600000', lon: '68.800000', address: '' })}>Move the pin</Text>
  </>
);

async function openSection(wantedSection: ProfileSection, fields: object = {}) {
  const { runtime, api, answer, sent } = runtimeBench();
  const profile = {
    current_revision: 1,
    data: {
      ...{ full_name: 'Iris Vale', phone: '+992900000155', saved_addresses: [HOME] as object[] },
      ...{ person_country_code: 'TJ', phone_country_code: 'TJ' },
    },
  };
  const saves: object[][] = [];
  let held = Promise.resolve();
  answer.mockImplementation(async ({ url, method, data }) => {
    await held;
    if (method?.toUpperCase() === 'PUT') {
      saves.push(data.saved_addresses);
      profile.data = { ...profile.data, saved_addresses: data.saved_addresses };
      profile.current_revision += 1;
      return {
        ...{ user_id: ACTOR, revision: profile.current_revision, result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT' },
        ...{ account_credentials_changed: false, historical_order_changed: false },
      };
    }
    if (url?.endsWith('/readback')) {
      const echo = { ...data, actor_user_id: ACTOR, mutation_replayed: false };
      return { ...echo, state: 'COMPLETED', original_request_hash_verified: true, result: {} };
    }
    return url?.endsWith('/me') ? { actor_user_id: ACTOR, profile, evidence: [], applications: [], ...fields } : [];
  });
  const session = { actor: ACTOR, generation: 1, active: true, error: null, revision: 0 };
  jest.mocked(useKelvoSession).mockReturnValue(session);
  let wake: Parameters<ProtocolWatch>[0] = () => {};
  const watchProtocol: ProtocolWatch = (onWake) => {
    wake = onWake;
    return () => {};
  };
  const owner = { runtime, api, authGeneration: () => 1, watchProtocol } as unknown as KelvoOwner;
  /** Has the page read; the answer, or this failure, comes with the call of what is returned. */
  async function read() {
    let release = (_outcome?: Promise<never>) => {};
    held = new Promise((resolve) => {
      release = resolve;
    });
    await act(async () => wake({ type: 'orva.protocol.ready', last_event_id: 0 }));
    return (failure?: Error) => act(async () => release(failure && Promise.reject(failure)));
  }
  const onBack = jest.fn();
  render(
    <OnboardingWorkspace
      owner={owner}
      context="BUYER"
      wantedSection={wantedSection}
      language="en"
      t={await loadMarketplaceTexts()}
      AddressMapPicker={FakeMap}
      buyerLocation={{ country_code: 'TJ', city_id: idOf(2) }}
      onBack={onBack}
    />,
  );
  await act(async () => {});
  return { saves, onBack, sent, read, answer };
}

const press = (name: string) => act(async () => void fireEvent.press(screen.getByText(name)));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const back = () => fireEvent.press(screen.getByLabelText('Back'));
const edit = (index: number) => fireEvent.press(screen.getAllByText('Edit address')[index] as never);

test('a street that was typed over the phone’s own place needs a tap on the map before it is saved', async () => {
  const { saves } = await openSection('addresses');
  await press('Add address');
  await press('Phone’s place');
  back();
  edit(1);
  type('Street / area', 'Somoni');
  type('Building or place to meet', '5');
  await press('Save address');
  expect(screen.getByText('Choose a location on the map')).toBeOnTheScreen();
  expect(saves).toEqual([]);
  await press('Tap');
  type('Street / area', 'Somoni');
  await press('Save address');
  expect(saves).toEqual([[expect.anything(), expect.objectContaining({ street_or_area: 'Somoni', ...POINT })]]);
});

test('one press saves all addresses whose pins were tapped, also those that "Back" has left', async () => {
  const { saves } = await openSection('addresses');
  await press('Add address');
  await press('Tap');
  type('Street / area', 'Somoni');
  type('Building or place to meet', '5');
  back();
  edit(0);
  await press('Move the pin');
  type('Street / area', 'Ayni');
  back();
  // Its pin was tapped for it, whenever that was.
  edit(1);
  type('Street / area', 'Somoni Avenue');
  back();
  await press('Save address');
  const confirmed = (street_or_area: string) => expect.objectContaining({ street_or_area, map_confirmed: true });
  expect(saves).toEqual([[confirmed('Ayni'), confirmed('Somoni Avenue')]]);
  expect(screen.getByText('Add address')).toBeOnTheScreen();
});

test('a removed address is saved as removed at once, and says so while other edits wait', async () => {
  const { saves } = await openSection('addresses');
  const remove = async () => {
    await press('Remove address');
    expect(saves).toEqual([]);
    await act(async () => phone.dialogs.press('Remove address'));
  };
  await press('Add address');
  type('Street / area', 'Somoni');
  back();
  edit(0);
  await remove();
  expect(saves).toEqual([]);
  expect(screen.getByText('Removed here, but this is not saved yet.')).toBeOnTheScreen();
  fireEvent.press(screen.getByText('Edit address'));
  await remove();
  expect(saves).toEqual([[]]);
  expect(screen.queryByText('Removed here, but this is not saved yet.')).toBeNull();
});

test('another street with the old pin is saved only once somebody has looked at the pin', async () => {
  const { saves } = await openSection('addresses');
  await press('Edit address');
  type('Street / area', 'Somoni');
  await press('Save address');
  expect(phone.dialogs.current()).toMatchObject({ message: 'Somoni, 12' });
  await act(async () => phone.dialogs.press('Cancel'));
  expect(saves).toEqual([]);
  expect(screen.getByLabelText('Street / area')).toHaveDisplayValue('Somoni');
  await press('Save address');
  await act(async () => phone.dialogs.press('Save address'));
  expect(saves).toEqual([[expect.objectContaining({ street_or_area: 'Somoni', ...POINT })]]);

  // Nothing to ask about: the building alone, and a pin that was moved with the street.
  await press('Edit address');
  type('Building or place to meet', '14');
  await press('Save address');
  await press('Edit address');
  await press('Move the pin');
  type('Street / area', 'Rudaki');
  await press('Save address');
  expect(saves).toHaveLength(3);
});

test.each([
  ['Save address', 'Somoni'],
  ['Remove address', undefined],
])('"%s", pressed in a question while the page reads, is done once a read has succeeded', async (title, street) => {
  const { saves, read } = await openSection('addresses');
  await press('Edit address');
  if (street) type('Street / area', street);
  await press(title);
  const lose = await read();
  await act(async () => phone.dialogs.press(title));
  await lose(noConnection());
  const answer = await read();
  expect(saves).toEqual([]);
  await answer();
  expect(saves).toEqual([street ? [expect.objectContaining({ street_or_area: street })] : []]);
});

test('what is typed after such a press is not sent with it', async () => {
  const { saves, read } = await openSection('addresses');
  await press('Edit address');
  type('Street / area', 'Somoni');
  await press('Save address');
  const lose = await read();
  await act(async () => phone.dialogs.press('Save address'));
  await lose(noConnection());
  type('Building or place to meet', '1');
  await (await read())();
  expect(saves).toEqual([]);
  expect(screen.getByLabelText('Building or place to meet')).toHaveDisplayValue('1');
});

test('an address that was never saved is gone at once, also while the page reads', async () => {
  const { read } = await openSection('addresses');
  await press('Add address');
  await press('Remove address');
  const answer = await read();
  await act(async () => phone.dialogs.press('Remove address'));
  expect(screen.getByText('Add address')).toBeOnTheScreen();
  await answer();
});

const CODE = 'Request a verification code';
test.each([
  ['Continue', 'proved', { verified: true, valid_until: '2999-01-01T00:00:00Z' }],
  ['Continue', 'proved for good', { verified: true }],
  [CODE, 'proved until a while ago', { verified: true, valid_until: '2020-01-01T00:00:00Z' }],
  [CODE, 'not proved', { verified: false }],
])('"%s" is what a buyer gets who was sent here with a phone %s', async (title, _, proof) => {
  const { onBack, sent } = await openSection('contact', { phone: { required: true, ...proof } });
  await press(title);
  expect(onBack).toHaveBeenCalledTimes(title === 'Continue' ? 1 : 0);
  expect(sent().some((line) => line.endsWith('/phone/challenges'))).toBe(title === CODE);
  type('Phone number', '+992900000156');
  expect(screen.getByText('Save')).toBeOnTheScreen();
});

test('a request for a code whose answer is lost is found by itself, also when the next read is lost too', async () => {
  const { sent, answer } = await openSection('contact', { phone: { required: true, verified: false } });
  answer.mockRejectedValueOnce(noConnection());
  await press(CODE);
  expect(screen.getByText('Check')).toBeOnTheScreen();
  const serve = answer.getMockImplementation();
  answer.mockImplementation(async (request) => {
    const reply = await serve?.(request);
    if (request.url?.endsWith('/readback')) answer.mockRejectedValueOnce(noConnection());
    return reply;
  });
  await waitFor(() => expect(screen.queryByText('Check')).toBeNull(), { timeout: 9000 });
  expect(screen.queryByRole('alert')).toBeNull();
  expect(sent().filter((line) => line.endsWith('/phone/challenges'))).toHaveLength(1);
}, 20_000);
