import { useBusinessVisual, useShoppingLanguage, useWorkVisual } from '../../../visual_kit/shop/looks';

export function useChooserLook(): 'business' | 'work' | 'buyer' | 'plain' {
  const [business, work, shopping] = [useBusinessVisual(), useWorkVisual(), useShoppingLanguage()];
  if (business) return 'business';
  if (work) return 'work';
  return shopping ? 'buyer' : 'plain';
}
