/*
 * Tells the app which ride classes can be ordered in a town. The answer joins two pieces of state:
 * the classes that `rides` holds as closed, and a switch for whether drivers can be seen, which
 * the operation below sets on the same object that the route reads.
 */
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import { townIn } from '../../town/countries';
import type { World } from '../../world';
import { RIDE_CLASSES } from '../fares';
import { rides } from '../rides';

/** False while the service can't see its drivers; then it knows nothing about any class. */
const source = () => ({ available: true });

export function registerAvailability(app: FastifyInstance, world: World): void {
  const state = world.part(source);

  app.post<{ Body: { region?: string; city_id?: string } }>('/api/marketplace/availability', async (request) => {
    passengerOf(world, request);
    const town = townIn(request.body.region ?? '');
    if (!town || request.body.city_id !== town.cityId) throw new Refusal(422, { code: 'marketplace_city_unsupported' });
    const closed = rides(world).closedClasses;
    // Without its source no class is open, but the two lists become null instead of empty, so that
    // "not known" differs from "none". The reason is then the source's, even for a class that is
    // closed for one of its own.
    const isOpen = (rideClass: (typeof RIDE_CLASSES)[number]) => state.available && !closed.has(rideClass);
    return {
      ok: true,
      country_code: town.countryCode,
      region: town.countryCode,
      city_id: town.cityId,
      dispatch_availability_source_status: state.available ? 'AVAILABLE' : 'UNAVAILABLE',
      available_types: state.available ? RIDE_CLASSES.filter(isOpen) : null,
      unavailable_types: state.available ? RIDE_CLASSES.filter((rideClass) => !isOpen(rideClass)) : null,
      options: RIDE_CLASSES.map((rideClass) => ({
        ride_type: rideClass,
        available: isOpen(rideClass),
        reason: state.available ? (closed.get(rideClass) ?? null) : 'eligibility_source_unavailable',
      })),
    };
  });

  world.operations.add(
    'availability_source',
    'Whether the service can see its drivers',
    { available: false },
    ({ available }) => {
      state.available = available;
    },
  );
}
