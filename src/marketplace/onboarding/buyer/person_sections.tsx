import { Image, StyleSheet } from 'react-native';
import { deviceLocales } from '../../../platform/locale';
import { buyerText } from '../../../sign_in/buyer_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { orderDate } from '../../ui_kit/format/order_presentation';
import { CountryPicker } from '../choosers/country_picker';
import { isReady } from '../page/onboarding_state';
import { issue, showEvidence } from '../page/profile_writes';
import { Emblem } from './emblem';
import { profileText } from './profile_copy';
import type { ProfileView } from './profile_view';

export const PORTRAIT = 'WORKING_PORTRAIT';

function FormCountry({
  page,
  state,
  language,
  field,
  title,
}: ProfileView & { field: 'person_country_code' | 'phone_country_code'; title: string }) {
  return (
    <CountryPicker
      title={title}
      countries={state.countries}
      value={state.form[field]}
      language={language}
      onChange={(code) => page.edit(field, code)}
    />
  );
}

function PhoneField({ page, state, t }: ProfileView) {
  return <Field title={t('och.phone')} value={state.form.phone} onChange={(text) => page.edit('phone', text)} />;
}

export function PersonalSection(view: ProfileView) {
  const { page, state, t, language } = view;
  const { form } = state;
  const isNew = !state.projection?.profile;
  return (
    <>
      <Field title={t('och.fullName')} value={form.full_name} onChange={(text) => page.edit('full_name', text)} />
      <FormCountry {...view} field="person_country_code" title={t('och.country')} />
      {isNew && <PhoneField {...view} />}
      {isNew && form.phone_country_code !== form.person_country_code && (
        <FormCountry {...view} field="phone_country_code" title={t('och.phoneCountry')} />
      )}
      <Field
        title={buyerText(language, 'birth')}
        value={form.birth_date}
        onChange={(text) => page.edit('birth_date', text)}
      />
    </>
  );
}

export function ContactSection(view: ProfileView) {
  return (
    <>
      <PhoneField {...view} />
      <FormCountry {...view} field="phone_country_code" title={view.t('och.phoneCountry')} />
      {view.state.projection?.phone?.required !== false && <PhoneCheck {...view} />}
    </>
  );
}

function PhoneCheck({ page, state, t, language }: ProfileView) {
  const { projection, challenge } = state;
  const bySms = projection?.real_phone_channel === 'SMS_PROVIDER';
  const phone = projection?.phone;
  return (
    <>
      {!bySms && <Notice text={t('och.channel')} />}
      <Notice text={t(`och.phoneState.${phone?.state || 'UNKNOWN'}`)} />
      {phone?.valid_until ? (
        <Value title={t('och.validUntil')} value={orderDate(phone.valid_until, language, deviceLocales.timeZone())} />
      ) : null}
      {challenge && (
        <>
          <Button title={t('och.sendCode')} secondary disabled={!isReady(state)} onPress={() => issue(page)} />
          <Notice text={t(bySms ? 'och.codeSms' : 'och.codePrivate')} />
          <Value title={t('och.deadline')} value={orderDate(challenge.deadline, language, deviceLocales.timeZone())} />
          <Field title={t('och.code')} number secret value={state.code} onChange={(code) => page.set({ code })} />
        </>
      )}
    </>
  );
}

export function PhotoSection({ page, state, t, language }: ProfileView) {
  const portraits = state.projection?.evidence.filter(({ purpose }) => purpose === PORTRAIT) ?? [];
  return (
    <>
      {portraits.length === 0 && <Emblem icon="user-round" heading={profileText(language, 'noPhoto')} />}
      <Notice text={buyerText(language, 'photoHelp')} />
      {portraits.length > 0 && <Notice text={t('och.pendingReview')} />}
      {portraits.map(({ id, decision, reason, valid_until }) => (
        <Card key={id} title={buyerText(language, 'photo')}>
          <Notice text={t(decision ? `och.state.${decision}` : 'och.pendingReview')} />
          {reason ? <Notice text={reason} /> : null}
          {valid_until ? (
            <Value title={t('och.validUntil')} value={orderDate(valid_until, language, deviceLocales.timeZone())} />
          ) : null}
          <Button title={t('och.photoPreview')} secondary onPress={() => showEvidence(page, id)} />
        </Card>
      ))}
      {state.preview ? (
        <Image
          accessible
          accessibilityLabel={t('och.photoPreview')}
          source={{ uri: state.preview }}
          resizeMode="contain"
          style={styles.preview}
        />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({ preview: { width: '100%', height: 160 } });
