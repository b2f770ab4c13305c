/*
 * Shows a seller the buyers' card for one offer, or a line that says why there is none, with the
 * seller's own facts below if the caller gives them. Visibility from VisibleMedia becomes the
 * inner component's enabled flag, which starts and stops the readback, and the readback's store
 * decides what is drawn. A readback lives as long as its key, so a new revision, status, scope or
 * identity begins again from loading.
 */
import { type ReactNode, useEffect, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { PublicOfferCard } from '../../../discovery/sources/public_offer_card';
import { businessCopy } from '../../../ui_kit/copy/business_copy';
import { AutomaticRead } from '../../../ui_kit/frame/automatic_read';
import { VisibleMedia } from '../../../ui_kit/frame/visible_media';
import type { BusinessPageProps } from '../../seller_page';
import { createPublicReadback, isPublished, type PreviewedOffer, type PreviewScope } from './public_readback';

const IMAGE_SIZE = 60;

type Props = Pick<BusinessPageProps, 'api' | 'language' | 't'> & {
  offer: PreviewedOffer;
  scope: PreviewScope;
  identity: string;
  enabled: boolean;
  /** The seller's own facts, shown under a heading that says so while there is no public card. */
  privateFallback?: ReactNode;
};

/** Reads only while it is on screen. */
export function SellerPublicPreview(props: Props) {
  return <VisibleMedia enabled={props.enabled}>{(seen) => <PublicReadback {...props} enabled={seen} />}</VisibleMedia>;
}

function PublicReadback({ api, offer, scope, identity, enabled, privateFallback, language, t }: Props) {
  const { id, status, current_revision, published_revision } = offer;
  // Compared by value, so a parent that passes equal but newly made objects doesn't restart the
  // read.
  const readKey = JSON.stringify([identity, scope, id, current_revision, published_revision, status]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds the offer and the scope.
  const readback = useMemo(() => createPublicReadback(api, offer, scope), [api, readKey]);
  // The function that start returns is the effect's cleanup: going off screen ends the running
  // read and drops the card, and coming back reads anew.
  useEffect(() => (enabled ? readback.start() : undefined), [readback, enabled]);
  const { kind, card } = useStore(readback.store);
  const published = isPublished(offer);
  // An unpublished offer is reported as such even off screen, because read returns early for it
  // and kind would stay at loading.
  const reason = !published ? 'unpublished' : enabled ? kind : 'deferred';
  // With current revision 5 and published revision 4, the facts below are ahead of what buyers
  // have, so the heading is privateDraft; with 5 and 5 it is privateOnly.
  const privacy = published && current_revision === published_revision ? 'privateOnly' : 'privateDraft';
  return (
    <View role="group" aria-label={businessCopy(language, 'buyerPreview')} style={published && styles.steady}>
      <AutomaticRead onRead={readback.read} blocked={!enabled || !published} />
      {card && enabled ? (
        <PublicOfferCard
          source={card}
          api={api}
          scopeKey={readKey}
          language={language}
          t={t}
          enabled
          row
          rowImageSize={IMAGE_SIZE}
          presentation="seller-row"
        />
      ) : (
        <>
          <OrvaText style={kitStyles.muted}>{businessCopy(language, `preview.${reason}`)}</OrvaText>
          {privateFallback ? (
            <>
              <OrvaText style={kitStyles.muted}>{businessCopy(language, privacy)}</OrvaText>
              {privateFallback}
            </>
          ) : null}
        </>
      )}
    </View>
  );
}

// As high with its card as without, so that a list doesn't jump while it scrolls.
const styles = StyleSheet.create({ steady: { minHeight: IMAGE_SIZE + 4 } });
