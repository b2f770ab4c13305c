/*
 * Joins three variants of a switch through byLook. The plain one passes its props on to BareToggle
 * and sets the tint after the spread, so these colours win.
 */
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { BareToggle } from '../looks/bare_controls';
import { BusinessToggle } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { ToggleProps } from '../looks/control_props';
import { WorkToggle } from '../looks/work/work_controls';

function PlainToggle(toggle: ToggleProps) {
  return (
    <BareToggle {...toggle} tint={{ on: orvaColors.accent, off: orvaColors.muted, thumbOn: orvaColors.surface }} />
  );
}

export const Toggle = byLook(PlainToggle, WorkToggle, BusinessToggle);
