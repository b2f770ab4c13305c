/*
 * Draws the two receipts, for the money and for the packages, each with a side that shows a code
 * and a side that enters it. The money challenge arrives with the panel's reading, while the
 * challenge for the packages depends on the choice and is fetched here. Both sides choose packages
 * with the same toggles, and the panel holds the choice. Entered codes and the courier's
 * confirmation go out through exchangeAction.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { handoffText } from '../codes/handoff_text';
import type { PurposeChallenge, PurposeCodeProof } from '../codes/purpose_code';
import { PurposeCodeEntry } from '../codes/purpose_code_entry';
import type { HandoffControls } from './handoff_controls';
import { goodsChallengeSchema, isMoneyOwed, offeredPackages, type ZemraHandoffState } from './handoff_records';
import { ShowButton, StepButton } from './step_buttons';

type Props = { panel: HandoffControls; handoff: ZemraHandoffState };

function MoneyCode({ panel, handoff: { attempt, protocol } }: Props) {
  const challenge = protocol?.money_challenge;
  // The side that receives the money can show a code only when there is a challenge for it.
  if (panel.participant === 'ZEMRA')
    return <ShowButton panel={panel} purpose="MONEY_RECEIPT" when={Boolean(challenge)} />;

  async function verify(proof: PurposeCodeProof): Promise<unknown> {
    // Thrown inside an async function, so the code entry gets a rejected promise, the same as for
    // a refused request.
    if (!attempt) throw new Error('CURRENT_HANDOFF_STOP_REQUIRED');
    // The attempt and its revision are sent with the proof, which ties the code to the attempt
    // that was on screen.
    const { attempt_id, revision: attempt_revision } = attempt;
    return panel.exchangeAction('payment-code', { attempt_id, attempt_revision, ...proof });
  }
  return (
    <PurposeCodeEntry
      draftActive
      purpose="MONEY_RECEIPT"
      challenge={challenge}
      language={panel.language}
      disabled={panel.disabled}
      onVerify={verify}
    />
  );
}

/** The market shopper gets the money and shows the code; the courier, who pays, enters it. */
export function MoneyReceipt({ panel, handoff }: Props) {
  const { language, t } = panel;
  // Either part may be missing. Only what is there gets joined, so a total of 12.50 without a
  // currency reads "12.50", with no space after it.
  const { total, currency } = handoff.settlement?.components ?? {};
  return (
    <Card title={handoffText(language, 'money')}>
      <Value literal title={t('kelvo.amount')} value={[total, currency].filter(Boolean).join(' ')} />
      {handoff.money_receipt_current ? (
        <Notice text={handoffText(language, 'complete')} />
      ) : (
        <>
          {Boolean(handoff.protocol?.money_receiver_claims.length) && (
            <Notice text={handoffText(language, 'pendingMoney')} />
          )}
          <MoneyCode panel={panel} handoff={handoff} />
        </>
      )}
    </Card>
  );
}

function CourierReceipt({ panel, handoff }: Props) {
  const { goods, revisions } = panel;
  // Confirming the goods needs the mark, at least one package and no money owed. With two packages
  // chosen and marked but a required payment unconfirmed, the button stays off. Showing the code
  // asks only for a choice.
  const hasChosen = goods.selection.length > 0;
  return (
    <>
      <Toggle
        title={handoffText(panel.language, 'checked')}
        value={goods.isChecked}
        disabled={panel.disabled}
        onChange={goods.setChecked}
      />
      <StepButton
        panel={panel}
        title="attestGoods"
        when={goods.isChecked && hasChosen && !isMoneyOwed(handoff)}
        sends={() => panel.exchangeAction('goods-attest', { goods_received: true, package_revisions: revisions })}
      />
      <ShowButton panel={panel} purpose="GOODS_RECEIPT" when={hasChosen} />
    </>
  );
}

/** For one selection. Its challenge is read again after each read of the panel, and stays meanwhile, with the typed code. */
function ShopperReceipt({ panel }: { panel: HandoffControls }) {
  const { api, assignment, task, context, revisions } = panel;
  // Kept apart from isLoaded on purpose of the typed code: during a new load the old challenge
  // stays in place and only the entry is disabled.
  const [challenge, setChallenge] = useState<PurposeChallenge | null>();
  const [isLoaded, setLoaded] = useState(false);
  // Goes false whenever the panel is disabled and true again afterwards. That change is what makes
  // the effect below load once more.
  const mayLoad = !panel.disabled && panel.goods.selection.length > 0;
  // As an effect event it sees the latest revisions and context without being a dependency, so the
  // effect follows mayLoad alone.
  const load = useEffectEvent(async (isWanted: () => boolean) => {
    try {
      const reply = await api.zemraReceiptCode(assignment, task, 'GOODS_RECEIPT', context, revisions, false);
      // An answer that arrives after the cleanup is dropped, so it can't replace the challenge of
      // a later load.
      if (!isWanted()) return;
      // Parsed before isLoaded is set: a reply that doesn't fit ends in the catch, and the entry
      // stays disabled.
      setChallenge(goodsChallengeSchema.parse(reply).challenge);
      setLoaded(true);
    } catch {
      // Nothing is retried here. The notice stays until the panel's next successful reading, and
      // the next load waits for mayLoad to rise again.
      if (isWanted()) panel.setCodeFailed(true);
    }
  });
  useEffect(() => {
    if (!mayLoad) return;
    let isWanted = true;
    void load(() => isWanted);
    return () => {
      isWanted = false;
      // The challenge must be confirmed by a new load before a code can be sent on it.
      setLoaded(false);
    };
  }, [mayLoad]);
  return (
    <PurposeCodeEntry
      draftActive
      purpose="GOODS_RECEIPT"
      challenge={challenge}
      language={panel.language}
      disabled={panel.disabled || !isLoaded}
      onVerify={(proof) => panel.exchangeAction('goods-code', { package_revisions: revisions, ...proof })}
    />
  );
}

/** The courier gets the packages and shows the code; the market shopper enters it for the same packages. */
export function PackageReceipt({ panel, handoff }: Props) {
  const { language, t, goods } = panel;
  // The shopper's part is keyed by the chosen revisions, so another set of packages drops the old
  // challenge and the typed code. Choosing the same packages in a different order gives the same
  // key and keeps them.
  return (
    <Card title={handoffText(language, 'goods')}>
      <Notice text={handoffText(language, 'pendingGoods')} />
      {offeredPackages(handoff).map(({ package_id, label }) => (
        <Toggle
          key={package_id}
          title={label || t('kelvo.package')}
          value={goods.selection.includes(package_id)}
          disabled={panel.disabled}
          onChange={(isOn) => goods.select(package_id, isOn)}
        />
      ))}
      <Value title={handoffText(language, 'packages')} value={goods.selection.length} />
      {panel.participant === 'COURIER' ? (
        <CourierReceipt panel={panel} handoff={handoff} />
      ) : (
        <ShopperReceipt key={JSON.stringify(panel.revisions)} panel={panel} />
      )}
    </Card>
  );
}
