/*
 * Draws a card for each ride class side by side, in the order of RIDE_CLASSES, with a picture, a
 * name and either a price or an availability text. The parent owns the selection: a tap reports
 * the class through onSelect, and the highlight moves once selected comes back changed.
 * Availability chooses between price and text and, together with locked, decides whether a card
 * can be pressed.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { RIDE_CLASSES, type RideClass } from '../../core_api/ride_create_result';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';
import {
  passengerProtectedRideTypeAvailabilityState,
  passengerProtectedRideTypeDisabled,
} from '../quote/ride_type_availability';
import type { RidePriceTable, RideTypeAvailability } from '../records';
import { moneyText, rideClassTexts } from './price_table';
import { RideClassPicture } from './ride_class_picture';
import { highlighted, sheetCard } from './sheet_controls';

export function RideClassCards({
  prices,
  availability,
  selected,
  locked,
  onSelect,
}: {
  prices: RidePriceTable;
  availability?: RideTypeAvailability | null;
  selected: RideClass;
  /**
   * Disables and dims all the cards, but leaves their prices and availability texts as they are.
   */
  locked: boolean;
  onSelect?: (rideClass: RideClass) => void;
}) {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.row}>
      {RIDE_CLASSES.map((rideClass) => {
        // Chooses only what the last line of the card says; whether it can be pressed is asked
        // separately below, from the same availability.
        const state = passengerProtectedRideTypeAvailabilityState(rideClass, availability);
        // Null shows as '...' on an available card. The price takes no part in isOff, so the card
        // can be pressed before its price is there.
        const price = prices[rideClass];
        const isOff = locked || passengerProtectedRideTypeDisabled(rideClass, availability);
        const isSelected = rideClass === selected;
        return (
          <Pressable
            key={rideClass}
            role="radio"
            aria-checked={isSelected}
            aria-disabled={isOff}
            disabled={isOff}
            onPress={() => onSelect?.(rideClass)}
            style={({ pressed }) => [
              styles.card,
              isSelected && highlighted,
              pressed && styles.pressed,
              isOff && styles.off,
            ]}
          >
            <RideClassPicture rideClass={rideClass} />
            <FittingText
              smallest={0.76}
              maxFontSizeMultiplier={LARGEST_LETTERS}
              style={[styles.title, isSelected && styles.selectedText]}
            >
              {t(rideClassTexts[rideClass])}
            </FittingText>
            {state === 'AVAILABLE' ? (
              <FittingText
                smallest={0.58}
                maxFontSizeMultiplier={LARGEST_LETTERS}
                style={[styles.price, isSelected && styles.selectedText]}
              >
                {price ? moneyText(price.total, price.currency) : '...'}
              </FittingText>
            ) : (
              <FittingText smallest={0.76} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.state}>
                {t(state === 'CHECKING' ? 'home.checking' : 'home.unavailable')}
              </FittingText>
            )}
          </Pressable>
        );
      })}
    </View>
  );
}

/** Of a larger price the card would show the first digits only. */
const LARGEST_LETTERS = 1.3;

/**
 * The card centres its children, which would shrink each text to its own width; stretching gives
 * textAlign the full width to work in.
 */
const line = { alignSelf: 'stretch', textAlign: 'right' } as const;

/**
 * With flex: 1 and minWidth: 0 the cards stay equally wide, and a long price shrinks its letters
 * instead of widening its card. selectedText comes last in the text arrays, so its colour wins.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  card: {
    ...sheetCard,
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    paddingHorizontal: 9,
    paddingTop: 8,
    paddingBottom: 9,
  },
  pressed: { opacity: 0.78 },
  off: { opacity: 0.48 },
  title: { ...line, marginTop: 3, color: orvaTheme.text, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  price: { ...line, color: orvaTheme.text, fontSize: 14, lineHeight: 19, fontWeight: '800' },
  state: { ...line, color: orvaTheme.text, fontSize: 13, lineHeight: 19, fontWeight: '600' },
  selectedText: { color: orvaTheme.accent },
});
