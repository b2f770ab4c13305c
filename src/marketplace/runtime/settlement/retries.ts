/*
 * Decides whether the journaled write is the one a given page or profile form may settle, and
 * hands it to `reconcile` with the permission for its family. A `Retry` built by `RETRIES`
 * supplies the match and the error word to `retryOriginal`, while `resumeProfileSave` makes its
 * own, stricter match by key. Both refuse before the server is asked, so a write belonging to
 * another page stays in the journal untouched.
 */
import { fieldsOf } from '../../../toolkit/lenient_values';
import { pending } from '../core/journal';
import type { RuntimeState } from '../core/runtime_state';
import { type KelvoContext, type KelvoPendingIntent, PERSON_PROFILE_PATH } from '../core/scope';
import type { RetryPermission } from './families';
import { lifecycleCommand, staffBusiness, warehouseBusiness } from './recognisers';
import { reconcile } from './reconcile';

type Retry = { word: string; permission: RetryPermission; isMeant: (intent: KelvoPendingIntent) => boolean };

const isPostTo = (intent: KelvoPendingIntent, path: string) => intent.method === 'POST' && intent.path === path;

/**
 * The folder tells apart two kinds that share a permission: `place` and `placement` both pass
 * 'placement', but their record paths differ.
 */
const draftRetry =
  (word: string, permission: RetryPermission, folder: string, actions: string[]) =>
  (business: string, id: string): Retry => ({
    word,
    permission,
    isMeant(intent) {
      const record = `/businesses/${business}/${folder}/${id}`;
      // With business `a`, id `b` and the profile folder, this accepts PUT
      // /businesses/a/profile-drafts/b/draft, and the line below accepts POST to the same record's
      // /apply or /withdraw.
      const isSave = intent.method === 'PUT' && intent.path === `${record}/draft`;
      return isSave || actions.some((action) => isPostTo(intent, `${record}/${action}`));
    },
  });

/** Which journaled write each page may send again. */
export const RETRIES = {
  lifecycle: (): Retry => ({ word: 'LIFECYCLE', permission: 'lifecycle', isMeant: lifecycleCommand }),
  sale: (business: string): Retry => ({
    word: 'SALE',
    permission: 'sale',
    isMeant: (intent) => isPostTo(intent, `/businesses/${business}/sales`),
  }),
  profile: draftRetry('PROFILE', 'profile', 'profile-drafts', ['apply', 'withdraw']),
  place: draftRetry('PLACE', 'placement', 'market-place-requests', ['submit', 'withdraw']),
  placement: draftRetry('PLACEMENT', 'placement', 'market-participations', ['submit']),
  management: (business: string, entry: string): Retry => ({
    word: 'MANAGEMENT',
    permission: 'management',
    // The path is the same for every entry of a business, so the body's `entry_id` has to single
    // out the one this page shows.
    isMeant: (intent) =>
      isPostTo(intent, `/businesses/${business}/management/entries`) && fieldsOf(intent.body).entry_id === entry,
  }),
  staff: (business: string, record: string): Retry => ({
    word: 'STAFF',
    permission: 'staff',
    isMeant: (intent) => staffBusiness(intent) === business && fieldsOf(intent.body).record_id === record,
  }),
  warehouse: (business: string): Retry => ({
    word: 'WAREHOUSE',
    permission: 'warehouse',
    isMeant: (intent) => warehouseBusiness(intent) === business,
  }),
};

/** Never blind: the server is asked first, and a write that has arrived meanwhile is settled, not sent. */
export async function retryOriginal(runtime: RuntimeState, { word, permission, isMeant }: Retry): Promise<unknown> {
  const intent = await pending(runtime);
  // An empty journal and a write of another kind fail alike, with the page's own word in the code.
  if (!intent || !isMeant(intent)) throw new Error(`${word}_ORIGINAL_PENDING_INTENT_REQUIRED`);
  return reconcile(runtime, permission);
}

const PROFILE_CONTEXTS = { BUYER: ['BUYER'], BUSINESS: ['SELLER'], WORK: ['COURIER', 'ZEMRA'] };

export async function resumeProfileSave(
  runtime: RuntimeState,
  whose: keyof typeof PROFILE_CONTEXTS,
  key: string,
  retry: boolean,
): Promise<unknown> {
  const snapshot = runtime.guard();
  const intent = await runtime.proved(snapshot, pending(runtime));
  const isMeant = intent?.key === key && intent.path === PERSON_PROFILE_PATH && intent.method === 'PUT';
  const context: KelvoContext = snapshot.scope.context;
  // The key must match exactly, the current context must belong to the form, and no write may be
  // under way in `runtime.writes`.
  if (!isMeant || !PROFILE_CONTEXTS[whose].includes(context) || runtime.writes.size > 0) {
    throw new Error(`EXACT_${whose}_PROFILE_ORIGINAL_REQUIRED`);
  }
  // Without a permission `reconcile` can still settle a write that was applied, but it never
  // reaches `send`.
  return reconcile(runtime, retry ? 'profile' : undefined);
}
