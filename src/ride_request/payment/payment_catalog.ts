/*
 * Checks the server's catalogue of payment methods and answers what may be chosen from it. A reply
 * must first belong to the current country, request and sign-in, then fit the schema, then hold a
 * consistent entry for each known method. Failure at any of these steps gives null, and with a
 * null catalogue no method is selectable. Epochs, scopes and the passenger's choice are kept by
 * the caller.
 */
import { z } from 'zod';

import type {
  PassengerPaymentMethod,
  PassengerPaymentMethodCatalog,
  PassengerPaymentMethodCatalogEntry,
} from '../records';

/**
 * A catalogue must hold every code in this table. Another method here also needs the count of
 * three in the normalizer raised, or every catalogue is refused.
 */
const METHODS: Record<PassengerPaymentMethodCatalogEntry['method'], PassengerPaymentMethod> = {
  CASH: 'cash',
  PHONE_TRANSFER: 'phone_transfer',
  CARD: 'card',
};

/**
 * These stay in lower case, because a code is lower-cased before it is looked up.
 */
const UNAVAILABLE_CODES = [
  'invalid_payment_method',
  'card_payment_coming_soon',
  'legacy_wallet_not_selectable',
  'phone_transfer_unavailable',
  'country_policy_not_configured',
  'phone_transfer_disabled_by_country_policy',
  'identifier_type_not_allowed',
  'no_eligible_driver_supply',
  'driver_phone_transfer_ineligible',
];

const entryReply = z.object({
  method: z.string().refine((code) => paymentMethodFromCatalogCode(code) !== null),
  visible: z.literal(true),
  selectable: z.boolean(),
  availability: z.enum(['AVAILABLE', 'UNAVAILABLE', 'COMING_SOON']),
  reason_code: z.string().nullable(),
  policy_revision: z.number().int().nullish(),
});

/** The server alone decides what may be chosen; a catalogue that leaves it open is none. */
const catalogReply = z.object({
  schema: z.literal('ride_payment_method_catalog_v1'),
  version: z.literal(1),
  country_code: z.string().regex(/^[A-Z]{2}$/),
  selection_required: z.literal(true),
  selected_method: z.null(),
  backend_owns_availability: z.literal(true),
  frontend_country_inference_allowed: z.literal(false),
  recipient_data_included: z.literal(false),
  catalog_epoch: z.string().refine((epoch) => epoch.trim() !== ''),
  methods: z.array(z.unknown()),
});

const normalizedCountry = (countryCode: string | null | undefined) => (countryCode ?? '').trim().toUpperCase();

export function paymentMethodFromCatalogCode(code: unknown): PassengerPaymentMethod | null {
  // Anything but text becomes '', which is no key of the table and so gives null; " card " gives
  // 'card'.
  const name = typeof code === 'string' ? code.trim().toUpperCase() : '';
  return Object.hasOwn(METHODS, name) ? METHODS[name as keyof typeof METHODS] : null;
}

/**
 * Cash must be on offer, card must still be coming soon, and phone transfer is selectable exactly
 * when it is AVAILABLE. One entry that breaks its rule, such as a selectable card, costs the whole
 * catalogue.
 */
function isPossible({ method, selectable, availability }: PassengerPaymentMethodCatalogEntry): boolean {
  if (method === 'CASH') return selectable && availability === 'AVAILABLE';
  if (method === 'CARD') return !selectable && availability === 'COMING_SOON';
  return selectable === (availability === 'AVAILABLE');
}

