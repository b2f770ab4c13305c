import { isDefiniteRefusal } from '../core_api/api_failure';
import { uuidv4 } from '../core_api/core_client';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import { fieldsOf } from '../toolkit/lenient_values';

/** The keys of cancellations of which nobody knows yet what they did, by ride. */
const unsettled = new Map<string, string>();

/** Rejects when the ride wasn't cancelled, or nobody can tell: the next try then goes out under the same key. */
export async function cancelRideOnce(rideId: string): Promise<void> {
  const key = unsettled.get(rideId) ?? uuidv4();
  unsettled.set(rideId, key);
  try {
    await ridesAPI.cancelRide(rideId, key);
  } catch (failure) {
    if (isDefiniteRefusal(failure)) {
      unsettled.delete(rideId);
      throw failure;
    }
    const receipt = fieldsOf(await ridesAPI.getRideCancellationResult(rideId, key).catch(() => null));
    if (receipt.receipt_status !== 'COMMITTED' || receipt.result !== 'CANCELLED') throw failure;
  }
  unsettled.delete(rideId);
}
