import { StyleSheet, View } from 'react-native';
import { uuidv4 } from '../../../core_api/core_client';
import { Button, type ButtonProps } from '../../ui_kit/controls/button';
import { isBusy, isReady, isWriteBarred } from '../page/onboarding_state';
import { confirmPhone, issue, requestCapture, retryBuyerProfileSave, saveProfile } from '../page/profile_writes';
import { validPhoneCode } from '../records/person_onboarding';
import { MOST_ADDRESSES, newAddress } from '../records/saved_address';
import { PORTRAIT } from './person_sections';
import { buyerFormText } from './profile_copy';
import type { ProfileView } from './profile_view';

export type BuyerLocation = { country_code: string; city_id: string | null };

type Props = ProfileView & { buyerLocation?: BuyerLocation | null };

function addAddress({ page, buyerLocation }: Props): void {
  const { saved_addresses, person_country_code } = page.get().form;
  if (page.get().editedAddress !== null) return;
  const address = newAddress(
    uuidv4(),
    buyerLocation?.country_code || person_country_code,
    buyerLocation?.city_id ?? '',
  );
  page.edit('saved_addresses', [...saved_addresses, address]);
  page.set({ editedAddress: address.id });
}

function sectionAction(props: Props): ButtonProps | null {
  const { page, state, t, language } = props;
  const { unresolved, projection, dirty } = state;
  const save = (text: 'save' | 'start' | 'saveAddress') => ({
    title: buyerFormText(language, text),
    disabled: isWriteBarred(state),
    onPress: () => saveProfile(page),
  });
  if (unresolved) {
    const isWaiting = unresolved.mode === 'waiting';
    return {
      title: buyerFormText(language, isWaiting ? 'checkingSave' : 'retrySave'),
      disabled: isWaiting || isBusy(state),
      onPress: () => retryBuyerProfileSave(page),
    };
  }
  switch (state.section) {
    case 'personal':
      return save(projection?.profile ? 'save' : 'start');
    case 'contact':
      if (projection?.phone?.required === false || dirty) return save('save');
      return state.challenge
        ? {
            title: t('och.confirmCode'),
            disabled: !isReady(state) || !validPhoneCode(state.code),
            onPress: () => confirmPhone(page),
          }
        : { title: t('och.sendCode'), disabled: !isReady(state), onPress: () => issue(page) };
    case 'addresses':
      if (state.editedAddress !== null || dirty) return save('saveAddress');
      return {
        title: t('och.addAddress'),
        disabled: isWriteBarred(state) || state.form.saved_addresses.length >= MOST_ADDRESSES,
        onPress: () => addAddress(props),
      };
    case 'photo':
      return { title: t('och.capture'), disabled: !isReady(state), onPress: () => requestCapture(page, PORTRAIT) };
    default:
      return null;
  }
}

/** The one action of the open section. */
export function ProfileFooter(props: Props) {
  const action = sectionAction(props);
  return (
    action && (
      <View style={styles.strip}>
        <Button presentation="primary" {...action} />
      </View>
    )
  );
}

const styles = StyleSheet.create({ strip: { paddingHorizontal: 16, paddingVertical: 10 } });
