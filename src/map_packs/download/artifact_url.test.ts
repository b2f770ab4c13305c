import { productionMapArtifactUrl } from './artifact_url';

const origins = {
  coreApiBaseUrl: 'https://core.example/api',
  secondCoreOrigin: 'https://core-two.example',
  requiresHttps: true,
};

test.each([
  ['https://core.example/api/map-pack/a.bin?v=1#x', 'https://core.example/api/map-pack/a.bin?v=1#x'],
  ['https://core-two.example/api/map-pack/a.bin?v=1#x', 'https://core.example/api/map-pack/a.bin?v=1'],
  ['http://core.example/api/map-pack/a.bin', 'map_artifact_https_required'],
  ['https://', 'map_artifact_url_invalid'],
  ['https://me:secret@core.example/api/map-pack/a.bin', 'map_artifact_core_origin_required'],
  ['https://core.example/api/map-pack/../users/me', 'map_artifact_core_origin_required'],
  ['https://core.example.evil.example/api/map-pack/a.bin', 'map_artifact_core_origin_required'],
])('%s gives %s', (address, expected) => {
  const read = () => productionMapArtifactUrl(address, origins);
  if (expected.startsWith('https')) expect(read()).toBe(expected);
  else expect(read).toThrow(expected);
});
