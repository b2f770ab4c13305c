/*
 * Shows a buyer's pickup and lets the buyer carry out its current step. usePickupControls reads
 * the task and holds the entries; from them this component works out which step there is, whether
 * its panel is folded and where a code appears. In the shop look the receipt of the goods is
 * driven by the page's own button and the digits can open in a separate window. Elsewhere the
 * panel sits in a titled card and folds only while a code is shown.
 */
import { type ReactNode, useContext, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { CodeDigits } from '../../protocol/codes/private_code';
import { isAwaiting } from '../../protocol/codes/purpose_code';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { orderSurfaceText } from '../../ui_kit/copy/order_surface_text';
import type { PickupTextKey } from '../../ui_kit/copy/pickup_copy';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { useAimed } from '../../ui_kit/frame/landmark';
import { useBuyerOrderPresentation } from '../../ui_kit/frame/order_surface';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { BuyerPickupCodeWindow } from './pickup_code_window';
import { type PickupInputs, usePickupControls } from './pickup_controls';
import { PickupDetails } from './pickup_details';
import { PickupHeader } from './pickup_header';
import { mayReceive } from './pickup_task';

/**
 * Any other purpose, or none, gets the 'bank' note.
 */
const CODE_NOTES: Record<string, PickupTextKey> = { PAIR_MEETING: 'seen', FINAL_DELIVERY_RECEIPT: 'inspection' };

function PickupContainer({ title, children }: { title: string | null; children: ReactNode }) {
  return title ? <Card title={title}>{children}</Card> : <View>{children}</View>;
}

/** One place of an order that its buyer collects, for either side of the handoff. */
export function BuyerPickupWorkspace(inputs: PickupInputs) {
  const { language, t } = inputs;
  const isShopping = useShoppingLanguage() !== null;
  const pickup = usePickupControls(inputs);
  const { read, shown, text } = pickup;
  const task = read.value;
  // Null until a read brings a scope. It is spread into the header and the details, so neither has
  // to deal with a missing scope.
  const step = task?.scope ? { pickup, task, scope: task.scope } : null;
  // An effect event, so a new onTask function from the parent does not tell the same task twice.
  const tellTask = useEffectEvent(() => task && inputs.onTask?.(task));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each new one.
  useEffect(() => void tellTask(), [task]);
  // That a code was wrong is told above the panel, and the code's field may lie far below.
  const scrollToTop = useEffectEvent(useContext(FrameScrollContext));
  // Each action clears the flag before it starts, so a second wrong code sets it anew and scrolls
  // again.
  useEffect(() => {
    if (pickup.isNotConfirmed) scrollToTop();
  }, [pickup.isNotConfirmed]);

  const isIssued = isAwaiting(task?.challenges?.goods);
  const isChecked = pickup.ticks.goods === true;
  // One secret has two places to appear: while the window is open the digits belong there, and the
  // card below stays away.
  const inlineCode = pickup.isWindowOpen ? null : shown.secret;
  // setWindow hides any code on show, so the window opens with dots and the buyer asks for the
  // digits there. Outside the shop look the code is fetched at once.
  const openCode = () => (isShopping ? pickup.setWindow(true) : void pickup.show('goods'));
  // Issuing needs the tick for the goods; showing a code already issued does not. The button steps
  // back to secondary while the digits are on the page. The result tells whether the page took the
  // button, which decides below if the panel still has a step.
  const pageHasButton = useBuyerOrderPresentation(
    `pickup:${inputs.task}`,
    orderSurfaceText(language, 'pickup'),
    isShopping && mayReceive(task)
      ? {
          title: text(isIssued ? 'showGoods' : 'issueGoods'),
          disabled: pickup.disabled || !(isIssued || isChecked),
          secondary: inlineCode !== null,
          intent: JSON.stringify([
            'pickup-goods',
            inputs.order,
            inputs.task,
            task?.scope?.scope_key,
            task?.state,
            task?.challenges?.goods,
            isChecked,
          ]),
          onPress: isIssued ? openCode : () => void pickup.action('GOODS_ISSUE', { confirmed: true }),
        }
      : undefined,
  );

  // The panel holds each step but the last, which has the page's own button.
  const hasStep = step !== null && task?.state !== 'RECEIVED' && !(pageHasButton && mayReceive(task));
  // The buyer's own choice. It matters only when the panel does not open by itself.
  const [isOpen, setOpen] = useState(false);
  // A panel with a step is open by itself, unless a code has folded it.
  useAimed(
    (place) => place === `pickup:${inputs.task}`,
    () => setOpen(inlineCode !== null),
  );
  // Below the open panel the code would come up outside the screen.
  useLayoutEffect(() => {
    // A layout effect runs before painting, so the panel folds in the same frame in which the code
    // appears.
    if (inlineCode) setOpen(false);
  }, [inlineCode]);
  // With a step and no code the panel is open whatever isOpen says. When a code arrives, isOpen
  // turns false and the panel folds; when the code is hidden, the step unfolds it again.
  const isUnfolded = isOpen || (hasStep && inlineCode === null);
  const isFolded = isShopping ? !isUnfolded : inlineCode !== null;

  const readFailure = read.failed && <Notice text={recoveryText(language, 'notUpdated')} />;
  return (
    <PickupContainer title={isShopping ? null : text('pickup')}>
      {read.reading && !task && !read.failed && <Notice text={t('kelvo.loading')} />}
      {readFailure}
      {pickup.isNotConfirmed && <Notice text={text('codeRetry')} />}
      {task && !step && task.state !== 'RECEIVED' && !inputs.isToldElsewhere && <Notice text={text('notReady')} />}
      {isShopping && step && (
        <>
          <PickupHeader {...step} isSummary={!isUnfolded} />
          {!hasStep && (
            <Button secondary title={text(isOpen ? 'receipt' : 'terms')} onPress={onFirstTap(() => setOpen(!isOpen))} />
          )}
        </>
      )}
      <View aria-hidden={isFolded} style={isFolded && styles.folded}>
        {task?.state === 'RECEIVED' ? (
          <Notice text={text('received')} />
        ) : (
          step && <PickupDetails {...step} onOpenCode={openCode} />
        )}
      </View>
      {pickup.isWindowOpen && inputs.enabled && (
        <BuyerPickupCodeWindow
          language={language}
          place={pickup.place}
          code={shown.secret?.code}
          disabled={pickup.disabled}
          trouble={readFailure}
          onShow={() => pickup.show('goods')}
          onClose={() => pickup.setWindow(false)}
        />
      )}
      {inlineCode && (
        <Card>
          <CodeDigits code={inlineCode.code} label={text('code')} />
          <Notice text={text(CODE_NOTES[inlineCode.purpose ?? ''] ?? 'bank')} />
          <Button secondary title={t('kelvo.close')} onPress={shown.hide} />
        </Card>
      )}
      <CameraCapture
        visible={pickup.isCameraOpen && inputs.enabled}
        purpose="GENERAL_PICKUP"
        t={t}
        onCancel={() => pickup.set({ isCameraOpen: false })}
        onCapture={(photo) => pickup.action('PHOTO', photo).finally(() => pickup.set({ isCameraOpen: false }))}
      />
    </PickupContainer>
  );
}

/**
 * Hidden, not removed: the details stay mounted, so state of their own outlasts the folding.
 */
const styles = StyleSheet.create({ folded: { display: 'none' } });
