import type { MapCameraStop, MapInsets, MapPoint, MapRegion } from '../../platform/map.types';
import { resolveActiveRideFixedOverlayLayout } from '../../route_guidance/presentation/active_map_layout';
import { at, lineOf, routeAlong } from '../../test_kit/route_shapes';
import { equirectangularXY, fromMapPoint, toMapPoint } from '../../toolkit/points';
import { startReactions } from '../../toolkit/screen/reactions';
import { createActiveRide } from '../active_ride';
import { mapControlsInsetPx } from '../layout';
import type { PassengerRideStop } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { driverOnRouteReaction } from '../route/driver_on_route';
import { closePassengerRouteEdit } from '../route_edit/edit_mode';
import { onMapRegionDidChange, onMapRegionWillChange, onMapTouchEnd, onMapTouchStart } from './camera/gestures';
import { attachCamera, freeCameraForRouteEdit } from './camera/modes';
import { leaveRouteOverview, openRouteOverview, toggleOverviewCompass } from './camera/overview';
import { mapReactions } from './map_reactions';

const metres = (point: MapPoint) => equirectangularXY(fromMapPoint(point), at(0)).map((value) => Math.round(value) + 0);
const [pickup, dropoff] = [at(1000), at(1000, 2000)];
const record = {
  ...{ id: 'r1', status: 'accepted', driver_id: 'd1', route_event_version: 1 },
  ...{ from_lat: pickup.lat, from_lon: pickup.lon, to_lat: dropoff.lat, to_lon: dropoff.lon },
};
const toPickup = routeAlong(lineOf([0, 0], [500, 0], [1000, 0]));
const toDropoff = routeAlong(lineOf([1000, 0], [1000, 1000], [1000, 2000]));
const region = { center: toMapPoint(at(5, 5)), zoom: 15, isUserInteraction: true } as MapRegion;

let end = () => {};
beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  end();
  jest.useRealTimers();
});

/** A driver on the way to the pickup, on a map whose camera only takes notes. */
function openMap(first: Partial<RideState> = {}) {
  const surroundings = { context: null, topInset: 24, bottomInset: 0, windowHeight: 740, fontScale: 1 };
  const ride = createActiveRide(
    { screenRideId: 'r1', initialRide: null, language: 'en', ...surroundings },
    {} as never,
  );
  const moves: string[] = [];
  const last = { stop: {} as MapCameraStop, insets: {} as MapInsets, fitMs: 0 };
  const set = (change: Partial<RideState>) => {
    ride.set(change);
    ride.react();
  };
  const drive = (east: number, north = 0) => {
    const location = { ...at(east, north), ts: Date.now() / 1000, speed_mps: 10 };
    const frames = { lastDriverFrame: location, latestDriverPosition: location, locationLive: true };
    set({ ...frames, driverLocationActorId: 'd1', remoteDriverPresentation: { location, bearing: 0 } });
  };
  drive(0);
  set({ rideRecord: record, phase: 'driver_arriving', pickupRuntimeRoute: toPickup, mapStyleEpoch: 1 });
  set({ rootLayout: { width: 360, height: 740 }, ...first });
  attachCamera(ride, {
    setCamera(stop) {
      last.stop = stop;
      moves.push(`centre ${stop.center && metres(stop.center)}`);
    },
    fitBounds(northeast, southwest, insets, durationMs, facing) {
      Object.assign(last, { insets, fitMs: durationMs });
      moves.push(`fit ${metres(southwest)} to ${metres(northeast)} facing ${facing?.heading}`);
    },
  });
  end = startReactions(ride, [driverOnRouteReaction, ...mapReactions]);
  /** What the camera was told since it was last asked. */
  const after = (ms = 0) => {
    ride.react();
    jest.advanceTimersByTime(ms);
    ride.react();
    return moves.splice(0);
  };
  return { ride, set, drive, after, last };
}

