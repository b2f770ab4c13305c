import type { ManeuverType } from '../../route_guidance/presentation/maneuver_presentation';
import type { RouteManeuver } from '../../route_guidance/route_result';
import type { StatusIcon } from './turn_instruction';

type Text = string | null;

/** What the banner shows. Any of it may be absent, and an empty text is. */
export type BannerContent = Partial<{
  /** Wins over every other icon. */
  statusIcon: StatusIcon | null;
  statusTitle: Text;
  /** With one, the banner tells the ride's status and leaves signs, lanes and the next turn but one out. */
  statusSubtitle: Text;
  safetyNoticeText: Text;
  nextInstruction: Text;
  nextManeuverType: ManeuverType;
  nextManeuverDetails: RouteManeuver | null;
  followingManeuver: RouteManeuver | null;
  nextStreetName: Text;
  maneuverDistanceText: Text;
  etaText: Text;
  distanceText: Text;
  stackMetrics: boolean;
  freeWaitTimerText: Text;
  paidWaitTimerText: Text;
  paidWaitAmountText: Text;
}>;
