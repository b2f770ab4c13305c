import type { ExpoConfig } from 'expo/config';

const isForBrowser = process.env.EXPO_OS === 'web';
const setting = (name: string, fallback = '') => process.env[name]?.trim() || fallback;

/**
 * What a release is made with. Without any, an Android build is the local one, which asks the developer's machine as the
 * emulator sees it. The browser's app always is, also in a terminal that has just made a release: it asks the service
 * that serves its page.
 */
const releaseSetting: typeof setting = (name, fallback = '') => (isForBrowser ? fallback : setting(name, fallback));

const coreApiBaseUrl = releaseSetting('VESK_CORE_API_URL', isForBrowser ? '/api' : 'http://10.0.2.2:8080/api');

/** The developer's machine: through `adb reverse` the phone itself, to the emulator 10.0.2.2. */
const isLocalService =
  isForBrowser || /^https?:\/\/(localhost|127(\.\d{1,3}){3}|10\.0\.2\.2|\[::1\])(:\d+)?(\/|$)/i.test(coreApiBaseUrl);

// The app would refuse it too, but only on the phone, where nobody sees why.
if (!isLocalService && !/^https:\/\/[^/]/i.test(coreApiBaseUrl)) {
  throw new Error(
    `VESK_CORE_API_URL is ${coreApiBaseUrl}, which the app wouldn't speak to: what it sends is readable on the way. ` +
      'Name a back end with https://. One on this machine is http://10.0.2.2:8080/api for the emulator, and ' +
      'http://127.0.0.1:8080/api for a phone after "adb reverse tcp:8080 tcp:8080".',
  );
}

const applicationId = releaseSetting('VESK_ANDROID_PACKAGE', 'app.vesk.passenger');
const versionCode = 1;

/** Makes this build the marketplace's edition. It runs only under the identifier that the company publishes. */
export const marketplaceProfile = {
  packageId: applicationId,
  profileId: 'kelvo-production',
  production: true,
  disposableRuntimeOnly: false,
  coreApiBaseUrl,
  versionCode,
  countryCode: 'TJ',
  market: 'TONDARI',
  storageNamespace: 'orva_production_passenger',
  cacheNamespace: 'orva-production/passenger',
  applicationContext: 'CUSTOMER',
  enabledBusinessContexts: ['PASSENGER', 'BUYER'],
};

const marketplaceEdition = { kelvoProductionProfile: marketplaceProfile };
const isMarketplace = releaseSetting('VESK_EDITION') === 'marketplace';

/** What the phone draws by itself: the icon, and the picture until the first page stands. */
const look = isMarketplace
  ? { name: 'ORVA Kelvo', ground: '#FAF9F5', iconGround: '#FFD43B', pictures: './assets/market-' }
  : { name: 'VESK', ground: '#030A12', iconGround: '#030A12', pictures: './assets/' };

