/*
 * Decides which question settles a journaled write and what the reply must contain. An intent is
 * first widened into a question with its body fields, actor and context. The families are then
 * tried in order: each returns null for a write that isn't its own, or a description with the
 * address, the required echo, the check on the result and the error codes. Order matters, because
 * a family without an `unresolved` code hands an unfinished reply on to those after it. The
 * descriptions are plain data and closures; nothing is sent from here.
 */
import { type Fields, fieldsOf } from '../../../toolkit/lenient_values';
import { importPath } from '../core/journal';
import { pathForm } from '../core/path_forms';
import { isWorkContext, type KelvoContext, type KelvoPendingIntent, PERSON_PROFILE_PATH } from '../core/scope';
import { lifecycleCommand, staffBusiness, warehouseBusiness } from './recognisers';

/**
 * Families may share a permission: `profile` covers both the person's profile and a business's
 * profile drafts, and `placement` covers market participations as well as place requests.
 */
export type RetryPermission = 'sale' | 'warehouse' | 'placement' | 'profile' | 'management' | 'staff' | 'lifecycle';

/** A journaled write, and who asks about it. */
export type Question = KelvoPendingIntent & { body: Fields; actor: string; context: KelvoContext };

/** How the server is asked what became of one write, and what it has to answer to be believed. */
export type Readback = {
  /** The write breaks its family's rule: nothing is asked. */
  refused?: string | false;
  /**
   * Where the question is sent, which is often not below the path of the write itself.
   */
  path: string;
  /** Asked with a plain read in place of the query that repeats the request. */
  isRead?: boolean;
  /** What the reply must repeat beside the actor and the key. */
  echo: Fields;
  /** The echo is demanded of every reply, not only of a completed one. */
  echoesAlways?: boolean;
  /** Whether the result of a completed write is that of this very write. */
  provesResult?: (result: Fields) => boolean;
  /**
   * The error code for a reply whose echo doesn't match, such as an import answered with another
   * business's id.
   */
  wrongScope: string;
  /** Absent: a reply that isn't "COMPLETED" passes the write on to the later families. */
  unresolved?: string;
  /**
   * Left out by the families that offer no resend, such as pickups, labels and imports.
   */
  retry?: RetryPermission;
  /** A resend needs the server's proof of absence and its leave; without the permission, this says that both are there. */
  retryAvailable?: string;
};

/**
 * Null means that the write belongs to some other family, which is different from a `refused`
 * readback: that one claims the write and stops it.
 */
type KelvoReadbackFamily = (question: Question) => Readback | null;
type Ids = Record<string, string>;

/**
 * Shared by the person's profile, the lifecycle commands and the closing of absent writes. The
 * replies are told apart by `operation_path` in the echo, not by this address.
 */
export const LIFECYCLE_READBACK = '/work-offers/operations/readback';
export const LIFECYCLE_RETRY_AVAILABLE = 'LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE';
/** The server can't be asked what became of the write. */
export const READBACK_UNSUPPORTED = 'KELVO_ORIGINAL_READBACK_UNSUPPORTED_PENDING_PRESERVED';

/** Every wanted field is there, and is the very text or flag. One that the write itself lacks proves nothing. */
export const holds = (found: Fields, wanted: Fields): boolean =>
  Object.entries(wanted).every(([name, value]) => value !== undefined && found[name] === value);

/**
 * Builds a `provesResult` check from fixed fields. The profile family wants `expected_revision`
 * plus one, so a write made on revision 3 is proved by revision 4. A body without a revision gives
 * NaN, which equals nothing, and the write stays unproved.
 */
const has = (wanted: Fields) => (result: Fields) => holds(result, wanted);
/**
 * A missing, null or empty id fails. This asks only for some id, not for a particular one.
 */
const isNamed = (id: unknown) => Boolean(id);
const NO_MONEY_MOVED = { bank_verified: false, real_money_movement: false, stock_movement: false };

/**
 * The forms are compiled once, when the family is built. For each question the ids captured from
 * the path go to `describe`; a path that doesn't fit gives null, and `describe` isn't run.
 */
function family(forms: string[], describe: (ids: Ids, question: Question) => Readback): KelvoReadbackFamily {
  const form = pathForm(...forms);
  return (question) => {
    const ids = form(question.path);
    return ids && describe(ids, question);
  };
}

