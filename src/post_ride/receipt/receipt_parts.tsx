/*
 * Lays out an ordinary ride receipt as a stack of cards. ReceiptCards gathers language, app
 * context and addresses, hands them to receiptView, and spreads the finished texts over Tiles,
 * Rows and Place, which do no formatting of their own. The split tiles and the reconciliation card
 * appear when the view holds them instead of null. No state is kept here, so each render builds
 * the view again from the receipt and ride it is given.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import type { Ride } from '../../core_api/endpoints/ride';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { OrvaPanel, OrvaValueRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { paper } from '../paper_styles';
import { statusMeta } from '../ride_words';
import { StatusPill } from '../status_pill';
import type { PassengerReceipt } from './receipt_read_model';
import { useAddresses } from './receipt_reads';
import { type ReceiptRow, receiptView } from './receipt_view';

/**
 * Counted in characters: a label of 26 still stands beside its value, while one of 27 gets a line
 * of its own above it.
 */
const LONGEST_LABEL_BESIDE = 26;

/** `children` stand between the fare and the route. */
export function ReceiptCards(props: { receipt: PassengerReceipt; ride: Ride; rideId: string; children: ReactNode }) {
  const { receipt, ride, rideId, children } = props;
  const { t, language } = useLanguagePreference();
  const { context } = useMobileAppContext();
  // Both texts are empty until the lookup is done, which is why the cards below fall back with ||
  // to the general pickup and destination words. The lookup hangs on the identity of the ride
  // object, so the caller should pass the same object from render to render.
  const [pickup, destination] = useAddresses(ride);
  const view = receiptView(receipt, ride, rideId, { t, language, mobileContext: context });
  return (
    <>
      <OrvaPanel accent>
        <Text style={paper.kicker}>
          {t(view.split ? 'rides.receipt.splitRideCompleted' : 'rides.receipt.rideCompleted')}
        </Text>
        <View style={paper.line}>
          <Text role="heading" style={[paper.heading, paper.grow]}>
            {t('rides.receipt.title')}
          </Text>
          <StatusPill {...statusMeta(ride.status, t)} />
        </View>
        <View>
          <Text style={orvaText.label}>{t('rides.receipt.rideFare')}</Text>
          <Text testID="receipt-total" style={paper.amount}>
            {view.total}
          </Text>
        </View>
        {view.split && <Tiles tiles={view.split} />}
        <Text style={orvaText.detail}>{fillText(t('rides.receipt.rideId'), { id: view.rideId })}</Text>
      </OrvaPanel>
      {view.check && (
        <Rows title={t('rides.receipt.paymentReconciliationTitle')} rows={view.check.rows}>
          <Text style={paper.warning}>{view.check.body}</Text>
        </Rows>
      )}
      {children}
      <OrvaPanel>
        <Place color={orvaTheme.accent} text={pickup || t('home.pickup')} />
        <Place color={orvaTheme.info} text={destination || t('home.destination')} />
      </OrvaPanel>
      <Tiles tiles={view.tiles} />
      <Rows rows={view.details} />
      <Rows title={t('rides.receipt.fareDetails')} rows={view.fare} />
      <Rows title={t('rides.receipt.paymentSummary')} rows={view.summary} stacked />
    </>
  );
}

function Place({ color, text }: { color: string; text: string }) {
  return (
    <View style={paper.line}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text numberOfLines={2} style={[orvaText.body, paper.grow]}>
        {text}
      </Text>
    </View>
  );
}

/**
 * The label alone is the React key here, so the labels within one list must differ.
 */
function Tiles({ tiles }: { tiles: ReceiptRow[] }) {
  return (
    <View style={styles.tiles}>
      {tiles.map(({ label, value }) => (
        <View key={label} style={[paper.box, styles.tile]}>
          <Text style={orvaText.label}>{label}</Text>
          <Text style={[orvaText.body, styles.figure]}>{value}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * Children stand between the title and the rows, which is where the reconciliation card puts its
 * warning. With stacked, even short labels go above their values; otherwise the length of each
 * label decides.
 */
function Rows(props: { title?: string; rows: ReceiptRow[]; stacked?: boolean; children?: ReactNode }) {
  return (
    <OrvaPanel>
      {props.title ? (
        <Text role="heading" style={orvaText.title}>
          {props.title}
        </Text>
      ) : null}
      {props.children}
      {props.rows.map(({ label, value }, place) => {
        // The position is part of the key because two lines can share a label: both codes for a
        // released bonus are worded by the same text key.
        const key = `${place} ${label}`;
        return props.stacked || label.length > LONGEST_LABEL_BESIDE ? (
          <View key={key}>
            <Text style={orvaText.detail}>{label}</Text>
            <Text selectable style={[orvaText.body, styles.figure]}>
              {value}
            </Text>
          </View>
        ) : (
          <OrvaValueRow key={key} label={label} value={value} />
        );
      })}
    </OrvaPanel>
  );
}

/**
 * A tile is at least 96 wide and grows into the space left in its row; tiles that don't fit wrap
 * to the next row.
 */
const styles = StyleSheet.create({
  dot: { width: 10, height: 10, borderRadius: 5 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: { flexGrow: 1, flexShrink: 1, minWidth: 96 },
  figure: { fontWeight: '700' },
});
