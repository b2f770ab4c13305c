import { act, configure, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { LocalService } from '../../../local_service/server';
import { setActiveMobileAppContext } from '../../app_context/active_context';
import type { MobileAppContext } from '../../app_context/mobile_app_context';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { setAccessToken } from '../../core_api/core_client';
import { files } from '../../platform/files';
import { registerOfflineRoutingEngine } from '../../route_guidance/engines/engine_slot';
import { phone, resetPhone } from '../../test_kit/phone';
import { drawRoute } from '../../test_kit/render';
import { startTestService } from '../../test_kit/service';
import { downloadMissingMapPackParts } from '../download/map_pack_download';
import { uninstallMapPack } from '../installed_packs';
import { createOfflineRoutingEngine } from '../routing/offline_routing_engines';
import { OfflineMapPackGateScreen } from './offline_map_pack_gate_screen';

jest.mock('../../app_context/mobile_app_context_provider');
// The service draws a country's map when it is first asked for it.
jest.setTimeout(60_000);
configure({ asyncUtilTimeout: 20_000 });

const DOWNLOAD = 'Download Map Pack';
const READY = 'Offline map is ready';
let service: LocalService;

function enter(country: string): void {
  const context = { country_code: country } as MobileAppContext;
  setActiveMobileAppContext(context);
  jest.mocked(useMobileAppContext).mockReturnValue({ context } as ReturnType<typeof useMobileAppContext>);
}

const open = (onInstalled?: () => void) =>
  drawRoute('OfflineMapPackGateScreen', () => <OfflineMapPackGateScreen onInstalled={onInstalled} />);

beforeAll(async () => {
  service = await startTestService();
});
afterAll(async () => {
  setAccessToken(null);
  await service.close();
});
beforeEach(async () => {
  await resetPhone();
  phone.region.set({ languageTags: ['en-US'] });
});

test('a download that fails is told, and the next one ends with the map and its further regions', async () => {
  enter('TJ');
  await open();
  const button = await screen.findByText(DOWNLOAD);
  await waitFor(() => expect(screen.getByRole('button')).toBeEnabled());
  phone.network.off();
  jest.spyOn(files, 'freeBytes').mockResolvedValueOnce(900e6);
  fireEvent.press(button);
  await screen.findByText('No connection');
  expect(screen.getByText(/The phone is almost full\./)).toBeTruthy();
  fireEvent.press(screen.getByText('OK'));

  phone.network.on();
  fireEvent.press(await screen.findByText(DOWNLOAD));
  await screen.findByText(READY);
  fireEvent.press(screen.getByText('Whole country'));
  await waitFor(() => expect(screen.getByRole('button', { name: /^Downloading/ })).toBeDisabled());
  await screen.findByText('Whole country · installed');
  expect(screen.getByRole('button', { name: 'Continue' })).toBeEnabled();
});

test('an install that began by itself shows its progress and hands over when it ends', async () => {
  enter('US');
  const onInstalled = jest.fn();
  await open(onInstalled);
  await waitFor(() => expect(screen.getByRole('button')).toBeEnabled());
  let install: Promise<unknown> = Promise.resolve();
  act(() => {
    install = downloadMissingMapPackParts({ countryCode: 'US', chunkIds: ['west'] });
  });
  await screen.findByText(/^Map and directions · [\d.]+ of [\d.]+ MB$/);
  expect(screen.getByRole('button')).toBeDisabled();
  await act(() => install);
  // The files are still being proved: no second download is offered meanwhile.
  expect(screen.queryByText(DOWNLOAD)).toBeNull();
  await waitFor(() => expect(onInstalled).toHaveBeenCalledTimes(1));
});

test('a map that has gone since an earlier answer is asked for again', async () => {
  enter('RU');
  registerOfflineRoutingEngine(createOfflineRoutingEngine());
  await downloadMissingMapPackParts({ countryCode: 'RU' });
  const earlier = await open();
  await screen.findByText(READY);
  earlier.unmount();

  await uninstallMapPack();
  const onInstalled = jest.fn();
  await open(onInstalled);
  await waitFor(() => expect(screen.getByRole('button', { name: DOWNLOAD })).toBeEnabled());
  expect(onInstalled).not.toHaveBeenCalled();
});