/**
 * Gives the refusal code unless the write is a POST from one of the contexts, and false when it
 * may be asked about. A PUT from a buyer to a buyer-pickup path is therefore refused even though
 * the context fits.
 */
const unlessPostIn = ({ method, context }: Question, contexts: unknown[], code: string) =>
  (method !== 'POST' || !contexts.includes(context)) && code;

/**
 * The word is the prefix of both codes: `RENDEZVOUS` gives `RENDEZVOUS_ORIGINAL_SCOPE_REQUIRED`
 * and `RENDEZVOUS_ORIGINAL_RESULT_UNRESOLVED`.
 */
const protocolCodes = (word: string) => ({
  wrongScope: `${word}_ORIGINAL_SCOPE_REQUIRED`,
  unresolved: `${word}_ORIGINAL_RESULT_UNRESOLVED`,
});

/** What the families of a business's own records have in common. */
const ofBusiness = (word: string, folder: string, retry: RetryPermission, echo: Fields, isRefused = false) => ({
  refused: isRefused && `${word}_ORIGINAL_READBACK_SCOPE_REQUIRED`,
  path: `/businesses/${echo.business_id}/${folder}/operations/readback`,
  echo,
  echoesAlways: true,
  wrongScope: `${word}_ORIGINAL_READBACK_SCOPE_REQUIRED`,
  unresolved: `${word}_ORIGINAL_RESULT_UNRESOLVED`,
  retry,
});

/**
 * The same id appears under two names. For `market-place-requests` the echo has to carry it as
 * `request_id`, the placeholder of the path, while the result carries it as plain `id`. Any
 * context but the seller's is refused before anything is asked.
 */
const sellerDraft = (word: string, folder: string, id: string, actions: string, retry: RetryPermission) =>
  family([`/businesses/{business_id}/${folder}/{${id}}/(${actions})`], (ids, { path, context }) => ({
    ...ofBusiness(word, folder, retry, { ...ids, operation_path: path }, context !== 'SELLER'),
    provesResult: has({ id: ids[id], business_id: ids.business_id }),
  }));

/**
 * The closing `.+` requires a step after the id, so `/inventory/counts/{id}/measure` gives an id,
 * while the bare `/inventory/counts`, which starts a count, gives none.
 */
const inventoryTask = pathForm('/inventory/(transfers|counts)/{id}/.+', '/warehouse/replenishment-tasks/{id}/.+');
const namedRecord = pathForm('/inventory/skus/{id}', '/warehouse/replenishment-rules/{id}');

/**
 * Compares the result with whatever names the record: the id in the path when there is one,
 * otherwise the id in the body. The branches test path prefixes, so a new warehouse command falls
 * through to the `operation_id` check unless it gets a branch of its own.
 */
function provesWarehouseResult({ path, body }: Question, result: Fields): boolean {
  // The business prefix is cut off so that the forms and prefixes below can start at the command:
  // `/businesses/A/inventory/skus/S` becomes `/inventory/skus/S`.
  const command = path.replace(/^\/businesses\/[^/]+/, '');
  const id = namedRecord(command)?.id;
  if (/^\/inventory\/(skus|lots)/.test(command)) {
    // When the path names no record, `result.id` is compared with itself, so any id that isn't
    // empty will do. With `/inventory/skus/S` it has to be S.
    return isNamed(result.id) && holds(result, { id: id ?? result.id, stock_created: false });
  }
  if (/^\/warehouse\/replenishment-rules/.test(command)) {
    // A proposal is accepted on its echo alone. A new rule needs some `rule_id`, and a changed
    // rule needs the one from its path.
    return command.endsWith('/propose') || (isNamed(result.rule_id) && result.rule_id === (id ?? result.rule_id));
  }
  if (/^\/(inventory\/(transfers|counts)|warehouse\/replenishment-tasks)/.test(command)) {
    // A transfer or count that is just being created has its id only in the body. If neither place
    // has one, the wanted value is undefined and `holds` fails.
    return holds(result, { task_id: inventoryTask(command)?.id ?? body.task_id });
  }
  // Picks, stock movements and the other remaining commands are known by the operation id that was
  // sent in the body.
  return holds(result, { operation_id: body.operation_id });
}

