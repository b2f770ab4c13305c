/*
 * Draws the hand-over of a portion from the state of one hook. SellerPickup calls
 * usePickupControls and passes the resulting `pickup`, with its loaded `view`, down to the parts,
 * which act through its setters and `press`. statusOf boils the hook's flags down to one line of
 * text or none. The card then shows a working body until the view counts as collected, and a
 * summary afterwards. While the outcome of a write is unknown, UnsettledWrite takes the place of
 * the plain notice.
 */
import { View } from 'react-native';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { businessRefinementText } from '../../ui_kit/copy/business/business_review_copy';
import { businessDate } from '../../ui_kit/format/business_dates';
import { referenceLabel } from '../../ui_kit/format/labels';
import { useNextStep, useRevealed } from '../../ui_kit/frame/frame_scroll';
import { UnsettledWrite, useTellsUnsettled } from '../../ui_kit/frame/unsettled_write';
import { Folded } from '../../ui_kit/looks/folded';
import { WorkDisclosure } from '../../ui_kit/looks/work/work_sections';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import { handoffText } from '../codes/handoff_text';
import { PrivateCodeWindow } from '../codes/private_code';
import { sellerPickupText } from '../codes/seller_pickup_text';
import { pickupPackageSummary } from '../fulfillment_copy';
import { type PickupPartProps, pickupIdentity, type SellerPickupInputs, usePickupControls } from './pickup_controls';
import { pickupReadRecovery } from './pickup_freshness';
import { PickupMoney } from './pickup_money';
import { PickupPackages } from './pickup_packages';
import { PickupAuthorization, PickupPerson, peopleOf, ReleaseClaim } from './pickup_people';
import { CLAIM_BLOCKER, cardOf, isCollected } from './pickup_view';

/** Comes into sight: the button may lie far below. */
function Refusal({ pickup: { refused, t } }: Pick<PickupPartProps, 'pickup'>) {
  // The ref needs a real native view behind it. `collapsable={false}` keeps React Native from
  // flattening this wrapper away on Android, since it draws nothing itself. PickupBody mounts this
  // part only while `pickup.refused` is set.
  const box = useRevealed(1);
  return (
    <View ref={box} collapsable={false}>
      {refused?.meaning ? <Notice text={refused.meaning} /> : <Blockers values={[refused?.code]} t={t} />}
    </View>
  );
}

/**
 * The order of the parts follows `view.authorization`. Before it exists, the other person comes
 * first and then the step that authorizes; afterwards money and packages move up and the other
 * person follows them. The viewer's own card comes after either branch, and only if cardOf finds
 * one.
 */
function PickupBody(props: PickupPartProps) {
  const { pickup, view } = props;
  const { language, t } = pickup;
  // The ref returned here is attached only in the authorized branch, so the flag and that branch
  // must keep testing the same field.
  const nextStep = useNextStep(Boolean(view.authorization));
  // Taken by position: the counterpart comes first and the viewer second, so the order peopleOf
  // gives matters here.
  const [other, own] = peopleOf(pickup.isSeller);
  const wrong = handoffText(language, 'wrong');
  // Codes that pass this test are dropped from the general list of blockers. With no
  // parentFreshnessCodes the optional call gives undefined, so any code but CLAIM_BLOCKER stays
  // listed: [CLAIM_BLOCKER, 'X'] leaves ['X'].
  const isExplained = (code: string) => code === CLAIM_BLOCKER || pickup.parentFreshnessCodes?.includes(code);
  // The report of a wrong person needs a binding key and a reason of at least three characters
  // after trimming. Typing "  ab " counts as two and leaves the button disabled.
  return (
    <>
      <WorkDisclosure title={t('kelvo.details')}>
        {/* As the seller's list of orders writes it; the whole id would read "Record" there. */}
        <Value title={t('kelvo.order')} value={referenceLabel(view.order_id).toUpperCase()} />
        <Value userText title={t('kelvo.map.venue')} value={view.venue_name} />
        <Value userText title={t('kelvo.point')} value={view.point_label} />
        <Value
          title={handoffText(language, 'asof')}
          value={view.server_as_of && businessDate(view.server_as_of, language)}
        />
      </WorkDisclosure>
      {pickup.refused && <Refusal pickup={pickup} />}
      <Blockers values={view.blockers.filter((code) => !isExplained(code))} t={t} />
      <ReleaseClaim {...props} />
      {view.authorization ? (
        <>
          <View ref={nextStep} collapsable={false}>
            <PickupMoney {...props} />
          </View>
          <PickupPackages {...props} />
          <PickupPerson {...props} person={other} />
        </>
      ) : (
        <>
          <PickupPerson {...props} person={other} />
          <PickupAuthorization {...props} />
        </>
      )}
      {cardOf(view, own) && <PickupPerson {...props} person={own} />}
      <DetailDisclosure title={wrong} identity={view.work_id}>
        <Field title={sellerPickupText(language, 'reason')} value={pickup.reason} onChange={pickup.setReason} />
        <Button
          secondary
          literal
          title={wrong}
          disabled={pickup.disabled || !view.binding_key || pickup.reason.trim().length < 3}
          onPress={() => pickup.press('WRONG_PERSON')}
        />
      </DetailDisclosure>
    </>
  );
}

