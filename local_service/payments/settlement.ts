import { type Person, people } from '../accounts/people';
import { waitCharge } from '../rides/driver/waits';
import { isOver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import type { World } from '../world';
import { addBonus, walletOf } from './bonus';

/** The service keeps this many per cent of the Bonus that it passes on to a driver. */
const BONUS_FEE_PERCENT = 10;

export const bonusFeeOf = (hundredths: number) => Math.round((hundredths * BONUS_FEE_PERCENT) / 100);

export type Transfer = {
  id: string;
  state: 'AWAITING_TRANSFER' | 'PASSENGER_REPORTED_SENT' | 'DRIVER_CONFIRMED_RECEIVED' | 'PROBLEM_REPORTED';
  revision: number;
  reportedAt: string | null;
  /** When the driver confirmed or disputed it. */
  answeredAt: string | null;
  problem: string | null;
};

/** How a ride is paid, from its order on. Amounts are hundredths, and one Bonus is worth one of the currency. */
export type Settlement = {
  /** What the passenger agreed to pay with Bonus; held until the ride is over. */
  authorizedBonus: number;
  capturedBonus: number;
  /** A company's programme pays what Bonus doesn't. */
  isPilot: boolean;
  completedAt: string | null;
  cash: 'due' | 'handed_over' | 'received';
  transfer: Transfer | null;
  stars: number | null;
};

const create = () => new Map<string, Settlement>();

export function settlementOf(world: World, ride: Ride): Settlement {
  const settlements = world.part(create);
  const settlement = settlements.get(ride.id) ?? {
    authorizedBonus: 0,
    capturedBonus: 0,
    isPilot: false,
    completedAt: null,
    cash: 'due',
    transfer: null,
    stars: null,
  };
  settlements.set(ride.id, settlement);
  return settlement;
}

/** The Bonus that a passenger's open rides hold. */
export function heldBonus(world: World, person: Person): { rideId: string | null; hundredths: number } {
  const holding = rides(world)
    .of(person)
    .filter((ride) => !isOver(ride) && settlementOf(world, ride).authorizedBonus > 0);
  const hundredths = holding.reduce((sum, ride) => sum + settlementOf(world, ride).authorizedBonus, 0);
  return { rideId: holding[0]?.id ?? null, hundredths };
}

export const usableBonus = (world: World, person: Person): number =>
  Math.max(0, walletOf(world, person).hundredths - heldBonus(world, person).hundredths);

/** What Bonus pays of the fare as it stands. A fare that has fallen always leaves something to pay in money. */
export function bonusPortion(ride: Ride, { authorizedBonus, capturedBonus, completedAt, isPilot }: Settlement): number {
  if (completedAt) return capturedBonus;
  return Math.min(authorizedBonus, isPilot ? ride.total : ride.total - 1);
}

/** The waits that have ended, whose fees the ride's total holds. */
export function paidWaits({ town, pickupWait, stops }: Ride) {
  const charge = (wait: Ride['pickupWait']) => waitCharge(town, wait?.endedAt ? wait : null, 0);
  const pickup = charge(pickupWait);
  const atStops = stops.map(({ wait }) => charge(wait));
  return {
    seconds: atStops.reduce((sum, { seconds }) => sum + seconds, pickup.seconds),
    pickupFee: pickup.fee,
    stopFee: atStops.reduce((sum, { fee }) => sum + fee, 0),
  };
}

/** At the ride's end: takes the Bonus and opens what is left to pay. */
export function settle(world: World, ride: Ride): void {
  const settlement = settlementOf(world, ride);
  if (settlement.completedAt) return;
  settlement.capturedBonus = bonusPortion(ride, settlement);
  settlement.completedAt = ride.updatedAt;
  if (settlement.capturedBonus > 0) {
    addBonus(world, people(world).get(ride.personId) as Person, 'ride_payment', -settlement.capturedBonus, ride.id);
  }
  if (ride.paymentMethod === 'phone_transfer' && !settlement.isPilot) {
    const id = world.random.uuid();
    settlement.transfer = {
      id,
      state: 'AWAITING_TRANSFER',
      revision: 1,
      reportedAt: null,
      answeredAt: null,
      problem: null,
    };
  }
}

export function moveTransfer(transfer: Transfer, change: Partial<Transfer>): void {
  Object.assign(transfer, change, { revision: transfer.revision + 1 });
}

/** The driver looks at what has come and says so. False when nothing waits for the driver's word. */
export function driverChecksPayment(world: World, ride: Ride, problem: string | null = null): boolean {
  const settlement = settlementOf(world, ride);
  const { transfer } = settlement;
  if (transfer?.state === 'PASSENGER_REPORTED_SENT' || transfer?.state === 'PROBLEM_REPORTED') {
    const state = problem ? 'PROBLEM_REPORTED' : 'DRIVER_CONFIRMED_RECEIVED';
    moveTransfer(transfer, { state, problem, answeredAt: world.clock.iso() });
  } else if (settlement.cash === 'handed_over' && !problem) settlement.cash = 'received';
  else return false;
  return true;
}
