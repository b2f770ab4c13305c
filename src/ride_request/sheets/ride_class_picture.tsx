import Svg, { Circle, Path } from 'react-native-svg';
import type { RideClass } from '../../core_api/ride_create_result';

type Car = { body: string; windows: string; trim: string; paint: string; trimPaint: string; wheels: [number, number] };

const cars: Record<RideClass, Car> = {
  // An electric hatchback with a bolt on its door.
  ECONOMY: {
    body: 'M6 33V29c0-4 3-6.4 8-7.400l10-2C30 12.5 37 9 47 9h9c10 0 16 4 21 11l8 1.800c4.5 1 6.5 3.6 6.5 8v3.700c0 1.2-.8 2-2 2H8c-1.2 0-2-.8-2-2.500Z',
    windows: 'M30 19.500c4.5-5 9-7.5 16-7.500h2v7.500ZM51.5 12H56c6.5 0 11.5 2.6 15.5 7.500h-20Z',
    trim: 'M52.5 21.500l-6 6h4l-2 5.5 6.5-6.800h-4.200Z',
    paint: '#DDE9F0',
    trimPaint: '#0A8F3E',
    wheels: [24, 73],
  },
  // A tall one with a rail on its roof and a third row of windows.
  XL: {
    body: 'M5 33v-8.500c0-3 1.5-4.5 4.5-5l12-2 7-9C30 6.6 31.8 6 34.5 6H77c3 0 4.8 1 6 3.500L88 19c2 1.5 3 3.5 3 6v8c0 1.7-.8 2.5-2.5 2.500H7.500C5.8 35.5 5 34.7 5 33Z',
    windows:
      'M28.5 17.500l5-7c.8-1 1.6-1.5 3-1.500h9v8.500ZM49 9h14v8.500H49ZM66.5 9H76c2 0 3 .6 3.8 2.300l3 6.200H66.500Z',
    trim: 'M36 3.200h41v1.600H36Z',
    paint: '#8FB3CC',
    trimPaint: '#C9D7E2',
    wheels: [24, 74],
  },
  // A long, low one with a bright line along its side.
  PREMIUM: {
    body: 'M3 32v-3c0-3.5 2.5-5.3 7.5-6L24 21c7-6.5 14-9.5 24-9.500h7.500c9 0 15 3 21.5 9l11 1.800c4.2.8 6 3 6 6.500V32c0 2.3-1 3.5-3.2 3.500H6C4 35.5 3 34.3 3 32Z',
    windows: 'M30 20.500c5-4.2 10-6.2 18-6.200h1.500v6.200ZM53 14.300h2.500c6.5 0 11.5 2 16 6.200H53Z',
    trim: 'M12 26.500h73v1.400H12Z',
    paint: '#51677B',
    trimPaint: '#F7C948',
    wheels: [22, 75],
  },
};

export function RideClassPicture({ rideClass }: { rideClass: RideClass }) {
  const { body, windows, trim, paint, trimPaint, wheels } = cars[rideClass];
  return (
    <Svg width={77} height={34} viewBox="0 0 96 42" aria-hidden>
      <Path d={body} fill={paint} />
      <Path d={windows} fill="#0B1C29" />
      <Path d={trim} fill={trimPaint} />
      {wheels.map((x) => (
        <Circle key={x} cx={x} cy={34} r={6.5} fill="#05090D" stroke="#9FB0BF" strokeWidth={2} />
      ))}
    </Svg>
  );
}
