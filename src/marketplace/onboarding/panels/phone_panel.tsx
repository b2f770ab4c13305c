import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { codeText } from '../../ui_kit/format/status_text';
import { isReady } from '../page/onboarding_state';
import { confirmPhone, issue, mayConfirmPhone } from '../page/profile_writes';
import { Instant } from './instant';
import { PersonPanel } from './person_panel';
import type { ProfileView } from './profile_view';

/** A buyer asks for the first code and confirms it in the footer. */
export function PhonePanel({ page, state, t, language }: ProfileView) {
  const { projection, challenge } = state;
  const phone = projection?.phone;
  if (phone?.required === false) return null;
  const bySms = projection?.real_phone_channel === 'SMS_PROVIDER';
  const { isBuyer } = page;
  return (
    <PersonPanel title={t('och.phoneVerification')}>
      {!bySms && <Notice text={t('och.channel')} />}
      <Notice text={codeText(t, 'och.phoneState.', phone?.state, 'och.phoneState.UNKNOWN')} />
      <Instant title={t('och.validUntil')} at={phone?.valid_until} language={language} />
      {(challenge !== null || !isBuyer) && (
        <Button title={t('och.sendCode')} secondary={isBuyer} disabled={!isReady(state)} onPress={() => issue(page)} />
      )}
      {challenge && (
        <>
          <Notice text={t(bySms ? 'och.codeSms' : 'och.codePrivate')} />
          <Instant title={t('och.deadline')} at={challenge.deadline} language={language} />
          <Field
            title={t('och.code')}
            number
            secret
            value={state.code}
            // Nobody sees a blank that was copied along with the hidden digits.
            onChange={(code) => page.set({ code: code.replace(/[^0-9]/g, '') })}
          />
          {!isBuyer && (
            <Button
              title={t('och.confirmCode')}
              disabled={!mayConfirmPhone(state)}
              onPress={() => confirmPhone(page)}
            />
          )}
        </>
      )}
    </PersonPanel>
  );
}
