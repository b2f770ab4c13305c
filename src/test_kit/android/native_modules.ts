// Stand-ins for Android's own code, so that the phone's halves of src/platform and the libraries above it run as they are.
import { TurboModuleRegistry } from 'react-native';

jest.mock('expo-file-system', () => require('./file_system'));
jest.mock('expo-file-system/legacy', () => require('./file_system'));
jest.mock('@dr.pogodin/react-native-fs', () => require('./file_system'));
jest.mock('react-native-zip-archive', () => require('./file_system'));
jest.mock('@dr.pogodin/react-native-static-server', () => ({
  __esModule: true,
  default: class {
    start = async () => 'http://127.0.0.1:9';
  },
}));
jest.mock('expo-location', () => require('./location'));
jest.mock('expo-notifications', () => require('./notifications'));
jest.mock('expo-secure-store', () => require('./secure_store'));
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default);

jest.mock('expo-crypto', () => {
  const { createHash, randomBytes, randomUUID } = require('node:crypto');
  return {
    CryptoDigestAlgorithm: { SHA256: 'sha256' },
    randomUUID,
    getRandomBytes: (count: number) => new Uint8Array(randomBytes(count)),
    digest: async (name: string, bytes: Uint8Array) => createHash(name).update(bytes).digest(),
  };
});

jest.mock('expo-speech', () => ({
  getAvailableVoicesAsync: jest.fn(async () => []),
  speak: jest.fn(),
  stop: jest.fn(async () => {}),
}));

jest.mock('expo-network', () => ({
  getNetworkStateAsync: async () => ({ isConnected: true, isInternetReachable: true }),
  addNetworkStateListener: () => ({ remove() {} }),
}));

const mockBuild = () => (globalThis as unknown as { phoneConfiguration: Record<string, unknown> }).phoneConfiguration;
jest.mock('expo-application', () => ({
  applicationId: mockBuild().applicationId,
  nativeApplicationVersion: mockBuild().versionName,
  nativeBuildVersion: String(mockBuild().versionCode),
}));
jest.mock('expo-constants', () => ({ __esModule: true, default: { expoConfig: { extra: mockBuild().extra } } }));

// React Native has these; its preset for tests doesn't.
Object.assign(globalThis, {
  requestIdleCallback: (task: () => void) => setTimeout(task, 0),
  cancelIdleCallback: clearTimeout,
});

/** The map's modules take every command, and have nothing to tell. */
const mapModule = new Proxy({}, { get: () => () => Object.assign(Promise.resolve(), { remove() {} }) });
const { getEnforcing } = TurboModuleRegistry;
jest
  .spyOn(TurboModuleRegistry, 'getEnforcing')
  .mockImplementation((name) => (name.startsWith('MLRN') ? mapModule : getEnforcing(name)));

jest.mock('expo-camera', () => {
  const allowed = async () => ({ granted: true, canAskAgain: true });
  return {
    CameraView: require('react-native').View,
    Camera: { getCameraPermissionsAsync: allowed, requestCameraPermissionsAsync: allowed },
  };
});