test('the camera frames the approach, follows however often positions come, and moves only for real moves', () => {
  const { ride, set, drive, after, last } = openMap({ passengerStableLocation: at(1000, 100) });
  expect(after(500)).toEqual(['fit 0,0 to 1000,100 facing 0']);
  set({ passengerStableLocation: at(1000, 101) });
  drive(10);
  expect(after(400)).toEqual(['centre 10,0']);
  expect(last.stop).toMatchObject({ heading: expect.closeTo(90, 0), pitch: 45, durationMs: 100, easing: 'linear' });

  after(500);
  drive(15);
  expect(after(10)).toEqual([]);
  drive(19, 20);
  expect(after(1000)).toEqual(['centre 19,0']);
  drive(22);
  expect(after(1000)).toEqual(['centre 22,0']);
  drive(22);
  onMapRegionWillChange(ride, { ...region, isUserInteraction: false });
  expect([after(), ride.get().cameraMode]).toEqual([[], 'follow']);
});

test('behind another screen or app the camera rests, and then stands with the car at once', () => {
  const { set, drive, after, last } = openMap();
  after(20_000);
  for (const [away, back, east] of [
    [{ screenFocused: false }, { screenFocused: true }, 300],
    [{ appActive: false }, { appActive: true }, 400],
  ] as const) {
    set(away);
    drive(east);
    expect(after(2000)).toEqual([]);
    set(back);
    expect([after(), last.stop.durationMs]).toEqual([[`centre ${east},0`], 0]);
    drive(east + 10);
    expect([after(2000), last.stop.durationMs]).toEqual([[`centre ${east + 10},0`], 100]);
  }
  set({ screenFocused: false, phase: 'waiting', passengerStableLocation: at(1000, 100) });
  expect([after().length, last.fitMs]).toEqual([1, 0]);
});

test('a finger frees the camera until five seconds after it has lifted', () => {
  const { ride, drive, after } = openMap();
  after(500);
  onMapRegionWillChange(ride, region);
  onMapRegionDidChange(ride, region);
  after(4000);
  onMapTouchStart(ride);
  drive(50);
  expect(after(9000)).toEqual([]);
  onMapTouchEnd(ride);
  expect(after(4999)).toEqual([]);
  expect(after(1)).toEqual(['centre 50,0']);
});

test('the search is framed below its card, again when the card changes, and never followed', () => {
  const { ride, set, after, last } = openMap({ phase: 'searching' });
  expect(after(5000)).toEqual(['fit 984,-40 to 1016,2040 facing 0']);
  onMapRegionWillChange(ride, region);
  onMapRegionDidChange(ride, region);
  expect([after(5000), ride.get().cameraMode]).toEqual([[], 'initial']);
  set({ searchWindowCardHeightPx: 200 });
  expect([after().length, last.insets.top]).toEqual([1, 264]);
});

test('the overview shows what remains, stays through gestures, takes a new route and ends with the line', () => {
  const { ride, set, drive, after } = openMap();
  after(20_000);
  drive(50);
  after();
  openRouteOverview(ride);
  expect(after(1000)).toEqual(['fit 50,0 to 1000,0 facing 0']);
  onMapRegionWillChange(ride, region);
  onMapRegionDidChange(ride, region);
  drive(100);
  expect(after(9000)).toEqual([]);
  toggleOverviewCompass(ride);
  expect(after()).toEqual(['fit 50,0 to 1000,0 facing 90']);
  set({ pickupRuntimeRoute: routeAlong(lineOf([100, 0], [200, 0], [200, 300], [1000, 0])) });
  expect(after()).toEqual(['fit 100,0 to 1000,300 facing 90']);
  leaveRouteOverview(ride);
  expect(after()).toEqual(['centre 100,0']);

  openRouteOverview(ride);
  set({ phase: 'waiting' });
  expect(ride.get()).toMatchObject({ routeOverviewActive: false, compassMode: 'follow_heading' });
});

test("in the overview the road's name, which rises with the folded sheet, doesn't lie on the car", () => {
  const { ride, after, last } = openMap({ bottomInset: 48, bottomSheetHeightPx: 215, foldedSheetHeightPx: 215 });
  after(20_000);
  openRouteOverview(ride);
  after(1000);
  const roadBadgeTopPx = resolveActiveRideFixedOverlayLayout(mapControlsInsetPx(ride.get())).roadBadgeBottomPx + 32;
  expect(last.insets.bottom).toBeGreaterThan(roadBadgeTopPx);
});

