// `npm run bench:ride`: what following a ride costs, in the built app on a ride of the local service. The map is drawn
// without a GPU here, so it counts script time, not frames. It ends with 1 when a figure is beyond its limit.
import { resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { comeHome, maya } from '../e2e/passenger';
import { runningRideOf } from '../local_service/rides/driver/ride_operations';
import { startLocalService } from '../local_service/server';
import { lineLengthMeters } from '../src/route_guidance/route_line';
import { fromMapPoint } from '../src/toolkit/points';
import { report, warnWhenBusy } from './lib/bench_report.mjs';
import { findChromium } from './lib/chromium.mjs';
import { heldDataMb } from './lib/held_data.mjs';
import { buildForBrowser, webFolder } from './lib/web_build.mjs';

/**
 * Real seconds for each watch. A shorter one is quicker but rests on fewer positions.
 */
const WATCH_S = Number(process.env.SECONDS_WATCHED ?? 20);
/**
 * How many times faster the half hour of the ride passes: at 15 it takes two minutes.
 */
const PACE = Number(process.env.PACE ?? 15);
const FRAME_MS = 1000 / 60;
/** Half a minute of the ride, in which the map along a new route is looked for. */
const HEAP_LOOKS_APART_MS = 2000;
const STEP_M = 10;
/**
 * A lane of 150 points is 1,490 m long. 1,000 points make 7 lanes and 10,000 make 67, which reach
 * about 2 km to the west.
 */
const LANE = { points: 150, apartM: 30 };
const DEGREE_M = 111_195;

/** Up and down the town like a plough, from `start`, so that the car stays on the map however long it drives. */
function longRoute(start, street, points) {
  // A degree of longitude shrinks with the cosine of the latitude; without this the lanes would
  // lie closer together than 30 m.
  const eastM = DEGREE_M * Math.cos((start.lat * Math.PI) / 180);
  const line = Array.from({ length: points }, (_, index) => {
    const [lane, step] = [Math.floor(index / LANE.points), index % LANE.points];
    // Odd lanes run back south: point 149 ends lane 0 at 1,490 m north, and point 150 starts lane
    // 1 at the same height, 30 m to the west.
    const north = (lane % 2 ? LANE.points - 1 - step : step) * STEP_M;
    return [start.lon - (lane * LANE.apartM) / eastM, start.lat + north / DEGREE_M];
  });
  // Measured along the line, so it includes the steps between lanes. At 25 m/s the 100 km of
  // 10,000 points last over an hour, longer than the half hour watched.
  const distanceM = lineLengthMeters(line);
  return {
    line,
    streets: Array(points - 1).fill({ ...street, name: 'Long Street' }),
    distanceM,
    durationS: distanceM / 25,
  };
}

/** A passenger in a car that has a route of so many points before it, with the camera following. */
async function onRide(browser, points, watch) {
  // Each ride has its own service on a free port, so two can run side by side without sharing a
  // world.
  const service = await startLocalService({ port: 0, staticFolder: resolve(webFolder) });
  const context = await browser.newContext({
    baseURL: service.url,
    viewport: { width: 360, height: 740 },
    locale: 'en-US',
  });
  try {
    const { world } = service;
    const page = await context.newPage();
    // Added before the first visit, so the probes are there ahead of the app's own scripts, and
    // again after the reload below.
    for (const probe of ['draw', 'ride']) await page.addInitScript({ path: `scripts/lib/${probe}_probe.js` });
    await comeHome(page);
    await world.operations.run('rides', { automatic: false });
    await world.operations.run('add_ride', { phone: maya, status: 'in_progress' });
    const ride = runningRideOf(world, maya);
    const route = longRoute(ride.pickup, ride.leg.route.streets[0], points);
    // The long route is put straight into the service's ride; the page learns of it through the
    // reload.
    ride.leg = { route, drivenM: 0, stopsAhead: [] };
    ride.destination = { ...ride.destination, ...fromMapPoint(route.line.at(-1)) };
    await page.reload();
    // The street's name is proof that the app has the new route; only then is there something to
    // measure.
    await page.getByTestId('driver-road-badge').getByText('Long Street').waitFor({ timeout: 60_000 });
    await pause(5000);
    const counts = () => page.evaluate(() => window.rideProbe.counts());
    // Awaited here, or `finally` would close the page while the watch is still running.
    return await watch({ page, world, counts, session: await context.newCDPSession(page) });
  } finally {
    await context.close();
    await service.close();
  }
}

/** Milliseconds in each frame during which the app's bundle ran, React included and the map's library not. */
function ownScriptByFrame({ nodes, samples, timeDeltas, startTime, endTime }) {
  const urls = new Map();
  // A node without an address, such as a built-in function, counts for its caller. This relies on
  // parents standing before their children: a child with an address of its own then replaces the
  // one it inherited.
  for (const { id, callFrame, children = [] } of nodes) {
    if (callFrame.url) urls.set(id, callFrame.url);
    for (const child of children) urls.set(child, urls.get(id));
  }
  // The profile counts in microseconds: 20 s give 1,200 frames. Frames without own script stay 0
  // and count in the percentile.
  const frames = Array(Math.ceil((endTime - startTime) / 1000 / FRAME_MS)).fill(0);
  let atMs = 0;
  samples.forEach((id, index) => {
    atMs += timeDeltas[index] / 1000;
    const url = urls.get(id) ?? '';
    if (!url.includes('/_expo/') || url.includes('maplibre')) return;
    // A sample lasts until the next one, hence the following delta; the last sample has none and
    // adds 0. One at 40 ms falls in frame 2, the third.
    frames[Math.floor(atMs / FRAME_MS)] += (timeDeltas[index + 1] ?? 0) / 1000;
  });
  return frames;
}

async function watchDriving({ counts, session }) {
  // Slowed four times, so the limits on script time below are for a much slower processor than
  // this one.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await session.send('Profiler.enable');
  await session.send('Profiler.setSamplingInterval', { interval: 250 });
  await session.send('Profiler.start');
  // Both counts are taken while the profiler runs, so positions and script time cover nearly the
  // same stretch.
  const before = await counts();
  await pause(WATCH_S * 1000);
  const after = await counts();
  const frames = ownScriptByFrame((await session.send('Profiler.stop')).profile);
  const grown = (name) => after[name] - before[name];
  return {
    positions: grown('positions'),
    carFrames: grown('carFrames'),
    drawnByCarFrames: grown('drawnByCarFrames'),
    drawnByPosition: grown('drawn') / grown('positions'),
    components: after.components,
    frameP95: frames.toSorted((a, b) => a - b)[Math.floor(frames.length * 0.95)],
    msByPosition: frames.reduce((sum, ms) => sum + ms) / grown('positions'),
  };
}

/** What the ride costs a minute in full sight, under its chat, and behind another app. */
async function watchOutOfSight({ page, world, counts, session }) {
  await session.send('Performance.enable');
  // The browser gives the total since the page began, so a minute is the difference of two
  // readings.
  const scriptS = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'ScriptDuration').value;
  async function minute() {
    // Lets the change of view settle, so that its own work isn't counted as the cost of the view.
    await pause(2000);
    const [before, scriptBefore] = [await counts(), await scriptS()];
    await pause(WATCH_S * 1000);
    const [after, scriptAfter] = [await counts(), await scriptS()];
    // Scales what was watched to a minute: 20 s are multiplied by 3. Positions stay unscaled, as
    // they only have to show that the ride went on.
    const aMinute = 60 / WATCH_S;
    return {
      drawings: (after.mapDrawings - before.mapDrawings) * aMinute,
      scriptS: (scriptAfter - scriptBefore) * aMinute,
      positions: after.positions - before.positions,
    };
  }
  const inSight = await minute();
  await page.evaluate(() => window.phone.background());
  const behind = await minute();
  // The app must be in front again before the message can be clicked, and the field for typing
  // shows that the chat is open before its minute starts.
  await page.evaluate(() => window.phone.foreground());
  await world.operations.run('driver_writes', { phone: maya, text: 'Look left' });
  await page.getByText('Look left').click();
  await page.getByLabel('Type a message').waitFor();
  return { inSight, behind, underChat: await minute() };
}

