/*
 * Tells a passenger which payment methods a country offers, and holds orders to the same rule. One
 * policy object, a set of countries without transfers and a change counter, is read by the catalog
 * route and by the order check and is changed by the phone_transfer operation. A change therefore
 * reaches both with the next request, and the counter lets a client see that its catalog is old.
 */
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { preRideSessions } from '../rides/ordering/pre_ride_sessions';
import { rides } from '../rides/rides';
import { townIn } from '../town/countries';
import type { World } from '../world';

/** Countries in which drivers take no transfers at the moment, and how often that has changed. */
const create = () => ({ withoutTransfer: new Set<string>(), epoch: 1 });

const NO_TRANSFER = 'phone_transfer_disabled_by_country_policy';

/** How a passenger may pay in a country. */
export function registerPayments(app: FastifyInstance, world: World): void {
  const policy = world.part(create);

  app.post<{ Body: { country_code?: string } }>('/api/passenger/payment-methods/catalog', async (request) => {
    passengerOf(world, request);
    const town = townIn(request.body.country_code ?? '');
    if (!town) throw new Refusal(422, { code: 'country_policy_not_configured' });
    const transfer = !policy.withoutTransfer.has(town.countryCode);
    const entry = (method: string, availability: string, reason: string | null) => ({
      method,
      visible: true,
      selectable: availability === 'AVAILABLE',
      availability,
      reason_code: reason,
      policy_revision: policy.epoch,
    });
    return {
      schema: 'ride_payment_method_catalog_v1',
      version: 1,
      country_code: town.countryCode,
      selection_required: true,
      selected_method: null,
      backend_owns_availability: true,
      frontend_country_inference_allowed: false,
      recipient_data_included: false,
      catalog_epoch: `${town.countryCode}-${policy.epoch}`,
      methods: [
        entry('CASH', 'AVAILABLE', null),
        entry('PHONE_TRANSFER', transfer ? 'AVAILABLE' : 'UNAVAILABLE', transfer ? null : NO_TRANSFER),
        entry('CARD', 'COMING_SOON', 'card_payment_coming_soon'),
      ],
    };
  });

  // The check hands its refusal back instead of throwing it; null lets the order pass.
  rides(world).orderChecks.push((person, { payment_method, session_id }) => {
    const sessions = preRideSessions(world);
    // The town of the ordering session decides, not the person's own country. That country counts
    // only when the session id isn't known.
    const { countryCode } = sessions.has(session_id) ? sessions.of(person, session_id).town : person;
    const isClosed = payment_method === 'phone_transfer' && policy.withoutTransfer.has(countryCode);
    return isClosed ? new Refusal(409, { code: NO_TRANSFER }) : null;
  });

  world.operations.add(
    'phone_transfer',
    'Whether drivers of a country take transfers by phone number',
    { country: 'US', available: false },
    ({ country = 'US', available = true }) => {
      if (available) policy.withoutTransfer.delete(country);
      else policy.withoutTransfer.add(country);
      // One counter serves all countries and rises with each call, even one that changes nothing:
      // after the first call the US catalog goes from US-1 to US-2, and those of other countries
      // move too.
      policy.epoch += 1;
    },
  );
}
