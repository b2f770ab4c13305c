/*
 * Gives a business's drafted records their common life: paged lists, revisions, saving, and
 * commands that move a record from one state to another. A family supplies what differs, such as
 * access, validation, wire form and the allowed steps. Requests pass access and visibility first,
 * then the revision and state check, then the family's own work, and end in move, which writes the
 * history and wakes the active members. The returned object lets other code find a record by its
 * state and move it without a request.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf, textOf } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { changes } from '../../ground/changes';
import { requireRevision } from '../../ground/revisions';
import { conflict, missing, paramOf } from '../../order_life/requests';
import { type Access, accessOf, businesses } from '../businesses';

type Revision = { revision: number; state: string; reason: string };

export type Draft<Data> = { id: string; businessId: string; data: Data; history: Revision[] };

/**
 * State and revision live in the history alone. The cast relies on at least one entry, which holds
 * because a save passes each record to move right after storing it.
 */
export const newestOf = ({ history }: Draft<unknown>) => history.at(-1) as Revision;

export const refused = (code: string) => new Refusal(422, { code });
export const forbidden = (code: string) => new Refusal(403, { code });

/**
 * The cursor is the id of the last item already seen. With 45 items and a limit of 20, the 20th id
 * as cursor gives items 21 to 40 and the 40th id as the next cursor; the page after that ends with
 * null. An unknown cursor gives index -1, plus one, and so starts from the beginning.
 */
export function pageOf<Item extends { id: string }>(all: Item[], request: FastifyRequest) {
  const { after, limit = 20 } = fieldsOf(request.query);
  const start = all.findIndex(({ id }) => id === after) + 1;
  const items = all.slice(start, start + Number(limit));
  return { items, next_after: start + items.length < all.length ? items.at(-1)?.id : null };
}

export const isHelper = ({ grant }: Access): boolean => grant.scope?.mode === 'ASSISTED_ONBOARDING';

/** A helper whose grant lists the action gets in without the domain. */
export function draftingAccess(world: World, request: FastifyRequest, domain: string, action: string): Access {
  // Viewing the business is needed in either case; a person who isn't a helper must then have the
  // domain as well.
  const access = accessOf(world, request, 'business_view');
  if (!isHelper(access)) return accessOf(world, request, domain);
  if (!access.grant.scope?.actions.includes(action)) throw forbidden('HELPER_DRAFT_ACTION_NOT_GRANTED');
  return access;
}

type Family<Data> = {
  folder: string;
  /** The record's name in its paths, its history and its readbacks. */
  idName: string;
  access: (request: FastifyRequest) => Access;
  /** Whether this request may see the record. */
  shows?: (draft: Draft<Data>, access: Access, request: FastifyRequest) => boolean;
  wire: (draft: Draft<Data>) => object;
  /**
   * The states in which an existing record may be saved again. A first save isn't held to them.
   */
  editable: string[];
  /** Checks a save's body. */
  save: (request: FastifyRequest, access: Access, before: Data | undefined) => Data;
  /**
   * By the name used in the path: the states a command may start from, the state it leads to, and
   * what it does in between.
   */
  commands: Record<
    string,
    { from: string[]; to: string; run?: (draft: Draft<Data>, access: Access, request: FastifyRequest) => void }
  >;
};

