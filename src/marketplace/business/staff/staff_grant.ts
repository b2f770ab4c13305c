/*
 * Defines which permissions, role templates and limits a staff grant may have, and judges grants
 * against them. staffGrant is the gate before sending: it checks permissions first, then mode and
 * period, then the helper rules, then facilities, and throws at the first breach. The remaining
 * functions look at existing grants at a given time, to tell who may be offered work and when that
 * answer will next change.
 */
import { instantOf } from '../../../localisation/dates';
import type { BusinessMembership, GrantScope } from '../business_records';

/**
 * The order matters: the MANAGER template is the first seven names, so inserting or moving one
 * among them changes what a manager gets.
 */
export const domains = [
  'business_view',
  'business_manage',
  'members_manage',
  'points_view',
  'offers_manage',
  'fulfillment_manage',
  'payments_manage',
  'inventory_view',
  'inventory_receive',
  'inventory_move',
  'inventory_count',
  'inventory_adjust',
  'inventory_pick',
  'storage_manage',
  'storage_publish',
  'codes_manage',
  'imports_manage',
  'labels_print',
  'sales_record',
  'sales_discount',
  'accounting_view',
  'accounting_manage',
  'shifts_manage',
  'payroll_view',
  'payroll_manage',
];

/** A grant that is bound to one point can't hold these. */
export const isWholeBusinessPermission = (name: string): boolean =>
  name === 'business_manage' || name === 'members_manage';

const BASE = ['business_view', 'points_view'];
const INVENTORY = [...BASE, 'inventory_view', 'inventory_receive', 'inventory_move', 'inventory_count'];

/**
 * INVENTORY and BASE are spread into new arrays, but VIEW_ONLY is BASE itself and must not be
 * changed in place.
 */
export const roleTemplates = {
  PREPARATION: [...BASE, 'fulfillment_manage'],
  CATALOG: [...BASE, 'offers_manage'],
  MANAGER: domains.slice(0, 7),
  CASHIER: [...BASE, 'sales_record'],
  CATALOG_HELPER: [...BASE, 'offers_manage'],
  INVENTORY_WORKER: [...INVENTORY, 'labels_print'],
  WAREHOUSE_MANAGER: [
    ...INVENTORY,
    'inventory_adjust',
    'storage_manage',
    'storage_publish',
    'codes_manage',
    'labels_print',
  ],
  PICKER: [...BASE, 'inventory_view', 'inventory_pick', 'fulfillment_manage'],
  VIEW_ONLY: BASE,
};
export type RoleTemplate = keyof typeof roleTemplates;

export const HELPER = 'ASSISTED_ONBOARDING';
export const GRANT_MODES = ['STAFF', HELPER];
export const MOST_FACILITIES = 50;

/**
 * An empty list means that the two basic view permissions are enough for the action. Keys here are
 * also the actions that a helper scope accepts.
 */
const helperActionPermissions: Record<string, string[]> = {
  PROFILE_DRAFT: [],
  PLACE_DRAFT: [],
  CATALOG_DRAFT: ['offers_manage'],
  PHOTO_DRAFT: ['offers_manage'],
  IMPORT_DRAFT: ['imports_manage', 'offers_manage'],
  STORAGE_DRAFT: ['storage_manage'],
  COUNT_PROPOSAL: ['inventory_view', 'inventory_count'],
  CODE_DRAFT: ['codes_manage'],
};
export const helperActions = Object.keys(helperActionPermissions);

/**
 * The outer limit for any helper, checked apart from the exact match, so an entry added to the
 * table above doesn't widen it by itself.
 */
const helperPermissionCeiling = [
  ...BASE,
  'offers_manage',
  'storage_manage',
  'imports_manage',
  'codes_manage',
  'inventory_view',
  'inventory_count',
];

/** What a helper holds: exactly what the actions need. */
export const helperPermissions = (actions: readonly string[]): string[] => [
  ...new Set([...BASE, ...actions.flatMap((action) => helperActionPermissions[action] ?? [])]),
];

/**
 * A missing grant_scope says nothing about limits, while one without restrictions is sent to
 * remove them.
 */
