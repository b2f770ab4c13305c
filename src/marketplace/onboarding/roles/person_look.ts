import { useBusinessVisual, useWorkVisual } from '../../../visual_kit/shop/looks';
import { isWorkContext, type KelvoContext } from '../../runtime/core/scope';
import type { ProfileView } from '../panels/profile_view';

export type PersonLook = 'business' | 'work' | 'plain';
export type PersonProps = { view: ProfileView; look: PersonLook };

/** A look counts only in the contexts that it was made for. */
export function usePersonLook(context: KelvoContext): PersonLook {
  const [business, work] = [useBusinessVisual(), useWorkVisual()];
  if (business && context === 'SELLER') return 'business';
  return work && isWorkContext(context) ? 'work' : 'plain';
}
