/*
 * Draws a card with a product's description, category, origin, storage and availability.
 * Description, origin and storage may sit in several places of the source, so those places are
 * merged first and the values then labelled in the chosen language. The description is left out
 * when it has no value; the other rows remain.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, fieldsOf } from '../../../toolkit/lenient_values';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Card } from '../../ui_kit/controls/card';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { MISSING, shoppingLabel } from '../../ui_kit/format/labels';

export function ProductFacts({ source, language }: { source: Fields; language: AppLanguage }) {
  // Later entries win: an origin in the listing replaces the one in the attributes. The listing
  // inside data is read only if the source has none of its own.
  const merged = { ...fieldsOf(source.attributes), ...fieldsOf(source.listing ?? fieldsOf(source.data).listing) };
  // A filled value on the source itself comes before both.
  const fact = (name: string, fallback?: string) => shoppingLabel(source[name] || merged[name], language, fallback);
  const category = fieldsOf(source.category_names)[language] || source.category_name;
  return (
    <Card title={shoppingCopy(language, 'aboutProduct')}>
      {Boolean(source.description || merged.description) && (
        <OrvaText style={kitStyles.text}>{fact('description')}</OrvaText>
      )}
      <OrvaText style={kitStyles.text}>
        {shoppingLabel(category, language, `${shoppingCopy(language, 'category')} · ${MISSING}`)}
      </OrvaText>
      <OrvaText style={kitStyles.muted}>{fact('origin', shoppingCopy(language, 'origin'))}</OrvaText>
      <OrvaText style={kitStyles.muted}>{fact('storage_conditions', shoppingCopy(language, 'storage'))}</OrvaText>
      <OrvaText style={kitStyles.muted}>
        {shoppingCopy(language, source.orderable === true ? 'available' : 'limited')}
      </OrvaText>
    </Card>
  );
}
