/*
 * Tracks, per point, whether a person is handling its orders, and mirrors that into the
 * workedPoints of the order lives. workPoint starts or renews a ten-minute timer, leavePoint drops
 * the timer and the mark, and followWorkedPoints passes the marks on to lives it hears about
 * later.
 */
import type { World } from '../../../world';
import { orderLives } from '../../order_life/life';

const GONE_AFTER_MS = 10 * 60_000;

/** By point: what calls off the played seller's return. */
const create = () => new Map<string, () => void>();

function setWorked(world: World, pointId: string, isWorked: boolean): void {
  const lives = orderLives(world);
  for (const life of lives.all()) {
    // Lives already in the wanted state are skipped, so renewing the timer doesn't announce a
    // change again.
    if (life.workedPoints.has(pointId) === isWorked) continue;
    if (isWorked) life.workedPoints.add(pointId);
    else life.workedPoints.delete(pointId);
    if (life.portions.some(({ point }) => point.id === pointId)) lives.changed(life);
  }
}

function leavePoint(world: World, pointId: string): void {
  world.part(create).get(pointId)?.();
  world.part(create).delete(pointId);
  setWorked(world, pointId, false);
}

/** A person looks after this point's orders. The played seller comes back when nobody has for a while. */
export function workPoint(world: World, pointId: string): void {
  const worked = world.part(create);
  // The earlier timer has to go first, or it would still fire and end a stay that was just
  // renewed.
  worked.get(pointId)?.();
  worked.set(
    pointId,
    world.clock.after(GONE_AFTER_MS, () => leavePoint(world, pointId)),
  );
  setWorked(world, pointId, true);
}

export function followWorkedPoints(world: World): void {
  const worked = world.part(create);
  orderLives(world).listen((life) => {
    for (const pointId of worked.keys()) life.workedPoints.add(pointId);
  });
  world.operations.add(
    'sellers_go_home',
    'The played sellers take the points back until a person reads their orders again',
    {},
    () => {
      // Walks a copy of the keys, because leavePoint deletes from the map.
      for (const pointId of [...worked.keys()]) leavePoint(world, pointId);
    },
  );
}
