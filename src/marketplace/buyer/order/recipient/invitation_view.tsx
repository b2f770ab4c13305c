/*
 * Displays one opened invitation and the answers that fit its purpose. The same content is built
 * once and then placed in one of two frames: the consent sheet for a payer's consent in the shop,
 * or the general presentation, which is itself a window in the shop and a card elsewhere. Consent
 * state and the sending of decisions stay with the parent; the buttons here only report which
 * decision was taken.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../../visual_kit/shop/looks';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { codeText } from '../../../ui_kit/format/status_text';
import { PageWindow } from '../../checkout/page_window';
import { type PaymentNames, PaymentWorkspace } from '../../payment/payment_workspace';
import { isCashInstruction } from '../../recipient/recipient_bindings';
import type { RecipientInbox } from '../../recipient/recipient_records';
import { BuyerRecipientConsent } from './consent_sheet';
import { Deadline } from './deadline';
import type { Decision } from './opened_invitation';
import { RecipientDisclosure } from './recipient_disclosure';

type Props = {
  order: unknown;
  names: PaymentNames;
  inbox: RecipientInbox;
  consent: boolean;
  disabled: boolean;
  trouble: ReactNode;
  t: Translate;
  onConsent: (consent: boolean) => void;
  onDecide: (action: Decision) => void;
  onClose: () => void;
};

export function InvitationView(props: Props) {
  const { order, names, inbox, trouble, t, onDecide, onClose } = props;
  const language = useShoppingLanguage();
  const title = codeText(t, 'kelvo.recipient.purpose.', inbox.purpose, 'kelvo.details');
  // A language other than null means the shop's look is in use. The test also narrows the type, so
  // the sheet below receives a language that can't be null.
  const isSheet = language !== null && inbox.purpose === 'PAYER_CONSENT';
  // On the sheet this becomes the part under the exact terms. The answers are left out there
  // because the sheet has its own tick and confirm button, and a second pair would act on the same
  // consent.
  const content = (
    <>
      <Notice text={t('kelvo.recipient.devInbox')} />
      <RecipientDisclosure disclosure={inbox.disclosure} t={t} />
      <Deadline at={inbox.deadline} order={order} t={t} />
      {inbox.transfer_workspace && <PaymentWorkspace {...names} workspace={inbox.transfer_workspace} t={t} />}
      {!isSheet && <Answers {...props} />}
      <Button secondary title={t('kelvo.recipient.closeInbox')} onPress={onClose} />
    </>
  );
  if (isSheet) {
    // The sheet knows only a plain confirm, which is translated here into the CONSENT decision.
    return (
      <BuyerRecipientConsent {...props} language={language} onConfirm={() => onDecide('CONSENT')}>
        {content}
      </BuyerRecipientConsent>
    );
  }
  return (
    <RecipientInboxPresentation title={title} trouble={trouble} t={t} onClose={onClose}>
      {content}
    </RecipientInboxPresentation>
  );
}

/**
 * Takes a title and children of its own, so it can frame other content than an invitation.
 */
type PresentationProps = Pick<Props, 'trouble' | 't' | 'onClose'> & { title: string; children: ReactNode };

/** A window of its own in the shop, elsewhere a card in the page. */
export function RecipientInboxPresentation({ title, trouble, t, onClose, children }: PresentationProps) {
  if (useShoppingLanguage() === null) return <Card title={title}>{children}</Card>;
  return (
    <PageWindow
      animation="slide"
      onBack={onClose}
      title={title}
      backLabel={t('kelvo.back')}
      onClose={onClose}
      footer={trouble}
    >
      {children}
    </PageWindow>
  );
}

/**
 * Chooses the controls by purpose. A purpose not named here gets no decision button.
 */
function Answers({ inbox: { purpose, proof, disclosure }, consent, disabled, t, onConsent, onDecide }: Props) {
  // A handoff is answered in person with the code, so this branch returns early and offers nothing
  // to press.
  if (purpose === 'HANDOFF') {
    return (
      <>
        <Value literal title={t('kelvo.recipient.handoffCode')} value={proof} />
        <Notice text={t('kelvo.recipient.handoffPhysical')} />
      </>
    );
  }
  // The toggle needs recipient_is_payer to be exactly true, and is left out for PAYMENT_SENT,
  // which reports a payment and doesn't agree to one. Consent to pay needs the tick before its
  // button works. Reporting a payment always sends SENT; only the label differs between cash
  // handed over and a transfer.
  return (
    <>
      {disclosure.recipient_is_payer === true && purpose !== 'PAYMENT_SENT' && (
        <Toggle
          title={t('kelvo.recipient.explicitFinancialConsent')}
          value={consent}
          onChange={onConsent}
          disabled={disabled}
        />
      )}
      {purpose === 'WILLINGNESS' && (
        <View style={kitStyles.row}>
          <Button title={t('kelvo.recipient.affirm')} disabled={disabled} onPress={() => onDecide('AFFIRM')} />
          <Button
            secondary
            title={t('kelvo.recipient.decline')}
            disabled={disabled}
            onPress={() => onDecide('DECLINE')}
          />
        </View>
      )}
      {purpose === 'PAYER_CONSENT' && (
        <Button
          title={t('kelvo.recipient.consent')}
          disabled={disabled || !consent}
          onPress={() => onDecide('CONSENT')}
        />
      )}
      {purpose === 'PAYMENT_SENT' && (
        <Button
          title={t(isCashInstruction(disclosure.instruction) ? 'kelvo.cash.reportHanded' : 'kelvo.markSent')}
          disabled={disabled}
          onPress={() => onDecide('SENT')}
        />
      )}
    </>
  );
}
