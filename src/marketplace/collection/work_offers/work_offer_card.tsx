/*
 * Shows one work offer to the person it was made to and lets them accept or decline it while its
 * countdown runs. WorkOfferCard checks the actor and mounts OwnOffer under a key of actor, id and
 * generation; OwnOffer sends the receipts and lays out the terms, and DecisionBlock holds the
 * clock and the buttons. Mounting anew is what resets the receipts and the single refresh at the
 * deadline. Decisions leave through onDecision, and the card itself never changes the offer's
 * state.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { clock } from '../../../platform/clock';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Value } from '../../ui_kit/controls/value';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { ExecutorOfferDetails } from './executor_offer_details';
import { isInFront, type SendReceipt, useInFront, useOfferClock, useOfferReceipts } from './offer_watch';
import { PromptScroll } from './prompt_scroll';
import {
  type Decision,
  decisionBody,
  type ExecutorDecision,
  isExecutorOffer,
  mayDecide,
  offerCountdown,
  offerKey,
  type WorkOffer,
} from './work_offer';

type Props = {
  offer: WorkOffer;
  actor: string | null;
  t: Translate;
  busy?: boolean;
  /**
   * Called with a body already built from the offer's generation; the result is not awaited.
   */
  onDecision: (decision: Decision, body: ExecutorDecision) => unknown;
  /** Asked once when the countdown ends: only the server expires an offer. */
  onRefresh: () => unknown;
  onDetails?: () => unknown;
  onVisibility?: SendReceipt;
  /** In a window the offer scrolls, with what stands above it, and the decision stays in sight below. */
  prompt?: { above: ReactNode; onLayout: () => void };
};

/**
 * Families not listed here, and a missing one, fall back to the courier wording.
 */
const KINDS: Record<string, string> = { MERCHANT_FULFILLMENT_STAFF: 'employee', SELLER: 'business', ZEMRA: 'zemra' };
const kindOf = ({ family }: WorkOffer) => KINDS[family ?? ''] ?? 'courier';

/**
 * With no actor, or another person's offer, just a title and a notice appear: no terms, no buttons
 * and no receipts. A fresh read of the same generation keeps the key, so it updates the mounted
 * card instead of starting it over.
 */
export function WorkOfferCard(props: Props) {
  const { offer, actor, t } = props;
  return (
    <BuyerShoppingContext value={languageFromT(t)}>
      {actor && actor === offer.actor_user_id ? (
        <OwnOffer key={actor + offerKey(offer)} {...props} />
      ) : (
        <Card title={t(`kelvo.work.${kindOf(offer)}`)}>
          <Notice text={t('kelvo.work.oldGeneration')} />
        </Card>
      )}
    </BuyerShoppingContext>
  );
}

function OwnOffer(props: Props) {
  const { offer, t, onDetails, onVisibility, prompt } = props;
  // These props go on the box whose visibility counts as SHOWN: the whole card on a page, but only
  // the decision area in a prompt.
  const measured = useOfferReceipts(onVisibility, useInFront());
  const { state, executor_detail: detail, venue_name: venue } = offer;
  const isExecutor = isExecutorOffer(offer);
  // Placed exactly once below: inside the card on a page, or under the scroll area in a prompt.
  const decision = state === 'OFFERED' && <DecisionBlock {...props} />;
  const card = (
    <Card title={t(`kelvo.work.${kindOf(offer)}`)}>
      <Status value={state} t={t} />
      {isExecutor && <ExecutorOfferDetails detail={detail} language={languageFromT(t)} t={t} />}
      {!isExecutor && offer.order_number ? <Value literal title={t('kelvo.order')} value={offer.order_number} /> : null}
      {venue && !(isExecutor && venue === detail?.venue_name) ? (
        <Value userText title={t('kelvo.map.venue')} value={venue} />
      ) : null}
      {!prompt && decision}
      {state === 'ACCEPTED' && <Notice text={t('kelvo.work.acceptedDuty')} />}
      {(state === 'DECLINED' || state === 'EXPIRED') && <Notice text={t('kelvo.work.noPenalty')} />}
      {kindOf(offer) === 'employee' && <Notice text={t('kelvo.work.employeeSeparate')} />}
      {offer.is_current_generation === false && <Notice text={t('kelvo.work.oldGeneration')} />}
      <Blockers values={offer.blockers} t={t} />
      {onDetails && !(isExecutor && state === 'OFFERED') && (
        <Button secondary title={t('kelvo.details')} onPress={onDetails} />
      )}
    </Card>
  );
  if (!prompt) return <View {...measured}>{card}</View>;
  return (
    <>
      <PromptScroll onLayout={prompt.onLayout}>
        {prompt.above}
        {card}
      </PromptScroll>
      <View {...measured}>{decision}</View>
    </>
  );
}

/**
 * Null and 0 both skip the figure but get different texts: the first says that the time is
 * unknown, the second that it is over. Otherwise 65 s reads 1:05 and 9 s reads 0:09.
 */
function Countdown({ seconds, t }: { seconds: number | null; t: Translate }) {
  if (!seconds)
    return <Notice text={t(seconds === null ? 'kelvo.work.clockUncertain' : 'kelvo.work.deadlineReached')} />;
  const left = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  return <Value literal title={t('kelvo.work.remaining')} value={left} />;
}

function DecisionBlock({ offer, actor, t, busy = false, onDecision, onRefresh }: Props) {
  const isActive = useInFront();
  const now = useOfferClock(offer, isActive);
  const seconds = offerCountdown(offer, now);

  // Strictly 0, since null means an unknown time and not a passed deadline. If the time runs out
  // while the app is in the background or a decision is under way, the question waits until that
  // ends.
  const isDue = seconds === 0 && isActive && !busy && offer.is_current_generation === true;
  const hasAsked = useRef(false);
  const ask = useEffectEvent(onRefresh);
  useEffect(() => {
    if (!isDue || hasAsked.current) return;
    // Set before asking, so that isDue going false and true again doesn't ask a second time in the
    // same generation.
    hasAsked.current = true;
    ask();
  }, [isDue]);

  const button = (decision: Decision) => (
    <View style={styles.decision}>
      <Button
        title={t(`kelvo.work.${decision}`)}
        secondary={decision === 'decline'}
        disabled={busy || !isActive || !mayDecide(offer, decision, actor, now)}
        onPress={() => {
          // Checked again at the press, with a fresh reading: the rendered one comes from a timer
          // that ticks once a second, so the deadline may have passed while the button still
          // looked enabled.
          if (isInFront() && mayDecide(offer, decision, actor, clock.monotonic()))
            onDecision(decision, decisionBody(offer, decision));
        }}
      />
    </View>
  );
  // An executor offer outside the ZEMRA family, such as a courier's, gets no decline button.
  return (
    <>
      <Countdown seconds={seconds} t={t} />
      <View style={styles.decisions}>
        {button('accept')}
        {(offer.family === 'ZEMRA' || !isExecutorOffer(offer)) && button('decline')}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  decisions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  decision: { flexGrow: 1 },
});
