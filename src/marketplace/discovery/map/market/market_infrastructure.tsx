/*
 * Ties one market map session to the life of a card: it builds the session for the present scope,
 * starts its reads, and stops it when the card closes or may no longer read. The session's store
 * drives what is shown, from notices about loading or failure to the places and directions of the
 * pack. When the scope changes, the old session is stopped first, then its stored pack is deleted,
 * and then the new session reads.
 */
import { type ComponentType, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../../localisation/languages';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../../visual_kit/shop/looks';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Card } from '../../../ui_kit/controls/card';
import { DetailDisclosure } from '../../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../../ui_kit/controls/notice';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { AutomaticRead } from '../../../ui_kit/frame/automatic_read';
import type { CommerceMapProps } from '../commerce_map_props';
import { MarketDirections } from './market_directions';
import { type MarketMapApi, MarketMapSession } from './market_map_session';
import { marketMapText } from './market_map_text';
import { MarketPlaces } from './market_places';
import { PublicLocationReader } from './public_location_reader';
import { publicLocationText } from './public_location_text';

/** The card with a market's own map, its places, walking directions and the reader of its location codes. */
export function MarketInfrastructure({
  api,
  market,
  country,
  actor,
  generation,
  enabled,
  language,
  app = 'ORVA',
  business,
  refreshVersion,
  t,
  MapComponent,
}: {
  /**
   * `publicLocationRead` may be absent, and the reader of location codes is then left out.
   */
  api: MarketMapApi & Partial<Pick<KelvoAPI, 'publicLocationRead'>>;
  market: string;
  country: string;
  actor: string | null | undefined;
  generation: number | null | undefined;
  enabled: boolean;
  language: AppLanguage;
  app?: string;
  business?: string;
  /** Each change reads again. */
  refreshVersion?: number;
  t: Translate;
  MapComponent?: ComponentType<CommerceMapProps>;
}) {
  // A missing value and null both become null in the JSON, for example
  // `["ORVA","m1",null,"buyer",1]` without a business, so a switch between them does not start a
  // new session.
  const signature = JSON.stringify([app, market, business, actor, generation]);
  // The blank actor and generation 0 only fill the scope until both are known; `canRead` holds
  // back reads until then.
  const open = () => ({
    signature,
    session: new MarketMapSession({ app, actor: actor ?? '', generation: generation ?? 0, market, business }),
  });
  const [own, setOwn] = useState(open);
  // Setting state during render makes React render again before it shows anything, so the previous
  // scope's map is not drawn under the new one.
  if (own.signature !== signature) setOwn(open());
  const { session } = own;
  const state = useStore(session.store);
  const isShopping = useShoppingLanguage() !== null;
  // The type is tested, not the truth of the value, so generation 0 may read.
  const canRead = enabled && Boolean(actor) && typeof generation === 'number';

  // A scope that the card leaves loses its pack; one that it was closed on keeps it.
  const previous = useRef(session);
  useEffect(() => {
    if (previous.current !== session) previous.current.forget();
    previous.current = session;
  }, [session]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page asks for a new read by `refreshVersion`.
  useEffect(() => {
    // A change of `refreshVersion` reads again without stopping the session, so the present map
    // stays confirmed meanwhile. The promise can be dropped because the read puts a failed request
    // into the store.
    if (canRead) void session.read(api);
  }, [session, api, canRead, refreshVersion]);
  // Runs on closing, on a new session and when `canRead` turns false. It leaves the pack in the
  // store, merely unconfirmed.
  useEffect(() => (canRead ? () => session.stop() : undefined), [session, canRead]);

  const { pack } = state;
  // A pack can outlive its confirmation, after its time ran out or after a failed read. It is then
  // still shown, with a notice.
  const isStale = pack !== null && !state.confirmed;
  return (
    <Card title={marketMapText(language, 'title')}>
      {(!isShopping || state.failed || isStale) && (
        <AutomaticRead onRead={() => session.read(api)} blocked={!canRead || state.loading} />
      )}
      {state.loading && !state.confirmed && <Notice text={marketMapText(language, 'loading')} />}
      {state.failed && <Notice text={marketMapText(language, 'error')} />}
      {state.unconfigured && <Notice text={marketMapText(language, 'unconfigured')} />}
      {api.publicLocationRead && (
        <DetailDisclosure title={publicLocationText(language, 'title')} identity={signature}>
          <PublicLocationReader
            market={market}
            scope={signature}
            enabled={canRead}
            language={language}
            read={api.publicLocationRead}
          />
        </DetailDisclosure>
      )}
      {isStale && <Notice text={marketMapText(language, 'stale')} />}
      {pack && (
        <>
          <MarketPlaces
            pack={pack}
            state={state}
            session={session}
            language={language}
            country={country}
            t={t}
            MapComponent={MapComponent}
          />
          {pack.content.nodes.length > 0 && (
            <MarketDirections
              content={pack.content}
              state={state}
              session={session}
              language={language}
              onGuide={() => session.guide(api)}
            />
          )}
          <Notice text={marketMapText(language, 'noEta')} />
          {pack.wire.attribution.length > 0 && (
            <OrvaText style={kitStyles.muted}>{pack.wire.attribution.join('\n')}</OrvaText>
          )}
        </>
      )}
    </Card>
  );
}
