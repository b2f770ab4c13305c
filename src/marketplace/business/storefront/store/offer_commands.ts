/*
 * Builds the actions a seller can take on a saved offer, from confirming facts and changing status
 * to photos and binding a place. They run through page.command, which gets a request and a
 * follow-up, in most cases a fresh read of the offer. Writes carry the revision of the offer the
 * commands were built with, so they must be built again once the offer has been reread. Opening
 * the camera stands apart, since it may have to save the listing first.
 */
import { phoneCrypto } from '../../../../platform/crypto';
import { files } from '../../../../platform/files';
import { photoLibrary } from '../../../../platform/photo_library';
import { base64Text, type CameraPhotoPayload, LARGEST_PHOTO_BYTES } from '../../../ui_kit/camera/photo_payload';
import { rows } from '../../../ui_kit/format/reads';
import { pointRecord, type TradingPoint } from '../../business_records';
import { listingFacts } from '../listing_draft';
import { historyRow, isListed, type SellerOffer } from '../offer_records';
import { closeEditor, type EditorPage, idOfReply, save } from './listing_editor';
import { type Place, tradingPointId } from './storefront_place';
import { isDisabled, knowsWhatIsListed } from './storefront_state';

const MOST_POINTS = 100;
const STATUSES = ['PUBLISHED', 'PAUSED', 'ARCHIVED', 'UNPUBLISHED'] as const;

/**
 * An assisted place gets no statuses at all. Without a trading point those that isListed accepts
 * drop out, so a listing can't be offered for publication before it has a place.
 */
export const offeredStatuses = ({ assisted, pointId }: Place) =>
  STATUSES.filter((status) => !assisted && (pointId !== null || !isListed({ status })));

export const bound = (offer: SellerOffer) => ({
  expected_revision: offer.current_revision,
  reason: 'SELLER_EXPLICIT_CURRENT_LISTING',
});

/** Saves first where that is needed: a photo belongs to a saved offer. */
export async function openPhoto(page: EditorPage): Promise<void> {
  const state = page.get();
  if (isDisabled(state) || !page.place.canPhoto || !knowsWhatIsListed(state)) return;
  // save gives null when the listing isn't fully saved, and the camera then stays closed.
  const id = state.dirty || !state.offer ? await save(page) : state.offer.id;
  if (id && !page.get().accessLost) page.set({ cameraOpen: true });
}

async function pickedPhoto(): Promise<{ content_base64: string; sha256: string } | null> {
  if (!(await photoLibrary.requestPermission())) throw new Error('SUPPLEMENTAL_MEDIA_PERMISSION_REQUIRED');
  const photo = await photoLibrary.pickImage({ quality: 0.5 });
  if (!photo) return null;
  if (photo.mimeType !== 'image/jpeg' && photo.mimeType !== 'image/png') throw new Error('OFFER_IMAGE_INVALID');
  // Asks for one byte more than the limit: a file that is too large shows itself by that extra
  // byte, without being read in full.
  const bytes = await files.readBytes(photo.uri, { position: 0, length: LARGEST_PHOTO_BYTES + 1 });
  if (bytes.length === 0) throw new Error('OFFER_IMAGE_INVALID');
  if (bytes.length > LARGEST_PHOTO_BYTES) throw new Error('OFFER_IMAGE_TOO_LARGE');
  return { content_base64: base64Text(bytes), sha256: await phoneCrypto.sha256(bytes) };
}

/** Each names the revision of the offer as it was drawn. */
export function offerCommands(page: EditorPage, offer: SellerOffer) {
  const { api, place, command, set } = page;
  const ids = [place.businessId, offer.id] as const;
  const binding = bound(offer);
  const reread = () => page.detail(offer.id);
  const change = (write: () => Promise<unknown>) => command(write, reread);
  // The facts are spread last. confirm names one dimension, and confirmArrival adds its flag to
  // the batch dimension.
  const confirm = (facts: object) =>
    change(() => api.freshness(...ids, { ...binding, evidence: 'SELLER_CONFIRMATION', ...facts }));

  return {
    confirm: (dimension: string) => confirm({ dimension }),
    confirmArrival: () => confirm({ dimension: 'BATCH', confirm_new_arrival: true }),
    resubmit: () => change(() => api.resubmitOffer(...ids, binding)),
    duplicate: () =>
      command(
        () => api.duplicateOffer(...ids, binding),
        (copy) => page.detail(idOfReply(copy)),
      ),
    setStatus: (status: (typeof STATUSES)[number]) =>
      command(
        () => api.offerState(...ids, { ...binding, status }),
        () => reread().then(() => page.load()),
      ),
    history: () =>
      command(
        () => api.sellerOfferHistory(...ids),
        (reply) => set({ history: historyRow.array().parse(rows(reply)) }),
        true,
      ),

    /** Rejects, so that the camera stays open on its failure. */
    async sendPrimaryPhoto(photo: CameraPhotoPayload): Promise<void> {
      // change reports failure by its result rather than by throwing, so the result has to be
      // turned into an error for the camera.
      const isSent = await change(() => api.primaryPhoto(...ids, { ...binding, ...photo }));
      if (!isSent) throw new Error('PHOTO_RESULT_RECONCILIATION_REQUIRED');
      set({ cameraOpen: false });
    },
    supplemental() {
      const isOpen = page.liveness();
      async function upload() {
        const photo = await pickedPhoto();
        // The picker can stay open for long, so the page is checked again before anything is sent.
        // A cancelled pick or a closed page gives a falsy result, which skips the reread, while a
        // finished upload gives true whatever the server replied.
        return photo && isOpen() && api.supplementalPhoto(...ids, { ...binding, ...photo }).then(() => true);
      }
      return command(upload, (isSent) => isSent && reread());
    },
    removePhoto(id: string) {
      const supplemental_photo_ids = offer.data.supplemental_photo_ids.filter((other) => other !== id);
      // The spread order counts: binding replaces the reason from the listing facts, and the
      // shortened photo list comes last. The facts come from the draft as it stands, so unsaved
      // edits are sent along with the removal.
      return change(() =>
        api.updateOffer(...ids, { ...listingFacts(page.get().draft), ...binding, supplemental_photo_ids }),
      );
    },

    places: () =>
      command(
        () => api.points(place.businessId),
        (reply) => {
          const points = pointRecord.array().parse(rows(reply));
          // The limit is checked on the whole reply, before the filter by market: 101 points fail
          // even if just one is in this market.
          if (points.length > MOST_POINTS) throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
          set({ places: points.filter(({ market_id }) => market_id === place.marketId) });
        },
        true,
      ),
    // onBound waits until the editor is closed and the list has loaded, so the host changes place
    // after the page has settled.
    bindPlace: (point: TradingPoint, onBound?: (point: TradingPoint) => void) =>
      command(
        () => api.bindInitialOfferPlace(...ids, { ...binding, trading_point_id: tradingPointId(point) }),
        () => closeEditor(page).then(() => onBound?.(point)),
      ),
  };
}
