/*
 * Answers which pickup zone and drop-off point the airport of a passenger's town has. The town
 * comes from the query or the passenger's own country, the filter may rule it out, and the
 * terminal is then derived from the address book and a route over the streets. The zone is a
 * square around that same terminal point.
 */
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../accounts/sessions';
import type { World } from '../world';
import { addressesOf, answerLanguages } from './addresses';
import { type TownCountry, townIn } from './countries';
import { routeThroughTown } from './streets';

const METRES_PER_DEGREE = 111_195;
const ZONE_REACH_M = 40;

type Filter = { country?: string; airport_code?: string; city?: string };

export function registerAirports(app: FastifyInstance, world: World): void {
  app.get<{ Querystring: Filter }>('/api/passenger/airport/zones', async (request) => {
    const person = passengerOf(world, request);
    const town = townIn(request.query.country ?? person.countryCode);
    const terminal = town && isAskedFor(town, request.query) ? terminalOf(town) : null;
    // An unknown country, a filter that does not fit or a map without an airport gives empty
    // lists, not an error.
    if (!town || !terminal) return { items: [], default_dropoff_point: null, default_dropoff_points: [] };

    const { lat, lon, names } = terminal;
    const [language = 'en'] = answerLanguages(town, request.headers['accept-language']);
    const airport_code = town.airport.code;
    const dropoff = { lat, lon, name: `${names[language]} (${airport_code})`, airport_code };
    const zone = {
      id: `${airport_code.toLowerCase()}-pickup`,
      airport_code,
      name: town.airport.name,
      zone_type: 'pickup',
      polygon_geometry: { type: 'Polygon', coordinates: [squareAround(lat, lon)] },
    };
    return { items: [zone], default_dropoff_point: dropoff, default_dropoff_points: [dropoff] };
  });
}

/**
 * A filter that is left out or empty fits. The city may be given as its code or its name, in
 * either case.
 */
const isAskedFor = (town: TownCountry, { airport_code, city }: Filter) =>
  (!airport_code || airport_code.toUpperCase() === town.airport.code) &&
  (!city || [town.cityCode, town.cityName.toLowerCase()].includes(city.toLowerCase()));

/** Where a car gets nearest to the airfield of the town's map. */
function terminalOf(town: TownCountry) {
  const airfield = addressesOf(town).find(({ title }) => title.en.endsWith('Airport'));
  // The route's last point lies on a street, where a car can stop, while the airfield's own point
  // may lie off the road.
  const kerb = airfield && routeThroughTown(town, town.center, airfield.at).line.at(-1);
  return kerb ? { lon: kerb[0], lat: kerb[1], names: airfield.title } : null;
}

function squareAround(lat: number, lon: number): number[][] {
  const north = ZONE_REACH_M / METRES_PER_DEGREE;
  // A degree of longitude shrinks with the cosine of the latitude: at 55.76° north, 40 m are about
  // 0.00036° of latitude but 0.00064° of longitude.
  const east = north / Math.cos((lat * Math.PI) / 180);
  const southWest = [lon - east, lat - north];
  // Points are longitude first, and the first corner is repeated at the end because a GeoJSON ring
  // must be closed.
  return [southWest, [lon + east, lat - north], [lon + east, lat + north], [lon - east, lat + north], southWest];
}
