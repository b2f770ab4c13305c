/*
 * Lets the passenger switch between a ride now and a reservation, whose time is picked in a window
 * of three scrolling columns. The parent owns the mode, the options and the chosen values; only
 * the window's open state and the scroll positions are kept here. Opening first asks the parent
 * for the mode, and each tap in a column goes straight up with that column's name. Confirming
 * therefore only closes the window, while the window's own close goes back to 'now'.
 */
import { useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';
import type {
  ReservationMode,
  ReservationPickerColumn,
  ReservationPickerOption,
  ReservationPickerOptions,
  ReservationPickerValue,
} from '../records';
import { BottomWindow } from './bottom_window';
import { highlighted, SheetButton, sheetCard } from './sheet_controls';

export type ReservationInputs = {
  reservationMode?: ReservationMode;
  /**
   * Null or an empty text falls back to a general wording, on the card and in the window alike.
   */
  reservationScheduledLabel?: string | null;
  /**
   * May be partial: a column whose list is missing shows its title and no rows.
   */
  reservationPickerOptions?: Partial<ReservationPickerOptions> | null;
  reservationPickerValue?: Partial<ReservationPickerValue> | null;
  /** False refuses the mode. */
  onSelectReservationMode?: (mode: ReservationMode) => unknown;
  onSelectReservationPickerValue?: (column: ReservationPickerColumn, value: number) => void;
};

/** No whole number of rows fits in, so that a cut one shows that there are more. */
const ROW_HEIGHT = 48;
/**
 * Leaves about 4.6 rows in view (220 / 48). It is a maximum, so a short list makes a lower column.
 */
const COLUMN_HEIGHT = 220;

/** Switches between a ride at once and one at a chosen time. */
export function Reservation({
  reservationMode = 'now',
  reservationScheduledLabel,
  reservationPickerOptions: options,
  reservationPickerValue: value,
  onSelectReservationMode,
  onSelectReservationPickerValue: onSelect,
  locked,
}: ReservationInputs & { locked: boolean }) {
  const { t } = useLanguagePreference();
  // Not enough to show the window: the parent must also have passed 'reservation' back as the
  // mode.
  const [isOpen, setOpen] = useState(false);
  const isReservation = reservationMode === 'reservation';
  const scheduled = reservationScheduledLabel || t('home.reservationScheduled');
  const open = () => {
    // Only a returned false keeps the window shut. A callback that returns nothing counts as
    // consent, and so does a promise, so a refusal must come synchronously.
    if (onSelectReservationMode?.('reservation') !== false) setOpen(true);
  };
  // Dismissing the window gives up the reservation, unlike the confirm button, which closes it
  // without coming through here.
  const leave = () => {
    setOpen(false);
    // Under a lock the mode must not change, so the window closes and the reservation stays.
    if (!locked) onSelectReservationMode?.('now');
  };
  return (
    <View style={isReservation && [styles.card, highlighted]}>
      {isReservation && (
        <FittingText smallest={0.78} lines={2} style={styles.scheduled}>
          {scheduled}
        </FittingText>
      )}
      <SheetButton
        icon={isReservation ? undefined : 'event'}
        label={t(isReservation ? 'home.cancelReservationSelection' : 'home.reserveAction')}
        disabled={locked}
        onPress={isReservation ? () => onSelectReservationMode?.('now') : open}
      />
      <BottomWindow
        visible={isOpen && isReservation}
        title={t('home.reservationTime')}
        closeLabel={t('home.close')}
        onClose={leave}
      >
        <View style={styles.columns}>
          <PickerColumn
            title={t('home.date')}
            options={options?.dayOptions}
            value={value?.day}
            locked={locked}
            onSelect={(day) => onSelect?.('day', day)}
            wide
          />
          <PickerColumn
            title={t('home.hour')}
            options={options?.hourOptions}
            value={value?.hour}
            locked={locked}
            onSelect={(hour) => onSelect?.('hour', hour)}
          />
          <PickerColumn
            title={t('home.minuteShort')}
            options={options?.minuteOptions}
            value={value?.minute}
            locked={locked}
            onSelect={(minute) => onSelect?.('minute', minute)}
          />
        </View>
        <FittingText smallest={0.78} lines={2} style={styles.scheduled} accessibilityLiveRegion="polite">
          {scheduled}
        </FittingText>
        <SheetButton variant="primary" label={t('home.confirmReservation')} onPress={() => setOpen(false)} />
      </BottomWindow>
    </View>
  );
}

/**
 * Scrolls by arithmetic on ROW_HEIGHT, not by measuring, so a gap between the rows or a row of
 * another height would put the positions off.
 */
function PickerColumn({
  title,
  options = [],
  value,
  locked,
  onSelect,
  wide = false,
}: {
  title: string;
  options?: readonly ReservationPickerOption[];
  value?: number;
  locked: boolean;
  onSelect: (value: number) => void;
  wide?: boolean;
}) {
  // findIndex gives -1 for a missing or unknown value; the floor of 0 makes the column scroll as
  // if the first row were current.
  const current = Math.max(
    0,
    options.findIndex((option) => option.value === value),
  );
  // Worked out on the first render only, leaving one row above the current one: index 5 starts at
  // (5 - 1) * 48 = 192. Later changes are left to the effect.
  const [start] = useState(() => Math.max(0, current - 1) * ROW_HEIGHT);
  const column = useRef<ScrollView>(null);
  // A ref, because following the scroll needs no new render. It begins at start, so the effect has
  // a true position before any scroll event.
  const offset = useRef(start);
  // No further than it must: a row that was pressed stays under the finger, and takes the second tap too.
  useEffect(() => {
    // The smallest offset that shows the whole current row; current * ROW_HEIGHT, which puts it at
    // the top, is the largest. For index 5 these are 6 * 48 - 220 = 68 and 240: from 192 nothing
    // moves, from 0 the list goes to 68, from 300 back to 240.
    const least = (current + 1) * ROW_HEIGHT - COLUMN_HEIGHT;
    const y = Math.min(Math.max(offset.current, least), current * ROW_HEIGHT);
    column.current?.scrollTo({ y, animated: true });
  }, [current]);
  return (
    <View role="radiogroup" aria-label={title} style={[styles.column, wide && styles.wide]}>
      <Text style={styles.columnTitle} numberOfLines={1}>
        {title}
      </Text>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        ref={column}
        contentOffset={{ x: 0, y: start }}
        onScroll={({ nativeEvent }) => {
          offset.current = nativeEvent.contentOffset.y;
        }}
        showsVerticalScrollIndicator={false}
        nestedScrollEnabled
        style={styles.rows}
      >
        {options.map((option) => {
          // Compared by value, not with current, so an unknown value marks no row although the
          // scrolling falls back to the first.
          const isCurrent = option.value === value;
          return (
            <Pressable
              key={option.key}
              role="radio"
              aria-checked={isCurrent}
              aria-disabled={locked}
              disabled={locked}
              onPress={() => onSelect(option.value)}
              style={({ pressed }) => [styles.option, isCurrent && styles.current, pressed && styles.pressed]}
            >
              <Text
                numberOfLines={1}
                maxFontSizeMultiplier={1.5}
                style={[styles.optionText, isCurrent && styles.currentText]}
              >
                {option.label}
              </Text>
            </Pressable>
          );
        })}
      </ScrollView>
    </View>
  );
}

/**
 * The option has a fixed height, not a minimum, because the scroll positions count on it. The cap
 * of 1.5 on the text size keeps the letters within it: 19 * 1.5 = 28.5 of 48.
 */
const styles = StyleSheet.create({
  card: { ...sheetCard, gap: 10, padding: 12 },
  scheduled: { color: orvaTheme.text, fontSize: 16, lineHeight: 22, fontWeight: '700', textAlign: 'center' },
  columns: { flexDirection: 'row', gap: 8 },
  column: { flex: 1, minWidth: 0 },
  wide: { flex: 1.7 },
  columnTitle: {
    marginBottom: 6,
    color: orvaTheme.textSecondary,
    fontSize: 13,
    lineHeight: 18,
    fontWeight: '600',
    textAlign: 'center',
  },
  rows: { ...sheetCard, maxHeight: COLUMN_HEIGHT },
  option: {
    height: ROW_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
    borderRadius: 12,
  },
  current: { backgroundColor: 'rgba(85, 232, 58, 0.16)' },
  pressed: { opacity: 0.7 },
  optionText: { color: orvaTheme.textSecondary, fontSize: 15, fontWeight: '600', fontVariant: ['tabular-nums'] },
  currentText: { color: orvaTheme.accent, fontSize: 19, fontWeight: '800' },
});
