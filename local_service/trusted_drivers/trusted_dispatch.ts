/*
 * Keeps, for each world and by ride id, how far a ride has come that is offered to the passenger's
 * own drivers first. holdForTrusted has to run before offerTo and dispatchToAll, which take the
 * entry for granted. offerTo sends an offer and sets a timer that answers it through answerOffer;
 * a committed answer gives the ride its driver and moves it on, any other answer leaves the choice
 * to the passenger. dispatchToAll drops the offer and starts the ordinary search.
 */
import { Refusal } from '../refusal';
import type { Driver, Ride } from '../rides/ride';
import { beginRide, goOn } from '../rides/ride_life';
import { rides } from '../rides/rides';
import type { World } from '../world';

export type TrustedOffer = { id: string; relationshipId: string; driver: Driver; status: string; expiresAt: number };

/** A ride that waits for one of the passenger's own drivers before anybody else hears of it. */
export type TrustedDispatch = {
  state:
    | 'pre_ride_ready'
    | 'options_presented'
    | 'offer_active'
    | 'terminal_choice'
    | 'assigned'
    | 'standard_dispatch_active';
  offer: TrustedOffer | null;
  assignmentGeneration: number;
  optionsGeneration: number;
  requestEpoch: number;
  cancelAnswer: () => void;
};

const ANSWER_MS = 10_000;
const OFFER_MS = 45_000;

const create = () => new Map<string, TrustedDispatch>();

export const trustedDispatches = (world: World): Map<string, TrustedDispatch> => world.part(create);

export function holdForTrusted(world: World, ride: Ride): void {
  trustedDispatches(world).set(ride.id, {
    state: 'pre_ride_ready',
    offer: null,
    assignmentGeneration: 1,
    optionsGeneration: 0,
    requestEpoch: 1,
    cancelAnswer: () => {},
  });
}

export function offerTo(world: World, ride: Ride, driver: Driver, relationshipId: string): TrustedOffer {
  const dispatch = trustedDispatches(world).get(ride.id) as TrustedDispatch;
  const { clock, random } = world;
  const offer = { id: random.uuid(), relationshipId, driver, status: 'sent', expiresAt: clock.now() + OFFER_MS };
  const held = rides(world);
  Object.assign(dispatch, { state: 'offer_active', offer });
  const accepts = held.driversAccept;
  // The switch is read once, when the offer goes out: if drivers accept, the timer commits after
  // 10 s, else the offer runs its full 45 s and expires.
  dispatch.cancelAnswer = clock.after(accepts ? ANSWER_MS : OFFER_MS, () => {
    if (ride.status === 'matching') answerOffer(world, ride, accepts ? 'committed' : 'expired');
  });
  return offer;
}

export function answerOffer(world: World, ride: Ride, status: 'committed' | 'declined' | 'expired'): void {
  const dispatch = trustedDispatches(world).get(ride.id);
  // An offer is answered once: after the first answer its status is no longer 'sent', so a second
  // gets the 409, as does a ride without an offer.
  if (dispatch?.offer?.status !== 'sent') throw new Refusal(409, 'No trusted driver has been asked.');
  dispatch.cancelAnswer();
  dispatch.offer.status = status;
  dispatch.state = status === 'committed' ? 'assigned' : 'terminal_choice';
  if (status !== 'committed') return;
  ride.driver = dispatch.offer.driver;
  goOn(rides(world), ride);
}

/** Lets everybody near have the ride. */
export function dispatchToAll(world: World, ride: Ride): void {
  const dispatch = trustedDispatches(world).get(ride.id) as TrustedDispatch;
  dispatch.cancelAnswer();
  // From 1 it goes to 2, so a skip that still quotes 1 is refused.
  const assignmentGeneration = dispatch.assignmentGeneration + 1;
  Object.assign(dispatch, { state: 'standard_dispatch_active', offer: null, assignmentGeneration });
  beginRide(rides(world), ride);
  rides(world).change(ride, 'status', {});
}
