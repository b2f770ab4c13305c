import { act, renderHook, waitFor } from '@testing-library/react-native';
import { strToU8, zipSync } from 'fflate';
import { files } from '../../platform/files';
import { offlineMaps } from '../../platform/offline_maps';
import { secureStore } from '../../platform/secure_store';
import { emitOfflineMapsChanged } from '../../route_guidance/offline_maps_events';
import { phone, resetPhone } from '../../test_kit/phone';
import { resolveOfflineMapStyle } from './offline_map_style';
import { useOfflineVectorMapPackStyleUrl } from './use_offline_map_style';

const style = {
  version: 8,
  sources: { openmaptiles: { type: 'vector', tiles: ['http://localhost:4000/{z}'] } },
  layers: [{ id: 'background', type: 'background' }],
};

async function installPack(country: string): Promise<void> {
  const archive = `${files.documentDirectory}pack.bin`;
  await files.writeBytes(archive, zipSync({ 'style.json': strToU8(JSON.stringify(style)) }));
  await offlineMaps.installMapPackFromZip(archive, country, 'v1');
}

const nameVersion = (country: string) => secureStore.setItem(`offline_map_pack_version.${country}`, 'v1');

afterEach(() => act(resetPhone));

test('an installed pack is drawn in the passenger theme once its version is on record', async () => {
  await installPack('TJ');
  expect(await resolveOfflineMapStyle('TJ')).toBeNull();
  await nameVersion('TJ');
  expect(await resolveOfflineMapStyle(' tj ')).toMatchObject({
    sources: { openmaptiles: { tiles: [expect.stringMatching(/^http:\/\/127\.0\.0\.1:\d+\/TJ\/v1\/tiles\//)] } },
    layers: [{ paint: { 'background-color': '#F4F6F8' } }],
  });
  expect(await resolveOfflineMapStyle('')).toBeNull();
});

test('without the installer, the file of the pack is drawn, unless it needs the internet', async () => {
  const folder = `${files.documentDirectory}map-pack/UZ/v1/`;
  await files.makeDirectory(folder);
  await nameVersion('UZ');
  await files.writeText(`${folder}style.json`, JSON.stringify(style));
  await files.writeText(`${folder}.post_process.json`, '{"tilesHttpPort":77}');
  const tiles = ['http://127.0.0.1:77/tiles/{z}/{x}/{y}.pbf'];
  expect(await resolveOfflineMapStyle('UZ')).toMatchObject({ sources: { openmaptiles: { tiles } } });
  await files.writeText(`${folder}style.json`, JSON.stringify({ ...style, glyphs: 'https://fonts.example/' }));
  expect(await resolveOfflineMapStyle('UZ')).toBeNull();
  const { result } = renderHook(() => useOfflineVectorMapPackStyleUrl('UZ'));
  await waitFor(() => expect(result.current).toEqual({ styleURL: `${folder}style.json`, ready: true }));
});

test('of a map that the phone can not serve the ground is drawn, and the map once it can', async () => {
  await installPack('TJ');
  await nameVersion('TJ');
  const reason = jest.spyOn(console, 'warn').mockImplementation();
  const serve = jest.spyOn(offlineMaps, 'getInstalledMapStyle').mockRejectedValue(new Error('port_taken'));
  const { result } = renderHook(() => useOfflineVectorMapPackStyleUrl('TJ'));
  const layers = [{ type: 'background', paint: { 'background-color': '#F4F6F8' } }];
  await waitFor(() => expect(result.current.styleURL).toMatchObject({ sources: {}, layers }));
  expect(reason).toHaveBeenCalledWith(expect.any(String), expect.objectContaining({ message: 'port_taken' }));
  serve.mockRestore();
  act(() => phone.background());
  act(() => phone.foreground());
  await waitFor(() => expect(result.current.styleURL).toMatchObject({ sources: { openmaptiles: {} } }));
  reason.mockRestore();
});

test('a pack whose style names no port has only its ground, and one whose style is damaged is none', async () => {
  const folder = `${files.documentDirectory}map-pack/UZ/v2/`;
  await files.makeDirectory(folder);
  await secureStore.setItem('offline_map_pack_version.UZ', 'v2');
  const sources = { openmaptiles: { type: 'vector', tiles: ['tiles/{z}/{x}/{y}.pbf'] } };
  await files.writeText(`${folder}style.json`, JSON.stringify({ ...style, sources, glyphs: 'glyphs/{range}.pbf' }));
  expect(await resolveOfflineMapStyle('UZ')).toEqual({ version: 8, sources: {}, layers: [expect.anything()] });
  await files.writeText(`${folder}style.json`, '{"version":');
  const { result } = renderHook(() => useOfflineVectorMapPackStyleUrl('UZ'));
  await waitFor(() => expect(result.current).toEqual({ styleURL: null, ready: true }));
});

test('a screen learns that its country has no map, and draws it as soon as it is installed', async () => {
  phone.network.off();
  const { result, rerender } = renderHook(
    ({ country }: { country: string }) => useOfflineVectorMapPackStyleUrl(country),
    { initialProps: { country: 'RU' } },
  );
  expect(result.current).toEqual({ styleURL: null, ready: false });
  await waitFor(() => expect(result.current).toEqual({ styleURL: null, ready: true }));

  await installPack('RU');
  await nameVersion('RU');
  act(emitOfflineMapsChanged);
  await waitFor(() => expect(result.current.styleURL).toMatchObject({ version: 8 }));

  rerender({ country: 'US' });
  expect(result.current).toEqual({ styleURL: null, ready: false });
  await waitFor(() => expect(result.current.ready).toBe(true));
  rerender({ country: 'RU' });
  expect(result.current.styleURL).toMatchObject({ version: 8 });

  await secureStore.deleteItem('offline_map_pack_version.RU');
  act(() => phone.background());
  act(() => phone.foreground());
  await waitFor(() => expect(result.current).toEqual({ styleURL: null, ready: true }));
});
