/*
 * Checks how a reply of the Valhalla service becomes the app's route: legs joined into one line,
 * maneuvers indexed along it, sizes in metres and seconds, and alternatives and annotations
 * filtered. Most cases vary one shared two-leg reply. Points are named by small whole numbers, so
 * the expected lines and indexes can be read straight from the test.
 */
import type { MapPoint } from '../../platform/map.types';
import { encodePolyline6 } from '../../platform/offline_routing/trip';
import { adaptValhallaRouteResponse } from './valhalla_adapter';

/** Points a thousandth of a degree apart along one parallel, by their number. */
const line = (...numbers: number[]): MapPoint[] => numbers.map((number) => [69 + number / 1000, 38.5]);
const shape = (...numbers: number[]) => encodePolyline6(line(...numbers));

/**
 * Three points, 350 m and 42 s. The second maneuver packs in the awkward cases: a street name in
 * two parts, a sign element without text, and a spoken text with a control character.
 */
const firstLeg = {
  shape: shape(0, 1, 2),
  summary: { length: 0.35, time: 42 },
  maneuvers: [
    { type: 1, instruction: ' Head east. ', length: 0.2, time: 20, begin_shape_index: 0, end_shape_index: 1 },
    {
      type: 26,
      instruction: 'Enter the roundabout.',
      length: 0.15,
      time: 22,
      begin_shape_index: 1,
      end_shape_index: 2,
      roundabout_exit_count: 2,
      street_names: ['ул', 'Рудаки'],
      sign: { exit_toward_elements: [{ text: 'Hisor' }, {}, { text: 'Airport' }] },
      lanes: [{ directions: 8 }, { directions: 66, valid: 64, active: 64 }],
      verbal_pre_transition_instruction: 'Enter the roundabout.',
      verbal_post_transition_instruction: 'Broken\u000Btext',
      verbal_multi_cue: true,
    },
  ],
};
/**
 * This leg has no summary, so its 100 m and 9 s must come from its maneuvers. The fractional index
 * and the one past the end test the index reading, and the maneuver without content should vanish.
 */
const secondLeg = {
  shape: shape(2, 3, 4),
  maneuvers: [
    { type: 8, instruction: 'Continue.', length: 0.1, time: 9, begin_shape_index: 0.6, end_shape_index: 99 },
    { type: 4, instruction: '' },
  ],
};
const reply = { trip: { language: 'en-US', legs: [firstLeg, secondLeg] } };

