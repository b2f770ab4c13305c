import { StyleSheet, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { IconButton } from '../../ui_kit/controls/icon_button';

export function ProfileHeader({ title, backLabel, onBack }: { title: string; backLabel: string; onBack: () => void }) {
  return (
    <View style={styles.header}>
      <IconButton icon="arrow-left" label={backLabel} onPress={onBack} />
      <OrvaText role="heading" numberOfLines={2} style={[s.heading, styles.title]}>
        {title}
      </OrvaText>
    </View>
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 8 },
  title: { flex: 1, fontWeight: '700' },
});
