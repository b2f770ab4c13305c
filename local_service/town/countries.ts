import { radians } from '../../src/toolkit/points';

export type Point = { lat: number; lon: number };

export type CountryCode = 'US' | 'TJ' | 'UZ' | 'RU';

/** One country of the service and the town as it lies there. */
export type TownCountry = {
  countryCode: CountryCode;
  countryName: string;
  cityId: string;
  cityCode: string;
  cityName: string;
  /** Where the middle of the town lies in this country. */
  center: Point;
  /** South, west, north and east of the ground on which the country's rules hold. */
  bounds: readonly [south: number, west: number, north: number, east: number];
  timezone: string;
  locale: string;
  languages: readonly string[];
  currency: { code: string; symbol: string; name: string };
  units: { distance: 'km' | 'mi'; speed: 'km/h' | 'mph' };
  dialCode: string;
  nationalNumberHint: string;
  /** Fares in whole currency: to begin with, for each kilometre, for each minute. */
  fare: { base: number; perKm: number; perMinute: number };
  airport: { code: string; name: string };
};

/** The crossing of the town data that lies on the center of every country's copy. */
export const TOWN_CENTER: Point = { lat: 41.94405, lon: -85.632793 };

export const TOWN_COUNTRIES: readonly TownCountry[] = [
  {
    countryCode: 'US',
    countryName: 'United States',
    cityId: '6f0a1c52-3d84-4e1b-9a77-0c5e2b8d4101',
    cityCode: 'three_rivers',
    cityName: 'Three Rivers',
    // In Florida, the only part of the country where places are searched.
    center: { lat: 30.3322, lon: -81.6557 },
    bounds: [24, -125, 49.5, -66],
    timezone: 'America/New_York',
    locale: 'en-US',
    languages: ['en', 'es-419'],
    currency: { code: 'USD', symbol: '$', name: 'US dollar' },
    units: { distance: 'mi', speed: 'mph' },
    dialCode: '+1',
    nationalNumberHint: '269 555 0100',
    fare: { base: 3, perKm: 1.2, perMinute: 0.25 },
    airport: { code: 'HAI', name: 'Three Rivers Municipal' },
  },
  {
    countryCode: 'TJ',
    countryName: 'Tajikistan',
    cityId: '6f0a1c52-3d84-4e1b-9a77-0c5e2b8d4102',
    cityCode: 'dushanbe',
    cityName: 'Dushanbe',
    center: { lat: 38.5598, lon: 68.787 },
    bounds: [36.6, 67.3, 41.1, 75.2],
    timezone: 'Asia/Dushanbe',
    locale: 'tg-TJ',
    languages: ['tg', 'ru'],
    currency: { code: 'TJS', symbol: 'SM', name: 'Somoni' },
    units: { distance: 'km', speed: 'km/h' },
    dialCode: '+992',
    nationalNumberHint: '90 123 45 67',
    fare: { base: 6, perKm: 2.5, perMinute: 0.4 },
    airport: { code: 'DYU', name: 'Dushanbe' },
  },
  {
    countryCode: 'UZ',
    countryName: 'Uzbekistan',
    cityId: '6f0a1c52-3d84-4e1b-9a77-0c5e2b8d4103',
    cityCode: 'tashkent',
    cityName: 'Tashkent',
    center: { lat: 41.3111, lon: 69.2797 },
    bounds: [37.1, 55.9, 45.6, 73.2],
    timezone: 'Asia/Tashkent',
    locale: 'uz-UZ',
    languages: ['uz', 'ru'],
    currency: { code: 'UZS', symbol: 'soʻm', name: 'Uzbek soum' },
    units: { distance: 'km', speed: 'km/h' },
    dialCode: '+998',
    nationalNumberHint: '90 123 45 67',
    fare: { base: 6000, perKm: 2200, perMinute: 350 },
    airport: { code: 'TAS', name: 'Tashkent' },
  },
  {
    countryCode: 'RU',
    countryName: 'Russia',
    cityId: '6f0a1c52-3d84-4e1b-9a77-0c5e2b8d4104',
    cityCode: 'moscow',
    cityName: 'Moscow',
    center: { lat: 55.7558, lon: 37.6173 },
    bounds: [41.2, 19.6, 82, 180],
    timezone: 'Europe/Moscow',
    locale: 'ru-RU',
    languages: ['ru'],
    currency: { code: 'RUB', symbol: '₽', name: 'Russian ruble' },
    units: { distance: 'km', speed: 'km/h' },
    dialCode: '+7',
    nationalNumberHint: '900 123 45 67',
    fare: { base: 120, perKm: 28, perMinute: 9 },
    airport: { code: 'DME', name: 'Domodedovo' },
  },
];

export function townIn(countryCode: string): TownCountry | undefined {
  return TOWN_COUNTRIES.find((town) => town.countryCode === countryCode.trim().toUpperCase());
}

/** Where a point of the town data lies in a country: the same shape and distances around that country's center. */
export function placeInTown(town: TownCountry, point: Point): Point {
  const stretch = cosDegrees(TOWN_CENTER.lat) / cosDegrees(town.center.lat);
  return {
    lat: town.center.lat + (point.lat - TOWN_CENTER.lat),
    lon: town.center.lon + (point.lon - TOWN_CENTER.lon) * stretch,
  };
}

export function metresBetween(a: Point, b: Point): number {
  const sinLat = Math.sin(radians(b.lat - a.lat) / 2);
  const sinLon = Math.sin(radians(b.lon - a.lon) / 2);
  const h = sinLat * sinLat + cosDegrees(a.lat) * cosDegrees(b.lat) * sinLon * sinLon;
  return 12_742_000 * Math.atan2(Math.sqrt(h), Math.sqrt(1 - h));
}

/** The town whose country holds the point; where two countries' grounds overlap, the nearer town's. */
export function townAt(point: Point): TownCountry | undefined {
  const holding = TOWN_COUNTRIES.filter(
    ({ bounds: [south, west, north, east] }) =>
      point.lat >= south && point.lat <= north && point.lon >= west && point.lon <= east,
  );
  return holding.sort((a, b) => metresBetween(a.center, point) - metresBetween(b.center, point))[0];
}

const cosDegrees = (degrees: number) => Math.cos(radians(degrees));
