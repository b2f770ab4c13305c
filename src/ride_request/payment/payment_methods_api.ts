/*
 * Sends the passenger's payment calls for the catalogue, a ride's payment state and the report of
 * a phone transfer. Replies are handed on as unknown, so the caller has to check them.
 */
import { api } from '../../core_api/core_client';

/**
 * Encoding keeps an id that contains a slash within one path segment.
 */
const ridePath = (rideId: string) => `/passenger/rides/${encodeURIComponent(rideId)}`;

export const passengerPaymentMethodsAPI = {
  /** Read it with `canCommitPassengerPaymentCatalog`. */
  async getCatalog(countryCode: string): Promise<unknown> {
    const body = { country_code: countryCode.trim().toUpperCase() };
    return (await api.post('/passenger/payment-methods/catalog', body)).data;
  },

  async getRidePaymentState(rideId: string): Promise<unknown> {
    return (await api.get(`${ridePath(rideId)}/payment-state`)).data;
  },

  async reportPhoneTransferSent(report: {
    rideId: string;
    expectedRevision: number;
    idempotencyKey: string;
  }): Promise<unknown> {
    // The key comes from the caller, so a retry can carry the same one.
    const { data } = await api.post(
      `${ridePath(report.rideId)}/phone-transfer/report-sent`,
      { expected_revision: report.expectedRevision },
      { headers: { 'Idempotency-Key': report.idempotencyKey } },
    );
    return data;
  },
};
