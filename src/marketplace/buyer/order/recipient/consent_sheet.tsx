/*
 * Presents the payment terms a recipient is asked to agree to, with a consent tick and a confirm
 * button in the footer. Amounts come from the disclosure in the inbox and are narrowed to the ones
 * present, while the full terms arrive as children and sit in a section that opens. The tick is
 * not kept here: the parent owns it, receives the changes through onConsent and passes the new
 * value back. Confirming only calls the parent, which does the sending.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { onFirstTap } from '../../../../platform/double_tap';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { DetailDisclosure } from '../../../ui_kit/controls/detail_disclosure';
import { MoneyRow } from '../../../ui_kit/controls/money_row';
import { copyTable } from '../../../ui_kit/copy/copy_table';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { amount } from '../../../ui_kit/format/reads';
import { PageWindow } from '../../checkout/page_window';
import { disclosedComponents, type RecipientInbox } from '../../recipient/recipient_records';
import { orderStyles } from '../summary/order_styles';

/**
 * Each entry lists its texts by position: English, Russian, Tajik, Spanish, Uzbek. A swapped or
 * skipped text would show up in the wrong language.
 */
export const recipientConsentText = copyTable({
  title: [
    'Receipt terms',
    'Условия получения',
    'Шартҳои гирифтан',
    'Condiciones de recepción',
    'Qabul qilish shartlari',
  ],
  subtitle: [
    'Recipient agreement',
    'Согласие получателя',
    'Розигии гиранда',
    'Acuerdo del destinatario',
    'Oluvchining roziligi',
  ],
  order: ['Selected order', 'Выбранный заказ', 'Фармоиши интихобшуда', 'Pedido elegido', 'Tanlangan buyurtma'],
  goods: [
    'Goods maximum',
    'Максимум за товары',
    'Ҳадди аксар барои молҳо',
    'Máximo por productos',
    'Tovarlar uchun eng ko‘p summa',
  ],
  services: [
    'Delivery and services',
    'Доставка и услуги',
    'Расонидан ва хизматҳо',
    'Entrega y servicios',
    'Yetkazish va xizmatlar',
  ],
  separately: [
    'Agreed separately',
    'Согласуются отдельно',
    'Алоҳида мувофиқа мешавад',
    'Se acuerdan aparte',
    'Alohida kelishiladi',
  ],
  applies: [
    'Consent applies to these terms and the current order.',
    'Согласие действует для этих условий и текущего заказа.',
    'Розигӣ ба ҳамин шартҳо ва фармоиши ҷорӣ дахл дорад.',
    'El consentimiento vale para estas condiciones y este pedido.',
    'Rozilik shu shartlar va joriy buyurtmaga tegishli.',
  ],
  confirm: ['Confirm terms', 'Подтвердить условия', 'Тасдиқи шартҳо', 'Confirmar condiciones', 'Shartlarni tasdiqlash'],
  exact: ['Exact terms', 'Точные условия', 'Шартҳои дақиқ', 'Condiciones exactas', 'Aniq shartlar'],
  seeExact: [
    'See exact terms',
    'См. точные условия',
    'Шартҳои дақиқро бинед',
    'Ver condiciones exactas',
    'Aniq shartlarni ko‘ring',
  ],
});

/**
 * Pairs an amount's field with its label, in the order of the rows. Two fields share the label
 * kelvo.deliveryAmount, which is why the rows are keyed by field and not by label.
 */
const SERVICES = [
  ['delivery_service_amount', 'kelvo.deliveryAmount'],
  ['stair_fee', 'kelvo.stairFee'],
  ['total_buyer_exposure', 'kelvo.totalExposure'],
  ['maximum_fee', 'kelvo.expense.zemraFee'],
  ['extra_work_amount', 'kelvo.extraWork'],
  ['ground_level_stair_fee', 'kelvo.recipient.ground'],
  ['paid_stair_fee', 'kelvo.recipient.stairs'],
  ['delivery_service_unchanged', 'kelvo.deliveryAmount'],
] as const;

type Props = {
  language: AppLanguage;
  t: Translate;
  inbox: RecipientInbox;
  consent: boolean;
  disabled: boolean;
  trouble: ReactNode;
  onConsent: (consent: boolean) => void;
  onConfirm: () => void;
  onClose: () => void;
  /** The exact terms. */
  children: ReactNode;
};

