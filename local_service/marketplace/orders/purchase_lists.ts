/*
 * Keeps named shopping lists made from a person's past orders and turns them back into baskets.
 * Creating a list copies the order's current lines; a preview prices them anew within a budget and
 * returns a hash; a draft prices them once more and opens a basket only if the hash is still the
 * same. Preview and draft both go through `termsToday`, so they apply equal checks. The lists live
 * in an array that belongs to one registration of the routes.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { quantityValue } from '../../../src/marketplace/buyer/basket/quantities';
import { type Fields, fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { TownCountry } from '../../town/countries';
import type { World } from '../../world';
import { basketRecord, currentBasket, digestOf, exceeds, openBasket } from '../baskets/baskets';
import { type Line, lineRecord, pricedLine, sourceTypeOf, totalsOf } from '../baskets/lines';
import { sources } from '../baskets/sources';
import { changes } from '../ground/changes';
import { conflict, missing, paramOf, requireSame } from '../order_life/requests';
import { ownOrder } from './order_routes';
import { currentLines } from './orders';

const LISTS = '/api/kelvo/procurement-lists';
const PAGE = 20;
/** A list is never changed. */
const REVISION = 1;

/**
 * `lines` keep the sources as they were in the order, and `preferences` are handed on unread to
 * the basket's `procurement`.
 */
type List = { id: string; buyerId: string; name: string; town: TownCountry; lines: Line[]; preferences: Fields };

/**
 * Accepts a decimal comma: " 12,5 " becomes "12.5". Only the first comma is replaced.
 */
const decimal = (typed: unknown) => textOf(typed).trim().replace(',', '.');

/**
 * A line shows the goods' name in the person's language and falls back to the plain name when that
 * one is absent or empty.
 */
const listRecord = ({ id, buyerId, name, lines }: List, language: string) => ({
  id,
  actor_user_id: buyerId,
  revision: REVISION,
  data: {
    name,
    intents: lines.map((line) => ({
      line_id: line.id,
      requested_quantity: line.quantity,
      preferred_name: textOf(fieldsOf(line.source.terms.names)[language]) || line.source.terms.name,
      unit: line.source.terms.unit,
      source_type: sourceTypeOf(line),
    })),
  },
});

/** The list's goods at today's prices. */
function termsToday(world: World, list: List, body: Fields) {
  // Null stands for having no basket, and the request has to state the same.
  const context_generation = currentBasket(world, list.buyerId)?.contextGeneration ?? null;
  requireSame(body, { expected_revision: REVISION, context_generation }, 'BASKET_REVISION_STALE');
  const budget = decimal(body.maximum_goods_exposure);
  // Refused before any line is priced, since the total is compared with this budget below.
  if (!quantityValue(budget, false)) throw new Refusal(422, { code: 'PROCUREMENT_BUDGET_INVALID' });
  const lines = list.lines.map(({ id, source, find, quantity }) => {
    // Quantities are looked up by line id; a line that the request leaves out keeps its saved
    // quantity.
    const asked = fieldsOf(body.quantities)[id] ?? quantity;
    const maximumUnitPrice = decimal(fieldsOf(body.find_maximum_unit_prices)[id]);
    // A sought line keeps its saved source and its other requirements, but its price ceiling comes
    // from this request and not from the order.
    if (find) return pricedLine(id, source, asked, { ...find, maximumUnitPrice });
    // Other lines take their source afresh by id, which is what brings in today's terms. A single
    // source that is gone or not orderable refuses the whole list.
    const now = sources(world).get(source.id);
    if (!now?.orderable) throw conflict('OFFER_NOT_ELIGIBLE');
    return pricedLine(id, now, asked);
  });
  const totals = totalsOf(lines, list.town.currency.code);
  if (exceeds(totals.maximum_goods_exposure, budget)) throw conflict('PROCUREMENT_BUDGET_EXCEEDED');
  const data = { lines: lines.map(lineRecord), totals };
  // The hash covers the normalised budget, so "12,5" in the preview and "12.5" in the draft agree,
  // while a change in the line records or totals gives another hash.
  return { lines, budget, data, preview_hash: digestOf([list.id, budget, data]) };
}