test('passenger and waiting car are framed together, but never away from a place that is being chosen', () => {
  const { ride, set, drive, after, last } = openMap({ passengerStableLocation: at(1000, 100) });
  after(20_000);
  drive(1000);
  after();
  set({ phase: 'waiting' });
  expect(after(9000)).toEqual(['fit 984,0 to 1016,100 facing 0']);
  set({ passengerStableLocation: at(1000, 100.1) });
  expect(after()).toEqual([]);
  set({ passengerStableLocation: at(1000, 70) });
  expect(after()).toEqual(['fit 984,0 to 1016,70 facing 0']);

  set({ bottomSheetHeightPx: 164, walkCardHeightPx: 130 });
  expect([after().length, last.insets.bottom]).toEqual([1, 330]);
  set({ bottomSheetHeightPx: 600 });
  expect([after().length, last.insets.bottom]).toEqual([1, 520]);

  ride.set({ routeEditMode: 'dropoff', routeEditPoint: dropoff });
  freeCameraForRouteEdit(ride, dropoff);
  set({ passengerStableLocation: at(1000, 40) });
  set({ phase: 'in_progress' });
  onMapTouchEnd(ride);
  expect(after(9000)).toEqual(['centre 1000,2000']);
  set({ onwardRuntimeRoute: toDropoff });
  openRouteOverview(ride);
  leaveRouteOverview(ride);
  expect(ride.get().cameraMode).toBe('free');
});

test('a place that was being chosen before the map came lies under its centre', () => {
  const { after } = openMap({ cameraMode: 'free', routeEditMode: 'dropoff', routeEditPoint: dropoff });
  expect(after()).toEqual(['centre 1000,2000']);
});

test('a place that is being chosen follows a finger on the map, but not the overview', () => {
  const { ride, set, after } = openMap({ routeEditMode: 'dropoff', routeEditPoint: dropoff });
  after(20_000);
  openRouteOverview(ride);
  toggleOverviewCompass(ride);
  expect(after()).toEqual(['fit 0,0 to 1000,0 facing 90']);
  onMapRegionDidChange(ride, { ...region, isUserInteraction: false });
  expect(ride.get().routeEditPoint).toEqual(dropoff);

  // The phone may tell of a finger's move and of the one by a button as of one, when the second has ended.
  for (const press of [leaveRouteOverview, openRouteOverview, toggleOverviewCompass]) {
    onMapRegionWillChange(ride, region);
    press(ride);
    expect(after()).toHaveLength(1);
    onMapRegionDidChange(ride, region);
    expect(ride.get().routeEditPoint).toEqual(dropoff);
  }

  onMapRegionWillChange(ride, region);
  set({ pickupRuntimeRoute: routeAlong(lineOf([0, 0], [0, 300], [1000, 0])) });
  expect(after()).toEqual([]);
  onMapRegionDidChange(ride, region);
  expect(ride.get().routeEditPoint).toEqual(fromMapPoint(region.center));

  closePassengerRouteEdit(ride);
  after(1000);
  expect(ride.get()).toMatchObject({ cameraMode: 'follow', routeOverviewActive: false });
});

test("the sheet's time and distance run down with the car, outlast a gap, and clear with the target", () => {
  const { ride, set, drive, after } = openMap({ phase: 'in_progress', onwardRuntimeRoute: toDropoff });
  const shown = () => [ride.get().guidanceMetrics.etaText, ride.get().guidanceMetrics.distanceText];
  drive(1000, 800);
  expect(shown()).toEqual(['2 min', '1.2 km']);
  set({ onwardRuntimeRoute: null });
  expect(shown()).toEqual(['2 min', '1.2 km']);
  set({ rideRecord: { ...record, route_event_version: 2 } });
  expect(shown()).toEqual([null, null]);

  const stop = { ...at(1000, 800), created_by_actor_type: 'passenger', status: 'waiting_free' } as PassengerRideStop;
  set({ rideStops: [stop], onwardRuntimeRoute: toDropoff });
  expect(shown()).toEqual([null, '0 m']);
  set({ rideStops: [] });

  after(60_000);
  drive(1000, 1970);
  expect(shown()).toEqual([null, '0 m']);
});
