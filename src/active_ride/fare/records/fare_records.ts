/*
 * Sets the form a fare record must have, and derives the TypeScript types from the same schemas,
 * so that check and type can't drift apart. A preparing record carries the whole request, places
 * included, under its idempotency key. A pending record carries the server's receipt and the
 * passenger's decision, and of a route change keeps only which mutation it is.
 */
import { z } from 'zod';
import { passengerContinuationOptionKinds } from '../../../core_api/fare/dispatch_continuation_prepared';
import { isPassengerFareExactNonnegativeDecimal } from '../../../core_api/fare/exact_decimal';
import { isPassengerFareCurrencyCode, isPassengerFareSha256, isTrimmedText } from '../../../core_api/fare/fare_forms';
import { RIDE_CLASSES } from '../../../core_api/ride_create_result';
import { instantText, ownerFields, uuidText, wholeNumber } from './ride_files';

/**
 * The largest number that fits the six digits of a history file's name. With a seventh, 1000000
 * would sort before 999999 and the entries would be read out of order.
 */
export const LAST_LOCAL_SEQUENCE = 999_999;
export const MAX_PLACE_TEXT_LENGTH = 512;

const sha256 = z.custom<string>(isPassengerFareSha256);
const amount = z.custom<string>(isPassengerFareExactNonnegativeDecimal);
/**
 * Plain decimal notation: "0", "12" and "0.50" pass, while "012", ".5", "5.", "-1" and "1e3" fail.
 */
const typedAmount = z
  .string()
  .max(96)
  .regex(/^(?:0|[1-9]\d*)(?:\.\d+)?$/);
const placeText = z.custom<string>((value) => isTrimmedText(value, MAX_PLACE_TEXT_LENGTH)).nullable();
const latitude = z.number().min(-90).max(90);
const longitude = z.number().min(-180).max(180);

const classRebind = z.object({
  type: z.literal('RIDE_TYPE_REBIND'),
  requested_ride_type: z.enum(RIDE_CLASSES),
});

/**
 * A CUSTOM option must have a total and the other options must have null; either mismatch is
 * refused. The check on the total is a parameter because the two records apply different ones.
 */
const continuation = (total: z.ZodType<string>) =>
  z
    .object({
      type: z.literal('DISPATCH_CONTINUATION'),
      option_kind: z.enum(passengerContinuationOptionKinds),
      custom_total_exact: total.nullable(),
    })
    .refine((kind) => (kind.option_kind === 'CUSTOM') === (kind.custom_total_exact !== null));

/**
 * The type parameter keeps the literal, so a test of `mutation_type` narrows `mutation` to the
 * fields of that change.
 */
const routeQuote = <Type extends string, Mutation extends z.ZodRawShape>(type: Type, mutation: Mutation) =>
  z.object({ type: z.literal('ROUTE_QUOTE'), mutation_type: z.literal(type), mutation: z.object(mutation) });

const recordFields = { ...ownerFields, auth_generation: wholeNumber, recorded_at: instantText };

/**
 * Each route change has its own `mutation` fields, so a stop to remove is named by its id and a
 * new one by its coordinates. Address and label may be null, coordinates may not.
 */
export const preparingRecord = z.object({
  ...recordFields,
  expected_version: wholeNumber,
  prepare_idempotency_key: uuidText,
  kind: z.union([
    classRebind,
    continuation(typedAmount),
    routeQuote('ADD_STOP', { lat: latitude, lon: longitude, address: placeText, label: placeText }),
    routeQuote('REMOVE_STOP', { stop_id: uuidText }),
    routeQuote('CHANGE_DESTINATION', { to_lat: latitude, to_lon: longitude, to_address: placeText }),
  ]),
});

/**
 * The ride is named twice, in the record and inside the receipt, and the last check refuses an
 * entry in which the two differ.
 */
export const pendingRecord = z
  .object({
    ...recordFields,
    local_sequence: wholeNumber.refine((sequence) => sequence <= LAST_LOCAL_SEQUENCE),
    decision: z.enum(['AWAITING_DECISION', 'ACCEPT', 'DECLINE']),
    kind: z.union([
      classRebind,
      continuation(amount),
      z.object({
        type: z.literal('ROUTE_QUOTE'),
        mutation_type: z.enum(['ADD_STOP', 'REMOVE_STOP', 'CHANGE_DESTINATION']),
      }),
    ]),
    prepared: z.object({
      status: z.literal('PREPARED'),
      ride_id: uuidText,
      expected_version: wholeNumber,
      prepared_receipt_id: uuidText,
      prepared_receipt_hash: sha256,
      proposed_quote: z.object({
        snapshot_id: uuidText,
        quote_hash: sha256,
        economic_terms_hash: sha256,
        total_exact: amount,
        currency_code: z.custom<string>(isPassengerFareCurrencyCode),
        expires_at: instantText,
      }),
    }),
  })
  .refine((entry) => entry.prepared.ride_id === entry.ride_id);

/** Lies on the phone before the server is asked for a price: the key to ask later what became of it. */
export type PassengerFareReconsentPreparing = z.infer<typeof preparingRecord>;
/** One entry in the history of a priced change. Each decision is appended before it is sent. */
export type PassengerFareReconsentPending = z.infer<typeof pendingRecord>;

/**
 * Differs from the pending kind in the `mutation` of a route change, and in the check that a
 * custom total must pass.
 */
export type PassengerFarePreparingKind = PassengerFareReconsentPreparing['kind'];
export type PassengerFareReconsentKind = PassengerFareReconsentPending['kind'];
export type PassengerFareDecision = 'ACCEPT' | 'DECLINE';

/**
 * Every entry of a history has its own key: after a decision, receipt R goes from "R:0" to "R:1".
 * Holding the first therefore doesn't hold the second.
 */
export const passengerFareReconsentPromptSnapshotKey = (pending: PassengerFareReconsentPending): string =>
  `${pending.prepared.prepared_receipt_id}:${pending.local_sequence}`;

/** The kind without the place that only the prepare call needs. */
export const pendingKindOf = (kind: PassengerFarePreparingKind): PassengerFareReconsentKind =>
  kind.type === 'ROUTE_QUOTE' ? { type: kind.type, mutation_type: kind.mutation_type } : kind;
