// Turns styles that were written for the dark look into the work look. An entry's name says what it is for.
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { orvaColors, orvaFont } from '../../../../visual_kit/shop/design_tokens';
import { workTokens } from '../work/work_styles';

type Style = StyleProp<TextStyle>;
export type Sheet<Name extends string> = Readonly<Record<Name, Style>>;

/** Gives the properties that change. */
type Rule = (style: TextStyle, name: string) => TextStyle | false;

/**
 * Matches anywhere in a name and in either case, so 'menuItem' and 'helpText' both count as
 * overlays.
 */
const OVERLAY = /drawer|menu|modal|dialog|language|profile|help|info|sheetTitle|sheetText|notification/i;
const BORDERS = ['borderColor', 'borderTopColor', 'borderBottomColor'] as const;

/**
 * Flattening an empty style can give undefined; the spread turns that into an empty object, so the
 * rules can read properties without a check.
 */
export const flattenWorkStyle = (style: Style): TextStyle => ({ ...StyleSheet.flatten(style) });

const above = (value: unknown, limit: number) => typeof value === 'number' && value > limit;
/**
 * Also replaces what is not a number: with a least of 44, both undefined and '50%' give 44, while
 * 60 stays 60.
 */
const atLeast = (value: unknown, least: number) => (above(value, least) ? Number(value) : least);
const lowered = (colour: unknown) => String(colour ?? '').toLowerCase();

/** Red, green and blue of "#rrggbb". */
const bytesOf = (colour: unknown) =>
  /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/
    .exec(lowered(colour))
    ?.slice(1)
    .map((byte) => Number.parseInt(byte, 16));

export function isDark(colour: unknown): boolean {
  // Doubles the digits of the short form, so '#333' becomes '#333333' with the sum 153. Other
  // notations, names included, count as not dark.
  const bytes = bytesOf(lowered(colour).replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3'));
  return bytes !== undefined && bytes.reduce((sum, byte) => sum + byte) < 250;
}

/** White where it has more contrast on the style's background than black has. */
export function foreground(style: Style): '#FFFFFF' | undefined {
  const bytes = bytesOf(flattenWorkStyle(style).backgroundColor);
  if (!bytes) return undefined;
  const [red = 0, green = 0, blue = 0] = bytes
    .map((byte) => byte / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  // The 0.05 of the contrast formula is added once here and serves both ratios below. Blue
  // '#0000ff' gives 0.1222, hence about 8.6 for white against 2.4 for black, and so white.
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05;
  return 1.05 / luminance > luminance / 0.05 ? '#FFFFFF' : undefined;
}

function lightBackground(name: string): string {
  const isAction = /button|primary|submit|confirm|accept/i.test(name);
  // Names such as 'cancelButton' fall through to the line below and get the surface colour.
  // Actions are tested first, so 'primaryContainer' is accent, not canvas.
  if (isAction && !/secondary|tertiary|cancel|decline|danger/i.test(name)) return orvaColors.accent;
  return /screen|container|root|page|safe/i.test(name) ? orvaColors.canvas : orvaColors.surface;
}

const background: Rule = ({ backgroundColor }, name) => {
  const colour = lowered(backgroundColor);
  if (isDark(colour) || /rgba\(255, *255, *255/.test(colour)) return { backgroundColor: lightBackground(name) };
  // These greens need a list because isDark misses them: even '#00a65a' sums to 256.
  return ['#00d26a', '#19f59a', '#00a65a'].includes(colour) && { backgroundColor: orvaColors.accent };
};

const ink: Rule = ({ color }) => {
  if (['#fff', '#ffffff', '#f4fff9', '#00d26a', '#19f59a'].includes(lowered(color))) return { color: orvaColors.text };
  return ['#a7b3ad', '#6f7c76'].includes(lowered(color)) && { color: orvaColors.muted };
};

const borders: Rule = (style) => {
  // A side without a colour reads as an empty string and matches nothing, so no border colour is
  // added to it.
  const dark = BORDERS.filter((side) => /rgba|#333|#222|#00d26a|#19f59a/.test(lowered(style[side])));
  return {
    ...Object.fromEntries(dark.map((side) => [side, orvaColors.border])),
    ...(above(style.borderWidth, 1) && { borderWidth: 1 }),
  };
};

/**
 * A name must match the first pattern and not the second: 'cancelButton' is a target, 'buttonText'
 * only a part of one. A radius of 0 stays square.
 */
const touchTarget: Rule = (style, name) =>
  /button|pressable|action|tab|input/i.test(name) &&
  !/text|label|title|icon|row|container|bar/i.test(name) && {
    minHeight: atLeast(style.minHeight, workTokens.touch),
    minWidth: atLeast(style.minWidth, 44),
    ...(above(style.paddingVertical, 12) && { paddingVertical: 10 }),
    ...(Boolean(style.borderRadius) && { borderRadius: workTokens.fieldRadius }),
  };

const heading: Rule = ({ fontSize, lineHeight }, name) =>
  /title|heading/i.test(name) &&
  above(fontSize, 26) && { fontSize: 24, ...(Boolean(lineHeight) && { lineHeight: 30 }) };

const card: Rule = ({ padding }, name) => /card|panel|box|section/i.test(name) && above(padding, 16) && { padding: 12 };

const shadow: Rule = ({ shadowOpacity }) =>
  above(shadowOpacity, 0.15) && { shadowOpacity: 0.05, shadowRadius: 6, shadowColor: '#000000', elevation: 2 };

/**
 * The face carries the weight, so fontWeight goes to 'normal'; weightOf in work_elements finds the
 * weight again. A style with neither size nor weight gets no face.
 */
const face: Rule = ({ fontSize, fontWeight }) =>
  Boolean(fontSize || fontWeight) && { fontFamily: orvaFont(fontWeight), fontWeight: 'normal' };

const RULES = [background, ink, borders, touchTarget, heading, card, shadow, face];

export function workStyle(name: string, style: Style): TextStyle {
  const flat = flattenWorkStyle(style);
  // Each rule reads the flat original, not what another rule has changed, and they set separate
  // properties, so their order has no effect. A rule that gives false adds nothing, as
  // Object.assign skips it.
  return Object.assign({}, flat, ...RULES.map((rule) => rule(flat, name)));
}

export function workStyleSheet<Name extends string>(
  sheet: Sheet<Name>,
  restyle: boolean,
  overlaysOnly = false,
  fixed: readonly string[] = [],
): Sheet<Name> {
  if (!restyle) return sheet;
  // A fixed name stays even if it is an overlay. What stays keeps its own style object.
  const stays = (name: string) => fixed.includes(name) || (overlaysOnly && !OVERLAY.test(name));
  const entries = Object.entries<Style>(sheet).map(([name, style]) => [
    name,
    stays(name) ? style : workStyle(name, style),
  ]);
  return Object.fromEntries(entries);
}
