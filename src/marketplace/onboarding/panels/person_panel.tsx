import type { ReactNode } from 'react';
import { useShoppingLanguage, useWorkVisual } from '../../../visual_kit/shop/looks';
import { Card } from '../../ui_kit/controls/card';

/** A titled card; in the buyer's and the work look only its content. */
export function PersonPanel({ title, children }: { title: string; children: ReactNode }) {
  const isBuyer = useShoppingLanguage() !== null;
  const isWork = useWorkVisual() !== null;
  return isBuyer || isWork ? children : <Card title={title}>{children}</Card>;
}