/** Nothing is left to be pressed. */
function Collected(props: PickupPartProps) {
  const { pickup, view } = props;
  const { language, t } = pickup;
  // Shares its money, package and person parts with PickupBody, so a change to one of them shows
  // in both states. The summary falls back to an empty text because Notice is given a string here
  // even when there is nothing to sum up.
  return (
    <>
      <Notice text={pickupPackageSummary(language, view.packages) ?? ''} />
      <DetailDisclosure title={t('kelvo.details')} identity={view.work_id} keepMounted={false}>
        <PickupMoney {...props} />
        <PickupPackages {...props} />
        {peopleOf(pickup.isSeller).map((person) => (
          <PickupPerson key={person} {...props} person={person} />
        ))}
      </DetailDisclosure>
    </>
  );
}

/**
 * The first matching test wins, so the order of the lines is the priority of the messages.
 * Undefined means that no notice is drawn.
 */
function statusOf({ language, t, ...pickup }: PickupPartProps['pickup']): string | undefined {
  const helpFor = (code: string) => pickupReadRecovery(language, code)?.help;
  // While the controls are off, nothing below is looked at, not even an unknown outcome. A parent
  // that shows its own status silences this one.
  if (!pickup.enabled) return pickup.parentStatusVisible ? undefined : helpFor('PICKUP_VIEW_PENDING');
  // An unknown outcome and a refusal are tested before parentStatusVisible, so they are told even
  // when the parent shows a status. A failure and the loading text give way to it.
  if (pickup.unknown) return businessRefinementText(language, 'resultHelp');
  if (pickup.refusal) return helpFor(pickup.refusal);
  if (pickup.parentStatusVisible) return undefined;
  if (pickup.failure) return recoveryMessage(pickup.failure, language);
  return pickup.view ? undefined : t('kelvo.loading');
}

function SellerPickup(inputs: SellerPickupInputs) {
  const pickup = usePickupControls(inputs);
  const { view, language, shown, unknown, enabled } = pickup;
  const tellsUnsettled = useTellsUnsettled(unknown, pickup.wayOut);
  const status = statusOf(pickup);
  const notice = status ? <Notice text={status} /> : null;
  // Without enabled controls the card needs a settled view. If the view is loaded and no outcome
  // is unknown, the card still appears; otherwise the bare notice stands alone, or nothing at all
  // when statusOf gave undefined.
  if (!enabled && (!view || unknown)) return notice;
  // The window with the private code sits outside Folded, so folding the view for an unsettled
  // write or a failed step doesn't take an open code away.
  return (
    <Card title={sellerPickupText(language, 'title')}>
      {!view?.authorization && <Notice text={sellerPickupText(language, 'before')} />}
      {unknown ? (
        <UnsettledWrite
          {...pickup.wayOut}
          api={inputs.api}
          t={inputs.t}
          language={language}
          notice={status}
          checkTitle={handoffText(language, 'recover')}
        />
      ) : (
        notice
      )}
      {view && (
        <Folded open={!tellsUnsettled && !pickup.hasStepFailed}>
          {isCollected(view) ? <Collected pickup={pickup} view={view} /> : <PickupBody pickup={pickup} view={view} />}
        </Folded>
      )}
      {shown.secret && <PrivateCodeWindow value={shown.secret} language={language} onClose={shown.hide} />}
    </Card>
  );
}

/** One portion passes from a seller's point to a courier or a market shopper. Both of them use this screen. */
export function SellerPickupWorkspace(inputs: SellerPickupInputs) {
  // A changed identity gives a new key, and React then mounts a fresh SellerPickup. Without the
  // key, a reason typed for one pickup or a code shown for it could carry over to the next.
  return <SellerPickup key={pickupIdentity(inputs)} {...inputs} />;
}
