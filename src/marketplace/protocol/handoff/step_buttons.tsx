/*
 * Provides the buttons that the steps share: each is off while the panel is disabled or its own
 * condition fails, and runs its action through the panel's press, which records a refusal.
 */
import { useContext } from 'react';
import { Button } from '../../ui_kit/controls/button';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { handoffText } from '../codes/handoff_text';
import type { HandoffControls } from './handoff_controls';

type Props = { panel: HandoffControls; when?: boolean };
type StepProps = Props & { title: Parameters<typeof handoffText>[1]; secondary?: boolean; sends(): Promise<unknown> };

/** A failure shows in the panel's own notices, far above most of the buttons. */
export function StepButton({ panel, title, when = true, secondary, sends }: StepProps) {
  // Press throws the error on after noting it, so the scroll follows local failures, such as a
  // missing pair, as well as refused requests.
  const scrollToTop = useContext(FrameScrollContext);
  return (
    <Button
      secondary={secondary}
      title={handoffText(panel.language, title)}
      disabled={panel.disabled || !when}
      onPress={() => panel.press(sends).catch(scrollToTop)}
    />
  );
}

/**
 * Purpose is taken out of the props because StepButton has no use for it; the rest, including the
 * condition, passes through.
 */
export function ShowButton({ purpose, ...props }: Props & { purpose: Parameters<HandoffControls['show']>[0] }) {
  return <StepButton {...props} secondary title="show" sends={() => props.panel.show(purpose)} />;
}
