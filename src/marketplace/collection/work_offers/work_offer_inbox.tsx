/*
 * Opens a window over the current page when the inbox store has an offer to prompt, and carries
 * the person's answer back to that store. WorkOfferInbox decides whether an inbox should exist at
 * all, Inbox creates the store, starts it and maps its state to a card, and Prompt supplies the
 * window and the viewport. The store holds the offer, the goods and the state of a decision; the
 * components only read it and call its methods. Settings must reach it before it starts, which the
 * order of the effects ensures.
 */
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { createStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import { Modal } from '../../../platform/tap_guard';
import { useScreenValue } from '../../../toolkit/screen/screen_context';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { workText } from '../../ui_kit/copy/work/work_text';
import { Failure } from '../../ui_kit/frame/error_card';
import { type MediaViewport, MediaViewportContext } from '../../ui_kit/frame/media_viewport';
import { BuyerOrderSurfaceContext } from '../../ui_kit/frame/order_surface';
import { UnsettledWrite } from '../../ui_kit/frame/unsettled_write';
import { createOfferInbox, type InboxRole } from './offer_inbox';
import { useInFront } from './offer_watch';
import { offerKey, type WorkOffer } from './work_offer';
import { WorkOfferCard } from './work_offer_card';

type Props = {
  owner: KelvoOwner;
  session: Pick<KelvoSessionState, 'actor' | 'generation' | 'active'>;
  role: InboxRole;
  /** With another one the offers are read afresh. */
  scope: string;
  /**
   * False removes the inbox altogether, whereas disabled leaves the window up with its decision
   * buttons off.
   */
  enabled: boolean;
  disabled?: boolean;
  courierContext?: number | null;
  /** Draws the portion that a seller is offered; throws when it can't read it. */
  productsOf?: (portion: unknown) => ReactNode;
  onAccepted?: (offer: WorkOffer) => unknown;
  language: AppLanguage;
  t: Translate;
  /** After every attempt at a decision. */
  onChanged: () => unknown;
};

/** Raises each new offer once, over whatever page is open. */
export function WorkOfferInbox(props: Props) {
  const { session, role, scope, enabled } = props;
  const isInFront = useInFront();
  // Leaving the foreground unmounts the inbox, which runs the cleanup from start; coming back
  // builds a new store.
  if (!enabled || !session.active || !session.actor || !isInFront) return null;
  // A change in any of these parts mounts a new Inbox, so a store never carries offers over from
  // one actor, session generation, role or scope to another.
  const identity = JSON.stringify([session.actor, session.generation, role, scope]);
  return <Inbox key={identity} {...props} actor={session.actor} />;
}

function Inbox(props: Props & { actor: string }) {
  const { owner, actor, session, role, disabled = false, courierContext = null, language, t, onChanged } = props;
  // Created once per mount. The callbacks passed here are those of the first render; later ones
  // don't reach the store until the identity changes.
  const [inbox] = useState(() =>
    createOfferInbox({
      ...{ owner, actor, role, onAccepted: props.onAccepted },
      generation: session.generation,
      goodsOf: props.productsOf,
    }),
  );
  // A layout effect runs before the passive effect below, so on mount the store knows disabled and
  // courierContext before it starts. With a plain effect placed after start, it would begin
  // without them.
  useLayoutEffect(() => inbox.set({ disabled, courierContext }), [inbox, disabled, courierContext]);
  // The function that start returns is the cleanup, so unmounting stops the inbox.
  useEffect(() => inbox.start(), [inbox]);
  const { offer, stale, goods, deciding, refusal, unsettled } = useScreenValue(inbox, (state) => ({
    offer: state.prompted,
    stale: state.stale,
    goods: state.goods,
    deciding: state.deciding,
    refusal: state.refusal,
    unsettled: state.unsettled,
  }));
  if (!offer) return null;

  const isSeller = role === 'SELLER';
  // A seller sees a loading notice until the goods are there.
  const above = (
    <>
      {stale && <Notice text={workText(language, 'stale')} />}
      {isSeller && (goods ?? <Notice text={t('kelvo.loading')} />)}
    </>
  );
  // Without the goods a seller can't accept but may still decline, as only can_accept is
  // overridden on a copy. The handlers use the store's own offer, not that copy. The card's
  // ready-made body is left aside, and onChanged runs when decide resolves to something truthy.
  const card = (onLayout: () => void) => (
    <WorkOfferCard
      offer={isSeller && !goods ? { ...offer, can_accept: false } : offer}
      actor={actor}
      t={t}
      busy={disabled || deciding || stale || unsettled}
      prompt={{ above, onLayout }}
      onDecision={async (decision) => (await inbox.decide(offer, decision)) && onChanged()}
      onRefresh={() => {
        // Dismissed first, so the window closes at the deadline without waiting for the read.
        inbox.dismiss(offer);
        return inbox.read();
      }}
      onVisibility={
        role === 'ZEMRA'
          ? undefined
          : (stage) => owner.api.offerVisibility(isSeller ? 'WORK' : 'COURIER', offer.id, offer.generation, stage)
      }
    />
  );
  // Keyed by id and generation, so a following offer gets its own window and its own onShow. The
  // offer is remembered when the window has appeared, not when it is rendered. A refusal takes
  // precedence over an unsettled write in the space for trouble.
  return (
    <Prompt
      key={offerKey(offer)}
      language={language}
      t={t}
      onShow={() => inbox.remember(offer)}
      onClose={() => inbox.dismiss(offer)}
      trouble={
        refusal !== null ? (
          <Failure error={refusal} language={language} t={t} />
        ) : (
          unsettled && (
            <UnsettledWrite
              api={owner.api}
              t={t}
              language={language}
              disabled={deciding}
              onSettled={async () => {
                // The offers are read before the host hears of the change.
                await inbox.read();
                onChanged();
              }}
            />
          )
        )
      }
    >
      {card}
    </Prompt>
  );
}

/**
 * The children are a function because Prompt owns the viewport, while the scroll area that must
 * report its layout sits inside the card.
 */
type PromptProps = Pick<Props, 'language' | 't'> & {
  onShow: () => void;
  onClose: () => void;
  trouble: ReactNode;
  children: (onLayout: () => void) => ReactNode;
};

function Prompt({ language, t, onShow, onClose, trouble, children }: PromptProps) {
  const { height } = useWindowDimensions();
  // The initializer runs once, so the store keeps its identity while its contents change; the
  // limits start as the window's full height.
  const [viewport] = useState(() => createStore<MediaViewport>(() => ({ top: 0, bottom: height, enabled: true })));
  // Every call merges in a new object, so zustand notifies subscribers even if the height is the
  // same. That lets a layout inside the window reach whatever watches the viewport.
  const measure = useCallback(() => viewport.setState({ bottom: height }), [viewport, height]);
  return (
    <Modal transparent aria-label={t('kelvo.work.inbox')} animationType="fade" onShow={onShow} onRequestClose={onClose}>
      <SafeAreaView style={styles.backdrop}>
        <View accessibilityViewIsModal style={styles.panel}>
          <BuyerOrderSurfaceContext value={null}>
            <MediaViewportContext value={viewport}>{children(measure)}</MediaViewportContext>
          </BuyerOrderSurfaceContext>
          {/* The offer's own area gives way: the buttons would slide over each other. */}
          <View>{trouble}</View>
          <Button secondary title={workText(language, 'close')} onPress={onClose} />
        </View>
      </SafeAreaView>
    </Modal>
  );
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, justifyContent: 'center', paddingHorizontal: 12, backgroundColor: 'rgba(0, 0, 0, 0.5)' },
  panel: { maxHeight: '90%', padding: 14, borderRadius: 20, backgroundColor: orvaColors.canvas },
});
