/*
 * Shares the person's profile reference through the system and reports a failure below the button.
 * The outer component only sets a key; the inner one holds the state of a share.
 */
import { useRef, useState } from 'react';
import { shareText } from '../../../platform/share';
import { steadyAppState } from '../../../platform/system_dialogs';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { profileReference } from './profile_reference';

type Props = { actor: string | null; enabled: boolean; t: Translate };

/** Hands a business the text that it needs to invite this person. */
export function OwnProfileReference(props: Props) {
  // A new actor or a change of `enabled` remounts Sharing, so one person's failure is never shown
  // to another.
  return <Sharing key={JSON.stringify([props.actor, props.enabled])} {...props} />;
}

function Sharing({ actor, enabled, t }: Props) {
  const [failed, setFailed] = useState(false);
  // A ref, because a second press can come before a render would show it new state.
  const isSharing = useRef(false);
  const message = profileReference(actor);
  async function share() {
    if (!message || isSharing.current || steadyAppState.current() !== 'active') return;
    isSharing.current = true;
    setFailed(false);
    // The catch turns a rejection into the notice, so the next line still runs and the button
    // works again.
    await shareText({ message }).catch(() => setFailed(true));
    isSharing.current = false;
  }
  return (
    <>
      <Button
        secondary
        title={t('kelvo.business.shareProfile')}
        disabled={!enabled || !message}
        onPress={() => void share()}
      />
      <Notice text={t('kelvo.business.profileReferenceHelp')} />
      {failed && <Notice text={t('kelvo.business.profileShareFailed')} />}
    </>
  );
}