const config: ExpoConfig = {
  name: look.name,
  slug: 'vesk-passenger',
  version: '1.0.0',
  orientation: 'portrait',
  // Of the system's own dialogs and menus: like the edition's pages.
  userInterfaceStyle: isMarketplace ? 'light' : 'dark',
  backgroundColor: look.ground,
  icon: `${look.pictures}icon.png`,
  platforms: ['android', 'web'],
  android: {
    package: applicationId,
    versionCode,
    adaptiveIcon: { foregroundImage: `${look.pictures}adaptive-icon.png`, backgroundColor: look.iconGround },
    permissions: [
      'ACCESS_COARSE_LOCATION',
      'ACCESS_FINE_LOCATION',
      'ACCESS_NETWORK_STATE',
      'INTERNET',
      'POST_NOTIFICATIONS',
      'VIBRATE',
    ],
    // Libraries and the template ask for these; nothing of the app needs them. WRITE_EXTERNAL_STORAGE isn't one of them:
    // up to Android 9 the picker takes no photo without it.
    blockedPermissions: ['android.permission.SYSTEM_ALERT_WINDOW', 'android.permission.READ_EXTERNAL_STORAGE'],
    // Without this file of the push project the phone gets no push token.
    googleServicesFile: releaseSetting('VESK_GOOGLE_SERVICES_FILE') || undefined,
    allowBackup: false,
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
  plugins: [
    ...(isMarketplace ? ['./scripts/light_bars_plugin.cjs'] : []),
    ['expo-splash-screen', { image: `${look.pictures}splash.png`, backgroundColor: look.ground, imageWidth: 180 }],
    ['expo-location', { isAndroidBackgroundLocationEnabled: false }],
    'expo-secure-store',
    // Android draws only the icon's outline: the app's own, which fills its square, would be a white spot.
    ['expo-notifications', { icon: './assets/notification-icon.png', color: '#55E83A', defaultChannel: 'default' }],
    '@maplibre/maplibre-react-native',
    // Adds the permissions for microphone, camera and the call's sound.
    '@config-plugins/react-native-webrtc',
    './scripts/late_calling_plugin.cjs',
    './scripts/release_signing_plugin.cjs',
    ['./scripts/local_http_plugin.cjs', { serviceUrl: coreApiBaseUrl }],
  ],
  experiments: { reactCompiler: true },
  extra: {
    coreApiBaseUrl,
    secondCoreOrigin: releaseSetting('VESK_SECOND_CORE_ORIGIN'),
    marketplaceOrigin: releaseSetting('VESK_MARKETPLACE_ORIGIN'),
    // The browser's phone gets its pushes from the local service.
    pushProjectId: releaseSetting('VESK_PUSH_PROJECT', isForBrowser ? 'local' : ''),
    phoneOnlyEmailDomain: releaseSetting('VESK_PHONE_ONLY_EMAIL_DOMAIN', 'phone.invalid'),
    rideChat: setting('VESK_RIDE_CHAT'),
    // The local service relays calls; for another one they must be switched on.
    rideCalling: releaseSetting('VESK_RIDE_CALLING', isLocalService ? '1' : ''),
    // What the server is told of this build when it chooses the country's rules.
    buildChannel: releaseSetting('VESK_BUILD_CHANNEL'),
    installSource: releaseSetting('VESK_INSTALL_SOURCE'),
    // Lists with commas between their addresses.
    stunUrls: releaseSetting('VESK_STUN_URLS'),
    turnUrls: releaseSetting('VESK_TURN_URLS'),
    turnUsername: releaseSetting('VESK_TURN_USERNAME'),
    turnCredential: releaseSetting('VESK_TURN_CREDENTIAL'),
    // "1" and an address take a routing service in place of the phone's own search.
    offlineRoutingEngine: setting('VESK_OFFLINE_ROUTING_ENGINE'),
    offlineRoutingUrl: setting('VESK_OFFLINE_ROUTING_URL'),
    offlineMapGate: setting('VESK_OFFLINE_MAP_GATE'),
    // "1" makes a development build log each request for an active ride's route.
    activeRouteDebug: setting('VESK_ACTIVE_ROUTE_DEBUG'),
    passengerPackageId: 'app.vesk.passenger',
    passengerVersionCode: versionCode,
    driverPackageId: 'app.vesk.driver',
    driverVersionCode: versionCode,
    businessPackageId: 'app.vesk.business',
    businessVersionCode: versionCode,
    // Which releases may follow this build. The local service publishes its own under a fingerprint of zeros.
    releaseProfile: {
      packageId: applicationId,
      coreApiBaseUrl,
      versionCode,
      updateSignerFingerprintSha256: releaseSetting('VESK_UPDATE_SIGNER', '0'.repeat(64)),
    },
    ...(isMarketplace ? marketplaceEdition : {}),
    // One build for the browser serves both editions.
    ...(isForBrowser ? { marketplaceEdition } : {}),
  },
};

export default config;
