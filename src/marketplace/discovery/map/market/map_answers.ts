// What the market's map and its location codes check alike.
import { readMoment } from '../../../../localisation/dates';

const LONGEST_VALIDITY_MS = 30_000;

/** Whether any record at any depth has such a member. */
export function hasMember(value: unknown, isMeant: (name: string, member: unknown) => boolean): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return Object.entries(value).some(([name, member]) => isMeant(name, member) || hasMember(member, isMeant));
}

/** How long an answer counts as current, from the start of its read. Both times are the server's. */
export function validityMs(serverAsOf: string, boundary: unknown): number {
  if (!boundary) return LONGEST_VALIDITY_MS;
  const [from, to] = [readMoment(serverAsOf), readMoment(boundary)];
  return from && to ? Math.min(LONGEST_VALIDITY_MS, to.getTime() - from.getTime()) : 0;
}
