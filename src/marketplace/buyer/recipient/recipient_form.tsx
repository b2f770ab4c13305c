/*
 * Lets a buyer choose between receiving the order and naming another person, whose name, phone,
 * timing and payer can then be edited. RecipientSetup picks one of two looks: the shopping form
 * when useShoppingLanguage gives a language, otherwise a card of plain fields. In both, the entry
 * belongs to the caller, and a change passes a whole new entry to set. The window is a separate
 * frame around whatever form it is given.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { IconButton } from '../../ui_kit/controls/icon_button';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { copyTable } from '../../ui_kit/copy/copy_table';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { CheckoutPill } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import { checkoutText } from '../checkout/order_copy';
import { PageWindow } from '../checkout/page_window';
import { isInternationalPhone, type RecipientEntry } from './recipient_entry';

/**
 * The columns hold English, Russian, Tajik, Spanish and Uzbek, in that order in each row. The
 * position alone tells the language, so a new row must keep the order.
 */
const formText = copyTable({
  title: ['Order recipient', 'Получатель заказа', 'Гирандаи фармоиш', 'Destinatario del pedido', 'Buyurtma oluvchisi'],
  save: ['Save recipient', 'Сохранить получателя', 'Сабти гиранда', 'Guardar destinatario', 'Oluvchini saqlash'],
  back: ['Back', 'Назад', 'Бозгашт', 'Volver', 'Orqaga'],
  me: ['Me', 'Я', 'Ман', 'Yo', 'Men'],
  other: ['Another person', 'Другой человек', 'Шахси дигар', 'Otra persona', 'Boshqa odam'],
  recipient: ['Recipient', 'Получатель', 'Гиранда', 'Destinatario', 'Oluvchi'],
  phone: ['Phone', 'Телефон', 'Телефон', 'Teléfono', 'Telefon'],
  timing: [
    'When can it be received?',
    'Когда удобно получить?',
    'Кай қабул кардан мумкин аст?',
    '¿Cuándo se puede recibir?',
    'Qachon qabul qilish mumkin?',
  ],
});

/**
 * The caller must pass the entry given to set back as value, or the fields won't show what was
 * typed.
 */
type Props = {
  value: RecipientEntry;
  set: (entry: RecipientEntry) => void;
  t: Translate;
  /** Only a basket of several venues may go to another person. */
  successor: boolean;
};

/**
 * An empty phone gives no hint, so the warning doesn't greet a buyer who hasn't typed yet. It does
 * show while a number is still too short: +123 has the hint, +12345678 has not.
 */
const hasPhoneHint = ({ phone }: RecipientEntry) => phone !== '' && !isInternationalPhone(phone);

export function BuyerRecipientForm({ value, set, t, successor, language }: Props & { language: AppLanguage }) {
  // Belongs to this form alone and isn't part of the entry, so opening the notes changes nothing
  // that is sent.
  const [explained, setExplained] = useState(false);
  // Draws one text field of the entry. The name serves as the key to read, the key to replace and
  // the end of the translation key for the accessible label, so the three must stay alike. The
  // shared placeholder table calls the timing field 'time', hence the exception.
  const input = (name: 'name' | 'phone' | 'timing', title: string) => (
    <View style={kitStyles.field}>
      <OrvaText style={checkoutStyles.muted}>{title}</OrvaText>
      <OrvaTextInput
        aria-label={t(`kelvo.recipient.${name}`)}
        value={value[name]}
        onChangeText={(text) => set({ ...value, [name]: text })}
        placeholder={checkoutText(language, name === 'timing' ? 'time' : name)}
        placeholderTextColor={orvaColors.muted}
        keyboardType={name === 'phone' ? 'phone-pad' : 'default'}
        multiline={name === 'timing'}
        style={kitStyles.input}
      />
    </View>
  );
  // The payer's code is also the end of a translation key, so a new payer needs a text under the
  // same code.
  const payerPill = (payer: RecipientEntry['payer'], label: string) => (
    <CheckoutPill
      label={label}
      accessibilityLabel={t(`kelvo.recipient.${payer}`)}
      selected={value.payer === payer}
      onPress={() => set({ ...value, payer })}
    />
  );
  // A change of kind replaces that one field. Someone who types a name, presses Me and then goes
  // back to the other person finds the name still there. Without successor the second pill can't
  // be pressed, but an entry that is already THIRD_PARTY still shows its fields.
  return (
    <View style={checkoutStyles.summary}>
      <View style={checkoutStyles.row}>
        <CheckoutPill
          label={formText(language, 'me')}
          accessibilityLabel={t('kelvo.recipient.self')}
          selected={value.kind === 'SELF'}
          onPress={() => set({ ...value, kind: 'SELF' })}
        />
        <CheckoutPill
          label={formText(language, 'other')}
          accessibilityLabel={t('kelvo.recipient.third')}
          selected={value.kind === 'THIRD_PARTY'}
          disabled={!successor}
          onPress={() => set({ ...value, kind: 'THIRD_PARTY' })}
        />
      </View>
      {value.kind === 'THIRD_PARTY' && (
        <>
          {input('name', t('kelvo.recipient.name'))}
          {input('phone', formText(language, 'phone'))}
          {hasPhoneHint(value) && <Notice text={t('kelvo.recipient.phoneFormat')} />}
          {input('timing', formText(language, 'timing'))}
          <OrvaText role="heading" style={checkoutStyles.heading}>
            {checkoutText(language, 'whoPays')}
          </OrvaText>
          <View style={checkoutStyles.row}>
            {payerPill('ORDERER', formText(language, 'me'))}
            {payerPill('RECIPIENT', formText(language, 'recipient'))}
          </View>
          <OrvaText style={checkoutStyles.muted}>{checkoutText(language, 'recipientConfirms')}</OrvaText>
          <IconButton
            icon="circle-help"
            label={t('kelvo.recipient.setup')}
            expanded={explained}
            onPress={() => setExplained(!explained)}
          />
          {explained && <RecipientNotes t={t} />}
        </>
      )}
    </View>
  );
}

