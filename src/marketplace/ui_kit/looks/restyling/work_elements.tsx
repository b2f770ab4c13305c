// Stand-ins for the platform's elements on pages that were drawn for the dark look. Outside the work look each is
// the element itself.
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { type ComponentProps, createContext, type ReactNode, type Ref, useContext, useMemo } from 'react';
import {
  Pressable,
  type PressableProps,
  type PressableStateCallbackType,
  type StyleProp,
  StyleSheet,
  Text,
  TextInput,
  type TextInputProps,
  type TextProps,
  type TextStyle,
  TouchableOpacity,
  type TouchableOpacityProps,
  View,
  type ViewProps,
} from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { useWorkVisual } from '../../../../visual_kit/shop/looks';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText, OrvaTextInput } from '../../../../visual_kit/shop/orva_text';
import { workLabel } from '../../copy/work/work_labels';
import { mapTexts } from '../bare_controls';
import { flattenWorkStyle, foreground, type Sheet, workStyle, workStyleSheet } from './work_style_sheet';

/** The picture and the lettering of the sign-in scaffold, which stay dark. */
const AUTH_DECOR = [
  'background',
  'picture',
  'veil',
  'header',
  'mark',
  'titleRoom',
  'title',
  'scriptTitle',
  'longTitle',
  'plainTitle',
  'car',
  'quote',
];

/** The colour that a dark container asks of the texts and icons in it. */
const WorkForegroundContext = createContext<string | undefined>(undefined);

/**
 * Gives back the very same sheet outside the work look and a restyled one inside it. The result is
 * memoised by the sheet's identity, so pass a constant made outside the component; an object built
 * while rendering would be restyled on each render.
 */
export function useWorkStyles<Name extends string>(sheet: Sheet<Name>, overlaysOnly = false): Sheet<Name> {
  const isOn = useWorkVisual() !== null;
  return useMemo(() => workStyleSheet(sheet, isOn, overlaysOnly), [sheet, isOn, overlaysOnly]);
}

export function useWorkAuthStyles<Name extends string>(sheet: Sheet<Name>): Sheet<Name> {
  const isOn = useWorkVisual() !== null;
  // AUTH_DECOR is a module constant and so needs no place among the dependencies.
  return useMemo(() => workStyleSheet(sheet, isOn, false, AUTH_DECOR), [sheet, isOn]);
}

const childrenText = (children: ReactNode, language: AppLanguage) =>
  mapTexts(children, (text) => <OrvaText style={styles.text}>{workLabel(text, language)}</OrvaText>);

/**
 * Expects the restyled style, since the colour asked for must suit the background that is really
 * drawn. The nearest container decides: its value replaces an outer one even when it is undefined.
 */
const inside = (style: TextStyle, children: ReactNode, language: AppLanguage) => (
  <WorkForegroundContext value={foreground(style)}>{childrenText(children, language)}</WorkForegroundContext>
);

/**
 * Leads from a face back to its weight; a family not listed here leaves the style's own weight in
 * force.
 */
const WEIGHTS: Readonly<Record<string, '500' | '600' | '700'>> = {
  NotoSansMedium: '500',
  NotoSansSemiBold: '600',
  NotoSansBold: '700',
};

/** `OrvaText` picks the face by the weight, which the restyling, perhaps of a whole sheet before, turned into a face. */
function weightOf(style: StyleProp<TextStyle>): TextStyle {
  // A sheet entry with weight '700' arrives as NotoSansBold with weight 'normal' and gives '700'
  // again; an entry that was not restyled has its weight still and gives that.
  const { fontFamily = '', fontWeight } = flattenWorkStyle(style);
  return { fontWeight: WEIGHTS[fontFamily] ?? fontWeight };
}

export function WorkText(text: TextProps & { ref?: Ref<Text> }) {
  const look = useWorkVisual();
  // Read before the early return so that the hooks run in the same order when the look changes.
  const color = useContext(WorkForegroundContext);
  if (!look) return <Text {...text} />;
  // Later styles win: the weight replaces the 'normal' left by workStyle, and the container's
  // colour replaces the text's own. The name 'inline' matches none of the name patterns, so the
  // rules for touch sizes, headings and cards don't apply.
  return (
    <OrvaText {...text} style={[workStyle('inline', text.style), weightOf(text.style), color ? { color } : null]}>
      {mapTexts(text.children, (child) => workLabel(child, look.language))}
    </OrvaText>
  );
}

export function WorkView(view: ViewProps & { ref?: Ref<View> }) {
  const look = useWorkVisual();
  if (!look) return <View {...view} />;
  const style = workStyle('inline', view.style);
  return (
    <View {...view} style={style}>
      {inside(style, view.children, look.language)}
    </View>
  );
}

export function WorkPressable(pressable: PressableProps & { ref?: Ref<View> }) {
  const look = useWorkVisual();
  if (!look) return <Pressable {...pressable} />;
  const { style, children } = pressable;
  // An inline style has no entry name, so 'primaryButton' serves as one: a dark background becomes
  // the accent and the touch size is enforced. Children given as a function follow each state;
  // plain children take their colour from the unpressed style, so it holds during a press.
  const styleOf = (state: PressableStateCallbackType) =>
    workStyle('primaryButton', typeof style === 'function' ? style(state) : style);
  return (
    <Pressable {...pressable} style={styleOf}>
      {(state) =>
        typeof children === 'function'
          ? inside(styleOf(state), children(state), look.language)
          : inside(styleOf({ ...state, pressed: false }), children, look.language)
      }
    </Pressable>
  );
}

export function WorkTouchable(touchable: TouchableOpacityProps & { ref?: Ref<View> }) {
  const look = useWorkVisual();
  if (!look) return <TouchableOpacity {...touchable} />;
  const style = workStyle('primaryButton', touchable.style);
  return (
    <TouchableOpacity {...touchable} style={style}>
      {inside(style, touchable.children, look.language)}
    </TouchableOpacity>
  );
}

export function WorkTextInput(input: TextInputProps & { ref?: Ref<TextInput> }) {
  if (!useWorkVisual()) return <TextInput {...input} />;
  // The fixed styles come last, so the minimum height of 48 and the text colour hold whatever the
  // page asks; the placeholder colour likewise follows the spread.
  return (
    <OrvaTextInput
      {...input}
      placeholderTextColor={orvaColors.muted}
      style={[workStyle('input', input.style), weightOf(input.style), styles.input]}
    />
  );
}

export function WorkMaterialIcons(icon: ComponentProps<typeof OrvaMaterialIcons>) {
  const look = useWorkVisual();
  const asked = useContext(WorkForegroundContext);
  if (!look) return <MaterialIcons {...icon} />;
  // Only white, short or long and in either case, is exchanged for the text colour. A colour asked
  // by the container beats the result.
  const own = /^#(fff){1,2}$/i.test(icon.color ?? '') ? orvaColors.text : icon.color;
  return <OrvaMaterialIcons {...icon} color={asked ?? own} />;
}
// Lets callers look up glyph names here as they would on MaterialIcons itself.
WorkMaterialIcons.glyphMap = MaterialIcons.glyphMap;

const styles = StyleSheet.create({
  text: { fontSize: 15, lineHeight: 21 },
  input: { minHeight: 48, color: orvaColors.text },
});
