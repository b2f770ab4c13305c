/*
 * Renders one row of a section list: an icon, a title and an optional subtitle. With `onPress` the
 * row becomes a button with a chevron and a rule beneath it; without it the same content stands in
 * a plain view.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';

type Props = {
  icon: OrvaIconName;
  title: string;
  subtitle?: string | null;
  onPress?: () => unknown;
  /** Stands under the words. */
  children?: ReactNode;
};

/** Without `onPress` it only informs. */
export function SectionRow({ icon, title, subtitle, onPress, children }: Props) {
  const content = (
    <>
      <View style={styles.icon}>
        <OrvaIcon name={icon} size={22} />
      </View>
      <View style={businessStyles.filling}>
        <OrvaText style={[businessStyles.choiceText, styles.title]}>{title}</OrvaText>
        {subtitle ? <OrvaText style={businessStyles.label}>{subtitle}</OrvaText> : null}
      </View>
    </>
  );
  // This path returns before `children` is used, so children appear only in a row that can be
  // pressed.
  if (!onPress) return <View style={styles.row}>{content}</View>;
  // The children stand outside the `Pressable`, so a control among them doesn't trigger the row's
  // own press. `onPress` is called without the press event.
  return (
    <View style={styles.ruled}>
      <Pressable role="button" aria-label={title} onPress={() => onPress()} style={styles.row}>
        {content}
        <OrvaIcon name="chevron-right" size={20} />
      </Pressable>
      {children && <View style={styles.below}>{children}</View>}
    </View>
  );
}

/**
 * `below` moves up by 8 into the row's bottom padding of 10, which leaves 2 of it.
 */
const styles = StyleSheet.create({
  row: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10 },
  ruled: { borderBottomWidth: 1, borderColor: orvaColors.border },
  icon: { ...businessStyles.icon, borderRadius: 12, backgroundColor: orvaColors.soft },
  title: { fontWeight: '600' },
  below: { marginTop: -8, marginLeft: 56, paddingBottom: 8 },
});
