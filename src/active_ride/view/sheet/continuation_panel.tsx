import { Fragment, use, useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { rideClassTexts } from '../../../ride_request/sheets/price_table';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import {
  buildPassengerContinuationChoices,
  continuationClassInputs,
  isPassengerContinuationCustomTotalWithinRange,
  type PassengerContinuationChoices,
} from '../../fare/continuation_choices';
import { continuationPanelBusy } from '../../fare/fare_selectors';
import { choosePassengerDispatchContinuation, retryDispatchWithRideType } from '../../fare/search_on';
import { useActiveRide, useRideValue } from '../../ride_context';
import { continuationProjection } from '../../truth/continuation';
import { ButtonsPlace, RideButton } from '../ride_button';
import { rideLook } from '../ride_look';
import { CancelRideButton } from './sheet_actions';

type CustomPrice = { text: string; setText: (text: string) => void };

/** The price that the passenger has typed; it is forgotten when the range or the current price changes. */
export function useCustomPrice(): CustomPrice {
  const terms = useRideValue((s) => {
    const offer = continuationProjection(s);
    if (!offer?.available) return '';
    const { custom_enabled, custom_min_total_exact, custom_max_total_exact, current_total_exact } = offer;
    return [custom_enabled, custom_min_total_exact, custom_max_total_exact, current_total_exact].join();
  });
  const [typed, setTyped] = useState({ terms, text: '' });
  if (typed.terms !== terms) setTyped({ terms, text: '' });
  // Many keyboards offer only the comma of their language.
  return { text: typed.text, setText: (text) => setTyped({ terms, text: text.replace(',', '.') }) };
}

/** What a passenger may do whom no driver has taken: the same price again, a higher one, another class, or give up. */
export function ContinuationPanel({ customPrice }: { customPrice: CustomPrice }) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const projection = useRideValue(continuationProjection);
  const busy = useRideValue(continuationPanelBusy);
  const choices = buildPassengerContinuationChoices(projection, t);
  const classes = continuationClassInputs(projection, t);
  const { optionTypes, availableTypes, priceTextByType, unavailableReasonTextByType } = classes;
  // A poll may bring other prices, and other rows.
  const place = JSON.stringify([use(ButtonsPlace), choices, classes]);
  return (
    <ButtonsPlace value={place}>
      <Text role="heading" accessibilityLiveRegion="polite" numberOfLines={6} style={styles.title}>
        {t('activeRide.continuation.guidance')}
      </Text>
      {choices ? (
        <PriceOptions choices={choices} busy={busy} customPrice={customPrice} />
      ) : (
        <Text numberOfLines={4} style={rideLook.body}>
          {t('activeRide.continuation.priceUnavailableBody')}
        </Text>
      )}
      {optionTypes.length > 0 && <Text style={rideLook.caption}>{t('activeRide.chooseRideType')}</Text>}
      {optionTypes.map((rideClass) => {
        const type = t(rideClassTexts[rideClass]);
        const disabled = busy || !availableTypes.includes(rideClass);
        return (
          <Fragment key={rideClass}>
            <RideButton
              costs
              oneLine
              tone={disabled ? 'grey' : 'green'}
              label={[type, priceTextByType[rideClass]].filter(Boolean).join(' · ')}
              name={fillText(t('activeRide.selectRideType'), { type })}
              disabled={disabled}
              onPress={() => retryDispatchWithRideType(ride, rideClass)}
            />
            <Remark text={unavailableReasonTextByType[rideClass]} />
          </Fragment>
        );
      })}
      <CancelRideButton />
    </ButtonsPlace>
  );
}

type Offer = { choices: PassengerContinuationChoices; busy: boolean; customPrice: CustomPrice };

function PriceOptions({ choices, busy, customPrice }: Offer) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const retry = t('activeRide.continuation.continueCurrent');
  return (
    <>
      <Text style={rideLook.caption}>{t('activeRide.continuation.priceOptions')}</Text>
      <RideButton
        costs
        tone={choices.continueCurrentEnabled ? 'green' : 'grey'}
        label={`${retry} · ${choices.currentPriceText}`}
        name={retry}
        disabled={busy || !choices.continueCurrentEnabled}
        onPress={() => choosePassengerDispatchContinuation(ride, 'CONTINUE_CURRENT')}
      />
      {choices.standardOptions.map(({ optionKind, label, priceText, enabled, unavailableText }) => (
        <Fragment key={optionKind}>
          <RideButton
            costs
            tone={enabled && !busy ? 'green' : 'grey'}
            label={`${label} · ${priceText}`}
            disabled={busy || !enabled}
            onPress={() => choosePassengerDispatchContinuation(ride, optionKind)}
          />
          {!enabled && <Remark text={unavailableText} />}
        </Fragment>
      ))}
      <CustomPriceBlock choices={choices} busy={busy} customPrice={customPrice} />
    </>
  );
}

function CustomPriceBlock({ choices, busy, customPrice: { text, setText } }: Offer) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const { customEnabled, customMinPriceText: least, customMaxPriceText: most } = choices;
  const range = { minimum: choices.customMinTotalExact, maximum: choices.customMaxTotalExact };
  const isInRange = customEnabled && isPassengerContinuationCustomTotalWithinRange({ value: text, ...range });
  const mayApply = isInRange && !busy;
  const placeholder = t('activeRide.continuation.customPlaceholder');
  return (
    <>
      {customEnabled && least && most ? (
        <Text style={rideLook.body}>{`${t('activeRide.continuation.customRange')} ${least}–${most}`}</Text>
      ) : (
        <Remark text={choices.customUnavailableText} />
      )}
      <View style={rideLook.row}>
        <TextInput
          aria-label={placeholder}
          placeholder={placeholder}
          placeholderTextColor={orvaTheme.textSecondary}
          inputMode="decimal"
          editable={customEnabled && !busy}
          value={text}
          onChangeText={setText}
          style={[rideLook.field, rideLook.share]}
        />
        <RideButton
          costs
          tone={mayApply ? 'green' : 'grey'}
          label={t('activeRide.continuation.submitCustom')}
          disabled={!mayApply}
          onPress={() => choosePassengerDispatchContinuation(ride, 'CUSTOM', text)}
          style={styles.apply}
        />
      </View>
      {customEnabled && text !== '' && !isInRange && (
        <Text accessibilityLiveRegion="polite" style={styles.remark}>
          {t('activeRide.continuation.customOutsideRange')}
        </Text>
      )}
    </>
  );
}

const Remark = ({ text }: { text?: string | null }) => (text ? <Text style={styles.remark}>{text}</Text> : null);

const styles = StyleSheet.create({
  title: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  remark: { color: rideColors.cautionText, fontSize: 13, lineHeight: 18 },
  apply: { minWidth: 96 },
});
