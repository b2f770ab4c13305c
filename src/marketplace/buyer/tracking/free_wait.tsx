/*
 * Takes the shared poll's state, turns its snapshot into facts at the current time and shows a
 * ticking notice only while a free wait has seconds left. Before the first answer, and once the
 * wait is over, it renders nothing.
 */
import { fillText } from '../../../localisation/fill_text';
import type { AppLanguage } from '../../../localisation/languages';
import { Notice } from '../../ui_kit/controls/notice';
import { isCountingDown, trackingFacts } from './tracking_facts';
import { trackingText, waitingClock } from './tracking_text';
import { type TrackedOrder, useTracking } from './use_tracking';

/** How long the courier at the door still waits without a fee. */
export function FreeWait({ language, ...tracked }: TrackedOrder & { language: AppLanguage }) {
  const { state, nowMs } = useTracking(tracked);
  const facts = state?.value && trackingFacts(state.value, state, nowMs);
  if (!facts || !isCountingDown(facts)) return null;
  return <Notice ticks text={fillText(trackingText(language, 'wait'), { time: waitingClock(facts.waitLeft ?? 0) })} />;
}
