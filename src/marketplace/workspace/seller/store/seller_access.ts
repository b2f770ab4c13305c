/*
 * Decides what a person may do in a business, from the records already read and without asking the
 * server. `sellerCan` is the strict test, with time, market and point; `mayRead` is the loose one,
 * used for asking for lists. `sellerGates` joins both into the flags by which pages and buttons
 * open. An owner passes either test without a membership. Apart from these,
 * `soleActiveNavigationChoice` picks a record that needs no choosing.
 */
import { fieldsOf } from '../../../../toolkit/lenient_values';
import type { Business, BusinessMembership, TradingPoint } from '../../../business/business_records';
import { isGrantRunning } from '../../../business/staff/staff_grant';
import { rows } from '../../../ui_kit/format/reads';

/** Who asks, and where. */
export type Standing = {
  actor: string | null;
  business: Business | null;
  point: TradingPoint | null;
  memberships: readonly BusinessMembership[];
};

/**
 * For these two domains a grant at the source point also covers the chosen point: with point p2
 * made from p1, a membership at p1 allows offers at p2, but not managing members there.
 */
const FOLLOW_THE_SOURCE_POINT = ['offers_manage', 'fulfillment_manage'];

/**
 * The null test keeps a person who is not signed in from ever counting as an owner.
 */
const isOwner = ({ actor, business }: Standing) => actor !== null && business?.owner_user_id === actor;

const ownMemberships = ({ actor, business, memberships }: Standing) =>
  memberships.filter((one) => one.user_id === actor && one.business_id === business?.id && one.status === 'ACTIVE');

const holds = ({ role, permissions }: BusinessMembership, domain: string) =>
  role === 'OWNER' || permissions.includes(domain);

export function sellerCan(standing: Standing, domain: string, now: number): boolean {
  const { business, point } = standing;
  if (!business) return false;
  const pointIds = [point?.id, FOLLOW_THE_SOURCE_POINT.includes(domain) && point?.source_point_id];
  // All four conditions must hold within one membership; the time of one and the permission of
  // another do not add up. A scope without a market, or a membership without a point, is not
  // limited in that respect.
  const grants = (membership: BusinessMembership) => {
    const market_id = membership.grant_scope?.market_id;
    return (
      isGrantRunning(membership.grant_scope, now) &&
      (!market_id || !point || market_id === point.market_id) &&
      (!membership.trading_point_id || pointIds.includes(membership.trading_point_id)) &&
      holds(membership, domain)
    );
  };
  return isOwner(standing) || ownMemberships(standing).some(grants);
}

/** Whether a list is asked for at all; the grant's time and point are the server's to test. */
export function mayRead(standing: Standing, domain: string): boolean {
  const first = standing.memberships.find(
    (one) => one.business_id === standing.business?.id && one.status === 'ACTIVE',
  );
  return isOwner(standing) || (first !== undefined && holds(first, domain));
}

/**
 * Either domain is enough, so someone with `payments_manage` alone may read orders while the
 * `fulfillment` gate stays shut.
 */
export const mayReadPortions = (standing: Standing): boolean =>
  mayRead(standing, 'fulfillment_manage') || mayRead(standing, 'payments_manage');

export const helperGrant = (standing: Standing): BusinessMembership | null =>
  ownMemberships(standing).find((one) => one.grant_scope?.mode === 'ASSISTED_ONBOARDING') ?? null;

export function sellerGates(standing: Standing, now: number) {
  const can = (domain: string) => sellerCan(standing, domain, now);
  // The action has to be listed in the helper's grant, and `business_view` must hold at this time
  // and place as well.
  const helps = (action: string) =>
    !!helperGrant(standing)?.grant_scope?.actions.includes(action) && can('business_view');
  return {
    members: can('members_manage'),
    business: can('business_manage'),
    offers: can('offers_manage'),
    /** Perhaps only at another point than the chosen one. */
    listings: mayRead(standing, 'offers_manage'),
    orders: mayReadPortions(standing),
    fulfillment: can('fulfillment_manage'),
    payments: can('payments_manage'),
    placeRequests: can('business_manage') || helps('PLACE_DRAFT'),
    profileDrafts: isOwner(standing) || helps('PROFILE_DRAFT'),
  };
}
export type SellerGates = ReturnType<typeof sellerGates>;

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 1;

/** The one record of a list that is known to be complete, if it is active in this city. */
export function soleActiveNavigationChoice(reply: unknown, country: unknown, city: unknown, pageSize = 20): unknown {
  const [record, ...others] = rows(reply);
  const { offset = 0, has_more, limit = pageSize } = fieldsOf(reply);
  // One row without `has_more` counts as the whole list at a limit of 20, but not at a limit of 1,
  // where a full page may have more behind it.
  const isWhole =
    isCount(pageSize) &&
    isCount(limit) &&
    offset === 0 &&
    (has_more === false || (has_more === undefined && limit > 1));
  const { id, status, country_code, city_id } = fieldsOf(record);
  const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';
  // Checking the form of both arguments first prevents a missing country or city from matching a
  // record that lacks the same field.
  const isHere = /^[A-Z]{2}$/.test(String(country)) && isText(city) && country_code === country && city_id === city;
  // Two records give null even if only one is active, since the person then has a choice to make.
  return others.length === 0 && isWhole && isHere && isText(id) && status === 'ACTIVE' ? record : null;
}
