import { type ReactNode, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { LanguagePreferenceProvider, useLanguagePreference } from '../../src/localisation/language_preference';
import { normalizeLanguage } from '../../src/localisation/languages';
import { DialogHost } from '../../src/platform/dialogs';
import { splash } from '../../src/platform/splash';

type SceneFiles = { keys(): string[]; (path: string): { scenes: Record<string, () => ReactNode> } };
type MetroRequire = { context(folder: string, deep: boolean, names: RegExp): SceneFiles };

/** By name: "<file>/<scene>". A page that shows one is `?scene=<name>&language=ru`; without a scene it lists them. */
const scenes = new Map<string, () => ReactNode>();
const files = (require as unknown as MetroRequire).context('../../src', true, /\.gallery\.tsx$/);
for (const path of files.keys()) {
  const file = path.replace(/^.*\//, '').replace('.gallery.tsx', '');
  for (const [name, draw] of Object.entries(files(path).scenes)) {
    scenes.set(`${file}/${name}`, draw);
  }
}

const asked = new URLSearchParams(globalThis.location.search);

function Scene() {
  const { language, ready, setLanguagePreference } = useLanguagePreference();
  const wanted = normalizeLanguage(asked.get('language'));
  const [drawn, setDrawn] = useState(false);
  useEffect(() => {
    if (!ready) return;
    if (language !== wanted) void setLanguagePreference(wanted);
    else setDrawn(true);
  }, [ready, language, wanted, setLanguagePreference]);
  const Draw = scenes.get(asked.get('scene') ?? '');
  if (!drawn) return null;
  if (Draw) {
    return (
      <View style={styles.screen} testID="scene">
        <Draw />
      </View>
    );
  }
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {[...scenes.keys()].map((name) => (
        <Text key={name} role="link" style={styles.link} onPress={() => open(name)}>
          {name}
        </Text>
      ))}
    </ScrollView>
  );
}

function open(scene: string): void {
  asked.set('scene', scene);
  globalThis.location.search = asked.toString();
}

export function Gallery() {
  useEffect(() => splash.hide(), []);
  return (
    <SafeAreaProvider>
      <LanguagePreferenceProvider>
        <Scene />
        <DialogHost />
      </LanguagePreferenceProvider>
    </SafeAreaProvider>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#1B3340' },
  list: { padding: 16 },
  link: { paddingVertical: 12, color: '#73B8FF', fontSize: 16 },
});
