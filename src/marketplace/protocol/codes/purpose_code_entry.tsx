/*
 * Lets a person prove a handoff by typing a code or scanning it, and sends either one down the
 * same `verify` path. The outer component watches the foreground and gives the inner one a key;
 * the inner one holds the draft, the camera switch and the last failure. `verify` turns the text
 * into a proof for the current purpose and challenge, hands it to the caller's `onVerify` and
 * shows what went wrong. One attempt runs at a time, whichever way the code came in.
 */
import { useRef, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { businessReviewText } from '../../ui_kit/copy/business/business_review_copy';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { WorkPrimaryAction } from '../../ui_kit/looks/work_page/work_primary_action';
import { CodeCamera, CodeCameraBoundary } from './code_camera';
import { codeEntryFailureText, handoffText, scanText } from './handoff_text';
import {
  type CodeEntryFailure,
  codeEntryFailure,
  type HandoffCodePurpose,
  handoffCode,
  isAwaiting,
  LONGEST_CODE_TEXT,
  type PurposeChallenge,
  type PurposeCodeProof,
} from './purpose_code';
import { sellerPickupText } from './seller_pickup_text';

type Props = {
  purpose: HandoffCodePurpose;
  challenge: PurposeChallenge | null | undefined;
  language: AppLanguage;
  disabled: boolean;
  /**
   * Failure is either a rejected promise or a reply whose `accepted` is exactly false.
   */
  onVerify(proof: PurposeCodeProof): Promise<unknown>;
  /** While true, what was typed and an open camera outlast a `disabled` that only a read causes. */
  draftActive?: boolean;
  /** Offers the verify button to the page's footer. */
  primaryVisible?: boolean;
};

function verifyTitle(language: AppLanguage, purpose: HandoffCodePurpose): string {
  if (purpose === 'PICKUP_AUTHORIZATION') return sellerPickupText(language, 'verifyPickup');
  if (purpose === 'MONEY_RECEIPT') return handoffText(language, 'verifyMoney');
  return handoffText(language, purpose === 'GOODS_RECEIPT' ? 'verifyGoods' : 'verify');
}

/** The business look's own words are a seller's who checks a collector's code, and fit no other purpose. */
function entryTexts(language: AppLanguage, purpose: HandoffCodePurpose, inBusiness: boolean) {
  // For example, MONEY_RECEIPT in the business look still gets the ordinary field title, with no
  // placeholder or note.
  if (!inBusiness || purpose !== 'PICKUP_AUTHORIZATION') {
    return { field: handoffText(language, 'code'), verify: verifyTitle(language, purpose) };
  }
  return {
    field: businessReviewText(language, 'recipientCode'),
    placeholder: businessReviewText(language, 'enterCode'),
    note: businessReviewText(language, 'afterCode'),
    verify: businessReviewText(language, 'verifyPickup'),
  };
}

function Entry({
  purpose,
  challenge,
  language,
  disabled,
  onVerify,
  draftActive = !disabled,
  primaryVisible = false,
}: Props) {
  const [draft, setDraft] = useState('');
  const [isCameraOpen, setCameraOpen] = useState(false);
  const [failure, setFailure] = useState<CodeEntryFailure | null>(null);
  // A ref, because two camera frames can arrive before a rerender, and both would read the same
  // old state value.
  const isInFlight = useRef(false);
  const texts = entryTexts(language, purpose, useBusinessVisual() !== null);
  const isClosed = disabled || !isAwaiting(challenge);
  // State is reset during render, so an outdated draft is not left on screen. The last condition
  // ends the cycle: once both are cleared, nothing is set again. A missing challenge alone does
  // not clear the draft; one that has stopped waiting does.
  if ((!draftActive || (challenge && !isAwaiting(challenge))) && (draft || isCameraOpen)) {
    setDraft('');
    setCameraOpen(false);
  }

  async function verify(text: string): Promise<void> {
    // The camera calls this directly, past the disabled state of the buttons, so the checks are
    // repeated here.
    if (isClosed || !challenge || isInFlight.current) return;
    isInFlight.current = true;
    setCameraOpen(false);
    try {
      // `handoffCode` runs before `onVerify`, so text it refuses by throwing ends in the catch
      // below and nothing is sent.
      const reply = await onVerify(handoffCode(text, purpose, challenge.challenge_id));
      // A reply without an `accepted` field counts as success.
      if (fieldsOf(reply).accepted === false) throw new Error('CODE_REJECTED');
      setFailure(null);
    } catch (error) {
      setFailure(codeEntryFailure(error));
    }
    // Reached after success and failure alike, since the catch swallows the error. The code must
    // be entered again for another try, and without releasing the flag no later attempt would
    // start.
    setDraft('');
    isInFlight.current = false;
  }

  return (
    <>
      <Notice text={handoffText(language, 'manual')} />
      <Field
        secret
        title={texts.field}
        placeholder={texts.placeholder}
        value={draft}
        onChange={(typed) => setDraft(typed.slice(0, LONGEST_CODE_TEXT))}
      />
      {texts.note ? <Notice text={texts.note} /> : null}
      <WorkPrimaryAction
        active={primaryVisible}
        intent={JSON.stringify(['verify', purpose, challenge?.challenge_id, challenge?.state, draft])}
      >
        <Button title={texts.verify} disabled={isClosed || !draft} onPress={() => verify(draft)} />
      </WorkPrimaryAction>
      <Button
        secondary
        title={isCameraOpen ? handoffText(language, 'close') : scanText(language, purpose)}
        disabled={isClosed}
        onPress={() => setCameraOpen(!isCameraOpen)}
      />
      {isCameraOpen && (
        <CodeCameraBoundary language={language}>
          <CodeCamera language={language} scan={verify} />
        </CodeCameraBoundary>
      )}
      {failure && (
        <Notice
          text={failure === 'invalid' ? handoffText(language, 'invalid') : codeEntryFailureText(language, failure)}
        />
      )}
    </>
  );
}

/** Another purpose or challenge, and each trip to the background, makes a new entry: a late result finds none. */
export function PurposeCodeEntry(props: Props) {
  const [trips, setTrips] = useState(0);
  useLeavingForeground(() => setTrips((count) => count + 1));
  // With challenge `c1`, the first trip turns the key `GOODS_RECEIPT c1 0` into `GOODS_RECEIPT c1
  // 1`, and React discards the old state. A change in the challenge's state alone keeps the key.
  return <Entry key={`${props.purpose} ${props.challenge?.challenge_id} ${trips}`} {...props} />;
}
