import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { AppLanguage } from '../../localisation/languages';
import { Modal } from '../../platform/tap_guard';
import { buyerAuthText } from '../../sign_in/buyer_auth_text';
import { buyerText } from '../../sign_in/buyer_text';
import { kitStyles } from '../../visual_kit/shop/kit_styles';
import { BuyerShoppingContext } from '../../visual_kit/shop/looks';
import { OrvaIcon } from '../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../visual_kit/shop/orva_text';
import { Button } from '../ui_kit/controls/button';
import { IconButton } from '../ui_kit/controls/icon_button';

const BRAND = 'ORVA Kelvo';
const STEPS = [
  ['store', 'find', 'findHint'],
  ['shopping-basket', 'choose', 'chooseHint'],
  ['package', 'receive', 'receiveHint'],
] as const;

type Props = { visible: boolean; language: AppLanguage; onBrowse: () => void; onRegister: () => void };

export function BuyerInformationWindow({ visible, language, onBrowse, onRegister }: Props) {
  return (
    <Modal visible={visible} aria-label={BRAND} animationType="fade" onRequestClose={onBrowse}>
      <BuyerShoppingContext value={language}>
        <SafeAreaView style={[kitStyles.page, styles.window]}>
          <View style={styles.row}>
            <OrvaText role="heading" style={[kitStyles.heading, styles.text]}>
              {BRAND}
            </OrvaText>
            <IconButton icon="x" label={buyerText(language, 'browse')} onPress={onBrowse} />
          </View>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
            <OrvaText role="heading" style={kitStyles.title}>
              {buyerAuthText(language, 'shoppingTitle')}
            </OrvaText>
            {STEPS.map(([icon, title, hint]) => (
              <View key={icon} style={styles.row}>
                <OrvaIcon name={icon} size={28} />
                <View style={styles.text}>
                  <OrvaText style={kitStyles.heading}>{buyerAuthText(language, title)}</OrvaText>
                  <OrvaText style={kitStyles.muted}>{buyerAuthText(language, hint)}</OrvaText>
                </View>
              </View>
            ))}
          </ScrollView>
          <Button presentation="primary" title={buyerAuthText(language, 'profile')} onPress={onRegister} />
        </SafeAreaView>
      </BuyerShoppingContext>
    </Modal>
  );
}

const styles = StyleSheet.create({
  window: { padding: 20 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  text: { flex: 1 },
  body: { gap: 24, paddingVertical: 24 },
});
