import { useNavigation } from '@react-navigation/native';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { PassengerRouteName } from '../navigation/routes';
import { OrvaBackgroundLayer } from '../visual_kit/background_layer';
import { orvaTheme } from '../visual_kit/theme';
import { routeTitles } from './route_titles';

/** Stands for a route whose screen isn't built yet. */
export function RouteTitle({ route }: { route: PassengerRouteName }) {
  const navigation = useNavigation();
  return (
    <View style={styles.screen}>
      <OrvaBackgroundLayer />
      <Text style={styles.title} accessibilityRole="header">
        {routeTitles[route]}
      </Text>
      {navigation.canGoBack() && (
        <Pressable onPress={navigation.goBack} style={styles.back} accessibilityRole="button" accessibilityLabel="←">
          <Text style={styles.arrow}>←</Text>
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
  title: { color: orvaTheme.text, fontSize: 24, fontWeight: '800', textAlign: 'center' },
  back: { marginTop: 24, minWidth: 56, minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  arrow: { color: orvaTheme.accent, fontSize: 24 },
});
