/*
 * Draws the top row of a work page: an optional back button, the brand with the page's title below
 * it, and a toolbar at the end. A title equal to 'ORVA Work' is left out, so the brand stands
 * alone.
 */
import { Pressable, View } from 'react-native';
import { useWorkVisual } from '../../../../visual_kit/shop/looks';
import { OrvaBrand } from '../../../../visual_kit/shop/orva_brand';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessCopy } from '../../copy/business_copy';
import { workLabel } from '../../copy/work/work_labels';
import type { HeaderProps } from '../control_props';
import { workStyles } from './work_styles';

export function WorkHeader({ title, back, toolbar }: HeaderProps) {
  // Where the hook gives null, outside the work look, the texts fall back to English.
  const language = useWorkVisual()?.language ?? 'en';
  return (
    <View style={workStyles.header}>
      {back && (
        <Pressable
          role="button"
          aria-label={businessCopy(language, 'back')}
          onPress={() => back()}
          style={workStyles.iconButton}
        >
          <OrvaMaterialIcons name="arrow-back" size={22} />
        </Pressable>
      )}
      <View style={workStyles.filling}>
        <OrvaBrand app="work" />
        {title !== 'ORVA Work' && (
          <OrvaText role="heading" style={workStyles.pageTitle}>
            {workLabel(title, language)}
          </OrvaText>
        )}
      </View>
      {toolbar}
    </View>
  );
}
