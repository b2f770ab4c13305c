import type { ComponentType, ReactNode } from 'react';
import { type BusinessVisual, useBusinessVisual, useWorkVisual, type WorkVisual } from '../../../visual_kit/shop/looks';

export type InWork<Props> = Props & { look: WorkVisual };
export type InBusiness<Props> = Props & { look: BusinessVisual };

/** A control that wears the look around it: business before work, both before the buyer's and the default one. */
export function byLook<Props extends object>(
  Plain: ComponentType<Props>,
  Work: ComponentType<InWork<Props>>,
  Business: ComponentType<InBusiness<Props>>,
): (props: Props) => ReactNode {
  return function Control(props) {
    const business = useBusinessVisual();
    const work = useWorkVisual();
    if (business) return <Business {...props} look={business} />;
    return work ? <Work {...props} look={work} /> : <Plain {...props} />;
  };
}
