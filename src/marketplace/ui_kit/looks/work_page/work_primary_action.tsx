import type { ReactElement } from 'react';
import { Button } from '../../controls/button';
import {
  BuyerOrderSurfaceContext,
  type Presentation,
  useBuyerOrderPresentation,
  useBuyerOrderSurface,
} from '../../frame/order_surface';
import type { ButtonProps } from '../control_props';

const OWNER = 'work-primary';

/** Work pages and the buyer's order page share one registry; each takes only its own owners. */
export const WorkPrimarySurfaceContext = BuyerOrderSurfaceContext;

export const useWorkPrimarySurface = (identity: string, enabled: boolean) =>
  useBuyerOrderSurface(identity, [OWNER], enabled);

/** Hands its button to the work page's footer. Where no page takes it, the button stands in place. */
export function WorkPrimaryAction({
  active = true,
  intent,
  children,
}: {
  active?: boolean;
  /** The facts that the action rests on: a press on a button drawn for other facts does nothing. */
  intent: string;
  children: ReactElement<ButtonProps>;
}) {
  const { title, disabled, onPress } = children.props;
  const action = { title: title ?? '', intent, disabled, onPress: () => onPress?.() };
  const taken = useBuyerOrderPresentation(active ? OWNER : 'work-inactive', undefined, active ? action : undefined);
  return taken ? null : children;
}

export function WorkPrimaryControl({ action }: { action: NonNullable<Presentation['action']> }) {
  return <Button title={action.title} disabled={action.disabled} onPress={action.onPress} />;
}