export function BuyerRecipientConsent({
  language,
  t,
  inbox,
  consent,
  disabled,
  trouble,
  onConsent,
  onConfirm,
  onClose,
  children,
}: Props) {
  // The disclosure can carry amounts in two places: its components, which also supply the
  // currency, and the financial obligation.
  const { disclosure } = inbox;
  const obligation = disclosure.financial_obligation;
  const { amounts, currency } = disclosedComponents(disclosure);
  // The component amount wins and the obligation fills in when it is null or missing: a stair_fee
  // of null beside an obligation of 5.00 gives a row with 5.00. Only null and undefined are
  // filtered out, so a fee of zero keeps its row and the recipient sees that it was stated.
  const services = SERVICES.map(([field, key]) => ({
    field,
    key,
    value: amounts?.[field] ?? obligation?.[field],
  })).filter(({ value }) => value != null);
  // Strict on purpose of the comparison: a missing or null recipient_is_payer locks the sheet just
  // as false does. Someone who isn't known to pay can neither tick nor confirm.
  const locked = disabled || disclosure.recipient_is_payer !== true;
  // A tick alone isn't enough. If the sheet becomes locked after the tick was set, the button is
  // disabled again while the tick stays visible.
  const canConfirm = consent && !locked;
  // The key type is taken from the table itself, so a misspelt key fails to compile.
  const say = (key: Parameters<typeof recipientConsentText>[1]) => recipientConsentText(language, key);
  // A figure without a currency would be ambiguous, so null is passed on in its place.
  const money = (value: unknown) => amount(currency ? value : null, currency);
  const consentLabel = t('kelvo.recipient.explicitFinancialConsent');
  // Trouble stands above the button in the footer, so a failed confirmation is reported next to
  // where it was pressed.
  const footer = (
    <>
      {trouble}
      <Pressable
        role="button"
        aria-label={t('kelvo.recipient.consent')}
        disabled={!canConfirm}
        onPress={onConfirm}
        style={[kitStyles.button, !canConfirm && styles.pale]}
      >
        <OrvaText style={[kitStyles.buttonText, !canConfirm && styles.muted]}>{say('confirm')}</OrvaText>
      </Pressable>
    </>
  );
  return (
    <PageWindow
      animation="slide"
      onBack={onClose}
      title={say('title')}
      subtitle={say('subtitle')}
      backLabel={t('kelvo.back')}
      onClose={onClose}
      footer={footer}
    >
      <View style={orderStyles.row}>
        <OrvaIcon name="package" />
        <View style={orderStyles.grow}>
          <OrvaText style={orderStyles.heading}>{say('order')}</OrvaText>
          <OrvaText style={orderStyles.muted}>{disclosure.destination?.address || '—'}</OrvaText>
        </View>
      </View>
      <View style={orderStyles.card}>
        <MoneyRow
          title={say('goods')}
          value={money(obligation?.maximum_goods_exposure ?? amounts?.goods_maximum_exposure)}
        />
        <MoneyRow title={say('services')} value={say(services.length > 0 ? 'seeExact' : 'separately')} />
        {services.map(({ field, key, value }) => (
          <MoneyRow key={field} title={t(key)} value={money(value)} />
        ))}
      </View>
      <Pressable
        role="checkbox"
        aria-checked={consent}
        aria-label={consentLabel}
        disabled={locked}
        onPress={onFirstTap(() => onConsent(!consent))}
        style={[orderStyles.row, styles.tick, locked && styles.dimmed]}
      >
        <View style={[styles.box, consent && styles.ticked]}>{consent && <OrvaIcon name="check" size={18} />}</View>
        <OrvaText style={[orderStyles.body, orderStyles.grow]}>{consentLabel}</OrvaText>
      </Pressable>
      <OrvaText style={orderStyles.muted}>{say('applies')}</OrvaText>
      <DetailDisclosure
        title={say('exact')}
        identity={JSON.stringify([inbox.challenge_id, inbox.purpose, disclosure.order_id, disclosure.order_revision])}
      >
        {children}
      </DetailDisclosure>
    </PageWindow>
  );
}

/**
 * The row keeps a height of at least 44 because the box alone, at 26, would be a small target for
 * a finger.
 */
const styles = StyleSheet.create({
  tick: { minHeight: 44 },
  dimmed: { opacity: 0.5 },
  box: {
    width: 26,
    height: 26,
    borderRadius: 7,
    borderWidth: 1.5,
    borderColor: orvaColors.muted,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { backgroundColor: orvaColors.accent, borderColor: orvaColors.accent },
  pale: { backgroundColor: orvaColors.pale, borderColor: orvaColors.pale },
  muted: { color: orvaColors.muted },
});
