import { createHash, randomBytes, randomUUID } from 'node:crypto';
import {
  createDownloadResumable,
  Directory,
  deleteAsync,
  File,
  moveAsync,
  Paths,
  readDirectoryAsync,
} from '../../src/test_kit/android/file_system';
import type { Engine, NativeModule } from './engine';

interface Emitter {
  emit: (event: string, body: object) => void;
}
export interface PhoneSettings {
  language: `${string}-${string}`;
  place: { latitude: number; longitude: number };
  /** Without Google's services the phone tells where it is only through Android's own. */
  hasGoogle?: boolean;
}

function fileModules(engine: Engine): Record<string, NativeModule> {
  class FileSystemFile extends File {
    validatePath() {}
    override bytes = async () => engine.bytes(await new File(this.uri).bytes());
  }
  class FileSystemDirectory extends Directory {
    validatePath() {}
  }
  const folders = {
    documentDirectory: Paths.document.uri,
    cacheDirectory: Paths.cache.uri,
    bundleDirectory: 'file:///',
  };
  const { info, availableDiskSpace } = Paths;
  return {
    FileSystem: { ...folders, info, availableDiskSpace, FileSystemFile, FileSystemDirectory },
    ExponentFileSystem: {
      ...folders,
      moveAsync,
      deleteAsync,
      readDirectoryAsync: async (uri: string) => engine.give(await readDirectoryAsync(uri)),
      downloadResumableStartAsync: async (url: string, to: string, _id: string, options: RequestInit) =>
        engine.give(await createDownloadResumable(url, to, options).downloadAsync()),
    },
  };
}

export function expoModules(
  engine: Engine,
  manifest: string,
  { language, place, hasGoogle = true }: PhoneSettings,
): Record<string, NativeModule> {
  const watches = new Map<number, () => void>();
  const secrets = new Map<string, string>();
  const granted = {
    status: 'granted',
    granted: true,
    canAskAgain: true,
    expires: 'never',
    android: { accuracy: 'fine' },
  };
  const told =
    <Value>(value: () => Value) =>
    async () =>
      engine.give(value());
  const coords = { ...place, accuracy: 8, altitude: 0, altitudeAccuracy: 0, heading: 0, speed: 0 };
  const position = () => ({ coords, mocked: false, timestamp: Date.now() });
  const [languageCode, regionCode] = language.split('-');
  return {
    ...fileModules(engine),
    ExpoApplication: {
      applicationId: 'app.vesk.passenger',
      nativeApplicationVersion: '1.0.0',
      nativeBuildVersion: '1',
    },
    ExponentConstants: { manifest, executionEnvironment: 'bare', statusBarHeight: 24 },
    ExpoLocalization: {
      getLocales: () => engine.give([{ languageTag: language, languageCode, regionCode, textDirection: 'ltr' }]),
    },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      setValueWithKeyAsync: async (value: string, key: string) => void secrets.set(key, value),
      deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key),
    },
    ExpoCrypto: {
      randomUUID,
      getRandomValues: (into: Uint8Array) => into.set(randomBytes(into.length)),
      digest: (name: string, into: Uint8Array, bytes: Uint8Array) =>
        into.set(createHash(name.replace('-', '')).update(bytes).digest()),
    },
    ExpoLocation: {
      getForegroundPermissionsAsync: told(() => granted),
      requestForegroundPermissionsAsync: told(() => granted),
      hasServicesEnabledAsync: async () => true,
      getCurrentPositionAsync: hasGoogle
        ? told(position)
        : () => Promise.reject(new Error('17: API: LocationServices.API is not available on this device.')),
      async watchPositionImplAsync(this: Emitter, watchId: number) {
        if (!hasGoogle) return;
        const tell = () => this.emit('Expo.locationChanged', engine.give({ watchId, location: position() }));
        watches.set(watchId, engine.every(500, tell));
      },
      removeWatchAsync: async (watchId: number) => watches.get(watchId)?.(),
    },
  };
}
