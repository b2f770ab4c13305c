import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import { orvaTheme } from '../visual_kit/theme';

export function ScreenLoading() {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.loading}>
      <ActivityIndicator color={orvaTheme.accent} aria-label={t('menu.loading')} />
    </View>
  );
}

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
