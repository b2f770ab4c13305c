/*
 * Draws the one-page application from the store of an ApplicationPage and passes presses and typed
 * text back to it. Until the projection is read, neither form nor review is shown. After that the
 * form stands as long as the chosen market has no application under review, and a review card
 * takes its place once it has. The camera lies beside both and opens when the page sets a purpose.
 */
import { useLayoutEffect, useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { onboardingTranslate } from '../../ui_kit/copy/onboarding_copy';
import { Frame } from '../../ui_kit/frame/frame';
import { ScrollToRefusal } from '../../ui_kit/frame/frame_scroll';
import { PrimaryButton } from '../../ui_kit/looks/business_page/business_frame';
import { buyerFormText } from '../panels/profile_copy';
import { PORTRAIT } from '../records/evidence_purposes';
import type { RoleApplication } from '../records/person_onboarding';
import { applicationState } from '../records/role_form';
import { WorkPersonHeader } from '../roles/work_person_views';
import { applicationText } from './application_copy';
import {
  applicationFor,
  hasPhoto,
  isUnderReview,
  isWrongBirthDate,
  marketTitle,
  PHOTO_PURPOSES,
  submissionOf,
} from './application_form';
import { ApplicationPage, type ApplicationState, STORAGE_FAILED } from './application_page';

type Texts = { language: AppLanguage; t: Translate };
type Props = Texts & { owner: KelvoOwner; session: KelvoSessionState; identity: string; onBack: () => void };

/**
 * Empty when there is no reason; callers then show a general text or nothing.
 */
const reviewReason = (application: RoleApplication | undefined) => textOf(fieldsOf(application?.data).review_reason);

/** A market shopper applies on one page. Another identity needs another key. */
export function SimpleKelvoBoyApplication({ owner, session, identity, language, t: plain, onBack }: Props) {
  // Memoised so that `t` stays the same function until the language or the given translator
  // changes.
  const t = useMemo(() => onboardingTranslate(language, plain), [language, plain]);
  // Made once per mount. A new session reaches it through follow, but a new owner or identity
  // would not, hence the need for another key.
  const [page] = useState(() => new ApplicationPage(owner, session));
  const state = useStore(page.store);
  const { verdict } = useStore(owner.api.openWrite);
  // A layout effect ends first: the last draft is stored before the session leaves the runtime.
  useLayoutEffect(() => page.open(), [page]);
  // Must stand after the effect that opens the page, because effects run in order and follow loads
  // nothing on a page that isn't open. It runs again for each new session object.
  useLayoutEffect(() => page.follow(session), [page, session]);

  const { projection, form, busy, pending } = state;
  const enabled = session.active && session.actor !== null;
  // An active session without an actor shows its error if it has one; without an error the frame
  // is drawn as inactive.
  const sessionError = session.active ? session.error : null;
  const application = applicationFor(projection, form.market_id);
  // A rejected application keeps the form open, with the reviewer's reason above it, so that it
  // can be corrected and sent again.
  const showsForm = projection !== null && !isUnderReview(application);
  // Decides both the submit button and the notice on what is missing. page.submit doesn't rely on
  // it and checks the store's form itself.
  const isReady = submissionOf(projection, form, state.markets) !== null;
  // The page's own error goes before the session's. readBlocked follows `dirty`, matching load,
  // which does nothing over unsent edits. reconcile and abandon can be passed bare because they
  // are arrow fields, while submit and load are methods and need a wrapper to keep `this`.
  // PORTRAIT only fills the camera's purpose while it is hidden.
  return (
    <Frame
      t={t}
      title={applicationText(language, 'title')}
      header={
        <WorkPersonHeader
          language={language}
          mode="ZEMRA"
          status={application && applicationState(application, t)}
          onBack={onBack}
        />
      }
      footer={
        showsForm && (
          <PrimaryButton
            title={applicationText(language, 'submit')}
            disabled={!isReady || busy || pending || !enabled}
            onPress={() => page.submit()}
          />
        )
      }
      inactive={!enabled && !sessionError}
      busy={busy}
      error={state.error ?? sessionError}
      pending={pending}
      readIdentity={identity}
      watchProtocol={owner.watchProtocol}
      readBlocked={state.dirty}
      onRefresh={() => page.load()}
      onReconcile={page.reconcile}
      onAbandon={page.abandon}
      verdict={verdict}
    >
      <ScrollToRefusal count={state.refusals} />
      {state.error === STORAGE_FAILED && <Notice text={buyerFormText(language, 'storage')} />}
      {application && !showsForm && <Review application={application} language={language} t={t} onBack={onBack} />}
      {showsForm && (
        <>
          {application?.state === 'REJECTED' && <Notice text={reviewReason(application) || t('och.state.REJECTED')} />}
          <Form page={page} state={state} language={language} />
          {!isReady && (
            <Notice
              text={isWrongBirthDate(form) ? buyerFormText(language, 'birth') : applicationText(language, 'incomplete')}
            />
          )}
        </>
      )}
      <CameraCapture
        visible={enabled && state.cameraPurpose !== null}
        purpose={state.cameraPurpose ?? PORTRAIT}
        t={t}
        onCancel={() => page.set({ cameraPurpose: null })}
        onCapture={(photo) => page.keepPhoto(photo)}
      />
    </Frame>
  );
}

/**
 * Rendered only for SUBMITTED and APPROVED. The one way on from here is back; to apply again for
 * this market, its application must first leave both states.
 */
function Review({ application, language, t, onBack }: Texts & { application: RoleApplication; onBack: () => void }) {
  // Null for SUBMITTED, which makes title and notice fall back to the under-review texts. Once
  // approved, both show the state itself.
  const decided = application.state === 'APPROVED' ? applicationState(application, t) : null;
  const reason = reviewReason(application);
  return (
    <Card title={decided ?? applicationText(language, 'underReview')}>
      <Notice text={decided ?? applicationText(language, 'reviewNotice')} />
      {reason ? <Notice text={reason} /> : null}
      <Button title={t('kelvo.back')} secondary onPress={onBack} />
    </Card>
  );
}

/**
 * Keeps no text of its own: each keystroke goes to page.edit and returns through the store. The
 * text fields aren't disabled during a press, but the page ignores what is typed then.
 */
function Form({ page, state, language }: { page: ApplicationPage; state: ApplicationState; language: AppLanguage }) {
  const { projection, form, busy, pending } = state;
  // Limits the keys to those of the table, including the photo purposes used as titles below.
  const text = (key: Parameters<typeof applicationText>[1]) => applicationText(language, key);
  const hasPhotos = projection !== null && PHOTO_PURPOSES.some((purpose) => hasPhoto(projection, form, purpose));
  // Each of the three names serves as profile field, text key and argument of page.edit, so
  // another field has to be added in all three places. A photo button only sets the purpose, which
  // opens the camera. It stays usable once a photo is there, and a new photo replaces the one
  // taken before for that purpose. More markets can be loaded while a write is pending, though
  // choosing one is off until it settles.
  return (
    <>
      {hasPhotos && <Notice text={text('photosGo')} />}
      {(['full_name', 'phone', 'birth_date'] as const).map((name) => (
        <Field key={name} title={text(name)} value={form.profile[name]} onChange={(typed) => page.edit(name, typed)} />
      ))}
      <CompactSelect
        title={text('market')}
        placeholder={text('chooseMarket')}
        value={form.market_id}
        options={state.markets.map((market) => ({ value: market.id, label: marketTitle(market, language) }))}
        enabled={!busy && !pending}
        onChange={(id) => page.chooseMarket(id)}
        style={styles.select}
      />
      {state.hasMoreMarkets && (
        <Button title={text('moreMarkets')} secondary disabled={busy} onPress={() => page.moreMarkets()} />
      )}
      {PHOTO_PURPOSES.map((purpose) => (
        <Button
          key={purpose}
          title={
            projection && hasPhoto(projection, form, purpose)
              ? `${text(purpose)} · ${text('photoAdded')}`
              : text(purpose)
          }
          secondary
          disabled={busy || pending}
          onPress={() => page.set({ cameraPurpose: purpose })}
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create({ select: { marginVertical: 10, paddingHorizontal: 14 } });
