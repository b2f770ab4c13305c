import { DarkTheme, type Theme } from '@react-navigation/native';

/** The look of the ride-hailing edition. Lengths are in density-independent points. */
export const orvaTheme = {
  canvas: '#030A12',
  canvasElevated: '#071725',
  surface: 'rgba(8, 22, 34, 0.94)',
  surfaceRaised: 'rgba(12, 29, 43, 0.97)',
  surfaceSoft: 'rgba(15, 35, 49, 0.82)',
  surfacePressed: 'rgba(19, 45, 61, 0.96)',
  text: '#F7FAFC',
  textSecondary: '#91A0B2',
  textMuted: '#667487',
  accent: '#55E83A',
  accentStrong: '#A8FF3E',
  accentDeep: '#0A8F3E',
  accentInk: '#041008',
  border: 'rgba(145, 160, 178, 0.16)',
  borderStrong: 'rgba(85, 232, 58, 0.34)',
  glow: 'rgba(85, 232, 58, 0.22)',
  success: '#55E83A',
  warning: '#F7C948',
  danger: '#FF6B72',
  info: '#73B8FF',
  radius: { sm: 12, md: 16, lg: 22, xl: 28, pill: 999 },
  spacing: { xs: 6, sm: 10, md: 14, lg: 18, xl: 24 },
  shadow: {
    card: { boxShadow: '0px 10px 18px rgba(0, 0, 0, 0.28)' },
    accent: { boxShadow: '0px 0px 16px rgba(85, 232, 58, 0.26)' },
  },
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
