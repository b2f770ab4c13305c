/*
 * Draws what the programme hook reports and sends the passenger's picks and retries back to it,
 * holding no state of its own. The card lists the programmes and the ordinary ride as one radio
 * group, then adds the cost breakdown, an alert or a retry button as the state calls for them.
 * Presses go to select or refresh, and the result returns as a new state. The amounts are printed
 * as they arrive, with no arithmetic here.
 */
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';
import type { PilotAdmissionPreview } from '../records';
import { sheetCard } from '../sheets/sheet_controls';
import type { PilotOrderState } from './pilot_order';

/** Lets a member of a company's programme choose who pays for the ride. Others see nothing of it. */
export function PilotOrderCard({ state, disabled }: { state: PilotOrderState; disabled: boolean }) {
  const { t } = useLanguagePreference();
  // An empty members list alone does not mean that there is no programme: it is also empty while
  // the list loads and after it fails. That is why choosing and error are tested before the card
  // hides itself.
  const { members, selected, preview, choosing, error } = state;
  // A programme that was chosen may have ended since: only here can the passenger leave it.
  if (!choosing && !error && members.length === 0 && selected === null) return null;
  // The wait for a preview has no flag of its own and is worked out from what is absent. An error
  // ends it because the alert takes over, and choosing excludes it because the upper spinner is
  // already turning.
  const isAsking = !disabled && selected !== null && !preview && !error && !choosing;
  // A null selection can mean the ordinary ride or no choice yet, so the ordinary radio is checked
  // only once choosing is over. Retry is offered with any selected programme, not just after an
  // error, so a blocked preview can be asked for again.
  return (
    <View style={styles.card}>
      <Text role="heading" style={styles.title}>
        ORVA Pilot
      </Text>
      {choosing && <ActivityIndicator color={orvaTheme.accent} style={styles.spinner} aria-hidden />}
      <View role="radiogroup" aria-label="ORVA Pilot" style={styles.choices}>
        {members.map(({ id, program_name }) => (
          <Choice
            key={id}
            label={program_name}
            glyph={id === selected ? '●' : '○'}
            isChosen={id === selected}
            disabled={disabled}
            onPress={() => state.select(id)}
          />
        ))}
        <Choice
          label={t('pilot.ordinary')}
          isChosen={selected === null && !choosing}
          disabled={disabled}
          onPress={() => state.select(null)}
        />
      </View>
      {isAsking && <ActivityIndicator color={orvaTheme.accent} style={styles.spinner} aria-hidden />}
      {preview && <Composition preview={preview} />}
      {error && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={styles.alert}>
          {t('pilot.error')}
        </Text>
      )}
      {(error || selected !== null) && (
        <Pressable
          role="button"
          aria-disabled={disabled}
          disabled={disabled}
          onPress={state.refresh}
          style={({ pressed }) => [styles.retry, pressed && styles.pressed, disabled && styles.disabled]}
        >
          <Text style={styles.retryText}>{t('pilot.retry')}</Text>
        </Pressable>
      )}
    </View>
  );
}

/**
 * The accessible name is the label alone and the checked state travels separately, so a screen
 * reader does not read out the circle glyph.
 */
function Choice({
  label,
  glyph,
  isChosen,
  disabled,
  onPress,
}: {
  label: string;
  /**
   * Given for programmes and left out for the ordinary ride, whose choice then shows only in the
   * border and text colours.
   */
  glyph?: string;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}) {
  return (
    <Pressable
      role="radio"
      aria-label={label}
      aria-checked={isChosen}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.choice,
        isChosen && styles.chosen,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <View style={styles.choiceLine}>
        {glyph && <Text style={[styles.choiceText, isChosen && styles.chosenText]}>{glyph}</Text>}
        <Text style={[styles.choiceText, styles.choiceLabel, isChosen && styles.chosenText]}>{label}</Text>
      </View>
    </Pressable>
  );
}

/**
 * Keeps an amount and its unit on one line when the text wraps, so 10.0000 is not parted from TJS.
 */
const NO_BREAK = '\u00A0';

/**
 * Shows a preview even when it does not admit the ride, with the alert below the amounts; the
 * request itself is held back by the hook's ready flag. The second line pairs both units, for
 * example 2.0000 Bonus = 4.0000 TJS.
 */
function Composition({ preview }: { preview: PilotAdmissionPreview }) {
  const { t } = useLanguagePreference();
  const money = (amount: string) => `${amount}${NO_BREAK}${preview.currency}`;
  const bonus = (amount: string) => `${amount}${NO_BREAK}Bonus`;
  return (
    <View style={styles.lines}>
      <Line label={t('pilot.fare')} value={money(preview.quote_fiat)} />
      <Line
        label={t('pilot.autoBonus')}
        value={`${bonus(preview.expected_bonus)} = ${money(preview.expected_bonus_fiat)}`}
      />
      <Line label={t('pilot.heldBonus')} value={bonus(preview.held_bonus)} />
      <Line label={t('pilot.company')} value={money(preview.orva_remainder)} />
      <Line label={t('pilot.payable')} value={money(preview.passenger_fiat)} isTotal />
      <Text style={styles.consent}>{t('pilot.orderConsent')}</Text>
      {!preview.admission_ready && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={styles.alert}>
          {t('pilot.admissionBlocked')}
        </Text>
      )}
    </View>
  );
}

/**
 * The accessible wrapper makes label and value one stop for a screen reader, so an amount is not
 * read without its meaning.
 */
function Line({ label, value, isTotal = false }: { label: string; value: string; isTotal?: boolean }) {
  return (
    <View accessible style={styles.line}>
      <Text style={[styles.lineLabel, isTotal && styles.total]}>{`${label}: `}</Text>
      <Text style={[styles.lineValue, isTotal && styles.total]}>{value}</Text>
    </View>
  );
}

/**
 * Later entries in a style array win, so a disabled control takes the opacity 0.58 even over the
 * pressed 0.78. Controls set a minimum height, not a fixed one, so long programme names can wrap
 * and enlarge them. Equal-width digits keep the amounts aligned from line to line.
 */
const styles = StyleSheet.create({
  card: { ...sheetCard, gap: 10, padding: 12 },
  title: { color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '800' },
  spinner: { minHeight: 28 },
  choices: { gap: 8 },
  choice: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  choiceLine: { flexDirection: 'row', gap: 7 },
  chosen: { borderColor: orvaTheme.accent },
  choiceText: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  choiceLabel: { flexShrink: 1 },
  chosenText: { color: orvaTheme.accent },
  pressed: { opacity: 0.78 },
  disabled: { opacity: 0.58 },
  lines: { gap: 8 },
  // A value that finds no room beside its label stands below it, still at the right edge.
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 8 },
  lineLabel: { flexShrink: 1, color: orvaTheme.textSecondary, fontSize: 14, lineHeight: 20 },
  lineValue: {
    marginLeft: 'auto',
    color: orvaTheme.text,
    fontSize: 14,
    lineHeight: 20,
    fontWeight: '600',
    textAlign: 'right',
    fontVariant: ['tabular-nums'],
  },
  total: { color: orvaTheme.text, fontSize: 16, lineHeight: 22, fontWeight: '800' },
  consent: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  alert: { color: orvaTheme.danger, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  retry: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
  },
  retryText: { color: orvaTheme.accent, fontSize: 15, lineHeight: 20, fontWeight: '700' },
});
