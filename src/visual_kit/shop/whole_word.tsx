import { StyleSheet, type TextProps } from 'react-native';
import { FittingText } from '../../platform/fitting_text';
import { orvaColors, orvaFont } from './design_tokens';
import { OrvaText } from './orva_text';

type Props = Omit<TextProps, 'children'> & { children: string };

/** In a narrow place a phone breaks a long word anywhere. A word on its own shrinks here instead. */
export function WholeWord({ style, children, ...text }: Props) {
  if (/\s/.test(children)) {
    return (
      <OrvaText {...text} style={style}>
        {children}
      </OrvaText>
    );
  }
  const face = { fontFamily: orvaFont(StyleSheet.flatten(style)?.fontWeight), fontWeight: 'normal' } as const;
  return (
    <FittingText smallest={0.6} {...text} style={[styles.text, style, face]}>
      {children}
    </FittingText>
  );
}

const styles = StyleSheet.create({ text: { color: orvaColors.text } });
