import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import {
  getNavigationLaneStrip,
  getNavigationManeuverIcon,
  getNavigationSignText,
  getUpcomingNavigationRoadLabel,
  type NavigationLane,
} from '../../route_guidance/presentation/maneuver_presentation';
import { trimmed } from '../../toolkit/lenient_values';
import type { BannerContent } from './banner_content';
import { BANNER_INK, navigationBannerPresentation as shared } from './banner_presentation';
import { localizeTurnInstruction } from './turn_instruction';

function Lane({ icons }: NavigationLane) {
  return (
    <View style={styles.lane}>
      {icons.length === 0 && <Text style={shared.secondary}>—</Text>}
      {icons.map(({ icon, active, valid }, index) => (
        <MaterialIcons
          // biome-ignore lint/suspicious/noArrayIndexKey: two directions of a lane may share an icon
          key={index}
          name={icon}
          size={icons.length > 1 ? 18 : 26}
          color={active ? BANNER_INK : valid ? '#bdbdbd' : '#626262'}
          style={index > 0 && styles.overlapping}
        />
      ))}
    </View>
  );
}

/** The signpost, the turn that comes right after this one, and the lanes. */
export function TurnDetails({
  nextManeuverDetails: maneuver,
  followingManeuver: following,
}: Pick<BannerContent, 'nextManeuverDetails' | 'followingManeuver'>) {
  const { t } = useLanguagePreference();
  const sign = getNavigationSignText(maneuver, t);
  // The route's own wording is in the language of its narration, which is not every passenger's.
  const then =
    following &&
    (getUpcomingNavigationRoadLabel(following) ||
      localizeTurnInstruction({ ...following, t }) ||
      trimmed(following.instruction));
  const lanes = getNavigationLaneStrip(maneuver);
  return (
    <>
      {sign !== '' && (
        <Text style={shared.secondary} numberOfLines={2}>
          {sign}
        </Text>
      )}
      {following && then ? (
        <View style={[shared.strip, shared.row, styles.following]}>
          <MaterialIcons
            name={getNavigationManeuverIcon(following.maneuverType)}
            size={24}
            color={BANNER_INK}
            aria-hidden
          />
          <Text style={[shared.secondary, shared.textColumn]} numberOfLines={2}>
            {`${t('activeRide.nav.then')} · ${then}`}
          </Text>
        </View>
      ) : null}
      {lanes.length > 0 && (
        <View style={[shared.strip, styles.lanes]} testID="banner-lanes" aria-hidden>
          {lanes.map((lane, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a lane is its place on the road
            <Lane key={index} {...lane} />
          ))}
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  // Its arrow stands under the large one, and its text under the street.
  following: { paddingLeft: 22, gap: 30 },
  lanes: { flexDirection: 'row', justifyContent: 'center' },
  lane: { flex: 1, maxWidth: 52, minHeight: 26, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  overlapping: { marginLeft: -5 },
});