export function normalizePassengerPaymentMethodCatalog(
  response: unknown,
  countryCode: string,
): PassengerPaymentMethodCatalog | null {
  const reply = catalogReply.safeParse(response).data;
  // After a failed parse the left side is undefined, which equals no country text, so this line
  // refuses both an unreadable reply and one for another country.
  if (reply?.country_code !== normalizedCountry(countryCode)) return null;
  // Entries that don't parse are dropped, so an unknown fourth method does no harm. A known method
  // that is dropped leaves too few, and the catalogue is refused.
  const methods = reply.methods.flatMap((entry) => entryReply.safeParse(entry).data ?? []);
  // Three entries that cover three codes leave no room for duplicates. Codes are compared exactly
  // here: "cash" passes the entry's own check, which ignores case, but isn't 'CASH', so that
  // catalogue is refused. This is what makes the cast below hold.
  const isWhole =
    methods.length === 3 && Object.keys(METHODS).every((code) => methods.some(({ method }) => method === code));
  const entries = methods as PassengerPaymentMethodCatalogEntry[];
  return isWhole && entries.every(isPossible) ? { ...reply, methods: entries } : null;
}

/** The catalogue of a reply that still belongs to the country, the sign-in and the latest request; else null. */
export function canCommitPassengerPaymentCatalog(reply: {
  response: unknown;
  requestedCountryCode: string;
  currentCountryCode: string | null | undefined;
  requestEpoch: number;
  currentEpoch: number;
  requestedSignIn: number;
  currentSignIn: number;
}): PassengerPaymentMethodCatalog | null {
  const country = normalizedCountry(reply.requestedCountryCode);
  // Two missing countries would match each other, hence the test for ''.
  const isCurrent =
    country !== '' &&
    country === normalizedCountry(reply.currentCountryCode) &&
    reply.requestEpoch === reply.currentEpoch &&
    reply.requestedSignIn === reply.currentSignIn;
  return isCurrent ? normalizePassengerPaymentMethodCatalog(reply.response, country) : null;
}

export function paymentMethodCatalogOption(
  catalog: PassengerPaymentMethodCatalog | null | undefined,
  method: PassengerPaymentMethod | null | undefined,
): PassengerPaymentMethodCatalogEntry | null {
  return catalog?.methods.find((entry) => METHODS[entry.method] === method) ?? null;
}

export function isCatalogPaymentMethodSelectable(
  catalog: PassengerPaymentMethodCatalog | null | undefined,
  method: PassengerPaymentMethod | null | undefined,
): boolean {
  const entry = paymentMethodCatalogOption(catalog, method);
  return !!entry?.visible && entry.selectable && entry.availability === 'AVAILABLE';
}

export type PassengerPaymentCatalogScope = { countryCode: string; signIn: number };
export type PassengerPaymentSelection = { countryCode: string; method: PassengerPaymentMethod };

export function isSamePassengerPaymentCatalogScope(
  scope: PassengerPaymentCatalogScope | null | undefined,
  countryCode: string,
  signIn: number,
): boolean {
  // The scope's own country is compared as it stands, so it must be stored trimmed and in upper
  // case: a scope with "us" never matches "US".
  return scope?.countryCode === normalizedCountry(countryCode) && scope.signIn === signIn;
}

/** Whether the passenger's choice outlives a new catalogue. */
export function shouldPreservePassengerPaymentIntentAfterCatalogRefresh(refresh: {
  previousScope: PassengerPaymentCatalogScope | null;
  requestedCountryCode: string;
  requestedSignIn: number;
  selection: PassengerPaymentSelection | null;
  catalog: PassengerPaymentMethodCatalog | null;
}): boolean {
  // On a first load there is no previous scope, so the choice isn't kept. Otherwise it needs the
  // same country and sign-in as before, and a new catalogue that still offers the method.
  const { previousScope, requestedCountryCode, requestedSignIn, selection, catalog } = refresh;
  return (
    isSamePassengerPaymentCatalogScope(previousScope, requestedCountryCode, requestedSignIn) &&
    selection !== null &&
    normalizedCountry(selection.countryCode) === normalizedCountry(requestedCountryCode) &&
    isCatalogPaymentMethodSelectable(catalog, selection.method)
  );
}

/** The server refused the ride for the chosen payment method. */
export function isPassengerPaymentMethodAvailabilityErrorCode(code: unknown): boolean {
  return typeof code === 'string' && UNAVAILABLE_CODES.includes(code.trim().toLowerCase());
}
