/*
 * Puts the market directories on the network and into the world's operations. The routes take the
 * venue from the address and the language from the passenger, then leave the answer to the
 * directory. The two operations pick a bazaar by city instead, and both sides reach the same
 * MarketDirectory, so a place closed by bazaar_close shows in the next bundle and changes the next
 * directions.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { isMarket, VENUES } from '../goods/venues';
import { missing, paramOf } from '../order_life/requests';
import { directoryOf } from './market_directory';

const MARKET = '/api/kelvo/markets/:market';

export function registerMarketMaps(app: FastifyInstance, world: World): void {
  function askedVenue(request: FastifyRequest) {
    // The result isn't needed here; the passenger is looked up before the venue is.
    passengerOf(world, request);
    const venue = VENUES.find(({ id }) => id === paramOf(request, 'market'));
    if (!venue) throw missing('MARKET_NOT_FOUND');
    return venue;
  }
  function askedDirectory(request: FastifyRequest) {
    const venue = askedVenue(request);
    if (!isMarket(venue)) throw missing('MAP_NOT_CONFIGURED');
    return directoryOf(world, venue);
  }
  app.get(`${MARKET}/map-bundle`, async (request) => {
    const venue = askedVenue(request);
    // A venue that isn't a market still gets an ordinary answer with a state, whereas guidance and
    // code lookups refuse it through askedDirectory.
    return isMarket(venue) ? directoryOf(world, venue).bundle() : { market_id: venue.id, state: 'MAP_NOT_CONFIGURED' };
  });
  app.post(`${MARKET}/map-guidance`, async (request) =>
    askedDirectory(request).guidance(fieldsOf(request.body), passengerOf(world, request).language),
  );
  app.post(`${MARKET}/location-code/resolve`, async (request) =>
    askedDirectory(request).resolve(textOf(fieldsOf(request.body).raw_code)),
  );

  function bazaarIn(city: unknown) {
    // Takes the first market listed for the city.
    const venue = VENUES.find((each) => isMarket(each) && each.town.cityCode === city);
    if (!venue) throw new Refusal(422, '"city" is "dushanbe" or "moscow".');
    return directoryOf(world, venue);
  }
  world.operations.add('bazaar_codes', "The location codes on a bazaar's signs", { city: 'dushanbe' }, ({ city }) => {
    const bazaar = bazaarIn(city);
    return Object.fromEntries(
      bazaar.plan.features.map(({ id, display_names }) => [display_names.en, bazaar.codeOf(id)]),
    );
  });
  world.operations.add(
    'bazaar_close',
    'Closes a place of the bazaar, so that directions lead around it; false opens it again',
    { city: 'dushanbe', place: 'Row A', closed: true },
    ({ city, place, closed = true }) => {
      const bazaar = bazaarIn(city);
      // The place is matched by its exact English name, the same text that bazaar_codes uses as
      // its keys, such as "Row A".
      const feature = bazaar.plan.features.find(({ display_names }) => display_names.en === place);
      if (!feature) throw new Refusal(422, '"place" is one of the names that bazaar_codes lists.');
      // Opening a place again raises the revision as well, so earlier bundles go stale either way.
      bazaar.setClosed(feature.id, Boolean(closed));
      return { place, closed };
    },
  );
}
