/*
 * Holds the single meeting between the sample courier and shopper as mutable state on the world,
 * with pure helpers that derive paired, paid and package revision from it. Callers change the
 * object from meetingOf in place and then call meetingChanged, which wakes both people on the
 * sample assignment.
 */
import type { World } from '../../world';
import { idOf } from '../goods/products';
import { changes } from '../ground/changes';
import { WORKBENCH_PEOPLE } from '../ground/people';
import { SAMPLE_WORK } from '../ground/sample_work';
import { workbenchPersonId } from '../ground/workbench_people';
import type { Code } from '../handover/codes';
import { packageLabel } from '../shoppers/collection_wire';

const cardOf = (name: 'courier' | 'shopper') => ({
  user_id: workbenchPersonId(name),
  display_name: WORKBENCH_PEOPLE[name].fullName,
  portrait_revision: 1,
});

export const CARDS = { COURIER: cardOf('courier'), ZEMRA: cardOf('shopper') };
export type Participant = keyof typeof CARDS;

export const SAMPLE_GOODS = ['Tomatoes', 'Dried apricots'].map((product, at) => ({
  id: idOf('sample package', product),
  product,
  label: packageLabel(at),
}));

/** The workbench's courier takes over what its market shopper has collected. */
export type Meeting = {
  /**
   * Commands must repeat this number, so one prepared before a restart is refused.
   */
  generation: number;
  /** User ids. */
  seenBy: Set<string>;
  pairCode: Code | null;
  moneyCode: Code | null;
  /** The courier's code holds for exactly the packages that they attested. */
  goods: { packageIds: string[]; code: Code } | null;
  /** Package ids. */
  received: Set<string>;
  wrongPersonReports: string[];
};

const newMeeting = (generation: number): Meeting => ({
  generation,
  seenBy: new Set(),
  pairCode: null,
  moneyCode: null,
  goods: null,
  received: new Set(),
  wrongPersonReports: [],
});

/**
 * The wake counter sits beside the meeting, not in it, so it keeps rising when meetAgain replaces
 * the meeting.
 */
const create = () => ({ meeting: newMeeting(1), wakes: 0 });
export const meetingOf = (world: World): Meeting => world.part(create).meeting;

export function meetingChanged(world: World): void {
  const wakes = ++world.part(create).wakes;
  for (const { user_id } of Object.values(CARDS)) changes(world).wake(user_id, SAMPLE_WORK.assignment, wakes);
}

export function meetAgain(world: World): void {
  world.part(create).meeting = newMeeting(meetingOf(world).generation + 1);
  meetingChanged(world);
}

/**
 * Both must hold: a used code, and a sighting from both cards. The set ignores a repeated attest
 * by one person.
 */
export const isPaired = ({ pairCode, seenBy }: Meeting): boolean => pairCode?.isUsed === true && seenBy.size === 2;
export const isPaid = ({ moneyCode }: Meeting): boolean => moneyCode?.isUsed === true;
/**
 * Receipt moves a package from revision 1 to 2.
 */
export const packageRevision = ({ received }: Meeting, id: string): number => (received.has(id) ? 2 : 1);
