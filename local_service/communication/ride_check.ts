/*
 * Plays the agent that checks on a passenger during a ride. `openRideCheck` writes the opening
 * message under a key made of ride and channel, and `answerInRideCheck` reacts after a short wait
 * to replies it recognises. A check can be resolved by a safe reply, by one of the passenger's
 * actions, or by a change of the ride's status, which finds its threads through the start of that
 * key.
 */
import type { FastifyInstance } from 'fastify';
import { type Person, requiredPerson } from '../accounts/people';
import { Refusal } from '../refusal';
import { runningRideOf } from '../rides/driver/ride_operations';
import { isOver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import type { World } from '../world';
import {
  addMessage,
  isRideCheck,
  requestedThread,
  type Thread,
  threadRecord,
  threadsOf,
  writeToInbox,
} from './threads';

/**
 * Waited out on the world's clock, so at speed 2 the answer comes after one second.
 */
const ANSWER_AFTER_MS = 2000;
const QUESTION = 'I am OK, accident, or unsafe driver behavior.';

/**
 * The names become the end of the thread's key. One that starts with 'operational_' is resolved
 * when the ride is over; a name without that start outlives the ride.
 */
const CHECKS = {
  sos: {
    subject: 'Passenger SOS - Ride check',
    says: `I am monitoring this ride check until an operator joins. If it is safe, stay seated and reply with one quick status: ${QUESTION}`,
  },
  operational_stuck: {
    subject: 'Ride Check - Movement check',
    says: `This trip has not shown movement for more than 5 minutes. Please reply now: ${QUESTION}`,
  },
  operational_gps_anomaly: {
    subject: 'Ride Check - GPS anomaly',
    says: `Driver GPS is moving in an unusual pattern. Please confirm whether the ride is actually continuing and reply: ${QUESTION}`,
  },
  operational_driver_delay: {
    subject: 'Ride Check - Driver delay',
    says: 'Your driver has not made progress toward your pickup for about 30 minutes. You can cancel this ride or ask us to find another driver.',
  },
};

const ACTIONS = new Map([
  ['cancel_ride', 'The passenger asks to cancel the ride.'],
  ['find_new_driver', 'The passenger asks for another driver.'],
]);

/** In each of the app's languages, as the app words the question. No letter goes before or after: "безопасно" is safe. */
const SAFE = /^(i am ok|вс[её] в порядке|ман хубам|yaxshiman|estoy bien)(?!\p{L})/iu;
/**
 * Looks anywhere in the reply, at the start of a word but with any ending, since some entries are
 * stems: 'авари' finds both 'авария' and 'аварии'.
 */
const DANGER = /(?<!\p{L})(accident|unsafe|авари|опасн|садама|хатарнок|avariya|xavfli|peligros)/iu;

const byAgent = (text: string) => `Ride Check agent: ${text}`;

/** `report` is what the passenger's SOS said. */
export function openRideCheck(
  world: World,
  person: Person,
  ride: Ride,
  channel: keyof typeof CHECKS,
  report?: string,
): Thread {
  const { subject, says } = CHECKS[channel];
  const start = {
    key: `ride:${ride.id}:passenger:${channel}`,
    type: channel === 'sos' ? 'emergency' : 'ride_check',
    priority: 'emergency',
    subject,
    relatedRideId: ride.id,
  };
  // The passenger's words go in first, under the same key, so the thread reads as a report
  // followed by the agent's reply.
  if (report) writeToInbox(world, person, start, 'passenger', report);
  return writeToInbox(world, person, start, 'system', byAgent(says));
}

/** The agent knows the three answers that it asks for; everything else waits for an operator. */
export function answerInRideCheck(world: World, thread: Thread, reply: string): void {
  // Danger outweighs safety: 'I am OK but there was an accident' matches both patterns and is
  // escalated.
  const isDanger = DANGER.test(reply);
  if (!isDanger && !SAFE.test(reply)) return;
  world.clock.after(ANSWER_AFTER_MS, () => {
    // The thread may have been closed or resolved during the wait, and then the agent stays
    // silent.
    if (thread.status !== 'open') return;
    const says = isDanger
      ? 'Response indicates possible danger. Escalating to operations now.'
      : 'Both participants replied safe. Closing this ride check.';
    addMessage(world, thread, 'system', byAgent(says));
    // After a sign of danger the thread stays open for an operator.
    if (!isDanger) thread.status = 'resolved';
  });
}

export function registerRideCheck(app: FastifyInstance, world: World): void {
  app.post<{ Body: { action?: string } | undefined }>(
    '/api/communication/my/inbox/:thread/ride-check-action',
    async (request) => {
      const thread = requestedThread(world, request);
      // A missing action is looked up as 'undefined', finds nothing and is refused like an unknown
      // one.
      const asked = ACTIONS.get(String(request.body?.action));
      if (!asked || !isRideCheck(thread)) throw new Refusal(422, 'ride_check_action_invalid');
      addMessage(world, thread, 'passenger', asked, { message_kind: 'event' });
      // The request is recorded and the check ends; the ride itself is not changed here.
      thread.status = 'resolved';
      return { thread: threadRecord(thread) };
    },
  );

  // An SOS stays open after the ride, until somebody has answered it. A driver who has arrived is late no more.
  rides(world).listen((ride, event) => {
    if (event !== 'status') return;
    // A status change in a ride that goes on ends just the delay check. Once the ride is over, the
    // shorter prefix covers the movement and GPS checks too; 'sos' matches neither.
    const settled = isOver(ride) ? 'operational_' : 'operational_driver_delay';
    for (const thread of threadsOf(world, ride.personId)) {
      if (thread.key.startsWith(`ride:${ride.id}:passenger:${settled}`)) thread.status = 'resolved';
    }
  });

  world.operations.add(
    'ride_check',
    `Operations check on a passenger's ride, which shows during the trip: ${Object.keys(CHECKS).join(', ')}`,
    { phone: '+12695550100', channel: 'operational_driver_delay' },
    ({ phone, channel = 'operational_driver_delay' }) => {
      const person = requiredPerson(world, phone);
      const ride = runningRideOf(world, phone);
      // `Object.hasOwn` also turns away names that plain objects inherit, such as 'toString'.
      if (!Object.hasOwn(CHECKS, channel)) throw new Refusal(422, `There is no check "${channel}".`);
      return threadRecord(openRideCheck(world, person, ride, channel));
    },
  );
}
