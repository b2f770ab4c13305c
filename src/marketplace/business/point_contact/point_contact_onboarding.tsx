/*
 * Draws the contact page and ties its store to the life of the screen. The component creates one
 * page, opens and loads it while `enabled`, and renders from the store's state; presses go back
 * through the page's methods, whose changes cause the next render. The form appears after the
 * first successful read and stays through later failures, since `loaded` is kept. Choosing a photo
 * purpose opens the camera, and the captured photo goes straight to `upload`.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { useStore } from 'zustand';
import { useProtocolChanges } from '../../runtime/wake/protocol_changes';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { onboardingTranslate } from '../../ui_kit/copy/onboarding_copy';
import { codeText } from '../../ui_kit/format/status_text';
import { Failure } from '../../ui_kit/frame/error_card';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { isBusy, shownFailure, usePointPage } from '../point_page/point_page';
import { UnknownResult } from '../point_page/unknown_result';
import type { PointPageProps } from '../seller_page';
import {
  type ContactState,
  createPointContact,
  isPhoneAsked,
  isPhoneUsable,
  isStall,
  type LoadedContact,
  listedPhotos,
  mayCapture,
  maySubmit,
  type PointContact,
  photoPurposes,
  plateStates,
} from './point_contact';

type FormProps = { page: PointContact; state: ContactState; loaded: LoadedContact; businessId: string; t: Translate };

/**
 * The reason is locked only during a write, because a read never replaces it. The toggles and
 * plate buttons are also disabled during a read, which may reset those choices when the terms have
 * changed. The button conditions come from the same functions that guard the page's state, so a
 * rule changed there changes the form too.
 */
function ContactForm({ page, state, loaded, businessId, t }: FormProps) {
  const { contact, person } = loaded;
  // Covers reading as well as writing.
  const busy = isBusy(state);
  return (
    <>
      <Value
        title={t('och.pointContact')}
        value={contact?.state ? codeText(t, 'och.state.', contact.state) : t('och.notSubmitted')}
      />
      {isPhoneAsked(loaded) && (
        <>
          <Value
            title={t('och.phoneVerification')}
            value={codeText(t, 'och.phoneState.', person.phone?.state, 'och.phoneState.UNKNOWN')}
          />
          {person.real_phone_channel !== 'SMS_PROVIDER' && <Notice text={t('och.channel')} />}
        </>
      )}
      <FieldsLocked value={state.writing}>
        <Field title={t('och.reason')} value={state.reason} onChange={(reason) => page.set({ reason })} />
      </FieldsLocked>
      <Toggle
        title={t(isPhoneAsked(loaded) ? 'och.usePersonalPhone' : 'och.usePersonalContact')}
        value={state.usesPhone}
        disabled={busy || !isPhoneUsable(loaded)}
        onChange={(usesPhone) => page.set({ usesPhone })}
      />
      <Card title={t('och.addressPlate')}>
        {plateStates(loaded).map((plate) => (
          <Button
            key={plate}
            title={t(`och.plate.${plate}`)}
            checked={plate === state.plate}
            disabled={busy}
            onPress={() => page.set({ plate })}
          />
        ))}
      </Card>
      <Notice text={t(isStall(loaded) ? 'och.marketPhotos' : 'och.fixedPhotos')} />
      {photoPurposes(loaded, state.plate).map((purpose) => (
        <Button
          key={purpose}
          secondary
          title={t(`och.evidence.${purpose}`)}
          disabled={!mayCapture(state)}
          onPress={() => page.set({ purpose })}
        />
      ))}
      {listedPhotos(loaded, businessId).map(({ id, purpose, decision }) => (
        <Card key={id} title={codeText(t, 'och.evidence.', purpose, 'och.evidence')}>
          <Value
            title={t('och.evidence')}
            value={decision ? codeText(t, 'och.state.', decision) : t('och.pendingReview')}
          />
          <Toggle
            title={t('och.includeEvidence')}
            value={state.photos.includes(id)}
            disabled={busy}
            onChange={(isOn) => page.includePhoto(id, isOn)}
          />
        </Card>
      ))}
      <Button title={t('och.submit')} disabled={!maySubmit(state)} onPress={page.submit} />
    </>
  );
}

/** Offers the person's verified phone as the point's contact, with photos of the place. */
export function PointContactOnboarding(props: PointPageProps & { watchProtocol?: ProtocolWatch }) {
  const { business, point, enabled, refreshVersion, language, watchProtocol } = props;
  const t = onboardingTranslate(language, props.t);
  // The initializer runs once per mount, so the page keeps the api, business, point and actor it
  // was first given. Showing another point needs a new mount, for instance through a different
  // `key`.
  const [page] = useState(() => createPointContact(props));
  const state = useStore(page.store);
  const { loaded, purpose } = state;
  // A failed press takes precedence over a failed read, so a read's failure shows only when no
  // press failure is left.
  const failure = shownFailure(state);
  // Opening has to come before loading, as `load` does nothing on a closed page; the hook runs its
  // effects in that order.
  usePointPage(page, enabled, refreshVersion);
  // One ref serves two places: the failure area above the form, or the unknown result below it
  // while a write is unresolved. Exactly one of the two views holds it at a time, so the view
  // revealed is the one that explains the last refusal.
  const outcome = useRevealed(state.refusals);
  // The last callback marks the state stale, which blocks capture and submission until a read
  // succeeds.
  useProtocolChanges(watchProtocol, point.id, enabled, page.load, () => page.set({ stale: true }));
  useEffect(() => {
    // Turning the page off closes the camera, because a purpose left set would hold back the read
    // when the page is enabled again. That read, if it succeeds, also clears `stale`.
    if (!enabled) page.set({ purpose: null, stale: true });
  }, [page, enabled]);
  // While a write is unresolved the failure card gets no read action; the way out is the unknown
  // result under the form. The camera is mounted only while a purpose is set, so both cancelling
  // and capturing remove it.
  return (
    <Card title={t('och.pointContact')}>
      <Notice text={t('och.pointContactHelp')} />
      {isBusy(state) && <Notice text={t('kelvo.loading')} />}
      <View ref={state.unresolved ? null : outcome} collapsable={false}>
        {failure ? (
          <Failure error={failure} language={language} t={t} onRead={state.unresolved ? undefined : page.readAgain} />
        ) : (
          <Blockers values={loaded?.blockers} t={t} />
        )}
      </View>
      {loaded && (
        <>
          <ContactForm page={page} state={state} loaded={loaded} businessId={business.id} t={t} />
          <View ref={state.unresolved ? outcome : null} collapsable={false}>
            <UnknownResult api={props.api} page={page} state={state} language={language} t={t} />
          </View>
        </>
      )}
      {purpose ? (
        <CameraCapture visible={enabled} purpose={purpose} t={t} onCancel={page.closeCamera} onCapture={page.upload} />
      ) : null}
    </Card>
  );
}
