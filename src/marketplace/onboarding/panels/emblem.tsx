import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

type Props = { icon: ComponentProps<typeof OrvaIcon>['name']; heading: string; text?: string };

/** A round picture over a heading. */
export function Emblem({ icon, heading, text }: Props) {
  return (
    <View style={styles.block}>
      <View style={styles.round}>
        <OrvaIcon name={icon} size={32} />
      </View>
      <OrvaText role="heading" style={[kitStyles.heading, styles.centred]}>
        {heading}
      </OrvaText>
      {text ? <OrvaText style={[kitStyles.muted, styles.centred]}>{text}</OrvaText> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 4, paddingVertical: 16 },
  round: {
    width: 72,
    height: 72,
    marginBottom: 6,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: orvaColors.soft,
  },
  centred: { textAlign: 'center' },
});
