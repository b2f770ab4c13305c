/*
 * Runs the storefront store, its editor and its commands against a local service that is started
 * anew for each test. `open` builds the page under test, while `colleague` calls the service
 * directly, to change an offer behind the page's back or to see what was really stored. `meet`
 * makes chosen requests fail or lose their reply. Since `page` is set only by `open`, the helpers
 * that read it work only after that call.
 */
import '../../../../test_kit/marketplace_edition';
import { createHash } from 'node:crypto';
import { waitFor } from '@testing-library/react-native';
import { BAHOR, businesses } from '../../../../../local_service/marketplace/business/businesses';
import { productPicture } from '../../../../../local_service/marketplace/goods/pictures';
import { PRODUCTS } from '../../../../../local_service/marketplace/goods/products';
import { workbenchPersonId } from '../../../../../local_service/marketplace/ground/workbench_people';
import type { LocalService } from '../../../../../local_service/server';
import { setAccessToken } from '../../../../core_api/core_client';
import { simulatedPhone } from '../../../../platform/browser_phone/phone.web';
import { workbenchPerson } from '../../../../test_kit/seller';
import { startTestService } from '../../../../test_kit/service';
import { customerKelvo } from '../../../runtime/owner';
import { photoPayload } from '../../../ui_kit/camera/photo_payload';
import { pointRecord } from '../../business_records';
import type { SellerOffer } from '../offer_records';
import {
  afterSettling,
  discard,
  type EditorPage,
  edit,
  reconcileScan,
  save,
  selectProduct,
  start,
} from './listing_editor';
import { offerCommands } from './offer_commands';
import { linkScan, type ScanSession } from './scan_session';
import { runScan } from './scan_setup';
import { placeOf } from './storefront_place';
import { isWaiting } from './storefront_state';
import { createStorefront } from './storefront_store';

const OFFERS = `/businesses/${BAHOR.id}/offers`;
const PEARS = PRODUCTS[5] as (typeof PRODUCTS)[number];

let service: LocalService;
let colleague: Awaited<ReturnType<typeof workbenchPerson>>;
let page: EditorPage;
let stops: Array<() => unknown>;

const idle = () => waitFor(() => expect(isWaiting(page.get())).toBe(false));
const opened = () => page.get().offer as SellerOffer;
const commands = () => offerCommands(page, opened());
const meet = (match: string, what: object) => service.world.switches.add({ match, ...what });
/**
 * Asks the service and not the page, so a listing created twice shows up here even if the page
 * knows of one.
 */
const drafts = async () =>
  (await colleague.call(`${OFFERS}?trading_point_id=${BAHOR.pointIds[0]}&status=UNPUBLISHED`)).body;

async function open(session?: ScanSession) {
  const owner = customerKelvo();
  const point = pointRecord.parse((await colleague.call(`/businesses/${BAHOR.id}/trading-points`)).body[0]);
  const place = placeOf({ business: { id: BAHOR.id, country_code: 'TJ' }, point });
  // With a session the store starts with `scanReady` false, so the `idle` below also waits until
  // the scan has been set up.
  const store = createStorefront(owner.api, place, () => 'en', !session);
  page = { ...store, scan: session ? linkScan(store, () => session) : null };
  stops.push(page.open());
  if (page.scan) stops.push(runScan(page, page.scan));
  await idle();
}

async function openFirst() {
  await open();
  await page.command(() => page.detail(page.get().offers?.[0]?.id ?? ''));
}

async function typeNew() {
  await open();
  await start(page);
  selectProduct(page, page.get().products?.[0] as never);
  edit(page, { title: 'Orchard apples', unit_price: '13.50' });
}

function colleagueSaves(unit_price: string) {
  // The revision comes from the page's own copy, so the service accepts this write, and from then
  // on the page's revision is out of date.
  const { id, data, current_revision: expected_revision } = opened();
  return colleague.call(
    `${OFFERS}/${id}`,
    { ...data, listing: { title: 'Theirs' }, unit_price, expected_revision },
    'PUT',
  );
}

