import { z } from 'zod';
import { api } from '../../core_api/core_client';
import type { CorePreRideRouteIdentity, PilotAdmissionPreview, PilotMembership } from '../records';

/** Goes with the admission preview and with the ride request that follows it. */
export const PILOT_CAPABILITY = 'okocq_fczrt_t4';

export type PilotAdmissionRequest = Pick<
  PilotAdmissionPreview,
  'membership_id' | 'session_id' | 'route_revision' | 'route_hash' | 'vehicle_class' | 'payment_method'
>;

const memberships = z.object({ memberships: z.array(z.unknown()) });
const offeredMembership = z.object({
  id: z.union([z.string(), z.number()]),
  program_name: z.string(),
  model_version: z.literal(2),
  new_admission_available: z.literal(true),
});

const tenThousandths = (amount: string) => Number(amount.replace('.', ''));
const amount = z
  .string()
  .regex(/^(0|[1-9][0-9]*)\.[0-9]{4}$/)
  .refine((text) => Number.isSafeInteger(tenThousandths(text)));

const composition = z.object({
  confirmation_hash: z.string().regex(/^[a-f0-9]{64}$/),
  currency: z.string().regex(/^[A-Z]{3}$/),
  quote_fiat: amount,
  expected_bonus: amount,
  expected_bonus_fiat: amount,
  held_bonus: amount,
  orva_remainder: amount,
  passenger_fiat: amount,
  // Only a plain yes lets the ride be requested.
  admission_ready: z.boolean().catch(false),
});

/** The programmes that take new rides. Throws when the reply lists none at all. */
export function readPilotMemberships(reply: unknown): PilotMembership[] {
  return memberships.parse(reply).memberships.flatMap((entry) => {
    const membership = offeredMembership.safeParse(entry).data;
    return membership ? [{ id: membership.id, program_name: membership.program_name }] : [];
  });
}

/** Whether a preview was made for exactly this route, class and payment method. */
export function isPilotAdmissionFor(preview: unknown, asked: PilotAdmissionRequest): boolean {
  const echo = Object(preview) as Record<string, unknown>;
  return (Object.keys(asked) as (keyof PilotAdmissionRequest)[]).every((name) => echo[name] === asked[name]);
}

/** The preview when its parts add up to the fare and leave nothing for the passenger to pay; else null. */
export function acceptPilotAdmission(reply: unknown, asked: PilotAdmissionRequest): PilotAdmissionPreview | null {
  const parts = composition.safeParse(reply).data;
  if (!parts || !isPilotAdmissionFor(reply, asked)) return null;
  const bonus = tenThousandths(parts.expected_bonus);
  const bonusFiat = tenThousandths(parts.expected_bonus_fiat);
  const addsUp =
    tenThousandths(parts.quote_fiat) === bonusFiat + tenThousandths(parts.orva_remainder) &&
    tenThousandths(parts.held_bonus) >= bonus &&
    tenThousandths(parts.passenger_fiat) === 0 &&
    (bonus === 0) === (bonusFiat === 0);
  return addsUp ? { ...asked, ...parts } : null;
}

export function pilotAdmissionRequest(
  membership_id: PilotMembership['id'],
  identity: CorePreRideRouteIdentity,
  vehicle_class: PilotAdmissionPreview['vehicle_class'],
  payment_method: PilotAdmissionPreview['payment_method'],
): PilotAdmissionRequest {
  const { sessionId: session_id, routeRevision: route_revision, routeHash: route_hash } = identity;
  return { membership_id, session_id, route_revision, route_hash, vehicle_class, payment_method };
}

export const pilotAPI = {
  async listMemberships(): Promise<PilotMembership[]> {
    return readPilotMemberships((await api.get<unknown>('/pilot/me')).data);
  },

  /** Null when the reply breaks any rule. */
  async previewAdmission(asked: PilotAdmissionRequest): Promise<PilotAdmissionPreview | null> {
    const body = { ...asked, capability: PILOT_CAPABILITY };
    return acceptPilotAdmission((await api.post<unknown>('/pilot/me/admission-preview', body)).data, asked);
  },
};
