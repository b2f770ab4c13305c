/*
 * Shows how far packing has come: two counts at the top, then a card for each seller with a row
 * for each line. The same package list feeds packingProgress for the counts and packingGroups for
 * the cards, both worked out anew on each render. A row draws its facts from the packages of one
 * line. The check boxes are icons that only report and can't be pressed.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { workLabel } from '../../copy/work/work_labels';
import { workText } from '../../copy/work/work_text';
import { quantityNumber, quantityUnit } from '../../format/amounts';
import { MISSING } from '../../format/labels';
import { isLineAccepted, packingGroups, packingProgress, type WorkPackingPackage } from './packing_groups';
import { WorkMetric } from './work_sections';
import { workStyles } from './work_styles';

type Props = { packages: readonly WorkPackingPackage[]; language: AppLanguage };

export function WorkPackingOverview({ packages, language }: Props) {
  // Null when some package is not marked for inspection; both metrics then get undefined instead
  // of a count, while the groups below are still drawn.
  const progress = packingProgress(packages);
  return (
    <View style={workStyles.section}>
      <View style={workStyles.progress}>
        <OrvaText role="heading" style={workStyles.sectionTitle}>
          {workText(language, 'progress')}
        </OrvaText>
        <View style={styles.metrics}>
          <WorkMetric title={workText(language, 'items')} value={progress?.lines} />
          <WorkMetric title={workText(language, 'packages')} value={progress?.packages} />
        </View>
      </View>
      {packingGroups(packages).map(({ key, name, lines }) => (
        <View key={key} style={[workStyles.roleCard, styles.group]}>
          <OrvaText style={workStyles.sectionTitle}>
            {name ? workLabel(name, language) : workText(language, 'unknown')}
          </OrvaText>
          {[...lines].map(([line, ofLine]) => (
            <PackingLine key={line} packages={ofLine} language={language} />
          ))}
        </View>
      ))}
    </View>
  );
}

function PackingLine({ packages, language }: Props) {
  // The first package speaks for the line: two packages with quantity 3 show 3, not 6, next to a
  // package count of 2. The default turns a missing quantity into null, which shows MISSING, while
  // 0 is shown as an amount. The empty object covers an empty list, which packingGroups never
  // produces.
  const { product_names, product_name, quantity = null, unit } = packages[0] ?? {};
  // One package short of acceptance leaves the box empty, and an empty box gets no spoken label.
  const accepted = isLineAccepted(packages);
  return (
    <View style={styles.line}>
      <OrvaMaterialIcons
        name={accepted ? 'check-box' : 'check-box-outline-blank'}
        accessibilityLabel={accepted ? workText(language, 'checked') : undefined}
        size={22}
        color={orvaColors.text}
      />
      <View style={workStyles.filling}>
        <OrvaText style={styles.product}>
          {product_names?.[language] || product_name || workText(language, 'items')}
        </OrvaText>
        <OrvaText style={workStyles.secondary}>
          {quantity === null
            ? MISSING
            : `${quantityNumber(quantity, language)} ${quantityUnit(quantity, unit, language)}`}
        </OrvaText>
      </View>
      <OrvaText style={workStyles.secondary}>{[workText(language, 'packages'), packages.length].join(' · ')}</OrvaText>
    </View>
  );
}

const styles = StyleSheet.create({
  metrics: { flexDirection: 'row', gap: 12 },
  group: { flexDirection: 'column', alignItems: 'stretch', gap: 0 },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderColor: orvaColors.border,
  },
  product: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
});