beforeEach(async () => {
  service = await startTestService();
  colleague = await workbenchPerson(service, 'owner');
  setAccessToken(colleague.token);
  const owner = customerKelvo();
  owner.runtime.enter({ actor: workbenchPersonId('owner'), authGeneration: owner.authGeneration(), context: 'SELLER' });
  stops = [];
});
afterEach(async () => {
  // Pages stop first: one still open could go on reading after the logout or against a closed
  // service.
  for (const stop of stops) stop();
  await customerKelvo().runtime.logout();
  await service.close();
});

test('buyers find a listing only while it is published, and it is published only with its photo', async () => {
  const found = async () => (await colleague.call(`/offers?city_id=${BAHOR.venue.town.cityId}&q=orchard`)).body.items;
  await typeNew();
  await save(page);
  // Saved but without a photo, the draft is complete enough to store and still can't be published.
  expect(await commands().setStatus('PUBLISHED')).toBe(false);
  expect(page.get().error).toBe('FRESHNESS_PHOTO_STALE');
  expect(await found()).toEqual([]);

  const photo = productPicture(PEARS);
  const digest = createHash('sha256').update(photo).digest('hex');
  await commands().sendPrimaryPhoto(photoPayload(photo.toString('base64'), digest, '', 'CURRENT_APP_CAMERA'));
  await commands().setStatus('PUBLISHED');
  expect(await found()).toMatchObject([
    { unit_price: '13.50', orderable: true, revision: opened().published_revision },
  ]);
  await commands().setStatus('PAUSED');
  // Pausing keeps the listing in the search but takes no orders, whereas archiving below removes
  // it from the results.
  expect(await found()).toMatchObject([{ status: 'PAUSED', orderable: false }]);
  await commands().setStatus('ARCHIVED');
  expect(await found()).toEqual([]);
});

test("a wake neither takes typed text nor lets it overwrite a colleague's newer price", async () => {
  await openFirst();
  await colleagueSaves('99');
  // Not awaited on purpose: the list request is already under way when the edit makes the page
  // dirty. That raises the store's turn, so the reply with 99 is dropped. The second wake doesn't
  // even read, because the page is still dirty.
  const reading = page.wake();
  edit(page, { unit_price: '5' });
  await reading;
  await page.wake();
  expect(page.get().draft.unit_price).toBe('5');
  expect(await page.mayLeave()).toBe(false);

  // The save carries the revision from before the colleague's write, so the service refuses it and
  // the typed price stays. Only discarding ends the work on the page, which lets the owed read run
  // and bring in 99.
  expect(await save(page)).toBeNull();
  expect(page.get().error).toBe('kelvo_revision_conflict');
  discard(page);
  await waitFor(() => expect(page.get().draft.unit_price).toBe('99'));
});

test('why a press was refused outlives the read that it had put off; why a read failed goes with the next', async () => {
  await openFirst();
  meet(`POST /api/kelvo${OFFERS}/*/state`, { refuse: { status: 422, body: { detail: 'OFFER_TERMS_REQUIRED' } } });
  const refused = commands().setStatus('PAUSED');
  meet(`GET /api/kelvo${OFFERS}`, { refuse: { status: 503 } });
  // The command is still in flight, so this wake only notes that a read is owed. It runs after the
  // refusal has been told, and its own failure goes to `readError` without touching `error`.
  void page.wake();
  await refused;
  // The first round sees the failed read, the second the successful one that its wake started; the
  // refusal of the press has to be there both times.
  for (const readError of [expect.any(String), null]) {
    await waitFor(() => expect(page.get()).toMatchObject({ error: 'OFFER_TERMS_REQUIRED', readError }));
    void page.wake();
  }
  // The last wake may still be reading. Such a read isn't counted as busy, so the command starts
  // all the same and clears the old error first.
  await commands().setStatus('PAUSED');
  expect(page.get().error).toBeNull();
});

