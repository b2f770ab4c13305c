/*
 * Shows the one thing that a seller has to do before there are products: create a business, get a
 * place at a market, or choose a point. `firstStep` picks the step from the state, and the table
 * below turns it into a heading, a help text and a button. Outside the business look, or without a
 * step, nothing is shown.
 */
import { StyleSheet, View } from 'react-native';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Button } from '../../../ui_kit/controls/button';
import { businessPageTitle } from '../../../ui_kit/copy/business/business_page_copy';
import { businessRefinementText } from '../../../ui_kit/copy/business/business_review_copy';
import { businessStyles } from '../../../ui_kit/looks/business/business_styles';
import { BusinessOptionsAction } from '../../../ui_kit/looks/business_page/business_options';
import { isHeld, useSeller, useSellerState } from '../seller_context';
import { firstStep, gatesOf, readOf, type SellerTab } from '../store/seller_state';

export function FirstStepPanel() {
  const { workspace, language, t } = useSeller();
  const step = useSellerState(firstStep);
  const { placeState } = useSellerState(readOf);
  const disabled = useSellerState(isHeld);
  const { placeRequests } = useSellerState(gatesOf);
  if (!workspace.hasBusinessLook || !step) return null;
  const text = (key: Parameters<typeof businessRefinementText>[1]) => businessRefinementText(language, key);
  const opens = (title: string, tab: SellerTab) => (
    <Button title={title} disabled={disabled} onPress={() => workspace.sellerTab(tab)} />
  );
  // All entries are built at each render and `step` picks one. For 'place', SUBMITTED gives its
  // own heading with 'placeAskedHelp', REJECTED its heading without help, and no state 'noPoint'
  // with 'noPointHelp'. Without the right to place requests the action is false, which React
  // renders as nothing.
  const [heading, help, action] = {
    business: [t('kelvo.empty'), null, opens(t('kelvo.createBusiness'), 'businessForm')],
    place: [
      placeState ? t(`kelvo.place.state.${placeState}`) : text('noPoint'),
      placeState === 'REJECTED' ? null : text(placeState ? 'placeAskedHelp' : 'noPointHelp'),
      placeRequests && opens(businessPageTitle(language, 'marketPlace'), 'marketPlace'),
    ],
    point: [
      text('choosePoint'),
      text('choosePointHelp'),
      <BusinessOptionsAction key="point" title={text('choosePointAction')} disabled={disabled} />,
    ],
  }[step];
  return (
    <View style={styles.panel}>
      <OrvaIcon name="store" size={40} />
      <OrvaText role="heading" style={[businessStyles.heading, styles.centred]}>
        {heading}
      </OrvaText>
      {help && <OrvaText style={[businessStyles.notice, styles.centred]}>{help}</OrvaText>}
      {action}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { alignItems: 'center', gap: 8, paddingVertical: 32 },
  centred: { textAlign: 'center' },
});
