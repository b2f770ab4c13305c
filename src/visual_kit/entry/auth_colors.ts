import { orvaTheme } from '../theme';

/** The colours of the screens between the start and the home screen. */
export const ORVA_AUTH_COLORS = {
  emerald: orvaTheme.accent,
  emeraldBright: orvaTheme.accentStrong,
  graphiteDeep: orvaTheme.canvas,
  panelStrong: orvaTheme.surface,
  white: orvaTheme.text,
  silver: '#DCE5EE',
  muted: orvaTheme.textSecondary,
  /** Light enough for the picture behind the title, also where it glows green. */
  gold: '#F0C75E',
  danger: '#F97373',
  panelBorder: 'rgba(0, 207, 112, 0.58)',
  fieldBorder: 'rgba(0, 143, 76, 0.52)',
  brightBorder: 'rgba(168, 255, 62, 0.34)',
  /** Behind an icon. */
  badge: 'rgba(168, 255, 62, 0.12)',
} as const;

/** Around panels, fields and buttons. */
export const AUTH_GLOW = { boxShadow: '0px 0px 12px rgba(85, 232, 58, 0.14)' } as const;

/** How far the phone's setting for large text enlarges these screens. */
export const LARGEST_TEXT = 1.15;