/**
 * Shared by both looks: the shopping form shows these behind the help button, the plain card shows
 * them at once.
 */
function RecipientNotes({ t }: { t: Translate }) {
  return (
    <>
      <Notice text={t('kelvo.recipient.noAccount')} />
      <Notice text={t('kelvo.recipient.beforePreparation')} />
    </>
  );
}

export function RecipientSetup(props: Props) {
  // Stands before the branch because a hook has to run on every render.
  const language = useShoppingLanguage();
  if (language) return <BuyerRecipientForm {...props} language={language} />;
  const { value, set, t, successor } = props;
  // The plain counterpart of input above, with the visible title taken from t for all three
  // fields.
  const field = (name: 'name' | 'phone' | 'timing') => (
    <Field
      title={t(`kelvo.recipient.${name}`)}
      value={value[name]}
      multiline={name === 'timing'}
      onChange={(text) => set({ ...value, [name]: text })}
    />
  );
  // The choices follow the same rules as the pills of the shopping form; here the selected button
  // is the one that isn't secondary.
  return (
    <Card title={t('kelvo.recipient.setup')}>
      <View style={kitStyles.row}>
        <Button
          title={t('kelvo.recipient.self')}
          secondary={value.kind !== 'SELF'}
          onPress={() => set({ ...value, kind: 'SELF' })}
        />
        <Button
          title={t('kelvo.recipient.third')}
          secondary={value.kind !== 'THIRD_PARTY'}
          disabled={!successor}
          onPress={() => set({ ...value, kind: 'THIRD_PARTY' })}
        />
      </View>
      {value.kind === 'THIRD_PARTY' && (
        <>
          <RecipientNotes t={t} />
          {field('name')}
          {field('phone')}
          {hasPhoneHint(value) && <Notice text={t('kelvo.recipient.phoneFormat')} />}
          {field('timing')}
          <Value title={t('kelvo.recipient.payer')} value={t(`kelvo.recipient.${value.payer}`)} />
          <View style={kitStyles.row}>
            {(['ORDERER', 'RECIPIENT'] as const).map((payer) => (
              <Button
                key={payer}
                title={t(`kelvo.recipient.${payer}`)}
                secondary={value.payer !== payer}
                onPress={() => set({ ...value, payer })}
              />
            ))}
          </View>
        </>
      )}
    </Card>
  );
}

type WindowProps = { language: AppLanguage; onClose: () => void; valid?: boolean; children: ReactNode };

/** Saves nothing itself: the entry has changed with every key. */
export function BuyerRecipientWindow({ language, onClose, valid = true, children }: WindowProps) {
  // Going back, closing and saving all call the same onClose. The save button is the only one held
  // back by valid, so a buyer can still leave with an unfinished entry, and the caller has to
  // judge it again before it is sent.
  return (
    <PageWindow
      title={formText(language, 'title')}
      animation="fade"
      backLabel={formText(language, 'back')}
      onBack={onClose}
      onClose={onClose}
      footer={<Button presentation="primary" title={formText(language, 'save')} disabled={!valid} onPress={onClose} />}
    >
      {children}
    </PageWindow>
  );
}
