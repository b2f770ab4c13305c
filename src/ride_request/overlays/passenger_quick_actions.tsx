import { useLanguagePreference } from '../../localisation/language_preference';
import { type QuickActionKey, quickActionEntries } from './quick_action_entries';
import { QuickActionGrid } from './quick_action_grid';
import { QuickActionList } from './quick_action_list';

type Press = () => void;

export type PassengerQuickActionsProps = {
  variant?: 'grid' | 'search_list';
  activeKey?: string | null;
  /** Draws the eye to the shortcuts; while it lasts they can only be chosen, not changed. */
  attention?: boolean;
  /** The passenger's own names. */
  labels?: Partial<Record<QuickActionKey, string>>;
  onHomePress?: Press;
  onWorkPress?: Press;
  onAirportPress?: Press;
  onRecentPress?: Press;
  onPlace1Press?: Press;
  onPlace2Press?: Press;
  onHomeLongPress?: Press;
  onWorkLongPress?: Press;
  onAirportLongPress?: Press;
  onPlace1LongPress?: Press;
  onPlace2LongPress?: Press;
};

/** Without a handler, letting go after a long press would count as a short one. */
const ignoreLongPress: Press = () => {};

export function PassengerQuickActions(props: PassengerQuickActionsProps) {
  const { t } = useLanguagePreference();
  const { variant = 'grid', activeKey = null, attention = false, labels } = props;
  const presses: Record<QuickActionKey, [press?: Press, longPress?: Press]> = {
    home: [props.onHomePress, props.onHomeLongPress],
    work: [props.onWorkPress, props.onWorkLongPress],
    airport: [props.onAirportPress, props.onAirportLongPress],
    recent: [props.onRecentPress],
    place1: [props.onPlace1Press, props.onPlace1LongPress],
    place2: [props.onPlace2Press, props.onPlace2LongPress],
  };
  const actions = quickActionEntries.map(({ key, text, icon }) => {
    const [onPress, onLongPress] = presses[key];
    return {
      key,
      icon,
      label: labels?.[key] || t(text),
      isActive: key === activeKey,
      onPress,
      onLongPress: onLongPress && (attention ? ignoreLongPress : onLongPress),
    };
  });
  return variant === 'grid' ? (
    <QuickActionGrid actions={actions} attention={attention} />
  ) : (
    <QuickActionList actions={actions} />
  );
}
