/*
 * Decides which edition runs by holding the profile in the build settings against the identifier
 * of the installed app. `kelvoProfile` asks for the production profile first, which is checked for
 * a collision and then field by field against a record computed once on loading. Without one it
 * turns to the development entry, whose presence stops the program. The outcome is thus an
 * accepted profile, null when neither is given, or an error, and `isKelvoBuyer` passes that error
 * on.
 */
import { appIdentity } from '../platform/app_identity';
import { coreApiBaseUrl, type EditionRole, profileEntry, publishedApp } from './build_settings';

export type KelvoEditionProfile = {
  packageId: string;
  profileId: 'kelvo-production';
  production: true;
  disposableRuntimeOnly: false;
  coreApiBaseUrl: string;
  versionCode: number;
  countryCode: string;
  market: string;
  storageNamespace: string;
  cacheNamespace: string;
  applicationContext: 'CUSTOMER' | 'WORK' | 'BUSINESS';
  enabledBusinessContexts: string[];
};

export type ProductionProfileRecord = {
  coreApiBaseUrl: string;
  roles: Record<EditionRole, { productionPackageId: string; versionCode: number }>;
};

/**
 * The order within each context list counts, because `isAccepted` compares the lists as JSON text.
 */
const roleContexts = {
  passenger: { applicationContext: 'CUSTOMER', enabledBusinessContexts: ['PASSENGER', 'BUYER'] },
  driver: { applicationContext: 'WORK', enabledBusinessContexts: ['TAXI', 'COURIER', 'ZEMRA'] },
  business: { applicationContext: 'BUSINESS', enabledBusinessContexts: ['SELLER'] },
} as const;

const roles = ['passenger', 'driver', 'business'] as const;

/**
 * The presence of one of these keys is enough for a refusal: `fixtureAccounts: false` is refused
 * as well, since the check uses `in` and not the value.
 */
const developmentKeys = [
  'sourceHead',
  'sessionId',
  'tabletopScenario',
  'fixtureAccounts',
  'testLocationPreset',
  'testLocationPresets',
  'metroHost',
  'metroPort',
  'updateManifest',
];

/** What the company's production builds are; the build settings give the values. */
export const PRODUCTION_PROFILE_RECORD: ProductionProfileRecord = {
  coreApiBaseUrl: coreApiBaseUrl(),
  roles: {
    passenger: publishedApp('passenger'),
    driver: publishedApp('driver'),
    business: publishedApp('business'),
  },
};

function isAccepted(profile: unknown, installedApplicationId: string): profile is KelvoEditionProfile {
  const record = PRODUCTION_PROFILE_RECORD;
  // The role follows from the installed identifier and not from what the profile claims, so a
  // driver's profile in the passenger app fails on its package and the other role fields.
  const role = roles.find((key) => record.roles[key].productionPackageId === installedApplicationId);
  // An empty identifier is refused even if it equals a role's package identifier, so two blanks
  // can't count as a match.
  if (!role || !installedApplicationId || typeof profile !== 'object' || profile === null) return false;

  // The list is taken out because `===` on arrays compares identity; it is compared as text below.
  const { enabledBusinessContexts, ...fields } = profile as Record<string, unknown>;
  // Compared with `===`, without conversion: a version code of '7' doesn't match 7. For the
  // passenger role the namespaces come out as 'orva_production_passenger' and
  // 'orva-production/passenger'.
  const required = {
    packageId: installedApplicationId,
    profileId: 'kelvo-production',
    production: true,
    disposableRuntimeOnly: false,
    coreApiBaseUrl: record.coreApiBaseUrl,
    versionCode: record.roles[role].versionCode,
    countryCode: 'TJ',
    market: 'TONDARI',
    storageNamespace: `orva_production_${role}`,
    cacheNamespace: `orva-production/${role}`,
    applicationContext: roleContexts[role].applicationContext,
  };
  return (
    Object.entries(required).every(([key, value]) => fields[key] === value) &&
    JSON.stringify(enabledBusinessContexts) === JSON.stringify(roleContexts[role].enabledBusinessContexts) &&
    !developmentKeys.some((key) => key in profile)
  );
}

/** Gives an accepted profile back, null where none is given, and never says which check refused one. */
export function validateProfile(profile: unknown, installedApplicationId: string): KelvoEditionProfile | null {
  // Any falsy entry counts as no profile; an empty object doesn't, and is refused below.
  if (!profile) return null;
  if (isAccepted(profile, installedApplicationId)) return profile;
  throw new Error('KELVO_PRODUCTION_INSTALLED_IDENTITY_REJECTED');
}

export function kelvoProductionProfile(): KelvoEditionProfile | null {
  const profile = profileEntry('kelvoProductionProfile');
  // Comes before validation, so two profiles give the collision error even if the production one
  // would be refused by itself.
  if (profile && profileEntry('kelvoDevProfile')) throw new Error('KELVO_PROFILE_COLLISION');
  return validateProfile(profile, appIdentity.applicationId());
}

/** Builds for development carry one; this program refuses to run with it. */
export function kelvoDevProfile(): null {
  if (profileEntry('kelvoDevProfile')) throw new Error('PRODUCTION_DEV_PROFILE_FORBIDDEN');
  return null;
}

export function kelvoProfile(): KelvoEditionProfile | null {
  // The development entry is looked at here only when there is no production profile. The case of
  // both has already thrown in the first call.
  return kelvoProductionProfile() ?? kelvoDevProfile();
}

/** The marketplace buyer edition; false is the ride-hailing edition. */
export function isKelvoBuyer(): boolean {
  const profile = kelvoProfile();
  // Without a profile the left side is undefined and the result is false. BUYER alone isn't
  // enough; the application context must be CUSTOMER too.
  return profile?.applicationContext === 'CUSTOMER' && profile.enabledBusinessContexts.includes('BUYER');
}
