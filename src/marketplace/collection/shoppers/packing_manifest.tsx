/*
 * Draws a packing manifest of unknown shape as a card with an inner card for each of its lines.
 * Fields are taken one by one through the lenient helpers, so the component itself assumes no
 * schema. Names and units come from the line, labels from the shop's texts in the buyer's
 * language.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { statusText } from '../../ui_kit/format/status_text';
import { consolidatedText } from './collection_copy';

type Props = {
  manifest: unknown;
  /** By order line, in the buyer's language; the manifest has them in one language only. */
  venueNames?: Readonly<Record<string, string>>;
  language: AppLanguage;
  t: Translate;
};

export function PackingManifest({ manifest, venueNames, language, t }: Props) {
  return (
    <Card title={consolidatedText(language, 'manifest')}>
      {listOf(fieldsOf(manifest).lines)
        .map(fieldsOf)
        .map((line) => {
          // The exact language is tried first, then the part before its first hyphen, then the
          // line's single `product_name`: 'en-GB' looks for 'en-GB', then 'en'. An empty name is
          // passed over like a missing one.
          const names = fieldsOf(line.product_names);
          // Bound to the line's unit, so that the agreed and the prepared quantity are written
          // alike and can be compared.
          const measured = (quantity: unknown) =>
            `${quantityNumber(quantity, language)} ${quantityUnit(quantity, line.unit, language)}`;
          // Folds undefined into null and nothing else. A prepared quantity of 0 is therefore
          // still measured and shown, and the 'unknown' text is kept for a line that has none.
          const prepared = line.prepared_quantity ?? null;
          return (
            <Card
              key={textOf(line.line_id)}
              title={textOf(names[language] || names[language.replace(/-.*/, '')] || line.product_name)}
            >
              <OrvaText style={kitStyles.muted}>
                {dotted(venueNames?.[textOf(line.line_id)] ?? textOf(line.market_name), textOf(line.seller_name))}
              </OrvaText>
              <Value title={t('kelvo.agreedQuantity')} value={measured(line.agreed_quantity)} />
              <Value
                title={consolidatedText(language, 'source')}
                value={prepared === null ? consolidatedText(language, 'unknown') : measured(prepared)}
              />
              {listOf(line.packages)
                .map(fieldsOf)
                .map((parcel) => (
                  <Notice
                    key={textOf(parcel.package_id)}
                    text={dotted(textOf(parcel.label), Boolean(parcel.state) && statusText(textOf(parcel.state), t))}
                  />
                ))}
            </Card>
          );
        })}
    </Card>
  );
}
