/*
 * Draws two kinds of choice in the work look: a tile for a role and a card for a venue. The whole
 * role tile is one button, while the venue card holds a button of its own and, apart from it, a
 * disclosure with details that disabled does not touch. Both hand optional texts to Line, which
 * drops the missing ones. Neither component keeps state, and their callbacks run without the press
 * event.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { fieldsOf, textOf } from '../../../../toolkit/lenient_values';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { DetailDisclosure } from '../../controls/detail_disclosure';
import { workVenueCityName } from '../../copy/territory_names';
import { uxText } from '../../copy/ux_text';
import { workLabel } from '../../copy/work/work_labels';
import { type WorkCopyKey, workText } from '../../copy/work/work_text';
import { workStyles } from './work_styles';

/**
 * The text key and icon of each known role code; the lookup is exact, capitals included.
 */
const ROLES = new Map<string, readonly [WorkCopyKey, OrvaIconName]>([
  ['TAXI', ['taxi', 'lock-keyhole']],
  ['COURIER', ['courier', 'truck']],
  ['ZEMRA', ['zemra', 'shopping-basket']],
]);

/**
 * Accepts false, null and undefined so that callers can write a condition followed by &&. An empty
 * text draws nothing either.
 */
function Line({ text }: { text: string | false | null | undefined }) {
  return text ? <OrvaText style={workStyles.secondary}>{text}</OrvaText> : null;
}

export function WorkRoleTile({
  role,
  language,
  subtitle,
  disabled = false,
  onPress,
  current,
  obligations,
}: {
  role: string;
  language: AppLanguage;
  subtitle?: string;
  disabled?: boolean;
  onPress: () => void;
  current?: string | null;
  obligations?: number | null;
}) {
  // A role outside the table gets the text under 'zemra' but the clipboard icon, so the tile still
  // has a title.
  const [key, icon] = ROLES.get(role) ?? ['zemra', 'clipboard-check'];
  // Zero counts and is shown; null, 2.5 and negative numbers hide the line.
  const isCounted = Number.isInteger(obligations) && Number(obligations) >= 0;
  return (
    <Pressable
      role="button"
      aria-label={workText(language, key)}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [
        workStyles.roleCard,
        styles.tile,
        disabled && styles.lockedTile,
        pressed && styles.pressed,
      ]}
    >
      <View style={workStyles.roleIcon}>
        <OrvaIcon name={icon} size={25} />
      </View>
      <View style={workStyles.filling}>
        <OrvaText style={workStyles.roleTitle}>{workText(language, key)}</OrvaText>
        <Line text={subtitle} />
        <Line text={current && `${workText(language, 'current')} · ${workLabel(current, language)}`} />
        <Line text={isCounted && `${workText(language, 'obligations')} · ${obligations}`} />
      </View>
      <OrvaMaterialIcons
        name={disabled ? 'lock-outline' : 'arrow-forward'}
        size={22}
        color={disabled ? orvaColors.muted : orvaColors.text}
      />
    </Pressable>
  );
}

export function WorkVenueCard({
  venue,
  language,
  disabled = false,
  onOpen,
  selected,
  reason = [],
  operating,
}: {
  venue: unknown;
  language: AppLanguage;
  disabled?: boolean;
  onOpen: () => void;
  /**
   * Left out, the control is a plain button; true or false makes it a radio button that reports
   * its state.
   */
  selected?: boolean;
  /** Why the person can't work there; all but the first text are folded away. */
  reason?: readonly string[];
  /** The country and city that the person works in. */
  operating?: unknown;
}) {
  const { venue_id, venue_name, name, eligible, statistics } = fieldsOf(venue);
  // The defaults replace only undefined, and null stays null, so one test against null below
  // covers both. A count of 0 is still shown.
  const { completed_count: completed = null, rating = null } = fieldsOf(statistics);
  // The first name that is not empty wins; the copy under 'markets' is the last resort.
  const title = workLabel(textOf(venue_name) || textOf(name) || workText(language, 'markets'), language);
  // Serves as the caption and, joined with the title, as the spoken label, which tells the buttons
  // of several cards apart.
  const action = disabled ? uxText(language, 'review') : workText(language, 'open');
  // The first reason takes the place of the availability, which reads 'available' only if eligible
  // is exactly true. The other reasons are freed of duplicates because each text is also its React
  // key: A, B, B shows A and folds away one B.
  return (
    <View style={[workStyles.roleCard, styles.venue]}>
      <View style={[workStyles.roleIcon, styles.venueIcon]}>
        <OrvaMaterialIcons name="storefront" size={22} />
      </View>
      <View style={workStyles.filling}>
        <OrvaText style={[workStyles.sectionTitle, styles.venueTitle]}>{title}</OrvaText>
        <Line text={workVenueCityName(venue, language, operating)} />
        <Line text={reason[0] ?? workText(language, eligible === true ? 'available' : 'unavailable')} />
        <Pressable
          role={selected === undefined ? 'button' : 'radio'}
          aria-checked={selected}
          aria-label={`${action} · ${title}`}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={() => onOpen()}
          style={[workStyles.disclosureButton, styles.open]}
        >
          <OrvaText style={styles.action}>{action}</OrvaText>
          <OrvaMaterialIcons name={disabled ? 'lock-outline' : 'arrow-forward'} size={18} color={orvaColors.muted} />
        </Pressable>
        <DetailDisclosure identity={String(venue_id)} title={uxText(language, 'details')}>
          {[...new Set(reason.slice(1))].map((text) => (
            <Line key={text} text={text} />
          ))}
          <Line text={completed !== null && `${workText(language, 'complete')} · ${completed}`} />
          <Line text={rating !== null && `★ ${rating}`} />
        </DetailDisclosure>
      </View>
    </View>
  );
}

/**
 * The tile's entries are laid over roleCard in order: tile, then lockedTile, whose background must
 * win, then pressed.
 */
const styles = StyleSheet.create({
  tile: {
    paddingHorizontal: 0,
    borderWidth: 0,
    borderBottomWidth: 1,
    borderRadius: 0,
    backgroundColor: orvaColors.canvas,
  },
  lockedTile: { backgroundColor: orvaColors.soft },
  pressed: { opacity: 0.8 },
  venue: { minHeight: 0, alignItems: 'flex-start', marginBottom: 6, padding: 10 },
  venueIcon: { width: 40, height: 40 },
  venueTitle: { marginBottom: 3 },
  open: { maxWidth: '100%', alignSelf: 'flex-start' },
  action: { flexShrink: 1, fontSize: 14, fontWeight: '600' },
});
