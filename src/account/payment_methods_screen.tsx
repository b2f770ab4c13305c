/*
 * Lists the payment methods and marks which of them the catalog of the current country lets a
 * passenger use. Nothing can be chosen here; the panels only inform. The catalog is read through
 * readCatalog when the screen gains focus and again when the app returns to the foreground, and it
 * is hidden while a read runs or after one has failed. The methods themselves are a fixed list, so
 * their titles stay visible throughout and only the badges and accents depend on the catalog.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { getActiveMobileAppContextCountryCode } from '../app_context/active_context';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { whileSamePerson } from '../core_api/core_client';
import { useLanguagePreference } from '../localisation/language_preference';
import type { PassengerScreenProps } from '../navigation/routes';
import { appState } from '../platform/app_state';
import {
  isCatalogPaymentMethodSelectable,
  normalizePassengerPaymentMethodCatalog,
} from '../ride_request/payment/payment_catalog';
import { passengerPaymentMethodsAPI } from '../ride_request/payment/payment_methods_api';
import type { PassengerPaymentMethodCatalog } from '../ride_request/records';
import { useServerRead } from '../toolkit/screen/use_server_read';
import { OrvaButton } from '../visual_kit/button';
import { OrvaHeader } from '../visual_kit/header';
import { OrvaLoading, OrvaPage } from '../visual_kit/page';
import { OrvaBadge, OrvaPanel } from '../visual_kit/rows';
import { orvaText } from '../visual_kit/text_styles';
import { orvaTheme } from '../visual_kit/theme';

/**
 * The panels follow this order. The literal types from "as const" let t check the text keys and
 * let the method be compared with 'card'.
 */
const methods = [
  { method: 'cash', title: 'payments.cash', subtitle: 'payments.cashSelectorDescription' },
  { method: 'phone_transfer', title: 'phoneTransfer.method', subtitle: 'phoneTransfer.selectorDescription' },
  { method: 'card', title: 'payments.card', subtitle: 'payments.cardSubtitle' },
] as const;

/** Null when the country or the person has changed meanwhile. */
async function readCatalog(country: string | undefined): Promise<PassengerPaymentMethodCatalog | null> {
  if (!country) throw new Error('country_required');
  // Taken before the request, so that it remembers who was asking; taken after the reply, it could
  // only compare the new person with themselves.
  const isSamePerson = whileSamePerson();
  const reply = await passengerPaymentMethodsAPI.getCatalog(country);
  // The country is read afresh from the active context, since the argument still holds the one
  // from the start of the request. If a request for one country returns after a switch to another,
  // the reply is dropped without an error and without reaching the screen.
  if (country !== getActiveMobileAppContextCountryCode() || !isSamePerson()) return null;
  const catalog = normalizePassengerPaymentMethodCatalog(reply, country);
  // Thrown, not returned as null, so that a malformed reply shows the failure panel with its
  // retry, unlike a reply that has merely gone stale.
  if (!catalog) throw new Error('payment_method_catalog_invalid');
  return catalog;
}

export function PassengerPaymentMethodsScreen({ navigation }: PassengerScreenProps<'PassengerPaymentMethodsScreen'>) {
  const { t } = useLanguagePreference();
  const country = useMobileAppContext().context?.country_code;
  // The reader is rebuilt only when the country changes. A fresh function on each render could
  // give useServerRead a new reader each time, and the focus effect below depends on the load it
  // returns.
  const { value, loading, failure, load } = useServerRead(useCallback(() => readCatalog(country), [country]));
  // An earlier catalog is withheld during a reload and after a failure, so old availability is
  // never shown as current.
  const catalog = loading || failure ? null : value;

  useFocusEffect(
    useCallback(() => {
      void load();
      // Returning the unsubscribe function ends the listening on blur, on unmount and before the
      // effect runs again; without it, each focus would add one more listener and one more read
      // per return to the app.
      return appState.subscribe((state) => {
        if (state === 'active') void load();
      });
    }, [load]),
  );

  return (
    <OrvaPage>
      <OrvaHeader title={t('payments.title')} exitLabel={t('payments.closeSelector')} onClose={navigation.goBack} />
      {loading && <OrvaLoading />}
      {failure && (
        <OrvaPanel style={styles.alert}>
          <Text role="alert" accessibilityLiveRegion="assertive" style={orvaText.body}>
            {t('payments.catalogUnavailable')}
          </Text>
          <OrvaButton label={t('payments.retry')} onPress={load} />
        </OrvaPanel>
      )}
      {methods.map(({ method, title, subtitle }) => {
        const isAvailable = isCatalogPaymentMethodSelectable(catalog, method);
        // Used for cash and phone_transfer once a catalog is there. The card's badge reads "coming
        // soon" with or without a catalog, which is why it alone is drawn during loading.
        const badge = isAvailable ? 'payments.available' : 'payments.unavailable';
        return (
          <OrvaPanel key={method} accent={isAvailable}>
            <View style={styles.top}>
              <Text style={[orvaText.title, styles.title]}>{t(title)}</Text>
              {(catalog || method === 'card') && (
                <View>
                  <OrvaBadge
                    text={t(method === 'card' ? 'payments.comingSoon' : badge)}
                    tone={isAvailable ? 'success' : 'plain'}
                  />
                </View>
              )}
            </View>
            <Text style={orvaText.detail}>{t(subtitle)}</Text>
          </OrvaPanel>
        );
      })}
    </OrvaPage>
  );
}

const styles = StyleSheet.create({
  alert: { gap: 12, borderColor: orvaTheme.warning },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flex: 1 },
});
