import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { createPilotRecovery, type PilotAction, type PilotKind, type PilotPlace } from './pilot_recovery';
import { pilotRecoveryCopy } from './seller_preference_copy';

type Props = PilotPlace & {
  api: KelvoAPI;
  kind: PilotKind;
  /** Names the page around it: for another one the panel starts afresh. */
  scope: string;
  enabled: boolean;
  disabled: boolean;
  language: AppLanguage;
  /** With another one it looks again for a write that was left behind. */
  version: number;
  onPending: (isPending: boolean) => unknown;
  onSettled: () => unknown;
};

function Panel(props: Props) {
  const { api, kind, enabled, disabled, language, version } = props;
  const host = useRef(props);
  useLayoutEffect(() => {
    host.current = props;
  });
  const [recovery] = useState(() =>
    createPilotRecovery(api, kind, props, {
      onPending: (isPending) => host.current.onPending(isPending),
      onSettled: () => host.current.onSettled(),
    }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another version asks for another look.
  useEffect(() => (enabled ? recovery.inspect() : undefined), [recovery, enabled, version]);

  const { intent, settling, busy } = useStore(recovery.store);
  if (!enabled || !intent) return null;
  const actions: PilotAction[] = settling === 'absent' ? ['read', 'retry', 'close'] : ['read'];
  return (
    <>
      <Notice text={pilotRecoveryCopy(language, 'unknown')} />
      {settling && <Notice text={pilotRecoveryCopy(language, 'incomplete')} />}
      {actions.map((action) => (
        <Button
          key={action}
          secondary={action !== 'retry'}
          title={pilotRecoveryCopy(language, action)}
          disabled={disabled || busy}
          onPress={() => recovery.act(action)}
        />
      ))}
    </>
  );
}

/** Shows while a write's outcome is unknown, and settles it when the person asks. */
export function PilotOriginalRecovery(props: Props) {
  return <Panel key={props.scope} {...props} />;
}
