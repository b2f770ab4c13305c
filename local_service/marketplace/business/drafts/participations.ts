/*
 * Lets a business propose where one of its points stands in a market and for how long, and puts
 * that proposal in force once it is decided. The draft book keeps one record per subject point:
 * save checks and replaces the proposed fields, submit hands them on, and location_review decides.
 * The placement in force sits apart in published, which the review sets or clears and save carries
 * over. currentLocation takes its place and dates from there, so editing a proposal does not move
 * the point.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf, listOf, textOf } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { conflict } from '../../order_life/requests';
import { accessOf, businesses, type Point } from '../businesses';
import { pageOf, refused, registerDrafts } from './draft_book';
import { placeAt } from './place_requests';

type Placement = { place: Point; valid_from: string; valid_until: string };
type Participation = Placement & {
  subject: Point;
  kind: string;
  evidence: readonly unknown[];
  /** Stays while a new proposal is drafted and reviewed. */
  published?: Placement & { revision: number };
};

function currentLocation(world: World, { published }: Participation) {
  const server_time = world.clock.iso();
  if (!published) return { state: 'NOT_PUBLISHED', eligible: false, blockers: [], server_time };
  const { place, valid_from, valid_until, revision } = published;
  // Strictly later than now, so a window includes its start and excludes its end. For 10:00 to
  // 18:00, 09:00 gives NOT_YET_EFFECTIVE with 10:00 as the next boundary, 10:00 gives CURRENT with
  // 18:00, and 18:00 gives EXPIRED with null.
  const isAhead = (instant: string) => Date.parse(instant) > Date.parse(server_time);
  const state = isAhead(valid_from) ? 'NOT_YET_EFFECTIVE' : isAhead(valid_until) ? 'CURRENT' : 'EXPIRED';
  return {
    point_label: place.label,
    state,
    valid_until,
    eligible: state === 'CURRENT',
    blockers: [],
    next_validity_boundary: [valid_from, valid_until].find(isAhead) ?? null,
    server_time,
    placement_revision: revision,
  };
}

export function registerParticipations(app: FastifyInstance, world: World): void {
  const placesOf = (business: string, market: unknown) =>
    businesses(world)
      .pointsOf(business)
      .filter(({ venue }) => venue.id === market);

  const book = registerDrafts<Participation>(app, world, {
    folder: 'market-participations',
    idName: 'participation_id',
    access: (request) => accessOf(world, request, 'business_manage'),
    // Both the member's own point and the point asked for in the query narrow the list; one that
    // is absent narrows nothing.
    shows: ({ data: { subject } }, { grant }, request) =>
      [grant.pointId, fieldsOf(request.query).commercial_subject_point_id].every((id) => !id || id === subject.id),
    wire: ({ data }) => ({
      commercial_subject_point_id: data.subject.id,
      placement_kind: data.kind,
      data: {
        point_id: data.place.id,
        valid_from: data.valid_from,
        valid_until: data.valid_until,
        evidence: data.evidence,
      },
      current_location: currentLocation(world, data),
    }),
    editable: ['DRAFT', 'REJECTED', 'PUBLISHED', 'REVOKED'],
    save(request, { business }, before): Participation {
      const body = fieldsOf(request.body);
      const places = placesOf(business.id, body.market_id);
      const [subject, place] = [body.commercial_subject_point_id, body.point_id].map((id) =>
        places.find((one) => one.id === id),
      );
      const kind = textOf(body.placement_kind);
      // Compares objects, not ids: both were found in the same places array, so equal ids give the
      // same object. A FIXED point must stand on itself, while a MOVABLE one may stand on another
      // point of the business in that market.
      const isPlaced = kind === 'MOVABLE' || (kind === 'FIXED' && place === subject);
      if (!subject || !place || !isPlaced) throw refused('MARKET_PLACEMENT_POINT_REQUIRED');
      // The access check for the route did not name a point; this one repeats it for the chosen
      // subject.
      accessOf(world, request, 'business_manage', subject.id);
      const held = [...book.all.values()].find(({ data }) => data.subject.id === subject.id);
      // Relies on before being the very object that the book holds. A new draft passes when the
      // subject has no record yet (both undefined), and an edit passes when it finds itself. A
      // second draft for the subject, or an edit that switches to another subject, is a conflict.
      if (held?.data !== before) throw conflict('MARKET_PARTICIPATION_CONFLICT');
      const [valid_from, valid_until] = [textOf(body.valid_from), textOf(body.valid_until)];
      // An unreadable date parses to NaN, which makes the comparison false, so it is refused like
      // an empty or reversed window.
      const isWindow = Date.parse(valid_from) < Date.parse(valid_until);
      if (!isWindow || body.operating_timezone !== subject.venue.town.timezone) {
        throw refused('MARKET_PLACEMENT_WINDOW_INVALID');
      }
      // Spreading before first keeps published, which the request cannot set.
      return { ...before, subject, place, kind, valid_from, valid_until, evidence: listOf(body.evidence) };
    },
    commands: { submit: { from: ['DRAFT'], to: 'SUBMITTED' } },
  });

  app.get('/api/kelvo/businesses/:business/market-participations/available-places', async (request) => {
    const { market_id } = fieldsOf(request.query);
    const places = placesOf(accessOf(world, request, 'business_manage').business.id, market_id);
    const described = places.map(({ venue, label, id }) => placeAt(venue, label, id));
    return { market_id, ...pageOf(described, request) };
  });

  world.operations.add(
    'location_review',
    'Decides a point\'s newest proposed location (or the one with this id): "PUBLISHED" or "REJECTED"; "REVOKED" takes a published one back',
    { decision: 'PUBLISHED', reason: 'Checked on site' },
    ({ id, decision = 'PUBLISHED', reason = 'Checked on site' }) => {
      if (!['PUBLISHED', 'REJECTED', 'REVOKED'].includes(decision)) throw new Refusal(422, 'Unknown "decision".');
      const draft = book.inState(decision === 'REVOKED' ? 'PUBLISHED' : 'SUBMITTED', id);
      const { place, valid_from, valid_until } = draft.data;
      // Counted before book.move: with two history entries, the placement gets revision 3.
      const revision = draft.history.length + 1;
      // A rejection touches neither branch, so a placement published earlier stays in force.
      if (decision === 'PUBLISHED') draft.data.published = { place, valid_from, valid_until, revision };
      if (decision === 'REVOKED') draft.data.published = undefined;
      return book.move(draft, decision, reason);
    },
  );
}
