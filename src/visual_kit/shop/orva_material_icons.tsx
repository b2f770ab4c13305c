import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { materialToOrva } from './material_names';
import { OrvaIcon, type OrvaIconProps } from './orva_icon';

export type MaterialIconName = ComponentProps<typeof MaterialIcons>['name'];

/** The shop's icon for a material name; the material glyph where the shop has none. */
export function OrvaMaterialIcons({ name, style, ...icon }: OrvaIconProps & { name: MaterialIconName }) {
  const own = materialToOrva[name];
  if (!own) return <MaterialIcons aria-hidden={!icon.accessibilityLabel} {...icon} name={name} style={style} />;
  if (name !== 'expand-less') return <OrvaIcon {...icon} name={own} style={style} />;
  const { transform } = StyleSheet.flatten(style) ?? {};
  const turned = [...(Array.isArray(transform) ? transform : []), { rotate: '180deg' }];
  return <OrvaIcon {...icon} name={own} style={[style, { transform: turned }]} />;
}
