import { DarkTheme, type Theme } from '@react-navigation/native';

/** The look of the ride-hailing edition. Lengths are in density-independent points. */
export const orvaTheme = {
  canvas: '#030A12',
  canvasElevated: '#071725',
  surface: 'rgba(8, 22, 34, 0.94)',
  surfaceRaised: 'rgba(12, 29, 43, 0.97)',
  surfaceSoft: 'rgba(15, 35, 49, 0.82)',
  surfacePressed: 'rgba(19, 45, 61, 0.96)',
  /** A window over the page. */
  surfaceWindow: '#0A1A27',
  text: '#F7FAFC',
  /** On a strong colour, and for the figure that counts most. */
  textStrong: '#FFFFFF',
  /** Sentences under a title. */
  textSoft: '#C3CEDA',
  textSecondary: '#91A0B2',
  textMuted: '#667487',
  accent: '#55E83A',
  accentStrong: '#A8FF3E',
  accentDeep: '#0A8F3E',
  accentInk: '#041008',
  /** Behind an icon or what is chosen. */
  accentSoft: 'rgba(85, 232, 58, 0.12)',
  border: 'rgba(145, 160, 178, 0.16)',
  borderStrong: 'rgba(85, 232, 58, 0.34)',
  /** The edge of a quiet control. */
  outline: 'rgba(145, 160, 178, 0.34)',
  glow: 'rgba(85, 232, 58, 0.22)',
  success: '#55E83A',
  warning: '#F7C948',
  danger: '#FF6B72',
  dangerText: '#FCA5A5',
  dangerSoft: 'rgba(255, 107, 114, 0.12)',
  dangerBorder: 'rgba(255, 107, 114, 0.5)',
  dangerSurface: 'rgba(48, 16, 24, 0.94)',
  info: '#73B8FF',
  radius: { sm: 12, md: 16, lg: 22, xl: 28, pill: 999 },
  spacing: { xs: 6, sm: 10, md: 14, lg: 18, xl: 24 },
  shadow: {
    card: { boxShadow: '0px 10px 18px rgba(0, 0, 0, 0.28)' },
    accent: { boxShadow: '0px 0px 16px rgba(85, 232, 58, 0.26)' },
  },
} as const;

/** The cards and the sheet of a ride. */
export const rideColors = {
  surface: '#0B1220',
  /** Grey buttons, and the track under a progress. */
  raised: '#223044',
  line: '#35465C',
  /** Around a field or a number plate. */
  edge: '#54657A',
  /** On a white card. */
  light: '#E5E9EF',
  /** A small round button on a coloured card. */
  roundButton: 'rgba(255, 255, 255, 0.14)',
  alert: '#EF4444',
  alertText: '#FECACA',
  cautionText: '#FCD34D',
  noticeText: '#BFDBFE',
} as const;

/** What stands on a map. The map itself has a palette in `map_clients/style`. */
export const mapColors = {
  stop: '#F59E0B',
  dropoff: '#1565C0',
  passenger: '#1E88E5',
  /** What a pin shows inside. */
  sign: '#FFFFFF',
  /** White buttons and cards over the map, and what is drawn on them. */
  panel: '#FFFFFF',
  ink: '#111111',
  /** The address over a pin. */
  bubble: '#0F172A',
  greenTitle: '#86EFAC',
  yellowTitle: '#FDE68A',
} as const;

export const orvaNavigationTheme: Theme = {
  ...DarkTheme,
  colors: {
    ...DarkTheme.colors,
    primary: orvaTheme.accent,
    background: orvaTheme.canvas,
    card: orvaTheme.canvasElevated,
    text: orvaTheme.text,
    border: orvaTheme.border,
    notification: orvaTheme.accent,
  },
};
