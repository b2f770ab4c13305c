/*
 * Asks the person to choose a point when a business is chosen but no point is, with a button for
 * the business options. It shows only in the business look and on the 'seller' tab, and disappears
 * as soon as the store holds a point.
 */
import { StyleSheet, View } from 'react-native';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessRefinementText } from '../../../ui_kit/copy/business/business_review_copy';
import { b } from '../../../ui_kit/looks/business/business_styles';
import { BusinessOptionsAction } from '../../../ui_kit/looks/business_page/business_options';
import { isHeld, useSeller, useSellerState } from '../seller_context';

export function ChoosePointPanel() {
  const { workspace, language } = useSeller();
  const isNeeded = useSellerState(({ business, point, tab }) => business !== null && !point && tab === 'seller');
  const disabled = useSellerState(isHeld);
  // Must stay below the hooks, which React needs to be called in the same order at every render,
  // even when nothing is shown.
  if (!workspace.hasBusinessLook || !isNeeded) return null;
  return (
    <View style={styles.panel}>
      <OrvaIcon name="store" size={40} />
      <OrvaText role="heading" style={[b.heading, styles.centred]}>
        {businessRefinementText(language, 'choosePoint')}
      </OrvaText>
      <OrvaText style={[b.notice, styles.centred]}>{businessRefinementText(language, 'choosePointHelp')}</OrvaText>
      <BusinessOptionsAction title={businessRefinementText(language, 'choosePointAction')} disabled={disabled} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { alignItems: 'center', gap: 8, paddingVertical: 32 },
  centred: { textAlign: 'center' },
});
