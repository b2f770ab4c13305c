/*
 * Keeps, for each World, what sellers have declared about their points and how the reviews ended,
 * with the form, review and change helpers that the partner routes share. Routes write straight
 * into the record that factsOf hands out, and the review operations search the same records
 * through allPointFacts. Nothing here watches those records, so whoever changes one must call
 * setupChanged afterwards.
 */
import type { FastifyRequest } from 'fastify';
import type { z } from 'zod';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { idOf } from '../../goods/products';
import { changes } from '../../ground/changes';
import { businesses, type Point } from '../businesses';

export type Review = { decision: 'APPROVED' | 'REJECTED'; reason: string };

export type VenueFacts = {
  address?: string;
  access_facts?: string;
  pickup_instructions?: string;
  physical_location?: { latitude: number; longitude: number };
};

export type Declared = { cash_at_pickup: boolean; phone_transfer: boolean; external_pos: boolean };

/** What a seller has said about one point, and what reviewers made of it. */
export type PointFacts = {
  point: Point;
  /** What approved corrections have replaced, and how many there were. */
  published: VenueFacts & { venueChanges: number; pickupChanges: number };
  /** The newest first. */
  corrections: { id: string; facts: VenueFacts; review?: Review }[];
  receiving?: { revision: number; recipient_label: string; receiving_identifier: string; currency: string };
  declaration?: { revision: number; declared: Declared; review?: Review };
  /**
   * Held apart from the declaration so that a new or rejected one leaves the last approved ways of
   * payment in force.
   */
  confirmed?: Declared;
  contact?: { revision: number; address_plate_state: string; evidence_ids: string[]; review?: Review };
};

const create = () => ({ byPoint: new Map<string, PointFacts>(), changeCounts: new Map<string, number>() });

export const allPointFacts = (world: World): PointFacts[] => [...world.part(create).byPoint.values()];

export function factsOf(world: World, point: Point): PointFacts {
  const { byPoint } = world.part(create);
  const facts = byPoint.get(point.id) ?? { point, published: { venueChanges: 0, pickupChanges: 0 }, corrections: [] };
  // Storing the blank record makes later changes to it last. It also fixes the order in which
  // reviews find points: the one first looked up comes first.
  byPoint.set(point.id, facts);
  return facts;
}

export const instructionIdOf = (point: Point): string => idOf('receiving', point.id);

/** Wakes everybody who works in the business. */
export function setupChanged(world: World, businessId: string): void {
  const { changeCounts } = world.part(create);
  // One count per business, shared by its onboarding and all its points; the first change wakes
  // members with 1, the next with 2.
  const count = (changeCounts.get(businessId) ?? 0) + 1;
  changeCounts.set(businessId, count);
  for (const member of businesses(world).memberships.values()) {
    if (member.businessId !== businessId || member.status !== 'ACTIVE') continue;
    changes(world).wake(member.personId, idOf('setup', businessId), count);
  }
}

export function formOf<Form extends z.ZodType>(form: Form, request: FastifyRequest, code: string): z.output<Form> {
  const { data } = form.safeParse(request.body);
  // Works because the forms parse to objects: a form whose valid output could be 0 or an empty
  // string would be refused here.
  if (!data) throw new Refusal(422, { code });
  return data;
}

export const REVIEW_EXAMPLE = { approve: true, reason: '' };

/**
 * Left-out values mean approval, so reviewOf({}) gives APPROVED with an empty reason.
 */
export const reviewOf = ({ approve = true, reason = '' }): Review => ({
  decision: approve ? 'APPROVED' : 'REJECTED',
  reason,
});

export function awaiting<Subject>(subject: Subject | undefined): Subject {
  if (!subject) throw new Refusal(404, 'Nothing of this kind awaits review.');
  return subject;
}
