/*
 * Turns a typed or scanned code into a target, then holds the server's answer to that target.
 * `publicLocationCode` must run first, because its kind, market and id become the literals that
 * the answer's schema demands. Both functions throw on a mismatch, so a caller gets either a
 * matching location or an error.
 */
import { z } from 'zod';
import { readMoment } from '../../../../localisation/dates';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import { CANONICAL_ID } from '../../../runtime/core/path_forms';
import { localNames } from '../../../ui_kit/format/wire_values';
import { hasMember } from './map_answers';

const CODE = new RegExp(`^ORVA:MAP:1:(MARKET|LOCATION|ZONE):(${CANONICAL_ID}):(${CANONICAL_ID})$`, 'i');
const PRIVATE_NAME =
  /private|token|authorization|password|stock|cost|people|vehicle_anchor|car_anchor|assignment|membership|business_id|trading_point_id/i;
const LONGEST_LOCATION = 32_768;

export type PublicLocationTarget = { kind: string; market: string; id: string };
export type PublicLocation = ReturnType<typeof publicLocationResponse>;

/** `currentMarket` may be empty, to take a code of any market. */
export function publicLocationCode(text: string, currentMarket: string): PublicLocationTarget {
  const [, kind, writtenMarket = '', writtenId = ''] = CODE.exec(text.trim()) ?? [];
  // The pattern ignores case so that ids may be written either way, but the kind must be in
  // capitals: `market` is refused.
  if (!kind || kind !== kind.toUpperCase()) throw new Error('PUBLIC_LOCATION_CODE_REQUIRED');
  const [market, id] = [writtenMarket.toLowerCase(), writtenId.toLowerCase()];
  // A market's own code carries its id twice.
  if ((kind === 'MARKET' && id !== market) || (currentMarket && market !== currentMarket.toLowerCase())) {
    throw new Error('PUBLIC_LOCATION_EXACT_MARKET_REQUIRED');
  }
  return { kind, market, id };
}

/**
 * These two flags match the pattern by name (`stock`, `membership`), yet the schema demands them,
 * so they pass when their value is exactly false.
 */
const isPrivate = (name: string, value: unknown) =>
  PRIVATE_NAME.test(name) && !(value === false && (name === 'stock_changed' || name === 'authorizes_membership'));

/** A location code only orients: an answer that grants or changes anything, or tells more than that, is refused. */
export function publicLocationResponse(answer: unknown, { kind, market, id }: PublicLocationTarget) {
  const no = z.literal(false);
  const { data } = z
    .object({
      status: z.literal('PUBLIC_LOCATION_GUIDANCE_ONLY'),
      mutation_performed: no,
      location: z.object({
        market_id: z.literal(market),
        object_id: z.literal(id),
        object_type: z.literal(kind),
        directory_revision: z.int().min(1),
        server_as_of: z.string().refine(readMoment),
        name: z.string().min(1),
        address_text: z.string().nullish(),
        market_name: z.string().nullish(),
        authorizes_membership: no,
        authorizes_arrival: no,
        authorizes_handoff: no,
        authorizes_payment: no,
        stock_changed: no,
        geometry: kind === 'MARKET' ? z.null() : z.unknown().optional(),
        feature:
          kind === 'MARKET' ? z.unknown().optional() : z.object({ id: z.literal(id), display_names: localNames }),
        availability: z.unknown().optional().transform(fieldsOf),
      }),
    })
    .safeParse(answer);
  if (!data) throw new Error('PUBLIC_LOCATION_RESPONSE_SCOPE_CHANGED');
  // The raw answer is searched, because the schema drops members it doesn't know and `data` would
  // no longer show them. The length counts characters of the JSON text, not bytes.
  const { location } = fieldsOf(answer);
  if (hasMember(location, isPrivate) || JSON.stringify(location).length > LONGEST_LOCATION) {
    throw new Error('PUBLIC_LOCATION_RESPONSE_PRIVATE_DATA');
  }
  return data.location;
}