/** Serves one family of a business's drafted records: list, record, history, save and the owner's commands. */
export function registerDrafts<Data>(app: FastifyInstance, world: World, family: Family<Data>) {
  const { idName, shows = () => true } = family;
  // Belongs to this one registration, so families don't share records, and neither do two servers
  // registered in the same process.
  const all = new Map<string, Draft<Data>>();
  const folder = `/api/kelvo/businesses/:business/${family.folder}`;
  const one = `${folder}/:${idName}`;

  function wire(draft: Draft<Data>) {
    const { revision, state, reason } = newestOf(draft);
    const common = { id: draft.id, business_id: draft.businessId, current_revision: revision, state, reason };
    return { ...common, ...family.wire(draft) };
  }

  function move(draft: Draft<Data>, state: string, reason: unknown) {
    // Revisions run from 1 without gaps, so revision n sits at index n - 1. The revisions route
    // and requireStep both count on this.
    const revision = draft.history.length + 1;
    draft.history.push({ revision, state, reason: textOf(reason) });
    for (const { businessId, personId, status } of businesses(world).memberships.values()) {
      if (businessId === draft.businessId && status === 'ACTIVE') changes(world).wake(personId, draft.id, revision);
    }
    return wire(draft);
  }

  // The business is compared first, so a family's own test is asked just about records of the
  // business in the path.
  const isShown = (draft: Draft<Data>, access: Access, request: FastifyRequest) =>
    draft.businessId === access.business.id && shows(draft, access, request);

  function asked(request: FastifyRequest) {
    const access = family.access(request);
    const draft = all.get(paramOf(request, idName));
    if (!draft || !isShown(draft, access, request)) throw missing('DRAFT_NOT_FOUND');
    return { access, draft };
  }

  function requireStep(request: FastifyRequest, draft: Draft<Data> | undefined, from: string[]): void {
    // A record that doesn't exist yet stands at revision 0, so a first save has to expect 0, and a
    // save made from an outdated copy is told apart from a current one.
    requireRevision(fieldsOf(request.body).expected_revision, draft?.history.length ?? 0);
    if (draft && !from.includes(newestOf(draft).state)) throw conflict('DRAFT_STATE_CONFLICT');
  }

  app.get(folder, async (request) => {
    const access = family.access(request);
    // Latest created first. Saving again under the same id keeps a record's place in the map, so
    // an edit doesn't move it to the top.
    const shown = [...all.values()].filter((draft) => isShown(draft, access, request)).reverse();
    return { business_id: access.business.id, ...pageOf(shown.map(wire), request) };
  });

  app.get(one, async (request) => wire(asked(request).draft));

  app.get(`${one}/revisions`, async (request) => {
    const { id, businessId, history } = asked(request).draft;
    const { after_revision = 0, limit = 20 } = fieldsOf(request.query);
    const end = Number(after_revision) + Number(limit);
    // As revision n is at index n - 1, slicing from after_revision starts with the next one. With
    // 25 revisions, after 20 and a limit of 20, this gives 21 to 25, and the end of 40 leaves no
    // next page.
    const items = history.slice(Number(after_revision), end);
    return { business_id: businessId, [idName]: id, items, next_after_revision: end < history.length ? end : null };
  });

  app.put(`${one}/draft`, async (request) => {
    const id = paramOf(request, idName);
    const access = family.access(request);
    // The id comes from the path, so the client chooses it. If it is taken by a record this person
    // can't see, asked refuses, and the other record isn't overwritten.
    const held = all.has(id) ? asked(request).draft : undefined;
    requireStep(request, held, family.editable);
    // Validation comes before anything is stored, so a refused body leaves the old data and
    // history as they were.
    const data = family.save(request, access, held?.data);
    // The same history array is carried over into the new object, so the numbering goes on after a
    // save.
    const draft = { id, businessId: access.business.id, history: held?.history ?? [], data };
    all.set(id, draft);
    return move(draft, 'DRAFT', fieldsOf(request.body).reason);
  });

  for (const [name, { from, to, run }] of Object.entries(family.commands)) {
    app.post(`${one}/${name}`, async (request) => {
      const { access, draft } = asked(request);
      // A helper may prepare a draft, but moving it on is left to the business's own people,
      // whatever actions the grant lists.
      if (isHelper(access)) throw forbidden('HELPER_DRAFT_ONLY_OWNER_REVIEW_REQUIRED');
      requireStep(request, draft, from);
      // Runs before the move, so if it throws, the record keeps its state and gains no revision.
      run?.(draft, access, request);
      return move(draft, to, fieldsOf(request.body).reason);
    });
  }

  return {
    all,
    move,
    /** For the reviewer: the record with this id, or the newest in this state. */
    inState(state: string, id?: string): Draft<Data> {
      // Without an id the second test compares each id with itself and passes, leaving the state
      // to decide. With an id, the record must still be in the wanted state.
      const found = [...all.values()].findLast((each) => newestOf(each).state === state && (id ?? each.id) === each.id);
      if (!found) throw new Refusal(409, `Nothing is ${state.toLowerCase()}.`);
      return found;
    },
  };
}
