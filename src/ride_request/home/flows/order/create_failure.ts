/*
 * Sorts a failed order into payment method, bonus, pickup or anything else, and answers each with
 * a message and, where it can, a repair. The caller makes sure that the press still owns the
 * screen before coming here.
 */
import { phoneClockErrorMs } from '../../../../core_api/server_clock';
import { isBonusReconsentErrorCode } from '../../../payment/bonus_preview';
import { isPassengerPaymentMethodAvailabilityErrorCode } from '../../../payment/payment_catalog';
import { type Home, raise } from '../../home';
import { describeRideCreateFailure, isRemotePickupFailure, pickupPolicyErrorCode } from '../../rules/failures';
import { translator } from '../../texts';
import { notify, showNotice } from '../notices';
import { handleRemotePickupBlocked } from '../pickup';
import { loadPaymentMethodCatalog, resetPaymentCatalog } from './payment';

/** Says why no ride was ordered, and repairs what the next press would stumble over. */
export function handleRideCreateFailure(home: Home, failure: unknown, paymentMethod: string | null): void {
  const code = pickupPolicyErrorCode(failure);
  // Needs both the method and the code: the same code for another payment method falls through to
  // the later branches.
  if (paymentMethod === 'phone_transfer' && isPassengerPaymentMethodAvailabilityErrorCode(code)) {
    // The old catalogue is dropped before the new one is requested, so the unavailable method
    // isn't offered from it meanwhile.
    resetPaymentCatalog(home);
    notify(home, 'payments.methodUnavailable');
    void loadPaymentMethodCatalog(home);
  } else if (isBonusReconsentErrorCode(code)) {
    home.set({ bonusSplitSelected: true, bonusPreviewError: 'home.bonusReconsentRequired' });
    // The raised count makes the bonus reaction fetch a new split, which the passenger can then
    // agree to.
    raise(home, 'bonusPreviewRetryCount');
    notify(home, 'home.bonusReconsentRequired');
  } else if (isRemotePickupFailure(failure)) {
    handleRemotePickupBlocked(home);
  } else {
    // The phone's clock error is passed along so that the text can take a wrong clock into
    // account.
    showNotice(home, describeRideCreateFailure(failure, translator(home.get()), phoneClockErrorMs()));
  }
}
