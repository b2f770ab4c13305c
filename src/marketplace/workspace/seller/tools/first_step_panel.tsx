import { StyleSheet, View } from 'react-native';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Button } from '../../../ui_kit/controls/button';
import { businessRefinementText } from '../../../ui_kit/copy/business/business_review_copy';
import { b } from '../../../ui_kit/looks/business/business_styles';
import { BusinessOptionsAction } from '../../../ui_kit/looks/business_page/business_options';
import { isHeld, useSeller, useSellerState } from '../seller_context';
import { readOf, type SellerState } from '../store/seller_state';

/** What a seller has to do before there are products to show. */
function firstStep(state: SellerState): 'choose' | 'create' | null {
  if (state.tab !== 'seller' || state.point) return null;
  const { businesses, memberships = [] } = readOf(state);
  if (state.business || businesses?.length) return 'choose';
  // Whoever is invited into a business sees the invitation here.
  return businesses && !memberships.some(({ status }) => status === 'INVITED') ? 'create' : null;
}

export function FirstStepPanel() {
  const { workspace, language, t } = useSeller();
  const step = useSellerState(firstStep);
  const disabled = useSellerState(isHeld);
  if (!workspace.hasBusinessLook || !step) return null;
  const isNew = step === 'create';
  return (
    <View style={styles.panel}>
      <OrvaIcon name="store" size={40} />
      <OrvaText role="heading" style={[b.heading, styles.centred]}>
        {isNew ? t('kelvo.empty') : businessRefinementText(language, 'choosePoint')}
      </OrvaText>
      {isNew ? (
        <Button
          title={t('kelvo.createBusiness')}
          disabled={disabled}
          onPress={() => workspace.sellerTab('businessForm')}
        />
      ) : (
        <>
          <OrvaText style={[b.notice, styles.centred]}>{businessRefinementText(language, 'choosePointHelp')}</OrvaText>
          <BusinessOptionsAction title={businessRefinementText(language, 'choosePointAction')} disabled={disabled} />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { alignItems: 'center', gap: 8, paddingVertical: 32 },
  centred: { textAlign: 'center' },
});
