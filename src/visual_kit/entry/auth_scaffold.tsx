/*
 * Frames a screen in one of two looks, chosen by whether `kelvoProfile()` returns something: the
 * shop kit's `Scaffold`, or the passenger look with background, mark, car and title. The passenger
 * look takes the country from the app context to decide about the Tajik wish. It loads the title's
 * font on first use and remembers the success in a module variable, which later screens read when
 * they mount.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Image, ScrollView, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { kelvoProfile } from '../../core_api/edition_profile';
import { loadFont } from '../../platform/fonts';
import { PageArea } from '../above_keyboard';
import { LARGEST_TEXT, ORVA_AUTH_COLORS } from './auth_colors';
import { Scaffold } from './buyer_kit';

const background = require('../../../assets/design/orva-passenger-v2/orva-midnight-background.png');
const car = require('../../../assets/design/orva-passenger-v2/empty-rides.png');
const safeJourney = require('../../../assets/design/safe-journey-tajik.png');
const mark = require('../../../assets/splash.png');
const scriptFont = require('../../../assets/fonts/MarckScript.ttf');

/**
 * Copes with a missing or untidy code: null and undefined become an empty string, and ' tj ' is
 * trimmed and raised to 'TJ', which gives 'tajik'. Whatever else comes in gives 'global-fallback'.
 */
export function resolveOrvaAuthCountryPresentation(countryCode: unknown): 'tajik' | 'global-fallback' {
  const code = String(countryCode ?? '')
    .trim()
    .toUpperCase();
  return code === 'TJ' ? 'tajik' : 'global-fallback';
}

type ScaffoldProps = {
  title?: string;
  children: ReactNode;
  /** Off for content that fits every screen. */
  scroll?: boolean;
  /**
   * Reaches the passenger look alone, as do `formStyle` and `quoteBottom`; the other look is
   * handed just the title, `scroll` and the children.
   */
  contentStyle?: StyleProp<ViewStyle>;
  formStyle?: StyleProp<ViewStyle>;
  /** How far the Tajik wish stands above the bottom. */
  quoteBottom?: number;
};

/** A whole screen between the start and the home screen. */
export function OrvaAuthScaffold(screen: ScaffoldProps) {
  // The two branches are different component types, so if the answer changed while a screen is up,
  // React would mount the children anew and their state would be lost.
  return kelvoProfile() ? (
    <Scaffold title={screen.title} scroll={screen.scroll} buyer>
      {screen.children}
    </Scaffold>
  ) : (
    <PassengerScaffold {...screen} />
  );
}

/** Tajik letters that the script font lacks: the phone would draw them in another hand in the middle of a word. */
const NOT_IN_SCRIPT = /[ғӣқӯҳҷ]/i;

function PassengerScaffold({
  title = '',
  children,
  scroll = true,
  contentStyle,
  formStyle,
  quoteBottom = 86,
}: ScaffoldProps) {
  const { context } = useMobileAppContext();
  // False until the font is loaded, then a style. A single letter that the script lacks keeps the
  // whole title in the phone's font.
  const titleFont = useScriptFont();
  // The decorations move with the form: its texts would be unreadable on top of them.
  const content = (
    <>
      {resolveOrvaAuthCountryPresentation(context?.country_code) === 'tajik' && (
        <View style={[styles.quote, { bottom: quoteBottom }]}>
          <Image source={safeJourney} style={styles.picture} resizeMode="contain" accessible={false} aria-hidden />
        </View>
      )}
      <View style={styles.decorations}>
        <View style={styles.header}>
          <Image source={mark} style={styles.mark} resizeMode="cover" accessible={false} aria-hidden />
          <Image source={car} style={styles.car} resizeMode="contain" accessible={false} aria-hidden />
        </View>
        {title !== '' && (
          <Text
            role="heading"
            maxFontSizeMultiplier={LARGEST_TEXT}
            style={[styles.title, !NOT_IN_SCRIPT.test(title) && titleFont]}
          >
            {title}
          </Text>
        )}
      </View>
      <View style={[styles.form, formStyle]}>{children}</View>
    </>
  );
  // The background stands outside `PageArea`, so it reaches under the system's bars while the
  // content keeps clear of them.
  return (
    <View style={styles.screen}>
      <View style={styles.background} aria-hidden importantForAccessibility="no-hide-descendants">
        <Image source={background} style={styles.picture} resizeMode="cover" accessible={false} />
        <View style={styles.veil} />
      </View>
      <PageArea style={styles.screen}>
        {scroll ? (
          <ScrollView
            contentContainerStyle={[styles.content, contentStyle]}
            keyboardShouldPersistTaps="handled"
            overScrollMode="never"
            bounces={false}
            showsVerticalScrollIndicator={false}
          >
            {content}
          </ScrollView>
        ) : (
          <View style={[styles.content, contentStyle]}>{content}</View>
        )}
      </PageArea>
    </View>
  );
}

/**
 * Kept outside the component, so a screen that mounts after a successful load shows the script
 * title from its first frame. A failed load leaves it false, and the next mount calls `loadFont`
 * again.
 */
let scriptFontLoaded = false;

/** Nothing until the font is there, and for good when it can't be read: the title shows in the phone's own. */
function useScriptFont() {
  const [loaded, setLoaded] = useState(scriptFontLoaded);
  useEffect(() => {
    if (scriptFontLoaded) return;
    let live = true;
    loadFont('MarckScript', scriptFont).then(
      () => {
        // Set even if this screen has gone meanwhile, for the benefit of the next one; the state
        // is touched only while the screen is still mounted.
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

/**
 * The car is the part of the header that gives way. On a screen 360 wide the side paddings leave
 * 324, while mark, car and the car's margin want 130 + 230 + 19 = 379, so the car shrinks by 55 to
 * 175.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  background: { ...StyleSheet.absoluteFill, backgroundColor: ORVA_AUTH_COLORS.graphiteDeep, pointerEvents: 'none' },
  picture: { width: '100%', height: '100%' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.18)' },
  content: {
    flexGrow: 1,
    width: '100%',
    maxWidth: 480,
    alignSelf: 'center',
    paddingHorizontal: 18,
    paddingBottom: 190,
  },
  // A title that takes two lines pushes the form down.
  decorations: { minHeight: 275, paddingTop: 14, gap: 14, paddingBottom: 10, pointerEvents: 'none' },
  header: { minHeight: 148, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  mark: { width: 130, height: 76 },
  car: { width: 230, height: 100, flexShrink: 1, marginTop: 91, marginRight: 19 },
  title: {
    color: ORVA_AUTH_COLORS.gold,
    fontSize: 40,
    lineHeight: 46,
    textShadowColor: 'rgba(214, 166, 42, 0.28)',
    textShadowOffset: { width: 0, height: 2 },
    textShadowRadius: 8,
  },
  scriptTitle: { fontFamily: 'MarckScript' },
  form: { gap: 5 },
  quote: { position: 'absolute', left: '4%', right: '4%', height: 118, opacity: 0.9, pointerEvents: 'none' },
});