export function registerPurchaseLists(app: FastifyInstance, world: World): void {
  /** The newest first. */
  const lists: List[] = [];
  const ownLists = (request: FastifyRequest) => {
    const { id } = passengerOf(world, request);
    return lists.filter(({ buyerId }) => buyerId === id);
  };
  // Searches the person's own lists only, so somebody else's id gets the same answer as an unknown
  // one.
  const own = (request: FastifyRequest): List => {
    const list = ownLists(request).find(({ id }) => id === paramOf(request, 'list'));
    if (!list) throw missing('PROCUREMENT_LIST_NOT_FOUND');
    return list;
  };

  app.get(LISTS, async (request) => {
    const all = ownLists(request);
    // `findIndex` gives -1 when `after` is absent or unknown, and adding 1 then starts from the
    // first list. Since the cursor is an id and not a position, lists added at the front meanwhile
    // do not shift the next page.
    const rest = all.slice(all.findIndex(({ id }) => id === fieldsOf(request.query).after) + 1);
    return {
      actor_user_id: passengerOf(world, request).id,
      results: rest.slice(0, PAGE).map(({ id, name, lines }) => ({ id, name, line_count: lines.length })),
      next_after: rest.length > PAGE ? rest[PAGE - 1]?.id : null,
    };
  });
  app.get(`${LISTS}/:list`, async (request) => listRecord(own(request), passengerOf(world, request).language));
  app.post(LISTS, async (request) => {
    const body = fieldsOf(request.body);
    // Null and not undefined, because undefined would make `ownOrder` fall back to a route
    // parameter that this path does not have.
    const order = ownOrder(world, request, body.order_id ?? null);
    const { buyerId, town, revision } = order.life;
    // The lines are copied only from the revision of the order that the person was looking at.
    requireSame(body, { source_order_revision: revision }, 'ORDER_REVISION_STALE');
    const name = textOf(body.name).trim();
    if (!name) throw new Refusal(422, { code: 'PROCUREMENT_LIST_NAME_REQUIRED' });
    const preferences = fieldsOf(body.preferences);
    const list = { id: world.random.uuid(), buyerId, name, town, lines: currentLines(order), preferences };
    // Added at the front, which keeps the newest first for paging.
    lists.unshift(list);
    return listRecord(list, passengerOf(world, request).language);
  });
  // Stores nothing; the hash is all that links a preview to the later draft.
  app.post(`${LISTS}/:list/preview`, async (request) => {
    const list = own(request);
    const { data, preview_hash } = termsToday(world, list, fieldsOf(request.body));
    return { actor_user_id: list.buyerId, list_id: list.id, list_revision: REVISION, preview_hash, data };
  });
  app.post(`${LISTS}/:list/draft`, async (request) => {
    const list = own(request);
    const body = fieldsOf(request.body);
    const { lines, budget, preview_hash } = termsToday(world, list, body);
    // Stops the draft if what was agreed in the preview no longer holds.
    requireSame(body, { preview_hash }, 'PROCUREMENT_PREVIEW_STALE');
    const held = currentBasket(world, list.buyerId);
    // Only a basket that has lines and was not yet ordered stands in the way; an empty or ordered
    // one does not.
    if (held && !held.orderId && held.lines.length > 0) throw conflict('BASKET_NOT_EMPTY');
    const basket = openBasket(world, list.buyerId, list.town);
    // The saved line ids come from the order, so each draft gives its lines new ones, and one list
    // can fill many baskets.
    basket.lines = lines.map((line) => ({ ...line, id: world.random.uuid() }));
    basket.procurement = { budget, preferences: list.preferences };
    changes(world).wake(basket.buyerId, basket.id, basket.revision);
    return basketRecord(world, basket);
  });
}
