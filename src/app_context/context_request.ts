import { kelvoProfile } from '../core_api/edition_profile';
import { appIdentity } from '../platform/app_identity';

/** The browser build is installed under no name of its own. */
const DEVELOPMENT_PACKAGE = 'app.vesk.passenger';

function buildSetting(key: string, missing: string): string {
  const value = appIdentity.extra()[key];
  return (typeof value === 'string' && value.trim()) || missing;
}

/** What the server has to know of this app to choose its context. */
export function getMobileArtifactProfileRequest() {
  const profile = kelvoProfile();
  return {
    app_role: 'passenger',
    package_name: profile?.packageId ?? (appIdentity.applicationId() || DEVELOPMENT_PACKAGE),
    version_name: appIdentity.versionName() || '1.0.0',
    version_code: String(profile?.versionCode ?? (appIdentity.versionCode() || 1)),
    build_channel: profile ? 'production' : buildSetting('buildChannel', 'dev'),
    brand_code: 'ORVA',
    install_source: buildSetting('installSource', 'local_dev'),
  };
}
