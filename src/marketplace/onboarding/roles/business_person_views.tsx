/*
 * Draws three pieces of the business look: a header, a lead row and a legal declaration. None of
 * them keeps state: the role, the status and the declared value arrive as props, and a press
 * leaves through onBack or onChange. What the person sees after a press therefore changes only
 * when the parent passes new props.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Toggle } from '../../ui_kit/controls/toggle';
import { BusinessHeader } from '../../ui_kit/looks/business/business_header';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { workPageStyles } from '../../ui_kit/looks/work/work_styles';
import { businessPersonText } from './business_person_copy';

/**
 * The page's role codes lead to keys of businessPersonText. A role without an entry, and a null
 * role, get the 'personal' heading.
 */
const HEADINGS: Record<string, 'representative' | 'helper'> = {
  BUSINESS_REPRESENTATIVE: 'representative',
  STAFF_HELPER: 'helper',
};

type HeaderProps = { language: AppLanguage; role: string | null; status: string; onBack: () => void };

/**
 * Title and subtitle are chosen separately. STAFF_HELPER gives the 'helper' title and the
 * application label with its status; a null role gives the 'personal' title and the fixed line,
 * and its status isn't drawn.
 */
export function BusinessPersonHeader({ language, role, status, onBack }: HeaderProps) {
  return (
    <View>
      <BusinessHeader title={businessPersonText(language, HEADINGS[role ?? ''] ?? 'personal')} back={onBack} />
      <OrvaText style={[businessStyles.label, styles.subtitle]}>
        {role ? `${businessPersonText(language, 'application')} · ${status}` : 'ORVA Business'}
      </OrvaText>
    </View>
  );
}

/**
 * `helper` changes the icon alone; the text is the same for both.
 */
export function BusinessPersonLead({ language, helper }: { language: AppLanguage; helper: boolean }) {
  return (
    <View style={styles.lead}>
      <View style={workPageStyles.rowIcon}>
        <OrvaIcon name={helper ? 'hand-helping' : 'store'} size={22} />
      </View>
      <OrvaText style={[workPageStyles.rowTitle, businessStyles.filling]}>
        {businessPersonText(language, 'lead')}
      </OrvaText>
    </View>
  );
}

type LegalProps = { language: AppLanguage; value: boolean; onChange: (value: boolean) => void };

/**
 * The line under the toggle follows `value`, not the press, so it can't disagree with the toggle
 * when the parent refuses a change.
 */
export function BusinessPersonLegal({ language, value, onChange }: LegalProps) {
  return (
    <View style={styles.legal}>
      <Toggle title={businessPersonText(language, 'legal')} value={value} onChange={onChange} />
      <OrvaText style={[businessStyles.label, styles.legalState]}>
        {businessPersonText(language, value ? 'legalOn' : 'legalOff')}
      </OrvaText>
    </View>
  );
}

/**
 * The negative margin of `legalState` draws the text 8 units up, over the toggle's box. With
 * pointerEvents 'none' a touch on that strip goes to the toggle and not to the text.
 */
const styles = StyleSheet.create({
  // Under the title, past the arrow.
  subtitle: { marginTop: -8, paddingLeft: 72, paddingRight: 20, paddingBottom: 6 },
  lead: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 12 },
  legal: { marginVertical: 8 },
  legalState: { marginTop: -8, pointerEvents: 'none' },
});
