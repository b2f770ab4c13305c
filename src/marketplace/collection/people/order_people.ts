/*
 * Reads the people assigned to an order page by page, checks each answer and pairs approved people
 * with their portraits. The panel read holds the page, its position and its failure; the portraits
 * follow from the page it holds, and protocol changes refresh or invalidate it. A refusal of
 * access or a changed revision empties the list, while a lost connection leaves the last page
 * shown as not current.
 */
import { z } from 'zod';
import { usePortraits } from '../../protocol/codes/portrait';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useProtocolChanges } from '../../runtime/wake/protocol_changes';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { maybeText } from '../../ui_kit/format/wire_values';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';

/**
 * Only the order id, the items and their slot ids are required. An item beyond the fortieth fails
 * the whole page; the list is not cut short.
 */
const pageSchema = z.object({
  order_id: z.string(),
  order_revision: z.number().nullish(),
  items: z
    .array(
      z.object({
        slot_id: z.string(),
        role: maybeText,
        display_name: maybeText,
        business_name: maybeText,
        point_label: maybeText,
        assignment_state: maybeText,
        verification_state: maybeText,
        portrait_evidence_id: maybeText,
        portrait_revision: z.number().nullish(),
      }),
    )
    .max(40),
  partial: z.boolean().nullish(),
  next_after: maybeText,
});

export type OrderPeoplePage = z.infer<typeof pageSchema>;
export type AssignedPerson = OrderPeoplePage['items'][number];
export type PeopleAPI = Pick<KelvoAPI, 'orderPeople' | 'orderPersonPortrait' | 'openWrite'>;

export type PeopleInputs = {
  api: PeopleAPI;
  order: string;
  actor: string | null;
  generation: number | null;
  readAllowed?: boolean;
  watchProtocol?: ProtocolWatch;
  refreshVersion?: number;
  /** Without one any revision of the order will do. */
  expectedOrderRevision?: number;
};

/** The failures after which the people are no longer shown. */
const GONE: readonly unknown[] = ['auth', 'privacy', 'revision'];

/** Only a person with an approved portrait has one to show. */
const askedOf = ({ slot_id, portrait_revision }: AssignedPerson) => ({ slot_id, portrait_revision });
const hasPortrait = (person: AssignedPerson) =>
  Boolean(person.portrait_evidence_id) && person.verification_state === 'CURRENT_APPROVED_WORKING_PROFILE';

export function useOrderPeople(inputs: PeopleInputs) {
  const { api, order, actor, generation, readAllowed = true, refreshVersion, expectedOrderRevision } = inputs;
  // Names who reads what; the page read and the protocol watch share it.
  const key = JSON.stringify([actor, generation, order, expectedOrderRevision]);
  const { value, error, failure, stale, reading, position, reader } = usePanelRead({
    api,
    key,
    enabled: readAllowed && actor !== null && generation !== null,
    refreshVersion,
    keepsInBackground: true,
    forbids: (failure) => GONE.includes(recoveryKind(failure)),
    /** Null for an answer about something else: the order has moved on, and its page will say so. */
    async read(cursor) {
      // A malformed answer leaves `page` undefined, which then fails the order check below and
      // ends as null without throwing.
      const page = pageSchema.safeParse(await api.orderPeople(order, cursor)).data;
      // With revision 5 expected, a page of revision 4 or of none is turned down.
      const isMeant = expectedOrderRevision === undefined || page?.order_revision === expectedOrderRevision;
      return page?.order_id === order && isMeant ? page : null;
    },
  });
  // The three listed codes invalidate with true; any other code, or none, with false.
  useProtocolChanges(inputs.watchProtocol, key, readAllowed, reader.refresh, (code) =>
    reader.invalidate([4401, 4403, 1008].includes(code ?? 0)),
  );
  // Each request goes with the slot and revision it was made for, so an answer for another
  // revision is not shown. A refused portrait invalidates the page too.
  const portraitOf = usePortraits(
    value,
    (page) =>
      page.items.filter(hasPortrait).map((person) => ({
        asked: askedOf(person),
        read: () => api.orderPersonPortrait(order, person.slot_id),
      })),
    () => reader.invalidate(true),
  );
  return {
    page: value,
    isCurrent: value !== null && !stale,
    /** Of the last read, while there is nothing from before it to show. */
    error: value === null && !GONE.includes(failure) ? error : null,
    reading,
    cursor: position.cursor,
    refresh: reader.refresh,
    // A null cursor means the first page, just as it does in the `cursor` returned above.
    turn: (cursor: string | null): void => void (cursor === null ? reader.first() : reader.next(cursor)),
    // Approval is checked again here, so a person who has lost it gets no picture.
    portraitOf: (person: AssignedPerson) => (hasPortrait(person) ? portraitOf(askedOf(person)) : undefined),
  };
}
