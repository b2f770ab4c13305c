/*
 * Shows the chosen payment method as a row that opens a bottom window with the list of methods.
 * The parent owns the choice, the catalog and its loading and error flags; only the open state
 * lives here. A tap on an option closes the window and, except for card, hands the method to the
 * parent, and the row shows it once the parent passes it back. The catalog decides which options
 * can be pressed, while their order and texts come from a fixed table.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { SelectablePaymentMethod } from '../../core_api/ride_create_result';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import { orvaTheme } from '../../visual_kit/theme';
import { isCatalogPaymentMethodSelectable, paymentMethodCatalogOption } from '../payment/payment_catalog';
import type { PassengerPaymentMethod, PassengerPaymentMethodCatalog } from '../records';
import { BottomWindow } from './bottom_window';
import { highlighted, type MaterialIconName, RowIcon, SheetButton, sheetCard } from './sheet_controls';

/**
 * Sets the order of the list and also gives the closed row its label and icon. A method missing
 * from here would leave the row looking as if nothing were chosen.
 */
const methods: readonly { method: PassengerPaymentMethod; label: TextKey; text: TextKey; icon: MaterialIconName }[] = [
  { method: 'cash', label: 'home.cash', text: 'payments.cashSelectorDescription', icon: 'payments' },
  {
    method: 'phone_transfer',
    label: 'phoneTransfer.method',
    text: 'phoneTransfer.selectorDescription',
    icon: 'phone-android',
  },
  { method: 'card', label: 'payments.card', text: 'payments.cardSelectorDescription', icon: 'credit-card' },
];

export type PaymentInputs = {
  /**
   * Null or undefined means that nothing is chosen yet: the row then asks for a choice, in the
   * warning colour.
   */
  paymentMethod?: SelectablePaymentMethod | null;
  paymentMethodCatalog?: PassengerPaymentMethodCatalog | null;
  /**
   * Blocks nothing: it swaps the row's end icon and adds a message, while the options stay as the
   * catalog has them.
   */
  paymentMethodCatalogLoading?: boolean;
  /**
   * Puts an alert with a retry button above the options, which stay in the list.
   */
  paymentMethodCatalogError?: boolean;
  /**
   * Never called with 'card'; for the other methods it runs just before the window closes.
   */
  onSelectPaymentMethod?: (method: SelectablePaymentMethod) => void;
  onRefreshPaymentMethodCatalog?: () => void;
};

/**
 * The lock disables the row and is passed on to the options and the retry button as well, so a
 * window that was already open when the lock came can't change the method either. It doesn't close
 * that window.
 */
export function PaymentMethodSelector(inputs: PaymentInputs & { locked: boolean }) {
  const { paymentMethod, paymentMethodCatalogLoading = false, locked } = inputs;
  const { t } = useLanguagePreference();
  const [isOpen, setOpen] = useState(false);
  const title = t('payments.chooseMethod');
  // Undefined when nothing is chosen; the label, icon, colour and border of the row all take their
  // fallback from that.
  const chosen = methods.find(({ method }) => method === paymentMethod);
  const value = t(chosen?.label ?? 'payments.chooseMethodRequired');
  // False when nothing is loading, so filter(Boolean) drops it from the spoken label: 'title.
  // value' at rest, 'title. value. loading' during a load.
  const loading = paymentMethodCatalogLoading && t('payments.loadingMethods');
  return (
    <>
      <Pressable
        role="button"
        aria-label={[title, value, loading].filter(Boolean).join('. ')}
        accessibilityHint={t('payments.chooseMethodHint')}
        aria-expanded={isOpen}
        aria-busy={paymentMethodCatalogLoading}
        aria-disabled={locked}
        disabled={locked}
        onPress={() => setOpen(true)}
        style={({ pressed }) => [
          styles.row,
          chosen ? highlighted : styles.required,
          pressed && styles.pressed,
          locked && styles.off,
        ]}
      >
        <RowIcon name={chosen?.icon ?? 'payments'} color={chosen ? orvaTheme.accent : orvaTheme.warning} />
        <View style={styles.texts}>
          <Text style={styles.caption}>{title}</Text>
          <Text style={styles.value}>{value}</Text>
        </View>
        <MaterialIcons
          name={paymentMethodCatalogLoading ? 'sync' : 'expand-more'}
          size={24}
          color={orvaTheme.textSecondary}
          aria-hidden
        />
      </Pressable>
      <BottomWindow
        visible={isOpen}
        title={title}
        subtitle={t('payments.selectorSubtitle')}
        closeLabel={t('payments.closeSelector')}
        onClose={() => setOpen(false)}
      >
        <PaymentMethodOptions {...inputs} onChosen={() => setOpen(false)} />
      </BottomWindow>
    </>
  );
}

