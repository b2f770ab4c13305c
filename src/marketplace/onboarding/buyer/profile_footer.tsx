import { StyleSheet, View } from 'react-native';
import { serverNow } from '../../../core_api/server_clock';
import { useCommerceRegion } from '../../../localisation/commerce_region';
import { showAlert } from '../../../platform/dialogs';
import { Button } from '../../ui_kit/controls/button';
import type { ButtonProps } from '../../ui_kit/looks/control_props';
import { addAddress } from '../page/address_edits';
import { requestCapture } from '../page/evidence_writes';
import { isReady, isWriteBarred, needsPersonSave } from '../page/onboarding_state';
import { confirmPhone, issue, mayConfirmPhone, saveProfile } from '../page/profile_writes';
import { buyerFormText } from '../panels/profile_copy';
import type { ProfileView } from '../panels/profile_view';
import { resaveAction } from '../panels/resave_action';
import { PORTRAIT } from '../records/evidence_purposes';
import { isPhoneProved } from '../records/person_onboarding';
import { addressLine, type BuyerLocation, MOST_ADDRESSES, type SavedAddress } from '../records/saved_address';

type Props = ProfileView & {
  buyerLocation?: BuyerLocation | null;
  /** Does what the header's back button does. */
  onBack: () => void;
};

/** A courier goes to the pin, whatever street is written beside it. */
function saveAddresses({ page, t, language }: ProfileView): Promise<void> {
  const askAboutPins = (addresses: SavedAddress[]) =>
    showAlert(t('och.mapConfirmed'), addresses.map(addressLine).join('\n'), [
      { text: t('kelvo.cancel'), style: 'cancel' },
      { text: buyerFormText(language, 'saveAddress'), onPress: () => page.afterRead(() => saveProfile(page)) },
    ]);
  return saveProfile(page, { askAboutPins });
}

function sectionAction(props: Props, shopCountry: string | null): ButtonProps | null {
  const { page, state, t, language } = props;
  const { projection, dirty } = state;
  const save = (text: 'save' | 'start' | 'saveAddress' = projection?.profile ? 'save' : 'start') => ({
    title: buyerFormText(language, text),
    disabled: isWriteBarred(state),
    onPress: () => saveProfile(page),
  });
  const resave = resaveAction(props);
  if (resave) return resave;
  switch (state.section) {
    case 'personal':
      return save();
    case 'contact':
      if (projection?.phone?.required === false || needsPersonSave(state)) return save();
      if (isPhoneProved(projection, serverNow())) {
        return { title: buyerFormText(language, 'start'), onPress: props.onBack };
      }
      return state.challenge
        ? {
            title: t('och.confirmCode'),
            disabled: !mayConfirmPhone(state),
            onPress: () => confirmPhone(page),
          }
        : { title: t('och.sendCode'), disabled: !isReady(state), onPress: () => issue(page) };
    case 'addresses':
      if (state.editedAddress !== null || dirty) return { ...save('saveAddress'), onPress: () => saveAddresses(props) };
      return {
        title: t('och.addAddress'),
        disabled: isWriteBarred(state) || state.form.saved_addresses.length >= MOST_ADDRESSES,
        onPress: () => page.get().editedAddress === null && addAddress(page, props.buyerLocation, shopCountry),
      };
    case 'photo':
      if (needsPersonSave(state)) return save();
      return { title: t('och.capture'), disabled: !isReady(state), onPress: () => requestCapture(page, PORTRAIT) };
    default:
      return null;
  }
}

/** The one action of the open section. */
export function ProfileFooter(props: Props) {
  const action = sectionAction(props, useCommerceRegion().country);
  return (
    action && (
      <View style={styles.strip}>
        <Button presentation="primary" {...action} />
      </View>
    )
  );
}

const styles = StyleSheet.create({ strip: { paddingHorizontal: 16, paddingVertical: 10 } });
