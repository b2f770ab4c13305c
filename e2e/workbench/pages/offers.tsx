import { useEffect } from 'react';
import { SAMPLE_WORK } from '../../../local_service/marketplace/ground/sample_work';
import { coreApiUrl } from '../../../src/core_api/plain_core_api';
import { WorkOfferInbox } from '../../../src/marketplace/collection/work_offers/work_offer_inbox';
import { useKelvoSession } from '../../../src/marketplace/runtime/pages/session';
import { Button } from '../../../src/marketplace/ui_kit/controls/button';
import { WorkPage } from '../../../src/marketplace/ui_kit/looks/work_page/work_page';
import type { HostProps, WorkbenchPage } from '../page';

type Role = 'COURIER' | 'ZEMRA';
const KINDS = { COURIER: ['COURIER'], ZEMRA: ['PERSONAL', 'COMPETING'] } as const;

const offerWork = (kind: string) =>
  fetch(new URL('/control/executor_offer', coreApiUrl), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ kind }),
  });

/** Somebody at work is offered more. The inbox finds a new offer within five seconds. */
function Host({ worker: role, owner, language, t, onBack }: HostProps & { worker: Role }) {
  const session = useKelvoSession(owner, role);
  const { actor, active, error } = session;
  useEffect(() => void offerWork(KINDS[role][0]), [role]);
  return (
    <WorkPage
      role={role}
      language={language}
      t={t}
      title={t('kelvo.work.inbox')}
      back={onBack}
      inactive={!active}
      error={error}
      watchProtocol={owner.watchProtocol}
    >
      {KINDS[role].map((kind) => (
        <Button key={kind} literal title={`Offer ${kind}`} onPress={() => offerWork(kind)} />
      ))}
      {actor !== null && (
        <WorkOfferInbox
          owner={owner}
          session={session}
          role={role}
          scope=""
          enabled={active}
          courierContext={role === 'COURIER' ? SAMPLE_WORK.context : null}
          language={language}
          t={t}
          onChanged={() => {}}
        />
      )}
    </WorkPage>
  );
}

export const pages: Record<string, WorkbenchPage> = {
  courier_offers: { context: 'COURIER', people: ['courier'], Host: (host) => <Host {...host} worker="COURIER" /> },
  shopper_offers: { context: 'ZEMRA', people: ['shopper'], Host: (host) => <Host {...host} worker="ZEMRA" /> },
};
