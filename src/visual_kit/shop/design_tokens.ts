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

/** Titles and signs of the controls that open or search. */
export const orvaInk = '#141414';

export const orvaMetrics = { pageMargin: 20, gap: 12, control: 52, field: 50, touch: 44, navigation: 74 } as const;

export type OrvaFace = `NotoSans${'Regular' | 'Medium' | 'SemiBold' | 'Bold'}`;

/** The face carries the weight: whoever sets one also sets the weight "normal", or Android thickens it again. */
export function orvaFont(weight: string | number = '400'): OrvaFace {
  const number = weight === 'bold' ? 700 : Number(weight);
  if (number >= 700) return 'NotoSansBold';
  if (number >= 600) return 'NotoSansSemiBold';
  return number >= 500 ? 'NotoSansMedium' : 'NotoSansRegular';
}
