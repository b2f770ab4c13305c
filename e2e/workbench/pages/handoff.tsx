import { type ReactNode, useEffect, useState } from 'react';
import { SAMPLE_WORK } from '../../../local_service/marketplace/ground/sample_work';
import { coreApiUrl } from '../../../src/core_api/plain_core_api';
import { BuyerPickupWorkspace } from '../../../src/marketplace/buyer/pickup/buyer_pickup_workspace';
import type { HandoffParticipant } from '../../../src/marketplace/protocol/handoff/handoff_records';
import { HandoffProtocolWorkspace } from '../../../src/marketplace/protocol/handoff/handoff_workspace';
import { PhysicalRecoveryWorkspace } from '../../../src/marketplace/protocol/physical_recovery/physical_recovery_workspace';
import { useKelvoSession } from '../../../src/marketplace/runtime/pages/session';
import { Blockers } from '../../../src/marketplace/ui_kit/controls/blockers';
import { workText } from '../../../src/marketplace/ui_kit/copy/work/work_text';
import { errorCode } from '../../../src/marketplace/ui_kit/format/error_code';
import { UnsettledWrite } from '../../../src/marketplace/ui_kit/frame/unsettled_write';
import { WorkPage } from '../../../src/marketplace/ui_kit/looks/work_page/work_page';
import type { HostProps, WorkbenchPage } from '../page';

type Seat = Pick<HostProps, 'language' | 't'> &
  Pick<HostProps['owner'], 'api' | 'watchProtocol'> & {
    participant: HandoffParticipant;
    actor: string;
    generation: number | null;
    enabled: boolean;
  };

/** A work page with nothing on it but one panel. */
function workPage(participant: HandoffParticipant, Panel: (seat: Seat) => ReactNode): WorkbenchPage {
  function Host({ owner, language, t, onBack }: HostProps) {
    const { actor, generation, active, error } = useKelvoSession(owner, participant);
    const { api, watchProtocol } = owner;
    const shared = { language, t, watchProtocol };
    const title = workText(language, participant === 'COURIER' ? 'courier' : 'zemra');
    return (
      <WorkPage {...shared} role={participant} title={title} back={onBack} inactive={!active} error={error}>
        {actor !== null && <Panel {...shared} {...{ api, participant, actor, generation }} enabled={active} />}
      </WorkPage>
    );
  }
  return { context: participant, people: [participant === 'COURIER' ? 'courier' : 'shopper'], Host };
}

const Handoff = (seat: Seat) => <HandoffProtocolWorkspace {...seat} {...SAMPLE_WORK} onChanged={() => {}} />;

function Recovery({ participant: kind, ...seat }: Seat) {
  const target = { kind, fact: { id: kind === 'COURIER' ? SAMPLE_WORK.assignment : SAMPLE_WORK.task } };
  return <PhysicalRecoveryWorkspace {...seat} work requestOpen target={target} disabled={false} />;
}

/** Takes over the newest personal pickup. Without one the service orders it, and plays the buyer. */
function PersonalPickup(seat: Seat) {
  const { api, language, t } = seat;
  const [work, setWork] = useState<{ order: string; task: string } | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [isLost, setLost] = useState(false);
  useEffect(() => {
    void fetch(new URL('/control/pickup_take_over', coreApiUrl), { method: 'POST' })
      .then((reply) => reply.json())
      .then(({ result }) => setWork(result));
    void api.unsettled().then((intent) => setLost(intent !== null));
  }, [api]);
  const run = (write: () => Promise<unknown>) =>
    write().then(
      () => setFailure(null),
      async (error) => {
        setFailure(errorCode(error));
        setLost((await api.unsettled()) !== null);
      },
    );
  const onSettled = () => {
    setLost(false);
    setFailure(null);
  };
  return (
    <>
      {isLost && <UnsettledWrite api={api} t={t} language={language} onSettled={onSettled} />}
      {failure !== null && !isLost && <Blockers values={[failure]} t={t} />}
      {work && <BuyerPickupWorkspace {...seat} {...work} disabled={isLost} run={run} />}
    </>
  );
}

export const pages: Record<string, WorkbenchPage> = {
  courier_handoff: workPage('COURIER', Handoff),
  shopper_handoff: workPage('ZEMRA', Handoff),
  courier_recovery: workPage('COURIER', Recovery),
  shopper_pickup: workPage('ZEMRA', PersonalPickup),
  shopper_recovery: workPage('ZEMRA', Recovery),
};
