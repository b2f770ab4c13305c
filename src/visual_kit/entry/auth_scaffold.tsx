import { type ReactNode, useEffect, useState } from 'react';
import { Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { kelvoProfile } from '../../core_api/edition_profile';
import { loadFont } from '../../platform/fonts';
import { ORVA_AUTH_COLORS } from './auth_colors';
import { Scaffold } from './buyer_kit';

const background = require('../../../assets/design/orva-passenger-v2/orva-midnight-background.png');
const car = require('../../../assets/design/orva-passenger-v2/empty-rides.png');
const safeJourney = require('../../../assets/design/safe-journey-tajik.png');
const mark = require('../../../assets/splash.png');
const scriptFont = require('../../../assets/fonts/MarckScript.ttf');

export function resolveOrvaAuthCountryPresentation(countryCode: unknown): 'tajik' | 'global-fallback' {
  const code = String(countryCode ?? '')
    .trim()
    .toUpperCase();
  return code === 'TJ' ? 'tajik' : 'global-fallback';
}

type ScaffoldProps = {
  title?: string;
  /** Puts short content in the middle of the room below the header. */
  centered?: boolean;
  children: ReactNode;
};

/** A whole screen between the start and the home screen. What doesn't fit, on a small phone or in large text, scrolls. */
export function OrvaAuthScaffold(screen: ScaffoldProps) {
  return kelvoProfile() ? (
    <Scaffold title={screen.title}>{screen.children}</Scaffold>
  ) : (
    <PassengerScaffold {...screen} />
  );
}

/** How many letters of a title fit beside the car. */
const ONE_LINE = 10;
/** Tajik letters that the script font lacks: the phone would draw them in another hand in the middle of a word. */
const NOT_IN_SCRIPT = /[ғӣқӯҳҷ]/i;

function PassengerScaffold({ title = '', centered = false, children }: ScaffoldProps) {
  const { context } = useMobileAppContext();
  const titleFont = useScriptFont();
  const titleStyle = NOT_IN_SCRIPT.test(title)
    ? styles.plainTitle
    : [titleFont, title.length > ONE_LINE && styles.longTitle];
  const { width, fontScale } = useWindowDimensions();
  const hasRoomForCar = width / fontScale >= 320;
  return (
    <View style={styles.screen}>
      <View style={styles.background} aria-hidden importantForAccessibility="no-hide-descendants">
        <Image source={background} style={styles.picture} resizeMode="cover" accessible={false} />
        <View style={styles.veil} />
      </View>
      <SafeAreaView style={styles.screen}>
        <View style={styles.screen}>
          <ScrollView
            contentContainerStyle={styles.content}
            keyboardShouldPersistTaps="handled"
            overScrollMode="never"
            bounces={false}
            showsVerticalScrollIndicator={false}
          >
            <View style={styles.header}>
              <Image source={mark} style={styles.mark} resizeMode="contain" accessible={false} aria-hidden />
              <View style={styles.titleRoom}>
                {title !== '' && (
                  <Text role="heading" maxFontSizeMultiplier={1.3} style={[styles.title, titleStyle]}>
                    {title}
                  </Text>
                )}
              </View>
              {hasRoomForCar && (
                <Image source={car} style={styles.car} resizeMode="contain" accessible={false} aria-hidden />
              )}
            </View>
            <View style={[styles.form, centered && styles.centered]}>{children}</View>
            {resolveOrvaAuthCountryPresentation(context?.country_code) === 'tajik' && (
              <Image source={safeJourney} style={styles.quote} resizeMode="contain" accessible={false} aria-hidden />
            )}
          </ScrollView>
        </View>
      </SafeAreaView>
    </View>
  );
}

let scriptFontLoaded = false;

/** Nothing until the font is there, and for good when it can't be read: the title shows in the phone's own. */
function useScriptFont() {
  const [loaded, setLoaded] = useState(scriptFontLoaded);
  useEffect(() => {
    if (scriptFontLoaded) return;
    let live = true;
    loadFont('MarckScript', scriptFont).then(
      () => {
        scriptFontLoaded = true;
        if (live) setLoaded(true);
      },
      () => undefined,
    );
    return () => {
      live = false;
    };
  }, []);
  return loaded && styles.scriptTitle;
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  background: { ...StyleSheet.absoluteFill, backgroundColor: ORVA_AUTH_COLORS.graphiteDeep, pointerEvents: 'none' },
  picture: { width: '100%', height: '100%' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.18)' },
  content: { flexGrow: 1, width: '100%', maxWidth: 480, alignSelf: 'center', paddingHorizontal: 18, paddingBottom: 18 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 88 },
  // The picture has room around the mark.
  mark: { width: 72, height: 72, marginHorizontal: -18 },
  titleRoom: { flex: 1, paddingVertical: 10 },
  title: {
    color: ORVA_AUTH_COLORS.gold,
    fontSize: 28,
    lineHeight: 40,
    textShadowColor: 'rgba(0, 0, 0, 0.6)',
    textShadowOffset: { width: 0, height: 2 },
    textShadowRadius: 8,
  },
  scriptTitle: { fontFamily: 'MarckScript', fontSize: 34 },
  longTitle: { fontSize: 27, lineHeight: 30 },
  plainTitle: { fontSize: 24, lineHeight: 30, fontStyle: 'italic' },
  car: { width: 126, height: 70, marginRight: -8 },
  form: { flexGrow: 1, gap: 12 },
  centered: { justifyContent: 'center' },
  quote: { width: '100%', height: 84, marginTop: 12, opacity: 0.9 },
});