test('a wake waits for an open camera', async () => {
  await openFirst();
  // An open camera counts as work in progress, so the wake below leaves its read owed, and closing
  // the camera sets it off.
  page.set({ cameraOpen: true });
  await colleagueSaves('99');
  await page.wake();
  expect(page.get().draft.unit_price).not.toBe('99');
  page.set({ cameraOpen: false });
  await waitFor(() => expect(page.get().draft.unit_price).toBe('99'));
});

test('a listing that was created but not read back is not created again', async () => {
  await typeNew();
  // The create itself succeeds and only reading the new offer is refused. The single draft at 14
  // in the end shows that the later saves changed that offer instead of creating a second one.
  meet(`GET /api/kelvo${OFFERS}/*`, { refuse: { status: 404 } });
  expect(await save(page)).toBeNull();
  edit(page, { unit_price: '14' });
  expect(await save(page)).toBeNull();
  expect(page.get().draft.unit_price).toBe('14');
  await save(page);
  expect(await drafts()).toMatchObject([{ data: { unit_price: '14' } }]);
});

test('a lost reply stops writing, but not reading, discarding or leaving, until the wait is closed', async () => {
  await typeNew();
  // The service carries out the create but its answer gets lost, which is why the listing turns up
  // in the list read further down.
  meet(`POST /api/kelvo${OFFERS}`, { dropReply: true });
  await save(page);
  expect(page.get()).toMatchObject({ unresolved: true, error: null });
  discard(page);
  expect(await page.mayLeave()).toBe(true);
  await page.load();
  expect(page.get().offers?.[0]?.data.listing?.title).toBe('Orchard apples');
  const write = jest.fn();
  // Without the third argument the runner returns before it calls the work. The call after it
  // passes true and does run, so its failure is told even while the first result is unknown.
  await page.command(write);
  expect(write).not.toHaveBeenCalled();
  await page.command(() => Promise.reject(new Error('Network Error')), undefined, true);
  expect(page.get().error).toBe('KELVO_CONNECTION_RECONCILE_REQUIRED');

  // Reading back the original result isn't supported here, so the wait stays until it is given up
  // explicitly. Only then can `afterSettling` look at what became of the write.
  await expect(reconcileScan(page)).rejects.toThrow('KELVO_ORIGINAL_READBACK_UNSUPPORTED_PENDING_PRESERVED');
  await page.api.abandonUnsettledOriginal();
  await afterSettling(page, undefined);
  expect(page.get().unresolved).toBe(false);
  expect(await drafts()).toHaveLength(1);
});

/**
 * Hands on the answer of `afterSettling`, which a later test needs: false there means that the
 * fate of the write could not be read.
 */
async function closeWait() {
  await expect(reconcileScan(page)).rejects.toThrow();
  await page.api.abandonUnsettledOriginal();
  return afterSettling(page, undefined);
}

const CREATE = `POST /api/kelvo${OFFERS}`;
/**
 * A new draft is missing from a list that shows published offers only, so finding it again can't
 * depend on the list in view.
 */
async function typeNewAmongPublished() {
  await typeNew();
  await page.load({ statusFilter: 'PUBLISHED' });
}

// Each row names the case, the request whose reply is lost, the way to the form and what is typed.
// The title with a blank at its end checks that such a difference doesn't keep the stored listing
// from being recognised.
test.each([
  ['new', CREATE, typeNew, { unit_price: '14.5' }],
  ['changed', `PUT /api/kelvo${OFFERS}/*`, openFirst, { unit_price: '14.5' }],
  ['new, with a blank at its end,', CREATE, typeNew, { unit_price: '14.5', title: 'Orchard apples ' }],
  ['new, on a filtered list,', CREATE, typeNewAmongPublished, { unit_price: '14.5' }],
])(
  'a %s listing that had arrived without an answer is saved once its wait is closed',
  async (_, match, begin, typed) => {
    await begin();
    edit(page, typed);
    meet(match, { dropReply: true });
    await save(page);
    await closeWait();
    expect(page.get()).toMatchObject({ dirty: false, offer: { data: { unit_price: '14.5' } } });
  },
);

