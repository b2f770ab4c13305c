import { z } from 'zod';

import { serverRecord, serverText } from './reply';

const figure = z.union([z.number(), z.string()]).nullish().catch(null);

export const passengerProfileSummary = z.looseObject({
  id: serverText,
  passenger_id: serverText,
  full_name: serverText,
  first_name: serverText,
  last_name: serverText,
  phone: serverText,
  verification_phone: serverText,
  residence_address: serverText,
  country_code: serverText,
  city_id: serverText,
  city_name: serverText,
  ban_status: serverText,
  ban_reason: serverText,
  ban_until: serverText,
  rating_avg: figure,
  rating_count: figure,
  rides_count: figure,
  completed_rides_count: figure,
  cancelled_rides_count: figure,
  rides_30d: figure,
  completed_30d: figure,
  cancelled_30d: figure,
  cancellation_rate_30d: figure,
  wallet_balance: figure,
  currency: serverText,
  last_ride_at: serverText,
  created_at: serverText,
  profile_photo_url: serverText,
  avatar_url: serverText,
  passenger_verified: z.boolean().nullish().catch(null),
  passenger_verification_status: serverText,
  effective_capabilities: serverRecord.nullish().catch(null),
});

export type PassengerProfileSummary = z.infer<typeof passengerProfileSummary>;
