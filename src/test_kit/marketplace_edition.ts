import config, { marketplaceProfile } from '../../app.config';

// Import this first: from here on the test file's app is the marketplace's edition.

const { phoneConfiguration } = globalThis as unknown as { phoneConfiguration: { extra: Record<string, unknown> } };
const { passengerPackageId, passengerVersionCode } = config.extra ?? {};
const { coreApiBaseUrl } = phoneConfiguration.extra;

Object.assign(phoneConfiguration.extra, {
  passengerPackageId,
  passengerVersionCode,
  kelvoProductionProfile: { ...marketplaceProfile, coreApiBaseUrl },
});