// The number is an index into the page's products: 0 takes the product of the older draft again, 1
// a different one.
test.each([
  ['an older one like it', 0],
  ['another product', 1],
])('a new listing that never arrived stays typed: %s does not pass for it', async (_, product) => {
  await typeNew();
  await save(page);
  await page.load({ statusFilter: 'PUBLISHED' });
  // For another product the known ids are emptied, so the older draft can be told apart only by
  // its content. In the other case title, price and product are all equal, and only its known id
  // shows that it is older.
  if (product) page.knownIds.clear();
  await start(page);
  selectProduct(page, page.get().products?.[product] as never);
  edit(page, { title: 'Orchard apples', unit_price: '13.50' });
  // Unlike a dropped reply, nothing is stored here, but the page can't tell the two apart. The two
  // drafts at the end are the older one and the one that the repeated save creates.
  meet(CREATE, { refuse: { status: 503 } });
  await save(page);
  await closeWait();
  expect(page.get()).toMatchObject({ dirty: true, offer: null, draft: { title: 'Orchard apples' } });
  expect(await save(page)).not.toBeNull();
  expect(await drafts()).toHaveLength(2);
});

test('an older draft does not pass for a new listing that was refused', async () => {
  await typeNew();
  await save(page);
  await start(page);
  // It stands on a later page of the list.
  page.knownIds.clear();
  selectProduct(page, page.get().products?.[0] as never);
  edit(page, { title: 'Orchard apples', unit_price: '13.50' });
  // A 422 is a clear answer, so there is no wait to close and nothing to look for. The next save
  // has to create a listing rather than take over the older draft, which has the same product and
  // title.
  meet(CREATE, { refuse: { status: 422, body: { detail: 'OFFER_LIMIT' } } });
  await save(page);
  edit(page, { unit_price: '15' });
  expect(await save(page)).not.toBeNull();
  expect(await drafts()).toHaveLength(2);
});

test('what became of a new listing is looked for before it is sent again, if it could not be read before', async () => {
  await typeNew();
  meet(CREATE, { dropReply: true });
  await save(page);
  // Three failures keep the list unreadable for the whole of `closeWait`. Clearing the switches
  // afterwards makes sure that none is left over for the saves below.
  meet(`GET /api/kelvo${OFFERS}`, { refuse: { status: 503 }, times: 3 });
  expect(await closeWait()).toBe(false);
  service.world.switches.clear();
  edit(page, { unit_price: '14' });
  // This save finds the listing that had arrived and leaves the new price typed but unsent; the
  // next one sends 14 as a change. One draft at 14 remains, not one at 13.50 beside it.
  await save(page);
  expect(page.get()).toMatchObject({ dirty: true, draft: { unit_price: '14' } });
  await save(page);
  expect(await drafts()).toMatchObject([{ data: { unit_price: '14' } }]);
});

test('leaving the app during an automatic read keeps the open product, which is read again at the return', async () => {
  await openFirst();
  const { id } = opened();
  const { runtime } = customerKelvo();
  // Holding the list request lets the pause fall in the middle of a read, which would otherwise
  // depend on timing.
  const list = service.world.switches.hold({ match: `GET /api/kelvo${OFFERS}` });
  const reading = page.wake();
  await list.arrived;
  runtime.foreground(false);
  const resume = page.pause();
  list.release();
  await reading;
  // The runtime refuses this read while the app is in the background. During a pause that must not
  // be taken for lost rights, or the open product would be cleared.
  await page.load();
  expect(page.get()).toMatchObject({ accessLost: false, offer: { id } });
  await colleagueSaves('99');
  // The runtime has to be in the foreground before `resume`, because resuming starts the owed read
  // at once.
  runtime.foreground(true);
  resume();
  await waitFor(() => expect(page.get().draft.unit_price).toBe('99'));
});

