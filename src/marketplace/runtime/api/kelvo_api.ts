/*
 * Joins the operation tables into one API object tied to a given runtime, and adds the runtime's
 * own means of settling a write whose outcome is open. Ordinary calls go straight to their bound
 * operation. The recovery calls for a preferred market shopper and for a tabletop choice work on
 * the pending write in the journal; the retries first check that it is the one the caller means.
 */
import { pathForm } from '../core/path_forms';
import { isWorkContext } from '../core/scope';
import type { KelvoRuntime } from '../kelvo_runtime';
import { TABLETOP_PATH } from '../settlement/recognisers';
import { backOfficeOperations } from './back_office_operations';
import { buyerOperations } from './buyer_operations';
import { discoveryOperations } from './discovery_operations';
import { recoveryOperations } from './recovery_operations';
import { sellerOperations } from './seller_operations';
import { workOperations } from './work_operations';

/**
 * Later spreads win without any error, so a name must be unique across the tables.
 */
export const OPERATIONS = {
  ...buyerOperations,
  ...recoveryOperations,
  ...discoveryOperations,
  ...workOperations,
  ...sellerOperations,
  ...backOfficeOperations,
};

/**
 * Takes the runtime off the front of each signature, matching what bind does at run time. An entry
 * whose first parameter can't accept a runtime would turn into `never`.
 */
type Bound = {
  [Name in keyof typeof OPERATIONS]: (typeof OPERATIONS)[Name] extends (
    runtime: KelvoRuntime,
    ...given: infer Given
  ) => infer Result
    ? (...given: Given) => Result
    : never;
};

const preferencePath = pathForm('/businesses/{business}/points/{point}/preferred-zemra/{driver}');

/**
 * Returns the pending write only if it is the preference of this very point, and throws otherwise,
 * so that recovery can't touch some other write.
 */
async function sellerPreferenceIntent(runtime: KelvoRuntime, business: string, point: string) {
  const intent = await runtime.pending();
  const ids = intent?.method === 'PUT' ? preferencePath(intent.path) : null;
  // When the method or path doesn't match, `ids` is null and `ids?.business` is undefined. That
  // differs from any business string, so the test ends before `ids.point` is read.
  if (!intent || ids?.business !== business || ids.point !== point)
    throw new Error('SELLER_PREFERENCE_EXACT_ORIGINAL_REQUIRED');
  return intent;
}

/** Every operation of the marketplace by its name. It holds nothing but the runtime. */
export function createKelvoAPI(runtime: KelvoRuntime) {
  // The cast is needed because the entries have different signatures; Bound gives the callers
  // their exact types back.
  const bound = Object.entries(OPERATIONS).map(([name, run]) => [
    name,
    (run as (runtime: KelvoRuntime) => unknown).bind(null, runtime),
  ]);
  // Members copied here without bind are not called on the runtime, so they must not depend on
  // `this` being it. Keys below the spread replace operations of the same name.
  return {
    ...(Object.fromEntries(bound) as Bound),
    watchCommerceChanges: runtime.observeCommerce.bind(runtime),
    offerVisibility: runtime.offerVisibility,

    pending: runtime.pending,
    unsettled: runtime.unsettled,
    openWrite: runtime.openWrite,
    // The wrapper takes no arguments, so whatever a caller passes, such as a press event, doesn't
    // reach the runtime.
    reconcile: () => runtime.reconcile(),
    closeProvedAbsentLifecycle: runtime.closeProvedAbsentLifecycle,
    mayAbandonOriginal: runtime.mayAbandonOriginal,
    abandonUnsettledOriginal: runtime.abandonUnsettledOriginal,
    retryLifecycleOriginal: runtime.retryOriginalLifecycle,
    retrySaleOriginal: runtime.retryOriginalSale,
    retryWarehouseOriginal: runtime.retryOriginalWarehouse,
    retryManagementOriginal: runtime.retryOriginalManagement,
    retryStaffOriginal: runtime.retryOriginalStaff,
    retryProfileOriginal: runtime.retryOriginalProfile,
    retryPlaceOriginal: runtime.retryOriginalPlace,
    retryMarketPlacementOriginal: runtime.retryOriginalPlacement,
    resumeBuyerProfileSave: runtime.resumeBuyerProfileSave,
    resumeBusinessProfileSave: runtime.resumeBusinessProfileSave,
    resumeWorkProfileSave: runtime.resumeWorkProfileSave,

    async closeAbsentSellerPreferredZemra(business: string, point: string) {
      // Path and method come from the journal's own entry, so the write that gets closed is the
      // one just checked.
      const { path, method } = await sellerPreferenceIntent(runtime, business, point);
      return runtime.closeProvedAbsentPilot(path, method);
    },
    async retrySellerPreferredZemra(business: string, point: string) {
      // Awaited for its check alone: a mismatch throws here, before anything is sent again.
      await sellerPreferenceIntent(runtime, business, point);
      return runtime.retryOriginalLifecycle();
    },
    closeAbsentTondariTabletopSelect: () => runtime.closeProvedAbsentPilot(TABLETOP_PATH, 'POST'),
    async retryTondariTabletopSelect() {
      const intent = await runtime.pending();
      const isMeant = intent?.method === 'POST' && intent.path === TABLETOP_PATH;
      // Both the pending write and the current context must fit. Without a current session the
      // context falls back to an empty text, which keeps the argument a string.
      if (!isMeant || !isWorkContext(runtime.current()?.context ?? ''))
        throw new Error('TONDARI_EXACT_ORIGINAL_REQUIRED');
      return runtime.retryOriginalLifecycle();
    },
  };
}

/**
 * Derived from the factory, so a new table entry reaches the callers' type without a second
 * declaration.
 */
export type KelvoAPI = ReturnType<typeof createKelvoAPI>;

/** Whether a write of this person waits for its outcome. A journal that can't be read may hold one. */
export const mayHoldWrite = ({ unsettled }: Pick<KelvoAPI, 'unsettled'>): Promise<boolean> =>
  unsettled().then(Boolean, () => true);
