/*
 * Shows the two people and leads them through recognising each other. The other person's card
 * comes first, with a button to confirm them by sight; then the code, which one side issues and
 * shows and the other enters; then one's own card. Reporting a wrong person is folded away below.
 * The actions go through the panel's pairAction, and the portraits are fetched here, separately
 * from the panel's reading.
 */
import { useEffect, useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { handoffText } from '../codes/handoff_text';
import { verifiedPortraitUri } from '../codes/portrait';
import { PurposeCodeEntry } from '../codes/purpose_code_entry';
import type { HandoffControls } from './handoff_controls';
import type { HandoffParticipant, ProtocolPair } from './handoff_records';
import { ShowButton, StepButton } from './step_buttons';

type Props = { panel: HandoffControls; pair: ProtocolPair };

// In every language, as in the other texts about this meeting.
const ROLE_NAMES = { COURIER: 'Courier', ZEMRA: 'Kelvo Boy' };

/**
 * The caller's key contains the user and the portrait revision, so a changed person mounts a new
 * card and the old portrait can't remain beside the new name.
 */
function PersonCard({ panel, pair, person }: Props & { person: HandoffParticipant }) {
  const { api, assignment, task, participant, context, fresh, t } = panel;
  const { user_id, portrait_revision, display_name } = pair.cards[person] ?? {};
  const [uri, setUri] = useState<string | null>(null);
  // A portrait that didn't come is asked for again after each read.
  useEffect(() => {
    // Fresh is among the dependencies, so the effect runs again when a new reading makes it true.
    // Once a portrait is held, no more requests are made.
    if (!fresh || uri) return;
    // Requests from two readings may overlap; the first portrait that is accepted stays. The reply
    // is checked against the user and revision of this card. A failed request is swallowed,
    // leaving the card with name and role until the next try.
    api.protocolPortrait(assignment, task, person, participant, context).then(
      (reply) => setUri((held) => held ?? verifiedPortraitUri(reply, { user_id, portrait_revision })),
      () => undefined,
    );
  }, [api, assignment, task, person, participant, context, user_id, portrait_revision, fresh, uri]);
  const name = display_name || t('kelvo.pending');
  return (
    <Card userText title={name}>
      <Value title={t('kelvo.role')} value={ROLE_NAMES[person]} />
      {uri !== null && <Image accessible aria-label={name} source={{ uri }} style={styles.portrait} />}
    </Card>
  );
}

function MeetingCode({ panel, pair }: Props) {
  // Once the pair is verified there is nothing left to issue or enter, for either side.
  if (pair.pair_verified) return <Notice text={handoffText(panel.language, 'pair')} />;
  // ZEMRA can show the code only when the reading holds a challenge, so issuing comes first. The
  // courier's entry is checked against that same challenge.
  if (panel.participant === 'ZEMRA') {
    return (
      <>
        <StepButton panel={panel} title="issuePair" sends={() => panel.pairAction('ISSUE')} />
        <ShowButton panel={panel} purpose="PAIR_MEETING" when={Boolean(pair.challenge)} />
      </>
    );
  }
  return (
    <PurposeCodeEntry
      draftActive
      purpose="PAIR_MEETING"
      challenge={pair.challenge}
      language={panel.language}
      disabled={panel.disabled}
      onVerify={(proof) => panel.pairAction('VERIFY', proof)}
    />
  );
}

/** The two make sure that each is the assigned one: by sight, and by a code. */
export function PairSteps({ panel, pair }: Props) {
  const own = panel.participant;
  const other = own === 'COURIER' ? 'ZEMRA' : 'COURIER';
  // Sends the portrait revision from this reading, so the confirmation names the picture on record
  // when the button was pressed. It is undefined if the other person has no card.
  const seen = { person_seen: true, counterpart_portrait_revision: pair.cards[other]?.portrait_revision };
  const wrong = handoffText(panel.language, 'wrong');
  const card = (person: HandoffParticipant) => (
    <PersonCard
      key={`${person} ${pair.cards[person]?.user_id} ${pair.cards[person]?.portrait_revision}`}
      panel={panel}
      pair={pair}
      person={person}
    />
  );
  // The sight button goes away once the actor is among those who confirmed. Reporting a wrong
  // person needs three characters after trimming: " no " is too short, "not him" is enough. The
  // reason typed there is held by the panel, and pairAction sends it with the other pair steps as
  // well.
  return (
    <>
      {card(other)}
      {!pair.visually_confirmed_by.includes(panel.actor ?? '') && (
        <StepButton panel={panel} title="visual" sends={() => panel.pairAction('VISUAL_ATTEST', seen)} />
      )}
      <MeetingCode panel={panel} pair={pair} />
      {card(own)}
      <DetailDisclosure title={wrong} identity={own}>
        <Field title={panel.t('kelvo.reason')} value={panel.reason} onChange={panel.setReason} />
        <StepButton
          secondary
          panel={panel}
          title="wrong"
          when={panel.reason.trim().length >= 3}
          sends={() => panel.pairAction('WRONG_PERSON')}
        />
      </DetailDisclosure>
    </>
  );
}

const styles = StyleSheet.create({ portrait: { width: 128, height: 128, borderRadius: 12 } });