test('a refusal of access empties the page until a list is read again', async () => {
  await openFirst();
  edit(page, { unit_price: '5' });
  meet(`PUT /api/kelvo${OFFERS}/*`, { refuse: { status: 403 } });
  await save(page);
  expect(page.get()).toMatchObject({ accessLost: true, offers: null, offer: null, draft: { unit_price: '' } });
  // The loss of access also emptied the editor and its dirty mark, so the wake may read, and a
  // list that arrives lifts the block.
  await page.wake();
  expect(page.get().accessLost).toBe(false);
});

test("a list with another point's row is refused whole", async () => {
  await open();
  const { offers } = page.get();
  // The row is valid in every other respect; only its trading point differs. The offers from
  // before must stay, since nothing of a foreign reply may be shown.
  jest.spyOn(page.api, 'sellerOffers').mockResolvedValue([{ ...offers?.[0], trading_point_id: BAHOR.pointIds[1] }]);
  await page.load();
  expect(page.get()).toMatchObject({ offers, readError: expect.any(String) });
});

// The limit is 2 × 1024 × 1024 = 2,097,152 bytes: exactly that much is uploaded, one byte more is
// not. The last row is far below it and fails by its type alone.
test.each([
  ['image/png', 2_097_152, 1],
  ['image/png', 2_097_153, 0],
  ['image/webp', 10, 0],
])('a picked %s of %i bytes makes %i uploads', async (type, size, uploads) => {
  await openFirst();
  const upload = jest.spyOn(page.api, 'supplementalPhoto');
  simulatedPhone.camera.setNext({ type, bytes: new Uint8Array(size).fill(200) });
  await commands().supplemental();
  expect(upload).toHaveBeenCalledTimes(uploads);
  expect(opened().data.supplemental_photo_ids).toHaveLength(uploads);
});

test('a scan session hears of the create before it is sent, and checks no foreign write', async () => {
  const onDraft = jest.fn().mockResolvedValue(undefined);
  await open({ key: 'scan', productId: PEARS.id, initial: { draft: { unit_price: '18' } }, onDraft });
  expect(page.get()).toMatchObject({ dirty: true, products: [{ id: PEARS.id }], draft: { title: 'Pears' } });
  // The first save fails in the session's callback, and the empty list of drafts proves that
  // nothing had been sent by then. The second save gets through and tells the session the offer's
  // id.
  onDraft.mockRejectedValueOnce(new Error('disk full'));
  await save(page);
  expect(await drafts()).toEqual([]);
  const id = await save(page);
  expect(onDraft).toHaveBeenCalledWith(expect.objectContaining({ offer_id: id }), true);

  const check = (end: string) => () => page.scan?.requireOwnIntent({ method: 'POST', path: OFFERS + end } as never);
  expect(check(`/${id}/supplemental-photo`)).not.toThrow();
  // The path lies under the same business but names another offer, so belonging to the business
  // isn't enough.
  expect(check('/another/state')).toThrow('SCANNED_OFFER_ORIGINAL_RESULT_REQUIRED');
});

// These calls go straight to the service, so they show that it keeps the limits itself, whatever
// `canEditListing` says on the page. The helper holds `offers_manage`, yet the grant narrows it:
// copying a draft is allowed, changing an offer's state is not.
test('the service lets a temporary helper edit only what the grant names, and a preparer nothing', async () => {
  await openFirst();
  const scope = { mode: 'ASSISTED_ONBOARDING', actions: ['CATALOG_DRAFT'] };
  const personId = workbenchPersonId('newcomer');
  businesses(service.world).addMember({ businessId: BAHOR.id, personId, permissions: ['offers_manage'], scope });
  const body = { expected_revision: opened().current_revision, status: 'PAUSED' };
  const status = async (name: 'newcomer' | 'preparer', action: string) =>
    (await (await workbenchPerson(service, name)).call(`${OFFERS}/${opened().id}/${action}`, body)).status;
  expect([
    await status('newcomer', 'state'),
    await status('newcomer', 'duplicate'),
    await status('preparer', 'duplicate'),
  ]).toEqual([403, 200, 403]);
});
