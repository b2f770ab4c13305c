/*
 * Handles proposed changes to a business's name and description, drafted by its owner or a helper
 * and written to the business by apply. Each save records the profile and revision it started
 * from, and apply goes through only while the business is still at that revision.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf, textOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { conflict } from '../../order_life/requests';
import { draftingAccess, forbidden, isHelper, refused, registerDrafts } from './draft_book';

type Profile = { name: string; description: string | null };
type Proposal = Profile & { base_profile: Profile; base_business_revision: number; assisted_by?: { actor_id: string } };

/**
 * A revision missing from the request counts as stale too, because undefined differs from the
 * current number.
 */
function requireBusinessRevision(current: number, ...seen: unknown[]): void {
  if (seen.some((revision) => revision !== current)) throw conflict('PROFILE_BUSINESS_REVISION_STALE');
}

export function registerProfileDrafts(app: FastifyInstance, world: World): void {
  registerDrafts<Proposal>(app, world, {
    folder: 'profile-drafts',
    idName: 'draft_id',
    access(request) {
      const access = draftingAccess(world, request, 'business_view', 'PROFILE_DRAFT');
      const isOwner = access.person.id === access.business.ownerId;
      if (!isOwner && !isHelper(access)) throw forbidden('PROFILE_DRAFT_BUSINESS_DENIED');
      return access;
    },
    // A helper sees the drafts that they assisted with; the owner sees them all.
    shows: ({ data }, access) => !isHelper(access) || data.assisted_by?.actor_id === access.person.id,
    wire: ({ data }) => ({ data }),
    editable: ['DRAFT'],
    save(request, access, before) {
      const body = fieldsOf(request.body);
      const { name, description, revision } = access.business;
      requireBusinessRevision(revision, body.expected_business_revision);
      if (!textOf(body.name).trim()) throw refused('BUSINESS_FACTS_REQUIRED');
      // When the owner edits a helper's draft, assisted_by is kept, so the helper can still see
      // it.
      return {
        name: textOf(body.name),
        description: textOf(body.description) || null,
        base_profile: { name, description },
        base_business_revision: revision,
        assisted_by: isHelper(access) ? { actor_id: access.person.id } : before?.assisted_by,
      };
    },
    commands: {
      apply: {
        from: ['DRAFT'],
        to: 'APPLIED',
        run({ data: { name, description, base_business_revision } }, { business }, request) {
          const { expected_business_revision } = fieldsOf(request.body);
          // Both the revision the client saw and the one the draft was based on must be current.
          // Two drafts saved at revision 4 cannot both apply: the first raises the business to 5,
          // and the second is then refused.
          requireBusinessRevision(business.revision, expected_business_revision, base_business_revision);
          Object.assign(business, { name, description, revision: business.revision + 1 });
        },
      },
      withdraw: { from: ['DRAFT'], to: 'WITHDRAWN' },
    },
  });
}