/**
 * The snapshot comes as many events while the command runs, and only the joined text is valid
 * JSON. The listener is taken off again, since a session is asked for several snapshots.
 */
async function heapSnapshot(session) {
  let text = '';
  const take = ({ chunk }) => (text += chunk);
  session.on('HeapProfiler.addHeapSnapshotChunk', take);
  await session.send('HeapProfiler.takeHeapSnapshot');
  session.off('HeapProfiler.addHeapSnapshotChunk', take);
  return JSON.parse(text);
}

async function watchHalfAnHour({ page, world, counts, session }) {
  const since = Date.now();
  const minutesPassed = () => ((Date.now() - since) * PACE) / 60_000;
  // The page gets the same start and pace as the service's clock below, so that both stay at the
  // same time of the ride.
  await page.evaluate(([pace, at]) => window.rideProbe.hurry(pace, at), [PACE, since]);
  // Every 10 ms the service's clock is moved on by what it lacks: one real second after the start
  // it should stand 15 s on. It is never moved back.
  const hurrying = setInterval(
    () => world.clock.advance(Math.max(0, since + minutesPassed() * 60_000 - world.clock.now())),
    10,
  );
  await session.send('Performance.enable');
  /** The least of several looks: requests and glides come and go, and only what stays counts. */
  async function heldAfter(minutes) {
    // Waits on the ride's time, not on the looks: whatever the looks take is part of the half
    // hour.
    while (minutesPassed() < minutes) await pause(100);
    const looks = [];
    for (let look = 0; look < 5; look++) {
      // Garbage is collected before each look, so that objects nobody holds any more don't pass
      // for a leak.
      await session.send('HeapProfiler.collectGarbage');
      const { metrics } = await session.send('Performance.getMetrics');
      const metric = (wanted) => metrics.find(({ name }) => name === wanted).value;
      const counted = await counts();
      looks.push({
        ...counted,
        listeners: metric('JSEventListeners') - counted.tileListeners,
      });
    }
    const heaps = [heldDataMb(await heapSnapshot(session))];
    // Two real seconds are 30 s of the ride at a pace of 15.
    await pause(HEAP_LOOKS_APART_MS);
    heaps.push(heldDataMb(await heapSnapshot(session)));
    // The least is taken for each figure on its own, so the result may mix several looks.
    const least = Object.keys(looks[0]).map((name) => [name, Math.min(...looks.map((one) => one[name]))]);
    return { ...Object.fromEntries(least), heapMb: Math.min(...heaps) };
  }
  try {
    // Evaluated one after the other, as each `await` holds up the next: the looks at minute 1 are
    // done before the wait for minute 15.
    return { first: await heldAfter(1), middle: await heldAfter(15), last: await heldAfter(30) };
  } finally {
    // Cleared after a failure too, or the interval would keep moving the clock of a service that
    // is being closed.
    clearInterval(hurrying);
  }
}

