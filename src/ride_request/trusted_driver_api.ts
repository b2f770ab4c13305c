import { api } from '../core_api/core_client';
import { type ServerRecord, serverRecord } from '../core_api/reply';

export const trustedDriverAPI = {
  async getOfferState(preRideId: string): Promise<ServerRecord> {
    const path = `/passengers/pre-rides/${encodeURIComponent(preRideId)}/trusted-driver-offer`;
    return serverRecord.parse((await api.get(path)).data);
  },
};
