/*
 * Joins three variants of a notice through byLook; BareNotice serves as the plain one without a
 * wrapper.
 */
import { BareNotice } from '../looks/bare_controls';
import { BusinessNotice } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { NoticeProps } from '../looks/control_props';
import { WorkNotice } from '../looks/work/work_controls';

export const Notice = byLook<NoticeProps>(BareNotice, WorkNotice, BusinessNotice);