describe('a Valhalla reply', () => {
  test('with two legs becomes one line with indexes along the whole of it', () => {
    const route = adaptValhallaRouteResponse(reply);
    // The totals are sums over the legs: 350 + 100 m and 42 + 9 s.
    expect(route).toMatchObject({ distanceMeters: 450, durationSeconds: 51, narrationLanguage: 'en-US' });
    // Point 2 ends the first leg and starts the second, but appears once.
    expect(route.geometry.coordinates).toEqual(line(0, 1, 2, 3, 4));
    expect(route.legs.map((leg) => leg.summary.distanceMeters)).toEqual([350, 100]);
    // The second leg starts at index 2 of the whole line. Its 0.6 is rounded to 1 and becomes 3,
    // and its 99 ends up at 4, the last point.
    expect(route.maneuvers.map((maneuver) => [maneuver.beginShapeIndex, maneuver.endShapeIndex])).toEqual([
      [0, 1],
      [1, 2],
      [3, 4],
    ]);
    // The place is the point at the maneuver's begin index. The text with the control character is
    // given up as null, while the other spoken text survives.
    expect(route.maneuvers[1]).toMatchObject({
      location: { lat: 38.5, lon: 69.001 },
      streetName: 'ул Рудаки',
      roundaboutExitCount: 2,
      sign: { exits: [], branches: [], toward: ['Hisor', 'Airport'] },
      lanes: [{ directions: 8 }, { directions: 66, valid: 64, active: 64 }],
      verbalInstructions: { before: 'Enter the roundabout.', after: null, multiCue: true },
    });
    // Absent lanes and spoken texts are null, not empty containers.
    expect(route.maneuvers[0]).toMatchObject({ instruction: 'Head east.', lanes: null, verbalInstructions: null });
  });

  test('keeps legs that do not touch whole', () => {
    // Point 7 isn't where the first leg ended, so no point is dropped. The second leg then starts
    // at index 3, and its maneuver at 3 + 1 = 4.
    const apart = { ...secondLeg, shape: shape(7, 8) };
    const route = adaptValhallaRouteResponse({ trip: { legs: [firstLeg, apart] } });
    expect(route.geometry.coordinates).toEqual(line(0, 1, 2, 7, 8));
    expect(route.maneuvers[2]?.beginShapeIndex).toBe(4);
  });

  test('without legs has one over the whole trip', () => {
    // The time is given as text on purpose and must still be read as 90 seconds.
    const route = adaptValhallaRouteResponse({ trip: { shape: shape(0, 1), summary: { length: 1.5, time: '90' } } });
    const summary = { distanceMeters: 1500, durationSeconds: 90 };
    expect(route).toMatchObject({ ...summary, legs: [{ summary, maneuvers: [] }], maneuvers: [], alternatives: [] });
    // Without a speed profile in the reply there is still a complete, empty one, so readers need
    // no null check for this case.
    expect(route.speedProfile).toMatchObject({ available: false, segments: [], count: 0, unit: null });
  });

  // In the last case the trip's shape has a single point and the leg's is empty, and neither makes
  // a line.
  test.each([null, 'no route', {}, { trip: { shape: shape(0), legs: [{ shape: '' }] } }])(
    'without a line is refused: %j',
    (broken) => expect(() => adaptValhallaRouteResponse(broken)).toThrow('valhalla_response_invalid'),
  );

  // Lane guidance is all or nothing: one lane out of range discards its valid neighbour as well,
  // and an empty list gives null too.
  test.each([
    ['eleven lanes', Array(11).fill({ directions: 2 })],
    ['one lane out of range', [{ directions: 2 }, { directions: 2, active: 4096 }]],
    ['no lanes', []],
  ])('has no lane guidance with %s', (_, lanes) => {
    const leg = { shape: shape(0, 1), maneuvers: [{ instruction: 'Go.', lanes }] };
    expect(adaptValhallaRouteResponse({ trip: { legs: [leg] } }).maneuvers[0]?.lanes).toBeNull();
  });

  test('offers other ways among the first two alternates, without the same line again', () => {
    const alternate = (...numbers: number[]) => ({
      trip: { shape: shape(...numbers), summary: { length: 1, time: 60 } },
    });
    // The first alternate repeats the main line and is dropped, yet it still uses up one of the
    // two places, so the third isn't moved up.
    const alternates = [alternate(0, 1, 2, 3, 4), alternate(0, 9, 4), alternate(0, 7, 4)];
    const { alternatives } = adaptValhallaRouteResponse({ ...reply, alternates });
    expect(alternatives?.map(({ geometry }) => geometry.coordinates)).toEqual([line(0, 9, 4)]);
  });

  test('orders the events and speed limits and drops those without a place', () => {
    const event = { id: 'a', type: 'stop_sign', source: 'osm', coordinate: [69, 38.5], distance_along_route_m: 90 };
    // The unit has odd case and spaces, and the null coverage must stay null without costing the
    // segment.
    const limit = { ...event, speed_limit_value: 60, speed_unit: ' KM/H ', snap_distance_m: 2, coverage_end_m: null };
    // Event "b" has null under one spelling of its distance and 10 under the other, so it is kept.
    // The last two lack a distance or a readable position.
    const route = adaptValhallaRouteResponse({
      ...reply,
      navigation_events: [
        event,
        { ...event, id: 'b', distance_along_route_m: null, distanceAlongRouteM: 10 },
        { ...event, id: 'nowhere', distance_along_route_m: null },
        { ...event, id: 'null island', coordinate: [null, null] },
      ],
      speed_profile: { available: null, segments_count: null, segments: [limit, { ...limit, speed_unit: 'knots' }] },
      _meta: { navigation_events_available: true, navigation_events_count: '', speed_profile_available: true },
    });
    // Event "b" at 10 m comes before "a" at 90 m, the reverse of the reply.
    expect(route.navigationEvents?.map(({ id }) => id)).toEqual(['b', 'a']);
    // The stated count is empty text, so the two events that were kept are counted.
    expect(route.navigationEventsMeta).toMatchObject({ available: true, count: 2 });
    // The profile's null for availability gives way to the meta record's true. Its null count
    // gives way to 1, as the segment in knots is dropped.
    expect(route.speedProfile).toMatchObject({
      available: true,
      count: 1,
      segments: [{ speedUnit: 'km/h', coverageEndM: null }],
    });
  });
});
