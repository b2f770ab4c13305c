/*
 * Draws the bottom bar of the work look from a list of items. Each item's label key gives two
 * texts: the full one, which the tab announces, and a caption, which may be shorter when the bar
 * is crowded. The parent owns the selection: a press hands the item's id to onSelect, and the
 * highlight moves once selected comes back changed.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { type OrvaIconName, orvaIcons } from '../../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { type MaterialIconName, OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { workCorrectionText } from '../../copy/work/work_correction_text';
import { type WorkCopyKey, workText } from '../../copy/work/work_text';
import { Tab } from '../tab';
import { HIGHLIGHT, workStyles } from './work_styles';

export type WorkNavItem<Id extends string = string> = {
  id: Id;
  label: WorkCopyKey;
  icon: OrvaIconName | MaterialIconName;
};

/**
 * Object.hasOwn leaves out inherited names such as 'toString'. A name found in both icon sets is
 * drawn from orvaIcons.
 */
const isOwnIcon = (name: string): name is OrvaIconName => Object.hasOwn(orvaIcons, name);

/** The more tabs, the shorter their words. */
function caption(label: WorkCopyKey, tabs: number, language: AppLanguage): string {
  // Takes the other text at any number of tabs, unlike the two below: with four tabs 'earnings'
  // keeps its full text, with five it changes.
  if (label === 'observations') return workCorrectionText(language, 'what');
  if (tabs >= 5 && label === 'earnings') return workCorrectionText(language, 'navIncome');
  if (tabs >= 5 && label === 'settings') return workCorrectionText(language, 'navMore');
  return workText(language, label);
}

export function WorkNav<Id extends string>({
  language,
  selected,
  items,
  onSelect,
  disabled = false,
}: {
  language: AppLanguage;
  /**
   * An id that matches no item leaves every tab unselected.
   */
  selected: string;
  items: readonly WorkNavItem<Id>[];
  onSelect: (id: Id) => void;
  disabled?: boolean;
}) {
  return (
    <View role="tablist" style={workStyles.bottomNav}>
      {items.map(({ id, label, icon }) => (
        <Tab
          key={id}
          label={workText(language, label)}
          caption={caption(label, items.length, language)}
          selected={id === selected}
          disabled={disabled}
          onPress={() => onSelect(id)}
          box={[workStyles.navButton, disabled && styles.disabled]}
          type={[workStyles.navText, id === selected && styles.selectedCaption]}
        >
          <View style={[styles.holder, id === selected && styles.selected]}>
            {isOwnIcon(icon) ? <OrvaIcon name={icon} size={23} /> : <OrvaMaterialIcons name={icon} size={23} />}
          </View>
        </Tab>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.5 },
  holder: { padding: 5, borderRadius: 12 },
  selected: { backgroundColor: HIGHLIGHT },
  selectedCaption: { fontWeight: '600' },
});
