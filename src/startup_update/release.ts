import { z } from 'zod';
import type { EditionRole } from '../core_api/build_settings';

/** The builds that a release may speak to. */
export type AcceptedCores = { production: string; second: string | null };

export type InstalledRelease = {
  role: EditionRole;
  packageId: string;
  versionCode: number;
  coreOrigin: string;
  signer: string;
};

export type UpdateCandidate = { versionName: string; versionCode: number; url: string };

const fingerprint = z.string().regex(/^[0-9a-f]{64}$/i);

const releaseProfile = z.object({
  packageId: z.string(),
  coreApiBaseUrl: z.string().min(1),
  versionCode: z.number(),
  updateSignerFingerprintSha256: fingerprint,
});

/** The running build, or null when it isn't one that the company publishes updates for. */
export function installedRelease(installed: {
  role: EditionRole;
  platform: string;
  applicationId: string;
  /** As the platform reports it. */
  buildVersion: string | number;
  productionPackageId: string;
  releaseProfile: unknown;
  cores: AcceptedCores;
}): InstalledRelease | null {
  const profile = releaseProfile.safeParse(installed.releaseProfile).data;
  const versionCode = Number(installed.buildVersion);
  const { applicationId, cores } = installed;
  const accepted =
    profile &&
    installed.platform === 'android' &&
    applicationId !== '' &&
    applicationId === installed.productionPackageId &&
    profile.packageId === applicationId &&
    (profile.coreApiBaseUrl === cores.production || profile.coreApiBaseUrl === cores.second) &&
    Number.isSafeInteger(versionCode) &&
    versionCode >= 1 &&
    versionCode === profile.versionCode;
  if (!accepted) return null;
  return {
    role: installed.role,
    packageId: applicationId,
    versionCode,
    coreOrigin: profile.coreApiBaseUrl,
    signer: profile.updateSignerFingerprintSha256.toUpperCase(),
  };
}

const metadata = z.object({
  schemaVersion: z.literal(2),
  verificationStatus: z.literal('PASS'),
  app: z.string(),
  packageId: z.string(),
  coreOrigin: z.string(),
  signerFingerprintSha256: fingerprint,
  versionCode: z.number().int(),
  versionName: z.string().regex(/^\d+\.\d+\.\d+$/),
  artifactSha256: fingerprint,
  sourceCommit: z.string().regex(/^[0-9a-f]{40}$/i),
  artifactSizeBytes: z.number().int().min(1).max(500_000_000),
  debuggable: z.literal(false),
  embeddedProductionBundle: z.literal(true),
  mergedManifestInspection: z.literal('PASS'),
});

/** The release that a metadata document describes, when it is newer than this build and proved to be its successor. */
export function validateUpdate(
  document: unknown,
  installed: InstalledRelease,
  cores: AcceptedCores,
  releaseOrigin: string,
): UpdateCandidate | null {
  const release = metadata.safeParse(document).data;
  const accepted =
    release &&
    release.app === installed.role &&
    release.packageId === installed.packageId &&
    (release.coreOrigin === cores.production ||
      (release.coreOrigin === cores.second && installed.coreOrigin === cores.second)) &&
    release.signerFingerprintSha256.toUpperCase() === installed.signer &&
    release.versionCode > installed.versionCode;
  if (!accepted) return null;
  const { versionName, versionCode } = release;
  const digest = release.artifactSha256.toLowerCase();
  const file = `orva-${installed.role}-${versionName}-${versionCode}-${digest.slice(0, 12)}.apk`;
  return { versionName, versionCode, url: `${releaseOrigin}/releases/${versionName}-${versionCode}/${digest}/${file}` };
}
