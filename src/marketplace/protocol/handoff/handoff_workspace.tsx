/*
 * Lays out the handoff card for one participant from the state that useHandoffControls returns.
 * Notices come first, then the two receipts once the pair is verified and a handoff was read, then
 * the steps of the meeting, which stay below them. A secret that is being shown gets its own
 * window at the end. The outer component remounts everything when the identity changes.
 */
import { View } from 'react-native';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { useNextStep } from '../../ui_kit/frame/frame_scroll';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import { handoffText } from '../codes/handoff_text';
import { PrivateCodeWindow } from '../codes/private_code';
import { type HandoffInputs, handoffIdentity, useHandoffControls } from './handoff_controls';
import { PairSteps } from './pair_steps';
import { MoneyReceipt, PackageReceipt } from './receipts';

function ProtocolWorkspace(inputs: HandoffInputs) {
  const { language, t } = inputs;
  const panel = useHandoffControls(inputs);
  const { pair, handoff, shown } = panel;
  // As long as nothing is read, it isn't known whether the two have met.
  const nextStep = useNextStep(!pair || (pair.pair_verified === true && handoff !== null));
  // This stands after the hooks because React needs them in the same order on each render. A panel
  // that is turned off therefore keeps its state and draws nothing.
  if (!inputs.enabled) return null;
  return (
    <Card title={handoffText(language, 'title')}>
      {panel.hasFault && !panel.unknown && <Notice text={handoffText(language, 'notReady')} />}
      {!panel.hasFault && !pair && <Notice text={t('kelvo.loading')} />}
      {panel.unknown && (
        <UnsettledWrite
          {...panel.wayOut}
          api={inputs.api}
          t={t}
          language={language}
          notice={handoffText(language, 'unknown')}
          checkTitle={handoffText(language, 'recover')}
        />
      )}
      {pair?.pair_verified && handoff && (
        <>
          <View ref={nextStep} collapsable={false}>
            <MoneyReceipt panel={panel} handoff={handoff} />
          </View>
          <PackageReceipt panel={panel} handoff={handoff} />
        </>
      )}
      {pair && <PairSteps panel={panel} pair={pair} />}
      {shown.secret && <PrivateCodeWindow value={shown.secret} language={language} onClose={shown.hide} />}
    </Card>
  );
}

/** A courier and a market shopper meet, settle and hand over, each on their own phone. */
export function HandoffProtocolWorkspace(inputs: HandoffInputs) {
  // The key discards the reason, the package choice and typed codes when the actor, task,
  // participant or context changes, so none of them carries over to another handoff.
  return <ProtocolWorkspace key={handoffIdentity(inputs)} {...inputs} />;
}
