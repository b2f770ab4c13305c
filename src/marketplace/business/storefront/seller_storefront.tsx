/*
 * Draws a seller's listings for one place, as a list or as an open editor, and ties the page's
 * store to React. useEditorPage makes the store once per mount and turns prop changes into calls
 * on it, such as pausing, running a scan or reading again. The component below it subscribes to a
 * few fields, hands the page down through a context and tells the host about the open editor and
 * the title. The scope key doubles as the React key, so a change in it discards the store with its
 * state.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useScreenValue } from '../../../toolkit/screen/screen_context';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { venueName } from '../../discovery/places/commerce_search';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { businessCopy } from '../../ui_kit/copy/business_copy';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { displayName, type TradingPoint } from '../business_records';
import { type BusinessPageProps, useLeaveGuard } from '../seller_page';
import { closeEditor, type EditorPage, start } from './store/listing_editor';
import { linkScan, type ScanSession } from './store/scan_session';
import { runScan } from './store/scan_setup';
import { type PlaceInputs, placeOf } from './store/storefront_place';
import { presentationTitle, type StorefrontPage } from './store/storefront_state';
import { createStorefront } from './store/storefront_store';
import { ListingEditor } from './view/listing_editor_view';
import { OfferCard } from './view/offer_card';
import { OfferList } from './view/offer_list';
import { PageNotices } from './view/page_notices';
import { StorefrontCard } from './view/storefront_card';
import { StorefrontContext } from './view/storefront_context';

export type StorefrontProps = Pick<
  BusinessPageProps,
  'api' | 'actor' | 'enabled' | 't' | 'language' | 'registerLeaveGuard'
> &
  PlaceInputs & {
    registerEditor?: BusinessPageProps['registerEditor'];
    refreshVersion?: number;
    initialCreate?: boolean;
    /** Whether the page's main button takes the frame's place for one. */
    primaryActive?: boolean;
    scan?: ScanSession;
    onInitialPlace?: (point: TradingPoint) => void;
    onPresentationTitle?: (key: StorefrontPage) => void;
  };

/** The listings of one place. Another person, place or grant gets a new page, with nothing of the old one. */
export function SellerStorefront(props: StorefrontProps) {
  const { actor, business, point, draftMarket, grantScope } = props;
  // JSON.stringify writes null for an undefined entry of an array, so the ids keep their positions
  // and a point can't give the same key as a draft market with an equal id.
  const scopeKey = JSON.stringify([actor, business.id, point?.source_point_id, point?.id, draftMarket?.id, grantScope]);
  return <Storefront key={scopeKey} scopeKey={scopeKey} {...props} />;
}

function useEditorPage(props: StorefrontProps): EditorPage {
  // The store outlives the render that made it, so its callbacks read the props through this ref.
  // Captured directly, the language and the scan would stay those of the first render.
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const [page] = useState(() => {
    const { api, scan } = props;
    const store = createStorefront(api, placeOf(props), () => latest.current.language, !scan);
    // Whether the page has a scan link is settled at mount. A later session is picked up through
    // the ref, and the first one stands in if the host stops passing any.
    return { ...store, scan: scan ? linkScan(store, () => latest.current.scan ?? scan) : null };
  });
  // React runs effects in the order they are written, so the page is opened before the scan or
  // create effect below starts work on it.
  useEffect(() => page.open(), [page]);

  const { scan, initialCreate, refreshVersion, enabled } = props;
  // A layout effect runs ahead of the ordinary effects of the same commit, so a page that mounts
  // disabled is paused before it is opened.
  useLayoutEffect(() => (enabled ? undefined : page.pause()), [page, enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another session.
  useEffect(() => (page.scan ? runScan(page, page.scan) : undefined), [page, scan?.key]);
  useEffect(() => {
    // A page with a scan is left out because runScan calls start itself.
    if (initialCreate && !page.scan) void start(page);
  }, [page, initialCreate]);
  // Holds the last version acted on. Mounted at 3, the page ignores a drop to 0 and a return to 3,
  // and reads again at 4.
  const readVersion = useRef(refreshVersion);
  useEffect(() => {
    // Between two reads of the host the version is 0.
    if (!refreshVersion || refreshVersion === readVersion.current) return;
    readVersion.current = refreshVersion;
    void page.wake();
  }, [page, refreshVersion]);
  return page;
}

function Storefront({ scopeKey, ...props }: StorefrontProps & { scopeKey: string }) {
  const { business, point, draftMarket, scan, initialCreate, primaryActive = true, language, t } = props;
  const hasBusinessLook = useBusinessVisual() !== null;
  const page = useEditorPage(props);
  const { accessLost, editorOpen, offer, title } = useScreenValue(page, (state) => ({
    accessLost: state.accessLost,
    editorOpen: state.editorOpen,
    offer: state.offer,
    title: presentationTitle(state, hasBusinessLook),
  }));
  useLeaveGuard(props.registerLeaveGuard, page.mayLeave);
  const { registerEditor } = props;
  // The host holds a closing function just while the editor is open. The cleanup hands it null, so
  // it can't close an editor that has already gone.
  useEffect(() => {
    if (!registerEditor || !editorOpen) return;
    registerEditor(() => closeEditor(page));
    return () => registerEditor(null);
  }, [registerEditor, editorOpen, page]);
  // An effect event calls the newest callback without being a dependency, so a host that passes a
  // new function on each render isn't told the same title again.
  const tell = useEffectEvent((key: StorefrontPage) => props.onPresentationTitle?.(key));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the host keeps a title for one tab, and `initialCreate` follows the tab.
  useEffect(() => tell(title), [title, initialCreate]);

  const placeLabel = draftMarket ? venueName(draftMarket, language) : displayName(point, language, t);
  const context = useMemo(
    () => ({ page, scopeKey, placeLabel, scan, hasBusinessLook, primaryActive, language, t }),
    [page, scopeKey, placeLabel, scan, hasBusinessLook, primaryActive, language, t],
  );
  return (
    <StorefrontContext value={context}>
      <AutomaticRead onRead={page.wake} />
      {accessLost ? (
        <Card>
          <Notice text={businessCopy(language, 'accessChanged')} />
        </Card>
      ) : (
        <>
          <PageNotices />
          {editorOpen ? <ListingEditor /> : <OfferList />}
          {offer && <OfferCard offer={offer} onInitialPlace={props.onInitialPlace} />}
          {!editorOpen && <StorefrontCard sellerName={business.name} refreshVersion={props.refreshVersion} />}
        </>
      )}
    </StorefrontContext>
  );
}