await buildForBrowser();
warnWhenBusy();
const browser = await chromium.launch({ executablePath: await findChromium() });
try {
  // Side by side, so that whatever else the machine does weighs on both alike.
  const [short, long] = await Promise.all([1000, 10_000].map((points) => onRide(browser, points, watchDriving)));
  // The first half makes sure that the car did glide: without frames, no drawing by React would
  // prove nothing.
  report(
    short.carFrames > short.positions / 2 && short.drawnByCarFrames === 0,
    `${short.carFrames} frames of the car for ${short.positions} positions made React draw ${short.drawnByCarFrames} times`,
  );
  report(
    short.drawnByPosition < short.components / 4,
    `a position draws ${short.drawnByPosition.toFixed(1)} of the app's ${short.components} components`,
  );
  report(
    short.frameP95 < 4,
    `own script in a frame, 95th percentile, processor slowed 4 times: ${short.frameP95.toFixed(2)} ms`,
  );
  // Ten times the points may cost at most half as much again, so work for a position that grows
  // with the whole route shows up here.
  report(
    long.msByPosition < short.msByPosition * 1.5,
    `own script for a position: ${short.msByPosition.toFixed(1)} ms at 1,000 points, ${long.msByPosition.toFixed(1)} ms at 10,000`,
  );
  const { inSight, ...outOfSight } = await onRide(browser, 1000, watchOutOfSight);
  const cost = ({ drawings, scriptS }) => `${drawings.toFixed()} drawings, ${scriptS.toFixed(1)} s of script`;
  // Few drawings count only if positions still came in; a ride that stood still would pass
  // otherwise.
  report(
    Object.values(outOfSight).every(({ drawings, positions }) => positions > 0 && drawings < inSight.drawings / 10),
    `the map in a minute: ${cost(inSight)}; under the chat ${cost(outOfSight.underChat)}; behind another app ${cost(outOfSight.behind)}`,
  );
  const { first, middle, last } = await onRide(browser, 10_000, watchHalfAnHour);
  const change = (name, digits = 0) => [first, middle, last].map((held) => held[name].toFixed(digits)).join(' → ');
  // 29 minutes are 1,740 s, so more than 1,500 positions means that the ride kept going nearly
  // every second. Without that, a steady heap would say little.
  report(
    last.positions - first.positions > 1500 &&
      last.heapMb < first.heapMb * 1.15 &&
      last.timers <= first.timers + 2 &&
      // Requests under way hold a dozen; one left behind by each poll would make ninety.
      last.listeners <= first.listeners + 20,
    `minute 1 → 15 → 30 (${last.positions} positions): heap ${change('heapMb', 1)} MB, timers ${change('timers')}, listeners ${change('listeners')} (and the map's own ${change('tileListeners')})`,
  );
} finally {
  await browser.close();
}
