/*
 * Holds the state and rules of the page where a person offers their phone, an address plate answer
 * and photos as a point's contact. A read joins the contact reply with the person's onboarding
 * record into `loaded`, and the choices are kept or reset depending on whether the revisions
 * behind them moved. The pure functions derive from that state what may be shown, captured or
 * submitted. Uploads and submissions go through the page's single write slot, and a successful one
 * is followed by a new read.
 */
import { z } from 'zod';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import {
  evidenceSchema,
  type PersonOnboarding,
  readPersonOnboarding,
} from '../../onboarding/records/person_onboarding';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { blockerCodes, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { createPointPage, IDLE, isBusy, type PointPageState } from '../point_page/point_page';
import type { PointPageProps } from '../seller_page';

const MOST_PHOTOS = 10;
const STALL_PHOTOS = ['MARKET_STALL', 'MARKET_APPROACH'];
const FRONT_PHOTOS = ['POINT_FACADE', 'POINT_ENTRY'];
const PLATE_PHOTO = 'POINT_ADDRESS';

const contactReply = z.object({
  point_revision: z.int(),
  physical_point_id: maybeText,
  market_kind: maybeText,
  blockers: blockerCodes,
  point_evidence: z.array(evidenceSchema).nullish(),
  contact: z
    .object({
      state: maybeText,
      current_revision: z.int(),
      data: z.object({
        use_personal_verified_phone: maybeFlag,
        address_plate_state: maybeText,
        evidence_ids: manyOf(z.string()),
      }),
    })
    .nullish(),
});

export type LoadedContact = z.infer<typeof contactReply> & { person: PersonOnboarding; subject: string };

export type ContactState = PointPageState & {
  loaded: LoadedContact | null;
  /** What is shown may be out of date, so nothing starts from it until the next read. */
  stale: boolean;
  /** Of the open camera. */
  purpose: string | null;
  reason: string;
  usesPhone: boolean;
  /**
   * Empty until an answer is chosen, which keeps `maySubmit` false.
   */
  plate: string;
  photos: string[];
};

export const isStall = ({ market_kind }: LoadedContact): boolean => market_kind === 'MARKET';

export const plateStates = (loaded: LoadedContact): string[] =>
  isStall(loaded) ? ['NOT_APPLICABLE_MARKET'] : ['PRESENT', 'ABSENT_REQUIRES_REVIEW'];

/**
 * A fixed point asks for two photos, and for a third, of the plate, once `plate` is 'PRESENT'. A
 * stall has its own two whatever the plate.
 */
export const photoPurposes = (loaded: LoadedContact, plate: string): string[] =>
  isStall(loaded) ? STALL_PHOTOS : [...FRONT_PHOTOS, ...(plate === 'PRESENT' ? [PLATE_PHOTO] : [])];

/**
 * The reply's own evidence wins even when it is an empty list; the person's evidence serves only
 * when the reply has none. A photo taken for an earlier point revision drops out.
 */
export const listedPhotos = (loaded: LoadedContact, businessId: string) =>
  (loaded.point_evidence ?? loaded.person.evidence).filter(
    ({ subject_id, subject_revision, business_id, purpose }) =>
      subject_id === loaded.subject &&
      subject_revision === loaded.point_revision &&
      business_id === businessId &&
      [...STALL_PHOTOS, ...FRONT_PHOTOS, PLATE_PHOTO].includes(purpose),
  );

/**
 * Only an explicit `false` lifts the demand, so a missing phone record still counts as asked and
 * then as not usable.
 */
export const isPhoneAsked = ({ person }: LoadedContact): boolean => person.phone?.required !== false;
export const isPhoneUsable = (loaded: LoadedContact): boolean =>
  !isPhoneAsked(loaded) || loaded.person.phone?.verified === true;

const mayWrite = (state: ContactState) =>
  !isBusy(state) && !state.stale && !state.unresolved && state.reason.trim() !== '';

export const mayCapture = (state: ContactState): boolean => mayWrite(state) && Boolean(state.loaded?.person.profile);

export function maySubmit(state: ContactState): boolean {
  const { loaded, usesPhone, plate, photos } = state;
  // `usesPhone` must be on even where no phone is asked, because `submit` sends that consent as a
  // fixed `true`.
  return loaded !== null && mayWrite(state) && usesPhone && plate !== '' && photos.length > 0 && isPhoneUsable(loaded);
}

/** What the person's choices were made for. */
const termsOf = (loaded: LoadedContact | null) =>
  loaded && [loaded.point_revision, loaded.contact?.current_revision, loaded.person.profile?.current_revision].join();

type Inputs = Pick<PointPageProps, 'api' | 'business' | 'point' | 'actor'>;

export function createPointContact({ api, business, point, actor }: Inputs) {
  const pointId = point.source_point_id || point.id;
  const store = createScreenStore<ContactState>({
    ...IDLE,
    loaded: null,
    stale: false,
    purpose: null,
    reason: '',
    usesPhone: false,
    plate: '',
    photos: [],
  });
  const { get, set } = store;

  const page = createPointPage(api, store, {
    async read(): Promise<LoadedContact> {
      const { data: reply } = contactReply.safeParse(await api.pointContact(business.id, pointId));
      // A reply of the wrong shape is handled as a failed read, so it leaves the last good
      // `loaded` in place and marks it stale.
      if (!reply) throw new Error('POINT_CONTACT_CURRENT_SCOPE_REQUIRED');
      const person = readPersonOnboarding(await api.personOnboarding(), actor);
      return { ...reply, person, subject: reply.physical_point_id || pointId };
    },
    onRead(loaded) {
      const saved = loaded.contact?.data;
      // Equal terms give `false`, which spreads to nothing and leaves the choices alone. With
      // neither contact nor profile, point revision 3 gives "3,," and revision 4 gives "4,,", so
      // the choices fall back to the saved ones or to blanks. The first read compares with null
      // and also takes the saved ones. The reason is left out, so typed text survives.
      const choices = termsOf(loaded) !== termsOf(get().loaded) && {
        usesPhone: saved?.use_personal_verified_phone === true,
        plate: saved?.address_plate_state ?? '',
        photos: saved?.evidence_ids ?? [],
      };
      set({ loaded, stale: false, ...choices });
    },
    onReadFailed: () => set({ stale: true }),
    // An open camera holds reads back, so the subject and revision a photo is taken for don't
    // change under it.
    holdsReads: () => get().purpose !== null,
  });

  // `page.load` runs here while the write still counts as running, so it only notes that a read is
  // owed; the page does that read once the write is over. A failed write skips this step.
  const send = (write: () => Promise<unknown>) => page.command(() => write().then(page.load));

  return {
    ...store,
    ...page,
    includePhoto(id: string, isOn: boolean): void {
      // Taking the id out first prevents duplicates when it is included twice. The cut drops the
      // newcomer, not an earlier choice.
      const others = get().photos.filter((one) => one !== id);
      set({ photos: isOn ? [...others, id].slice(0, MOST_PHOTOS) : others });
    },
    closeCamera(): void {
      set({ purpose: null });
      void page.catchUp();
    },
    async upload(photo: CameraPhotoPayload): Promise<void> {
      const { loaded, purpose, reason } = get();
      if (!loaded || !purpose) return;
      // The camera must be closed before the write, or it would still hold back the read that
      // follows. `closeCamera` isn't used because it could start an owed read ahead of the upload.
      set({ purpose: null });
      await send(() =>
        api.uploadPersonEvidence({
          profile_revision: loaded.person.profile?.current_revision,
          purpose,
          subject_id: loaded.subject,
          subject_revision: loaded.point_revision,
          business_id: business.id,
          sha256: photo.sha256,
          content_base64: photo.content_base64,
          content_type: 'image/jpeg',
          provenance: photo.capture_provenance,
          app_capture: photo.app_capture,
          reason,
        }),
      );
    },
    async submit(): Promise<void> {
      const { loaded, plate, photos, reason } = get();
      if (!loaded || !maySubmit(get())) return;
      // A point without a saved contact sends 0 as the expected revision.
      await send(() =>
        api.savePointContact(business.id, pointId, {
          expected_revision: loaded.contact?.current_revision ?? 0,
          point_revision: loaded.point_revision,
          use_personal_verified_phone: true,
          address_plate_state: plate,
          evidence_ids: photos,
          reason,
        }),
      );
    },
  };
}

export type PointContact = ReturnType<typeof createPointContact>;
