import { colors } from '../../../visual_kit/shop/looks';
import { BareToggle } from '../looks/bare_controls';
import { BusinessToggle } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { ToggleProps } from '../looks/control_props';
import { WorkToggle } from '../looks/work/work_controls';

function PlainToggle(toggle: ToggleProps) {
  return <BareToggle {...toggle} tint={{ on: colors.accent, off: colors.muted, thumbOn: colors.surface }} />;
}

export const Toggle = byLook(PlainToggle, WorkToggle, BusinessToggle);
