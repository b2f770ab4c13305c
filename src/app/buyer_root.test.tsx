import '../test_kit/marketplace_edition';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { LocalService } from '../../local_service/server';
import { MobileAppContextProvider } from '../app_context/mobile_app_context_provider';
import { usersAPI } from '../core_api/endpoints/users_api';
import type { KelvoPendingIntent } from '../marketplace/runtime/core/scope';
import { customerKelvo } from '../marketplace/runtime/owner';
import { absentOriginalText } from '../marketplace/ui_kit/recovery/recovery_copy';
import { isBusy } from '../marketplace/workspace/store/buyer_state';
import type { BuyerRootParams, PassengerScreenProps } from '../navigation/routes';
import { AccountAccessScreen } from '../sign_in/access/account_access_screen';
import { idOf, refusal } from '../test_kit/marketplace';
import { loadMarketplaceTexts } from '../test_kit/marketplace_texts';
import { phone } from '../test_kit/phone';
import { drawRoute } from '../test_kit/render';
import { startTestService } from '../test_kit/service';
import { press, road } from '../test_kit/shop_page';
import { drawWorkspace, signInBuyer } from '../test_kit/workspace';
import CustomerKelvoScreen from './screens/buyer_root';

let service: LocalService;
let t: (key: string) => string;

beforeAll(async () => {
  service = await startTestService();
  t = await loadMarketplaceTexts('en');
  await signInBuyer('+12695550100');
});
afterEach(() => {
  service.world.operations.run('clear_switches', {});
  phone.app.reset();
});
afterAll(() => service.close());

const Root = (props: PassengerScreenProps<'Home'>) => (
  <MobileAppContextProvider>
    <CustomerKelvoScreen {...props} />
  </MobileAppContextProvider>
);
const Security = (props: PassengerScreenProps<'AccountSecurity'>) => (
  <MobileAppContextProvider>
    <AccountAccessScreen {...props} />
  </MobileAppContextProvider>
);
const enter = (params?: BuyerRootParams) => drawRoute('Home', Root, params);

for (const params of [{ context: 'PARTNER_STAFF' }, { screen: 'BusinessOrders' }]) {
  road(`the entry ${JSON.stringify(params)} opens no shop`, async () => {
    await enter(params);
    expect(screen.getByText(t('kelvo.business.customerBoundary'))).toBeVisible();
  });
}

road('entered for the profile it shows that, and back leads into the shop', async () => {
  await enter({ buyerProfile: true });
  await screen.findByDisplayValue('+12695550100');
  await act(async () => phone.app.back());
  expect(await screen.findByRole('tab', { name: 'Orders' })).toBeDisabled();
  await act(async () => phone.app.back());
  await screen.findByText('Where are you?');
  expect(phone.app.cover()).toBeNull();
});

road('the information window closes with the app’s leaving', async () => {
  await enter();
  await screen.findByText('Find a place');
  await act(async () => phone.app.background());
  await act(async () => phone.app.foreground());
  await screen.findByText('Where are you?');
  expect(screen.queryByText('Find a place')).toBeNull();
});

road('a binding that is refused says so', async () => {
  jest.spyOn(usersAPI, 'getMe').mockRejectedValueOnce(refusal(403));
  await drawWorkspace({});
  await screen.findByText(t('kelvo.denied'));
});

road('a write that no readback settles leaves the orders open, and the buyer can give the wait up', async () => {
  const workspace = await drawWorkspace({ tab: 'basket' });
  const atRest = () =>
    waitFor(() => expect([isBusy(workspace.get()), !workspace.get().projection]).toEqual([false, false]));
  await atRest();
  service.world.operations.run('switch', { match: 'POST /api/kelvo/businesses', refuse: { status: 503 } });
  await act(async () => {
    workspace.dropReads();
    await workspace.run(() => workspace.owner.runtime.mutate('/businesses', {}));
  });
  await screen.findByText(t('kelvo.unknownResult'));

  await press('Orders', 'tab');
  await screen.findByText('My orders');
  await atRest();
  expect(screen.getByRole('tab', { name: 'Profile' })).toBeEnabled();
  expect(screen.queryByText(absentOriginalText('en'))).toBeNull();

  await press(t('kelvo.reconcile'));
  await press(absentOriginalText('en'));
  const confirm = screen.getAllByRole('button', { name: absentOriginalText('en') })[1];
  act(() => void workspace.refresh());
  fireEvent.press(confirm as never);
  await waitFor(() => expect(workspace.get().pending).toBe(false));
});

road('the frame’s camera sends the photo that a page asked for', async () => {
  phone.permissions.allow('camera');
  phone.camera.setNext({ bytes: Uint8Array.from([255, 216, 1]), type: 'image/jpeg' });
  const send = jest.fn(async () => ({}));
  const workspace = await drawWorkspace({ tab: 'basket' });
  await waitFor(() => expect(workspace.get().projection).not.toBeNull());
  act(() => workspace.set({ cameraRequest: { purpose: 'GENERAL_PICKUP', send } }));
  await press(t('kelvo.capture'));
  await press(t('kelvo.confirmPhoto'));
  await waitFor(() => expect(workspace.get().cameraRequest).toBeNull());
  expect(send).toHaveBeenCalledTimes(1);
});

road('an order that is found to be placed from the profile is the one that the shop shows next', async () => {
  const { api, runtime } = customerKelvo();
  service.world.operations.run('switch', { match: 'POST /api/kelvo/baskets/*/confirm', refuse: { status: 503 } });
  await enter({ buyerProfile: true });
  await screen.findByDisplayValue('+12695550100');
  await act(async () => void (await runtime.mutate(`/baskets/${idOf(1)}/confirm`, {}).catch(() => null)));
  await act(async () => phone.app.background());
  await act(async () => phone.app.foreground());
  const { key, path, scope } = (await api.pending()) as KelvoPendingIntent;
  const asked = { operation_key: key, operation_path: path, actor_user_id: scope?.actor, mutation_replayed: false };
  const result = { id: idOf(2), portions: [] };
  const body = { ...asked, state: 'COMPLETED', original_request_hash_verified: true, result };
  service.world.operations.run('switch', { match: 'POST /api/kelvo/*/readback', refuse: { status: 200, body } });
  const remember = jest.spyOn(runtime, 'remember');
  await press(t('kelvo.reconcile'));
  await waitFor(() => expect(remember).toHaveBeenCalledWith({ id: idOf(2), context: 'BUYER' }));
});

const languageButtons = {
  'in the shop': async () => {
    await enter({ buyerProfile: true });
    await screen.findByDisplayValue('+12695550100');
    await act(async () => phone.app.back());
  },
  'beside the password': async () => {
    await drawRoute('AccountSecurity', Security, { mode: 'manage' });
    await press('Change password');
  },
};
for (const [place, open] of Object.entries(languageButtons)) {
  road(`the server hears of a language that is chosen ${place}`, async () => {
    await usersAPI.updateMe({ language: 'ru' });
    await open();
    await press(/^Language/);
    await press('English', 'radio');
    await press('Done');
    await waitFor(async () => expect(await usersAPI.getMe(0)).toMatchObject({ language: 'en' }));
  });
}
