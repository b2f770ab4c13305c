/*
 * Draws the three icons of the map's buttons as vector shapes on a shared grid of 24 units.
 */
import Svg, { Circle, Line, Path, Polygon } from 'react-native-svg';
import { mapColors, rideColors } from '../../../visual_kit/theme';
import type { MapState } from '../map_state';

/**
 * Strokes scale with the icon: a width of 1.5 at size 38 comes out at about 2.4 px. The pictures
 * are hidden from screen readers because the button around them carries the label.
 */
const square = (size: number) => ({ width: size, height: size, viewBox: '0 0 24 24', 'aria-hidden': true }) as const;
const stroke = { fill: 'none', stroke: mapColors.ink, strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

export const NavigationArrowOutlineIcon = () => (
  <Svg {...square(27)}>
    <Polygon points="12,3.4 19.3,20.4 12,16.25 4.7,20.4" {...stroke} strokeWidth={2.25} />
  </Svg>
);

/** The red north says that the map is locked to it. */
export const CompassToggleIcon = ({ mode }: { mode: MapState['compassMode'] }) => (
  <Svg {...square(28)}>
    <Polygon points="12,3.4 17.1,10.4 6.9,10.4" fill={mode === 'north_up' ? rideColors.alert : mapColors.ink} />
    <Polygon points="12,20.6 6.9,13.6 17.1,13.6" fill={mapColors.ink} />
    <Line x1={8.2} y1={12} x2={15.8} y2={12} {...stroke} strokeWidth={1.6} opacity={0.22} />
  </Svg>
);

/**
 * The winding path starts at the edge of the open circle and ends at the filled dot, so moving
 * either means moving the path too.
 */
export const RouteOverviewIcon = () => (
  <Svg {...square(38)}>
    <Path d="M9 16.8h5.4a2.4 2.4 0 0 0 0-4.8H9.6a2.4 2.4 0 0 1 0-4.8H15" {...stroke} strokeWidth={1.5} />
    <Circle cx={7.2} cy={16.8} r={1.7} {...stroke} strokeWidth={1.4} />
    <Circle cx={16.6} cy={7.2} r={2} fill={mapColors.ink} />
  </Svg>
);
