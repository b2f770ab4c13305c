import { z } from 'zod';
import { serverFigure, serverRecord, serverText } from './reply';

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
  rating_avg: serverFigure,
  rating_count: serverFigure,
  rides_count: serverFigure,
  completed_rides_count: serverFigure,
  cancelled_rides_count: serverFigure,
  rides_30d: serverFigure,
  completed_30d: serverFigure,
  cancelled_30d: serverFigure,
  cancellation_rate_30d: serverFigure,
  wallet_balance: serverFigure,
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