export type MembershipGrant = { permissions: string[]; trading_point_id: string | null; grant_scope?: GrantScope };

function isInterval({ valid_from: from, valid_until: until }: GrantScope): boolean {
  // Both bounds or neither: a period with a single end is refused.
  if (!from || !until) return !from && !until;
  // Requires Z or an offset such as +05:00, because a time without one would depend on the
  // device's zone. Equal bounds fail too.
  return [from, until].every((bound) => /(Z|[+-]\d\d:\d\d)$/.test(bound)) && instantOf(from) < instantOf(until);
}

function isHelperScope({ valid_until, actions, market_id }: GrantScope, permissions: string[]): boolean {
  // A helper's grant must end. Since isInterval has passed before, an end here implies a start.
  if (!valid_until || actions.length === 0 || !actions.every((action) => helperActions.includes(action))) return false;
  if (!permissions.every((name) => helperPermissionCeiling.includes(name))) return false;
  if (actions.includes('PLACE_DRAFT') && !market_id) return false;
  const needed = helperPermissions(actions);
  // Neither list has repeats, as staffGrant and helperPermissions both go through a Set. Equal
  // length plus inclusion therefore means the same permissions, in whatever order.
  return needed.length === permissions.length && needed.every((name) => permissions.includes(name));
}

/**
 * Accepts 1 to 50 distinct ids. Covering all facilities is expressed by null, which skips this
 * check.
 */
const isFacilityList = (ids: string[]) =>
  ids.length > 0 && ids.length <= MOST_FACILITIES && new Set(ids).size === ids.length;

/** Throws the code of the first rule that the grant breaks. */
export function staffGrant(
  names: readonly string[],
  point?: string | null,
  scope?: GrantScope | null,
): MembershipGrant {
  // Repeats are dropped in silence, and the first occurrence keeps its place.
  const permissions = [...new Set(names)];
  const isAllowed = (name: string) => domains.includes(name) && !(point && isWholeBusinessPermission(name));
  if (permissions.length === 0 || !permissions.every(isAllowed)) throw new Error('business_permission_denied');
  // An empty point becomes null, the whole business.
  const grant = { permissions, trading_point_id: point || null };
  if (!scope) return grant;
  if (!GRANT_MODES.includes(scope.mode) || !isInterval(scope)) throw new Error('MEMBERSHIP_GRANT_INTERVAL_INVALID');
  if (scope.mode === HELPER && !isHelperScope(scope, permissions)) throw new Error('HELPER_DRAFT_SCOPE_REQUIRED');
  if (scope.facility_ids && !isFacilityList(scope.facility_ids)) throw new Error('MEMBERSHIP_FACILITY_SCOPE_DENIED');
  return { ...grant, grant_scope: scope };
}

/** A bound that is no instant lets nothing through. */
export const isGrantRunning = (scope: GrantScope | null | undefined, now: number): boolean =>
  (!scope?.valid_from || instantOf(scope.valid_from) <= now) &&
  (!scope?.valid_until || instantOf(scope.valid_until) > now);

/** The next moment at which a grant of these members begins or ends. */
export function nextGrantChange(members: readonly BusinessMembership[], now: number): number | null {
  const bounds = members.flatMap(({ grant_scope }) => [grant_scope?.valid_from, grant_scope?.valid_until]);
  // Strictly later than now, so a bound just reached isn't returned again and the caller's timer
  // moves on to the following one. Bounds 60 minutes ago, now and in 90 minutes give the last.
  const ahead = bounds.map(instantOf).filter((bound) => bound > now);
  return ahead.length > 0 ? Math.min(...ahead) : null;
}

/** Whether this employee may be offered the preparation of a portion at this point. */
export const mayBeAssigned = (member: BusinessMembership, point: string | null | undefined, now: number): boolean =>
  member.role === 'MEMBER' &&
  member.status === 'ACTIVE' &&
  member.grant_scope?.mode !== HELPER &&
  member.permissions.includes('fulfillment_manage') &&
  (!member.trading_point_id || member.trading_point_id === point) &&
  isGrantRunning(member.grant_scope, now);
