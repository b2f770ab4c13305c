/** The colours of the screens between the start and the home screen. */
export const ORVA_AUTH_COLORS = {
  emerald: '#55E83A',
  emeraldBright: '#A8FF3E',
  graphiteDeep: '#030A12',
  panelStrong: 'rgba(8, 22, 34, 0.94)',
  white: '#F7FAFC',
  silver: '#DCE5EE',
  muted: '#91A0B2',
  /** Light enough for the picture behind the title, also where it glows green. */
  gold: '#F0C75E',
  danger: '#F97373',
} as const;

/** How far the phone's setting for large text enlarges these screens. */
export const LARGEST_TEXT = 1.15;
