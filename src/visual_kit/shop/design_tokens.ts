/** The light look of the marketplace. */
export const orvaColors = {
  canvas: '#FAF9F5',
  surface: '#FFFFFF',
  text: '#191B18',
  muted: '#697067',
  border: '#E4E7DF',
  accent: '#FFD43B',
  soft: '#FFF4C0',
  pale: '#F0F1EB',
  success: '#24754B',
  danger: '#B43E32',
  warning: '#8A5A00',
} as const;
