import { api } from '../core_client';
import { storeRegisteredSession } from '../session/mobile_session';

export const authAPI = {
  /** The new account is signed in when this resolves. The same key and body never make a second one. */
  async passengerRegister(body: object, idempotencyKey: string): Promise<unknown> {
    const headers = { 'Idempotency-Key': idempotencyKey };
    const { data } = await api.post('/auth/passenger/register', body, { headers });
    await storeRegisteredSession(data);
    return data;
  },

  async registerMobilePushToken(body: {
    installation_id: string;
    app_package: string;
    expo_push_token: string;
  }): Promise<unknown> {
    const { installation_id, app_package, expo_push_token } = body;
    return (await api.post('/auth/mobile/push-token', { installation_id, app_package, expo_push_token })).data;
  },
};
