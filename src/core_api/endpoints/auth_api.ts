import { api } from '../core_client';
import { storeRegisteredSession } from '../session/mobile_session';

export const authAPI = {
  /** The new account is signed in when this resolves. */
  async passengerRegister(body: object): Promise<unknown> {
    const { data } = await api.post('/auth/passenger/register', body);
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