/**
 * Keeps no state of its own: the choice goes up through onSelectPaymentMethod, and onChosen closes
 * the window. Loading and error are tested separately, so both messages can show at once.
 */
function PaymentMethodOptions({
  paymentMethod,
  paymentMethodCatalog: catalog,
  paymentMethodCatalogLoading,
  paymentMethodCatalogError,
  onSelectPaymentMethod,
  onRefreshPaymentMethodCatalog,
  locked,
  onChosen,
}: PaymentInputs & { locked: boolean; onChosen: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <>
      {paymentMethodCatalogLoading && (
        <Text accessibilityLiveRegion="polite" style={styles.message}>
          {t('payments.loadingMethods')}
        </Text>
      )}
      {paymentMethodCatalogError && (
        <View style={styles.failure}>
          <Text role="alert" accessibilityLiveRegion="assertive" style={styles.failureText}>
            {t('payments.catalogUnavailable')}
          </Text>
          <SheetButton label={t('payments.retry')} disabled={locked} onPress={onRefreshPaymentMethodCatalog} />
        </View>
      )}
      <View role="radiogroup" aria-label={t('payments.chooseMethod')} style={styles.options}>
        {methods.map(({ method, label, text, icon }) => {
          // Asked again on each render, so an open window follows a new catalog as soon as it is
          // passed in.
          const isSelectable = isCatalogPaymentMethodSelectable(catalog, method);
          // Blocks the press and dims the name. The icon colour and the state text follow
          // isSelectable alone, so an available method still reads as available while locked.
          const isOff = locked || !isSelectable;
          // Compared with the parent's value, not with the last tap. A chosen method that stops
          // being selectable keeps its mark, though it can't be pressed.
          const isChosen = method === paymentMethod;
          // The extra note needs a reason_code in the catalog's entry for phone_transfer. Without
          // an entry or with an empty code the option just reads as unavailable; the code itself
          // is not shown.
          const isRefused =
            method === 'phone_transfer' && !isSelectable && !!paymentMethodCatalogOption(catalog, method)?.reason_code;
          // Card is tested first, so it reads as coming soon whatever the catalog says. The result
          // completes a text key, as in 'payments.comingSoon', so a new state needs a text under
          // its name.
          const state = method === 'card' ? 'comingSoon' : isSelectable ? 'available' : 'unavailable';
          return (
            <Pressable
              key={method}
              role="radio"
              aria-checked={isChosen}
              aria-disabled={isOff}
              disabled={isOff}
              onPress={() => {
                // Keeps card from the parent even if the catalog makes it selectable, and narrows
                // the type to what the callback takes.
                if (method !== 'card') onSelectPaymentMethod?.(method);
                // Runs for any pressed option, also one that was already chosen, so a tap on the
                // current method simply closes the window.
                onChosen();
              }}
              style={({ pressed }) => [styles.option, isChosen && highlighted, pressed && styles.pressed]}
            >
              <RowIcon name={icon} color={isSelectable ? orvaTheme.accent : undefined} />
              <View style={styles.texts}>
                <View style={styles.heading}>
                  <Text style={[styles.value, styles.optionName, isOff && styles.quiet]}>{t(label)}</Text>
                  <Text style={[styles.state, isSelectable && styles.stateOn]}>{t(`payments.${state}`)}</Text>
                </View>
                <Text style={styles.description}>{t(text)}</Text>
                {isRefused && <Text style={styles.note}>{t('phoneTransfer.unavailable')}</Text>}
              </View>
              {isChosen && <MaterialIcons name="check-circle" size={22} color={orvaTheme.accent} aria-hidden />}
            </Pressable>
          );
        })}
      </View>
    </>
  );
}

/**
 * Where sheetCard is spread it stands first, so that what follows overrides it, such as the border
 * colour in failure. In the same way required comes after row in the style array and wins.
 */
const styles = StyleSheet.create({
  row: {
    ...sheetCard,
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 8,
  },
  required: { borderColor: 'rgba(247, 201, 72, 0.6)' },
  pressed: { opacity: 0.78 },
  off: { opacity: 0.55 },
  texts: { flex: 1, gap: 2 },
  caption: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 16, fontWeight: '600' },
  value: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  message: { color: orvaTheme.textSecondary, fontSize: 14, lineHeight: 19 },
  failure: { ...sheetCard, gap: 10, padding: 12, borderColor: orvaTheme.dangerBorder },
  failureText: { color: orvaTheme.text, fontSize: 14, lineHeight: 19 },
  options: { gap: 10 },
  option: { ...sheetCard, flexDirection: 'row', gap: 12, padding: 12 },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  optionName: { flexGrow: 1 },
  quiet: { color: orvaTheme.textSecondary },
  state: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 18, fontWeight: '700' },
  stateOn: { color: orvaTheme.accent },
  description: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  note: { color: orvaTheme.warning, fontSize: 13, lineHeight: 18 },
});
