import type { PassengerTextKey } from '../../../localisation/text_keys';
import { trimmed } from '../../../toolkit/lenient_values';

/** What to do with the part in money while the Bonus of a split ride is only held. */
export function pendingSplitPaymentInstructionKey(paymentMethod: unknown): PassengerTextKey {
  switch (trimmed(paymentMethod).toLowerCase()) {
    case 'cash':
      return 'payments.payDriverOnlyCash';
    case 'phone_transfer':
      return 'payments.payDriverOnlyPhoneTransfer';
    default:
      return 'payments.payOnlyShownAmount';
  }
}
