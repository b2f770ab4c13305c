// Second half of `npm run bench:routes`: a street graph of a million points. It is made here, and then opened and searched
// in a process without a compiler (`--jitless`), as Hermes runs it.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, openSync, readSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { graphEntries } from '../local_service/map_packs/graph_archive';
import { tar } from '../local_service/map_packs/tar';
import { indexStreets } from '../local_service/routing/graph_index';
import { openGraphArchive } from '../src/platform/offline_routing/graph_archive';
import { runInSlices } from '../src/platform/offline_routing/steps';
import { ACCESS, type Street } from '../src/platform/offline_routing/street_graph';
import { tripOver } from '../src/platform/offline_routing/trip';
import { findWay, spotFor } from '../src/platform/offline_routing/way_search';

const SIDE = 1000;
/**
 * In millionths of a degree: 500 is about 56 m northwards, so the thousand rows span half a
 * degree.
 */
const STEP = 500;
/**
 * Takes fractions too: column 400.5 lies in the middle of a block, between two corners.
 */
const place = (column: number, row: number) => ({ lon: 68 + (column * STEP) / 1e6, lat: 38 + (row * STEP) / 1e6 });

/** Rows of streets with an avenue at every fifth corner. The last row is an island, the one before it only leads out. */
function makeArchive(): Buffer {
  // Longitude and latitude take turns in one flat array: index 2000 is the longitude of point 1000
  // (column 0, row 1), index 2001 its latitude.
  const points = Int32Array.from({ length: SIDE * SIDE * 2 }, (_, index) =>
    index % 2 ? 38e6 + Math.floor(index / 2 / SIDE) * STEP : 68e6 + ((index / 2) % SIDE) * STEP,
  );
  const open = ACCESS.carsForward | ACCESS.carsBackward | ACCESS.walkers;
  const pieces: number[] = [];
  const streets: Street[] = [];
  for (let point = 0; point < SIDE * SIDE; point++) {
    const [column, row] = [point % SIDE, Math.floor(point / SIDE)];
    // A piece names its street by the index of the last one pushed, so the row's street must be
    // pushed before the pieces that run along it.
    if (column % 5 === 0) streets.push({ name: `Street ${row}`, kind: 'residential' });
    // The last column has no neighbour to the east: point + 1 would be the first corner of the
    // next row.
    if (column < SIDE - 1) pieces.push(point, point + 1, streets.length - 1, open);
    // An avenue joins its row to the next. Rows 998 and 999 get none of their own, which cuts row
    // 999 off.
    if (column % 5 !== 0 || row >= SIDE - 2) continue;
    streets.push({ name: `Avenue ${column}`, kind: 'secondary' });
    // The avenues from row 997 to row 998 are open to cars only backwards, from 998 to 997: one
    // can leave row 998 but not enter it.
    pieces.push(point, point + SIDE, streets.length - 1, row === SIDE - 3 ? ACCESS.carsBackward : open);
    // The row's street again, or the next four pieces would bear the avenue's name.
    streets.push({ name: `Street ${row}`, kind: 'residential' });
  }
  return tar(graphEntries(indexStreets({ points, pieces: Uint32Array.from(pieces), streets }), 'TJ', '1'));
}

/** The longest stretch is the processor time between two turns of the event loop, which a busy machine doesn't add to. */
async function measure<T>(name: string, work: () => Promise<T>): Promise<T | null> {
  const used = () => Object.values(process.cpuUsage()).reduce((sum, micros) => sum + micros / 1000, 0);
  let [last, lastAt, longest] = [used(), performance.now(), 0];
  const turn = () => {
    // The lesser of processor and clock time: the first leaves out waiting for other processes,
    // the second caps what several threads of this process use at once.
    longest = Math.max(longest, Math.min(used() - last, performance.now() - lastAt));
    [last, lastAt] = [used(), performance.now()];
  };
  // Fires whenever the event loop gets a turn, so the gap between two calls is how long the work
  // held the loop.
  const turns = setInterval(turn, 0);
  const start = performance.now();
  let outcome = '';
  // A failure is a result here: its message is printed in the row, and the next measurement goes
  // on.
  const result = await work().catch((failure: Error) => {
    outcome = failure.message;
    return null;
  });
  // Counts the last stretch too, which ended with the work and not with a timer.
  turn();
  clearInterval(turns);
  const cell = (ms: number) => ms.toFixed(0).padStart(10);
  console.log(`${name.padEnd(34)}${cell(performance.now() - start)}${cell(longest)}  ${outcome}`);
  return result;
}

async function use(path: string): Promise<void> {
  const file = openSync(path, 'r');
  // Near the end of the file fewer bytes come than were asked for, and the array is cut to them.
  const read = async (position: number, length: number) => {
    const bytes = new Uint8Array(length);
    return bytes.subarray(0, readSync(file, bytes, 0, length, position));
  };
  // 35 and not 34, because the line break counts as a character in padEnd.
  console.log(`${'\na million points, no compiler, ms'.padEnd(35)}${'in all'.padStart(10)}${'longest'.padStart(10)}`);
  const opened = await measure('open', () => openGraphArchive({ size: statSync(path).size, read }));
  if (!opened) throw new Error('The graph did not open.');
  const { graph } = opened;
  // Starts in the middle of a block at column 400 and row 400. To (500, 500) that is 100 blocks
  // each way, some 5.6 km north and 4.4 km east.
  const route = async (column: number, row: number, signal?: AbortSignal) => {
    const [from, to] = [spotFor(graph, place(400.5, 400), 'auto'), spotFor(graph, place(column + 0.5, row), 'auto')];
    const way = await runInSlices(findWay(graph, from, to, 'auto'), signal);
    return JSON.stringify(tripOver([way], { costing: 'auto', language: 'en-US' }));
  };
  await measure('a trip of 10 km', () => route(500, 500));
  await measure('a trip of 60 km', () => route(990, 990));
  await measure('the same, aborted after 100 ms', () => route(990, 990, AbortSignal.timeout(100)));
  await measure('to an island', () => route(500, SIDE - 1));
  await measure('to a street that only leads out', () => route(500, SIDE - 2));
}

const given = process.argv[2];
// With a path this is the child process, which only opens and searches; without one it is the
// parent, which makes the archive while it still has a compiler.
if (given) void use(given);
else {
  const folder = mkdtempSync(join(tmpdir(), 'vesk-graph-'));
  try {
    writeFileSync(join(folder, 'graph.tar'), makeArchive());
    const flags = ['--jitless', '--no-warnings', '--require', 'tsx/cjs'];
    // Waits until the child has ended, so the folder isn't removed while the graph is being read.
    execFileSync(process.execPath, [...flags, __filename, join(folder, 'graph.tar')], { stdio: 'inherit' });
  } finally {
    rmSync(folder, { recursive: true });
  }
}
