/*
 * Shows a status value as words, in three variants joined by byLook. The plain one gets its
 * wording from statusText and looks the same with or without a shopping language.
 */
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { statusText } from '../format/status_text';
import { BusinessStatus } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { StatusProps } from '../looks/control_props';
import { WorkStatus } from '../looks/work/work_controls';

function PlainStatus({ value, t }: StatusProps) {
  return <OrvaText style={kitStyles.notice}>{statusText(value, t)}</OrvaText>;
}

export const Status = byLook(PlainStatus, WorkStatus, BusinessStatus);
