import { isDefiniteRefusal } from '../core_api/api_failure';
import { uuidv4 } from '../core_api/core_client';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { settleWrite, type WriteOutcome } from '../core_api/settle_write';
import { fieldsOf } from '../toolkit/lenient_values';

/** The keys of cancellations of which nobody knows yet what they did, by ride. */
const unsettled = new Map<string, string>();

/** As long as nobody can tell what became of it, the next try goes out under the same key. */
export async function cancelRideOnce(rideId: string): Promise<WriteOutcome<unknown>> {
  const key = unsettled.get(rideId) ?? uuidv4();
  unsettled.set(rideId, key);
  const outcome = await settleWrite<unknown>(
    () => ridesAPI.cancelRide(rideId, key),
    async () => {
      const receipt = fieldsOf(await ridesAPI.getRideCancellationResult(rideId, key));
      const { receipt_status: status, result } = receipt;
      if (status === 'COMMITTED' && result === 'CANCELLED') return receipt;
      if (status === 'NOT_FOUND' && result === 'REJECTED') return null;
      throw new Error('ride_cancellation_undecided');
    },
    { refusalIsFinal: true },
  );
  if (outcome.isDone || isDefiniteRefusal(outcome.failure)) unsettled.delete(rideId);
  return outcome;
}
