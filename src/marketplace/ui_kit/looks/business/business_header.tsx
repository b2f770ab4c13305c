/*
 * Draws the header of a business page: an optional back arrow, the brand or a worded title, and a
 * toolbar. The title decides between brand and text by an exact comparison with one constant.
 * Language and the fallback toolbar come from the business look, and the header still draws
 * without it.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaBrand } from '../../../../visual_kit/shop/orva_brand';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessCopy, businessLabel } from '../../copy/business_copy';
import type { HeaderProps } from '../control_props';
import { businessStyles } from './business_styles';

/**
 * Also read out as the heading, since the brand stands there instead of text. A title that differs
 * even in case is drawn as text.
 */
const BRAND_TITLE = 'ORVA Business';
/**
 * Stands above a text title only on pages without a back arrow.
 */
const OVERLINE = 'ORVA BUSINESS';

export function BusinessHeader({ title, back, toolbar }: HeaderProps) {
  const look = useBusinessVisual();
  // Outside the look there is no language to take, so the texts are English.
  const language = look?.language ?? 'en';
  // The page's own toolbar wins. Null or undefined falls back to the look's, while false leaves
  // the place empty.
  return (
    <View style={[businessStyles.header, styles.header]}>
      {back && (
        <Pressable
          role="button"
          aria-label={businessCopy(language, 'back')}
          onPress={() => back()}
          style={businessStyles.icon}
        >
          <OrvaMaterialIcons name="arrow-back" size={22} />
        </Pressable>
      )}
      {title === BRAND_TITLE ? (
        <View accessible role="heading" aria-label={BRAND_TITLE} style={businessStyles.filling}>
          <OrvaBrand app="business" />
        </View>
      ) : (
        <View style={businessStyles.filling}>
          {!back && <OrvaText style={styles.overline}>{OVERLINE}</OrvaText>}
          <OrvaText role="heading" maxFontSizeMultiplier={1.3} style={styles.title}>
            {businessLabel(title, language)}
          </OrvaText>
        </View>
      )}
      {toolbar ?? look?.toolbar}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 60, paddingVertical: 8 },
  overline: { fontSize: 12, lineHeight: 17, fontWeight: '700', color: orvaColors.muted },
  title: { fontSize: 22, lineHeight: 31, fontWeight: '700' },
});
