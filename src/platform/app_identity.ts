import { applicationId, nativeApplicationVersion, nativeBuildVersion } from 'expo-application';
import Constants from 'expo-constants';

import type { AppIdentity } from './app_identity.types';

export const appIdentity: AppIdentity = {
  applicationId: () => applicationId ?? '',
  versionName: () => nativeApplicationVersion ?? '',
  versionCode: () => Number(nativeBuildVersion ?? 0),
  extra: () => Constants.expoConfig?.extra ?? {},
  pageOrigin: () => null,
};
