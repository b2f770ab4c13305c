/*
 * Draws the head of a driver's card and the notice card, both without state. The head takes an
 * unchecked profile, reads its fields leniently and puts a translated phrase where no car can be
 * told. The caller decides what a status means and passes its icon, colour and text ready to draw.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { communicationMediaUrl } from '../../core_api/addresses';
import { useLanguagePreference } from '../../localisation/language_preference';
import { paper } from '../../post_ride/paper_styles';
import { fieldsOf, trimmed } from '../../toolkit/lenient_values';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { DriverAvatar } from './driver_avatar';

export const BRAND = 'ORVA-TAXI';

/**
 * Taken from the icon component's own props, so a name outside the set fails type checking.
 */
type IconName = ComponentProps<typeof MaterialIcons>['name'];
export type DriverStatus = { icon: IconName; color: string; text: string };

/** The top of a driver's card. `vehicle` names the parts of the car that are told, and what stands between them. */
export function DriverHead({
  profile: sent,
  vehicle,
  status,
  greyed,
}: {
  profile: unknown;
  /**
   * `parts` are keys of the profile's `vehicle` object, and their order is the order on the card.
   */
  vehicle: { parts: string[]; between: string };
  status: DriverStatus;
  greyed?: boolean;
}) {
  const { t } = useLanguagePreference();
  // The profile is typed unknown, so its fields are reached through `fieldsOf`, and so are those
  // of the nested `vehicle`.
  const profile = fieldsOf(sent);
  // Empty parts go before the join, so no separator is doubled: with make, model and year joined
  // by a space, a car without a model gives make and year with one space between. If nothing is
  // left, the join is an empty string and the fallback text shows.
  const car = vehicle.parts.map((part) => trimmed(fieldsOf(profile.vehicle)[part])).filter(Boolean);
  return (
    <View style={paper.line}>
      <DriverAvatar uri={communicationMediaUrl(trimmed(profile.avatar_url))} greyed={greyed} />
      <View style={paper.grow}>
        <Text numberOfLines={1} style={[orvaText.title, greyed && styles.greyed]}>
          {trimmed(profile.display_name)}
        </Text>
        <Text style={orvaText.detail}>{car.join(vehicle.between) || t('trusted_driver.vehicle_unavailable')}</Text>
        <View style={styles.status}>
          <MaterialIcons aria-hidden name={status.icon} size={15} color={status.color} />
          <Text style={[orvaText.label, paper.grow, { color: status.color }]}>{status.text}</Text>
        </View>
      </View>
    </View>
  );
}

/** Stands where the drivers would: the list is locked or empty. */
export function NoticeCard(props: { icon: IconName; title: string; note?: string; children?: ReactNode }) {
  // The note is chosen with a ternary because `&&` would hand an empty string on as a child, and
  // React Native takes strings only inside `Text`.
  return (
    <OrvaPanel style={styles.notice}>
      <MaterialIcons aria-hidden name={props.icon} size={40} color={orvaTheme.accent} style={paper.centred} />
      <Text style={[orvaText.title, paper.centred]}>{props.title}</Text>
      {props.note ? <Text style={[orvaText.detail, paper.centred]}>{props.note}</Text> : null}
      {props.children}
    </OrvaPanel>
  );
}

const styles = StyleSheet.create({
  greyed: { color: orvaTheme.textSecondary },
  status: { flexDirection: 'row', alignItems: 'center', gap: 5, marginTop: 2 },
  notice: { padding: 20, gap: 10 },
});
