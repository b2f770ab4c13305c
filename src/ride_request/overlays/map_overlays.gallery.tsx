import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { NoMapState } from './no_map_state';
import { PassengerQuickActions, type PassengerQuickActionsProps } from './passenger_quick_actions';
import { PassengerTopOverlay } from './passenger_top_overlay';
import { OrvaPointPinImpl } from './point_pin';

const nothing = () => undefined;
const presses: PassengerQuickActionsProps = {
  onHomePress: nothing,
  onWorkPress: nothing,
  onAirportPress: nothing,
  onRecentPress: nothing,
  onPlace1Press: nothing,
  onPlace2Press: nothing,
  onHomeLongPress: nothing,
  onWorkLongPress: nothing,
  onAirportLongPress: nothing,
  onPlace1LongPress: nothing,
  onPlace2LongPress: nothing,
};
const longNames = {
  home: 'Квартира родителей на проспекте Космонавтов, второй подъезд со двора, домофон 48',
  place1: 'Поликлиника',
};

const badge = (
  <View style={{ padding: 8, borderRadius: 10, backgroundColor: '#0F172A' }}>
    <Text style={{ color: '#FFFFFF' }}>улица Сельская, 14, Три Реки</Text>
  </View>
);

function QuickActions() {
  const [active, setActive] = useState('work');
  const [attention, setAttention] = useState(false);
  return (
    <View style={{ gap: 20, padding: 14 }}>
      <PassengerQuickActions
        {...presses}
        activeKey={active}
        attention={attention}
        onHomePress={() => setActive('home')}
        onWorkPress={() => setAttention(!attention)}
      />
      <PassengerQuickActions {...presses} labels={longNames} />
      <View style={{ padding: 14, borderRadius: 16, backgroundColor: '#0C1D2B' }}>
        <PassengerQuickActions {...presses} variant="search_list" activeKey="work" labels={longNames} />
      </View>
    </View>
  );
}

export const scenes = {
  top: () => <PassengerTopOverlay passengerName="Alex Rivers" ratingText="★ 4.9" />,
  top_long: () => (
    <PassengerTopOverlay passengerName="Александра Константинопольская-Преображенская" avatarUrl="  ">
      <Text style={{ color: '#FFFFFF' }}>Children</Text>
    </PassengerTopOverlay>
  ),
  quick_actions: QuickActions,
  pins: () => (
    <View style={styles.pins}>
      <OrvaPointPinImpl variant="pickup" sizePx={44} addressBadge={badge} />
      <OrvaPointPinImpl variant="dropoff" sizePx={44} />
      <OrvaPointPinImpl variant="stop" sizePx={28} />
    </View>
  ),
  no_map: () => <NoMapState />,
  no_map_download: () => <NoMapState onPressDownload={nothing} />,
};

const styles = StyleSheet.create({
  pins: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 40, backgroundColor: '#DDE3E6' },
});
