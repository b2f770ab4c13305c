// Place requests, profile drafts and market participations: records that a seller drafts under an id of the phone's
// own choosing. They are written, paged and recovered alike.
import { z } from 'zod';
import { pathForm } from '../../runtime/core/path_forms';
import type { KelvoPendingIntent } from '../../runtime/core/scope';
import { rows } from '../../ui_kit/format/reads';
import { manyOf, maybeText } from '../../ui_kit/format/wire_values';

export const PAGE_SIZE = 20;
export const WRONG_BINDING = 'KELVO_CURRENT_BINDING_REQUIRED';

export const DRAFT_FAMILIES = {
  place: {
    word: 'PLACE',
    path: pathForm('/businesses/{business}/market-place-requests/{id}/(draft|submit|withdraw)'),
    read: 'placeRequest',
    history: 'placeRequestHistory',
    retry: 'retryPlaceOriginal',
    historyNames: (_: string, request_id: string) => ({ request_id }),
    wrongHistory: 'PLACE_HISTORY_SCOPE_REQUIRED',
    wrongResult: 'PLACE_ORIGINAL_READBACK_SCOPE_REQUIRED',
    pendingNotice: 'kelvo.pendingIntent',
  },
  profile: {
    word: 'PROFILE',
    path: pathForm('/businesses/{business}/profile-drafts/{id}/(draft|apply|withdraw)'),
    read: 'profileDraft',
    history: 'profileDraftHistory',
    retry: 'retryProfileOriginal',
    historyNames: (business_id: string, draft_id: string) => ({ business_id, draft_id }),
    wrongHistory: WRONG_BINDING,
    wrongResult: WRONG_BINDING,
    pendingNotice: 'kelvo.unknownResult',
  },
  placement: {
    word: 'PLACEMENT',
    path: pathForm('/businesses/{business}/market-participations/{id}/(draft|submit)'),
    read: 'marketParticipation',
    history: 'marketPlacementHistory',
    retry: 'retryMarketPlacementOriginal',
    historyNames: (_: string, participation_id: string) => ({ participation_id }),
    wrongHistory: 'PLACEMENT_HISTORY_SCOPE_REQUIRED',
    wrongResult: 'PLACEMENT_ORIGINAL_READBACK_SCOPE_REQUIRED',
    pendingNotice: 'kelvo.pendingIntent',
  },
} as const;

export type DraftFamily = (typeof DRAFT_FAMILIES)[keyof typeof DRAFT_FAMILIES];

/** The record that a journaled write is about, if it is of this family and this business. */
export function originalId(family: DraftFamily, business: string, intent: KelvoPendingIntent | null): string | null {
  const ids = intent && family.path(intent.path);
  return (ids?.business === business && ids.id) || null;
}

export const draftRecord = z.object({
  id: z.string(),
  business_id: maybeText,
  state: z.string(),
  reason: maybeText,
  current_revision: z.number(),
});
export type DraftRecord = z.infer<typeof draftRecord>;

export const revisionRow = z.object({ revision: z.number(), state: z.string(), reason: maybeText });
export type Revision = z.infer<typeof revisionRow>;

const pageFacts = z.object({
  business_id: maybeText,
  market_id: maybeText,
  next_after: maybeText,
  next_after_revision: z.number().nullish(),
});

/** The reply may be a bare list. */
export function readPage<Item>(item: z.ZodType<Item>, reply: unknown) {
  const facts = pageFacts.parse(Array.isArray(reply) ? {} : reply);
  return { ...facts, items: rows(reply).map((row) => item.parse(row)), next: facts.next_after ?? null };
}

export const evidenceList = manyOf(z.object({ description: maybeText }));

export const statementOf = (evidence: z.infer<typeof evidenceList>): string =>
  evidence.map(({ description }) => description ?? '').join('\n');

export const evidenceOf = (statement: string) =>
  statement.trim() ? [{ kind: 'SELLER_STATEMENT', description: statement.trim() }] : [];
