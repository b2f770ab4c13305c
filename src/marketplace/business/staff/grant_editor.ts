// The grant as it is being edited, and what each choice does to the rest of it.
import { businessDateChange, businessDateReady } from '../../ui_kit/format/business_dates';
import type { BusinessMembership } from '../business_records';
import {
  HELPER,
  helperPermissions,
  isWholeBusinessPermission,
  type MembershipGrant,
  type RoleTemplate,
  roleTemplates,
  staffGrant,
} from './staff_grant';

/**
 * Keeps a staff grant in the shape a form can edit and turns it back into the shape that is sent.
 * Editing starts from NEW_INVITATION or from editorOf for an existing membership. The with...
 * functions change nothing themselves: they return the partial edit that one choice causes,
 * including its effect on other fields, to be merged over the editor. At the end grantOf converts
 * empty strings to null and passes the result through staffGrant, which throws when a rule is
 * broken.
 */
export type GrantEditor = {
  reference: string;
  /** Empty for the whole business. */
  point: string;
  permissions: string[];
  mode: string;
  validFrom: string;
  validUntil: string;
  market: string;
  actions: string[];
  /** Null for all of them. */
  facilityIds: string[] | null;
  reason: string;
};
export type GrantEdit = Partial<GrantEditor>;

/**
 * The permissions array is the template's own, not a copy, so edits must build new arrays, as
 * toggled and withPoint do.
 */
export const NEW_INVITATION: GrantEditor = {
  reference: '',
  point: '',
  permissions: roleTemplates.PREPARATION,
  mode: 'STAFF',
  validFrom: '',
  validUntil: '',
  market: '',
  actions: [],
  facilityIds: null,
  reason: '',
};

export type Grant = Pick<BusinessMembership, 'permissions' | 'trading_point_id' | 'grant_scope'>;

/**
 * Fields that the grant lacks fall back to the unrestricted defaults; reference and reason start
 * empty.
 */
export const editorOf = ({ permissions, trading_point_id, grant_scope: scope }: Grant): GrantEditor => ({
  ...NEW_INVITATION,
  permissions,
  point: trading_point_id ?? '',
  mode: scope?.mode ?? 'STAFF',
  validFrom: scope?.valid_from ?? '',
  validUntil: scope?.valid_until ?? '',
  market: scope?.market_id ?? '',
  actions: scope?.actions ?? [],
  facilityIds: scope?.facility_ids ?? null,
});

/**
 * Removes before it appends, so an item can't occur twice: turning 'a' on in ['a', 'b'] gives
 * ['b', 'a'].
 */
export const toggled = (list: readonly string[], item: string, on: boolean): string[] => [
  ...list.filter((one) => one !== item),
  ...(on ? [item] : []),
];

export const withActions = (actions: string[]): GrantEdit => ({ actions, permissions: helperPermissions(actions) });

/**
 * Leaving helper mode clears the actions but keeps the permissions they brought, which can then be
 * edited one by one.
 */
export const withMode = (mode: string): GrantEdit =>
  mode === HELPER ? { mode, ...withActions(['CATALOG_DRAFT', 'PHOTO_DRAFT']) } : { mode, actions: [] };

/**
 * The template's permissions come last and so win over those that withMode derived.
 */
export const withTemplate = (name: RoleTemplate): GrantEdit => ({
  ...withMode(name === 'CATALOG_HELPER' ? HELPER : 'STAFF'),
  permissions: roleTemplates[name],
});

/**
 * Permissions dropped here don't come back when the whole business is chosen again. A MANAGER
 * grant of seven keeps five at a point.
 */
export const withPoint = ({ permissions }: GrantEditor, point: string): GrantEdit => ({
  point,
  permissions: permissions.filter((name) => !(point && isWholeBusinessPermission(name))),
});

/** A field that still has the focus holds its text as typed. */
const instantOf = (typed: string) => (typed ? businessDateChange(typed, false) : null);

/**
 * Looks at each bound alone, and an empty one is ready; whether the two fit together is decided in
 * staffGrant.
 */
export const boundsAreReady = ({ validFrom, validUntil }: GrantEditor): boolean =>
  [validFrom, validUntil].every((typed) => !typed || businessDateReady(instantOf(typed)));

/** A membership that had a scope is sent one even without restrictions: that is what removes them. */
export function grantOf(editor: GrantEditor, open: BusinessMembership | null): MembershipGrant {
  const { permissions, point, mode, validFrom, validUntil, market, facilityIds, actions } = editor;
  const scope = {
    mode,
    valid_from: instantOf(validFrom),
    valid_until: instantOf(validUntil),
    market_id: market || null,
    facility_ids: facilityIds,
    actions: mode === HELPER ? actions : [],
  };
  // An empty facility list is truthy and therefore still produces a scope, which staffGrant then
  // refuses. Null, meaning all facilities, does not.
  const isScoped = mode === HELPER || validFrom || validUntil || market || facilityIds || open?.grant_scope;
  return staffGrant(permissions, point, isScoped ? scope : null);
}
