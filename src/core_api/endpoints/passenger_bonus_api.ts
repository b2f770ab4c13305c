/*
 * Calls the server for a passenger's bonus wallet, referrals, notifications, campaigns and ride
 * receipts, and returns replies as they came. Two helpers build the paths from different prefixes:
 * `read` adds only '/passenger', because receipts lie outside the bonus part, while `send` adds
 * '/passenger/bonus'. A path for `send` must therefore not repeat '/bonus'.
 */
import { api, uuidv4 } from '../core_client';

const read = async (path: string, params?: object): Promise<unknown> =>
  (await api.get(`/passenger${path}`, { params })).data;

const send = async (path: string, body: object, headers?: Record<string, string>): Promise<unknown> =>
  (await api.post(`/passenger/bonus${path}`, body, { headers })).data;

export const passengerBonusAPI = {
  getBenefitsPublic: () => read('/bonus/benefits-public'),
  getWallet: (query: object) => read('/bonus/wallet', query),
  previewSplit: (body: object) => send('/split-preview', body),
  getRideReceipt: (rideId: string) => read(`/rides/${encodeURIComponent(rideId)}/receipt`),
  getReferral: (query: object) => read('/bonus/referral/me', query),
  acceptReferral: (body: object) => send('/referral/accept', body),
  getNotifications: (query: object) => read('/bonus/notifications', query),
  markNotificationRead: (id: string) => send(`/notifications/${encodeURIComponent(id)}/read`, {}),
  markAllNotificationsRead: () => send('/notifications/read-all', {}),
  getCampaigns: (query: object) => read('/bonus/campaigns', query),

  async claimCampaign(id: string, options: { country: string }): Promise<unknown> {
    // ' tj ' is sent as 'TJ'; a blank country throws before any request is made.
    const country = options.country.trim().toUpperCase();
    if (!country) throw new Error('country_required');
    // Each call makes a new key, so the key doesn't mark a second call as a repeat of the first.
    return send(`/campaigns/${encodeURIComponent(id)}/claim`, { country }, { 'Idempotency-Key': uuidv4() });
  },
};