/** In the order in which they are tried. */
export const READBACK_FAMILIES: readonly KelvoReadbackFamily[] = [
  family([PERSON_PROFILE_PATH], (_, { method, path, body, actor }) => ({
    refused: method !== 'PUT' && 'PERSON_PROFILE_ORIGINAL_METHOD_REQUIRED',
    path: LIFECYCLE_READBACK,
    echo: { operation_path: path, mutation_replayed: false },
    echoesAlways: true,
    provesResult: has({
      user_id: actor,
      revision: Number(body.expected_revision) + 1,
      result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
      account_credentials_changed: false,
      historical_order_changed: false,
    }),
    wrongScope: 'PERSON_PROFILE_ORIGINAL_SCOPE_REQUIRED',
    unresolved: 'PERSON_PROFILE_ORIGINAL_UNRESOLVED',
    retry: 'profile',
    retryAvailable: 'PERSON_PROFILE_ORIGINAL_NOT_SENT_RETRY_AVAILABLE',
  })),

  family(['/orders/{order_id}/buyer-pickup/{task_id}'], (ids, question) => ({
    refused: unlessPostIn(question, ['BUYER', 'ZEMRA'], 'BUYER_PICKUP_ORIGINAL_CONTEXT_REQUIRED'),
    path: `${question.path}/operations/readback`,
    echo: { ...ids, operation_path: question.path },
    wrongScope: 'BUYER_PICKUP_ORIGINAL_RESULT_UNRESOLVED',
    unresolved: 'BUYER_PICKUP_ORIGINAL_RESULT_UNRESOLVED',
  })),

  family(
    ['/zemra/(trusted|reviews)/{venue}/{driver}', '/orders/{order}/venue-groups/{group}/zemra-dispatch'],
    (_, question) => ({
      refused: unlessPostIn(question, ['BUYER'], 'ZEMRA_ORIGINAL_BUYER_REQUIRED'),
      path: '/zemra/operations/readback',
      echo: { operation_path: question.path },
      wrongScope: 'ZEMRA_ORIGINAL_RESULT_UNRESOLVED',
      unresolved: 'ZEMRA_ORIGINAL_RESULT_UNRESOLVED',
    }),
  ),

  family(['/protocol/seller-pickups/{portion_id}/(COURIER|ZEMRA)/{work_id}'], (ids, question) => ({
    refused: unlessPostIn(question, ['SELLER', question.path.split('/')[4]], 'SELLER_PICKUP_ORIGINAL_CONTEXT_REQUIRED'),
    path: `${question.path}/operations/readback`,
    echo: { ...ids, operation_path: question.path },
    ...protocolCodes('SELLER_PICKUP'),
  })),

  family(
    [
      '/assignments/{assignment_id}/pickup/(prepare|hand-over|evidence|item-check|inspect|accept|refuse)',
      '/zemra/tasks/{zemra_task_id}/sourcing/(purchase-source|prepare-registered|hand-over|evidence|inspect|accept|refuse|consolidate)',
    ],
    (ids, question) => ({
      refused: unlessPostIn(
        question,
        ['SELLER', ids.assignment_id ? 'COURIER' : 'ZEMRA'],
        'PHYSICAL_PICKUP_ORIGINAL_CONTEXT_REQUIRED',
      ),
      path: question.path.replace(/[^/]+$/, 'operations/readback'),
      echo: { ...ids, operation_path: question.path },
      ...protocolCodes('PHYSICAL_PICKUP'),
    }),
  ),

  family(
    [
      '/protocol/assignments/{assignment_id}/(tasks/{task}/pair|final)',
      '/assignments/{assignment_id}/pickup/zemra-handoff/(prepare|hand-over|evidence|item-check|inspect|accept|refuse)',
      '/assignments/{assignment_id}/pickup/zemra-handoff/payment-(open|sent|confirm|code|problem|reconcile-confirm)',
      '/assignments/{assignment_id}/pickup/zemra-handoff/goods-(attest|code)',
      '/assignments/{assignment_id}/delivery/actions/[a-z-]+',
    ],
    ({ assignment_id }, { method, path }) => ({
      refused: method !== 'POST' && 'PURPOSE_PROTOCOL_ORIGINAL_METHOD_REQUIRED',
      path: '/protocol/operations/readback',
      echo: { assignment_id, operation_path: path },
      ...protocolCodes('PURPOSE_PROTOCOL'),
    }),
  ),

  family(['/assignments/{assignment_id}/pickup/rendezvous/{zemra_task_id}'], (ids, question) => ({
    refused: unlessPostIn(
      question,
      isWorkContext(question.context) ? [question.body.participant] : [],
      'RENDEZVOUS_ORIGINAL_CONTEXT_REQUIRED',
    ),
    path: `${question.path}/operations/readback`,
    echo: ids,
    provesResult: has({ ...ids, stock_changed: false, money_movement: false, custody_transferred: false }),
    ...protocolCodes('RENDEZVOUS'),
  })),

  ({ file, path, key }) =>
    file
      ? {
          refused: !importPath(path) && 'KELVO_LOCAL_IMPORT_FILE_REQUIRED',
          path: `${path}/by-operation/${encodeURIComponent(key)}`,
          isRead: true,
          echo: importPath(path) ?? {},
          // The business is already checked through the echo, so the result has to show only that
          // a record was made.
          provesResult: ({ id }) => isNamed(id),
          wrongScope: 'KELVO_FILE_READBACK_SCOPE_REQUIRED',
        }
      : null,

  family(['/businesses/{business_id}/labels/(templates|jobs)(/.*)?'], (ids) => ({
    path: `/businesses/${ids.business_id}/labels/operations/readback`,
    echo: ids,
    // A label job or template gets no `unresolved` code, so a reply that isn't completed goes on
    // to the later families.
    provesResult: ({ id }) => isNamed(id),
    wrongScope: 'KELVO_LABEL_READBACK_SCOPE_REQUIRED',
  })),

  family(['/businesses/{business_id}/sales'], (ids, { body }) => ({
    ...ofBusiness('SALE', 'sales', 'sale', ids),
    provesResult: has({ sale_id: body.sale_id }),
  })),

  family(['/businesses/{business_id}/staff/.*'], (ids, question) => {
    // Used in both the echo and the result. If the body had no `record_id`, the value would be
    // undefined and no reply could settle the write.
    const record = { ...ids, record_id: question.body.record_id };
    // The later spread replaces `refused` only when the path isn't a known staff command. For a
    // known one it spreads `false`, which adds nothing, and the refusal of other contexts stays in
    // force.
    return {
      ...ofBusiness(
        'STAFF',
        'staff',
        'staff',
        { ...record, operation_path: question.path },
        question.context !== 'SELLER',
      ),
      ...(!staffBusiness(question) && { refused: 'STAFF_ORIGINAL_FINITE_COMMAND_REQUIRED' }),
      provesResult: has({ ...record, actor_user_id: question.actor, ...NO_MONEY_MOVED }),
    };
  }),

  family(['/businesses/{business_id}/management/entries'], (ids, { method, path, body, context }) => {
    // The entry's id comes from the body, since the path is the same for all entries of a
    // business.
    const entry = { ...ids, entry_id: body.entry_id };
    return {
      ...ofBusiness(
        'MANAGEMENT',
        'management',
        'management',
        { ...entry, operation_path: path },
        context !== 'SELLER' || method !== 'POST',
      ),
      provesResult: has({ ...entry, ...NO_MONEY_MOVED }),
    };
  }),

  sellerDraft('PROFILE', 'profile-drafts', 'draft_id', 'draft|apply|withdraw', 'profile'),
  sellerDraft('PLACEMENT', 'market-participations', 'participation_id', 'draft|submit', 'placement'),
  sellerDraft('PLACE', 'market-place-requests', 'request_id', 'draft|submit|withdraw', 'placement'),

  (question) =>
    lifecycleCommand(question)
      ? {
          path: LIFECYCLE_READBACK,
          echo: { operation_path: question.path, mutation_replayed: false },
          echoesAlways: true,
          ...protocolCodes('LIFECYCLE'),
          retry: 'lifecycle',
          retryAvailable: LIFECYCLE_RETRY_AVAILABLE,
        }
      : null,

  (question) => {
    // Recognised by method and path together, so a PUT to a path that takes only POST isn't
    // claimed here.
    const business_id = warehouseBusiness(question);
    if (!business_id) return null;
    return {
      ...ofBusiness('WAREHOUSE', 'warehouse', 'warehouse', { business_id, operation_path: question.path }),
      // The whole question is kept in the closure, because the check needs the path as well as the
      // body.
      provesResult: (result) => provesWarehouseResult(question, result),
    };
  },
];

/**
 * The families read `body.sale_id`, `body.record_id` and the like directly, so the body is turned
 * into fields once, here, before any of them is tried.
 */
export const questionFor = (intent: KelvoPendingIntent, actor: string, context: KelvoContext): Question => ({
  ...intent,
  body: fieldsOf(intent.body),
  actor,
  context,
});
