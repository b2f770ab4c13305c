/*
 * Draws a plain page for one route: its title, any detail lines, and a link to each other route of
 * the title table. A tapped link dispatches a navigation action that carries just the route's
 * name, so the target opens without params from here. A route without a title shows its name
 * instead, and empty details are dropped before drawing.
 */
import { useNavigation } from '@react-navigation/native';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { PassengerRouteName } from '../navigation/routes';
import { OrvaBackgroundLayer } from '../visual_kit/background_layer';
import { orvaTheme } from '../visual_kit/theme';
import { routeTitles } from './route_titles';

/**
 * The keys of the title table decide which links appear and in what order. Object.keys returns
 * plain strings, so the cast is a promise that the table holds route names; nothing checks it at
 * run time.
 */
const routeNames = Object.keys(routeTitles) as PassengerRouteName[];

/** Stands for a route whose screen isn't built yet: its title, and the way to the others. */
export function RouteTitle({ route, details = [] }: { route: PassengerRouteName; details?: string[] }) {
  const navigation = useNavigation();
  // Each detail's text is also its key, so the lines of one page have to differ from each other.
  return (
    <View style={styles.screen}>
      <OrvaBackgroundLayer />
      <ScrollView contentContainerStyle={styles.content}>
        <Text style={styles.title} role="heading">
          {routeTitles[route] || route}
        </Text>
        {details.filter(Boolean).map((line) => (
          <Text key={line} selectable style={styles.detail}>
            {line}
          </Text>
        ))}
        {routeNames.map(
          (name) =>
            name !== route && (
              <Pressable
                key={name}
                role="link"
                style={styles.link}
                onPress={() => navigation.dispatch({ type: 'NAVIGATE', payload: { name } })}
              >
                <Text style={styles.linkText}>{name}</Text>
              </Pressable>
            ),
        )}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { padding: orvaTheme.spacing.xl, paddingTop: 48 },
  title: { color: orvaTheme.text, fontSize: 24, fontWeight: '800', marginBottom: orvaTheme.spacing.lg },
  detail: { color: orvaTheme.text, fontSize: 15, marginBottom: orvaTheme.spacing.sm },
  link: { minHeight: 48, justifyContent: 'center' },
  linkText: { color: orvaTheme.accent, fontSize: 16 },
});
