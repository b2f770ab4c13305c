/*
 * Draws an order's payments: totals, one card per transfer, and any recovery cases or sources.
 * `PaymentWorkspace` filters the cards and keeps two pieces of state for all of them, the last
 * copy and the transfer whose goods are open, and hands each `Transfer` its share. A press in a
 * card calls back up to change that state, while reporting a transfer as sent goes out through
 * `onSent`. Cancellation, a paying recipient and the card's state together decide which notices
 * and buttons remain. Recovery parts are drawn only when a `recovery` context is given.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { clipboard } from '../../../platform/clipboard';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { WholeWord } from '../../../visual_kit/shop/whole_word';
import { receiptText } from '../../collection/receipt/receipt_text';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { catalogueText, languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { amount } from '../../ui_kit/format/reads';
import { DueContext, Landmark } from '../../ui_kit/frame/landmark';
import type { CaseContext } from './case_view';
import { PaymentRecoveryWorkspace } from './payment_recovery_workspace';
import { recoverySourceKey } from './recovery_case';
import { COPY_KINDS, type CopyKind, isReportable, type TransferCard, type TransferWorkspace } from './transfers';

type Names = Readonly<Record<string, string>>;
/** Behind the ids of the sellers, venues and lines. */
export type PaymentNames = { sellerNames?: Names; venueNames?: Names; lineNames?: Names };

type Props = PaymentNames & {
  workspace: TransferWorkspace;
  t: Translate;
  /** Nothing is to be paid any more; what was paid shows on. */
  isCancelled?: boolean;
  /** The reader only passes the details on. */
  recipientPays?: boolean;
  /** Absent where somebody else pays. */
  onSent?: (card: TransferCard) => void;
  recovery?: CaseContext;
};

const TOTALS = [
  ['kelvo.goodsSubtotal', 'goods_total'],
  ['kelvo.transfer.paid', 'paid_seller_confirmed'],
  ['kelvo.transfer.awaiting', 'awaiting_seller_confirmation'],
  ['kelvo.transfer.unpaid', 'not_yet_paid'],
  ['kelvo.transfer.problemTotal', 'problem_amount'],
  ['kelvo.transfer.remaining', 'remaining'],
] as const;
/**
 * These say what is still to be paid, so a cancelled order omits them. The wide `string[]` type
 * lets `includes` take every field of `TOTALS`; a narrow tuple would reject the others.
 */
const UNPAID: readonly string[] = ['not_yet_paid', 'remaining'];

const isInQuestion = (card: TransferCard) => Boolean(card.recovery_case_id || card.can_open_pre_sent_recovery);

const ADVICE = new Map([
  ['BUYER_REPORTED_SENT', 'kelvo.transfer.doNotRepeat'],
  ['SELLER_CONFIRMED_RECEIVED', 'kelvo.transfer.pickupOnly'],
  ['PROBLEM_REPORTED', 'kelvo.transfer.reconcileProblem'],
]);

/**
 * A state or problem without a text of its own falls back to a general one: an unknown state reads
 * as `kelvo.pending`.
 */
const textOr = (t: Translate, key: string, fallback: string) => catalogueText(t, key) ?? t(fallback);
/**
 * With no name, or an empty one, the id itself is shown; a missing id stays missing.
 */
const nameIn = (names: Names | undefined, id: string | null | undefined) => (id && names?.[id]) || id;

/** A copy and its message belong to the record that they were made from; `from` is the transfer's id. */
function useCopy(workspace: TransferWorkspace, t: Translate) {
  const nothing = { workspace, from: '', copying: false, message: '' };
  const [state, setState] = useState(nothing);
  // Holds the workspace on screen, or null after unmounting, so a copy that finishes late can tell
  // whether its message still has a place.
  const shown = useRef<TransferWorkspace | null>(null);
  useEffect(() => {
    shown.current = workspace;
    return () => {
      shown.current = null;
    };
  }, [workspace]);

  // Success puts the copied text under the message, `kelvo.transfer.copied.AMOUNT` and then
  // `15.90`, where the reader can compare it. A refused write becomes the failure message instead
  // of a rejected promise.
  async function copy(from: string, kind: CopyKind, text: string) {
    setState({ workspace, from, copying: true, message: '' });
    const message = await clipboard.setText(text).then(
      () => `${t(`kelvo.transfer.copied.${kind}`)}\n${text}`,
      () => t('kelvo.transfer.copyFailed'),
    );
    if (shown.current === workspace) setState({ workspace, from, copying: false, message });
  }
  // The comparison is by identity: a new workspace object, even with equal contents, hides the old
  // message and ends `copying` in the same render, with no effect to reset it.
  return { copy, ...(state.workspace === workspace ? state : nothing) };
}

export function PaymentWorkspace(props: Props) {
  const { workspace, t, recovery, isCancelled = false, recipientPays = false } = props;
  // On a cancelled order an unpaid transfer goes, unless a recovery case exists or may be opened
  // for it.
  const cards = workspace.cards.filter((card) => !isCancelled || card.state !== 'NOT_PAID' || isInQuestion(card));
  const { copy, copying, from, message } = useCopy(workspace, t);
  const [openId, setOpenId] = useState<string | null>(null);
  // The empty notice counts `workspace.cards`, not the filtered list, so it means that the
  // workspace itself has none. `copying` goes to every card, so one running copy disables the copy
  // buttons of all.
  return (
    <Card title={isCancelled ? receiptText(languageFromT(t), 'payments') : t('kelvo.transfer.workspace')}>
      {!isCancelled && <Notice text={t(recipientPays ? 'kelvo.recipient.RECIPIENT' : 'kelvo.transfer.how')} />}
      {TOTALS.map(([key, field]) =>
        isCancelled && UNPAID.includes(field) ? null : (
          <Value key={key} title={t(key)} value={amount(workspace[field], workspace.currency)} />
        ),
      )}
      <Notice text={t('kelvo.transfer.participantTruth')} />
      {workspace.cards.length === 0 && !isCancelled && <Notice text={t('kelvo.transfer.noInstructions')} />}
      {cards.map((card) => (
        <Landmark key={card.id} place={`transfer:${card.id}`}>
          <Transfer
            {...props}
            card={card}
            copying={copying}
            onCopy={(kind, text) => copy(card.id, kind, text)}
            copyMessage={from === card.id ? message : ''}
            showsGoods={openId === card.id}
            onGoods={() => setOpenId(openId === card.id ? null : card.id)}
          />
        </Landmark>
      ))}
      {recovery &&
        workspace.financial_recovery_cases?.map(({ id }) => (
          <PaymentRecoveryWorkspace key={id} context={recovery} t={t} caseId={id} />
        ))}
      {recovery &&
        workspace.financial_recovery_sources?.map((source) => (
          <PaymentRecoveryWorkspace key={recoverySourceKey(source)} context={recovery} t={t} source={source} />
        ))}
    </Card>
  );
}

type TransferProps = Props & {
  card: TransferCard;
  copying: boolean;
  onCopy: (kind: CopyKind, text: string) => void;
  copyMessage: string;
  showsGoods: boolean;
  onGoods: () => void;
};

/**
 * Draws one transfer from its own card plus the props of the whole workspace. The rest object
 * `names` holds more than names: `isCancelled` and `recipientPays` come in it too.
 */
function Transfer({
  card,
  workspace,
  t,
  recovery,
  onSent,
  copying,
  onCopy,
  copyMessage,
  showsGoods,
  onGoods,
  ...names
}: TransferProps) {
  const { instruction } = card;
  // An unpaid transfer of a cancelled order can still be here because it is in question. Its
  // amount stays visible, but the receiving number, the copy buttons and the sent button go, so
  // nobody is led to pay it.
  const isVoid = names.isCancelled === true && card.state === 'NOT_PAID';
  // False just for a confirmed payment on a cancelled order: the advice to pick up goods would be
  // wrong there.
  const hasGoods = !names.isCancelled || card.state !== 'SELLER_CONFIRMED_RECEIVED';
  const advice = hasGoods && ADVICE.get(card.state);
  // The string must match the `place` of the `Landmark` around this card, or the lookup asks about
  // another place.
  const isDue = useContext(DueContext)(`transfer:${card.id}`);
  // The recovery card gets both the case id and the transfer: with no id yet, the transfer is what
  // a case is opened from.
  return (
    <Card title={instruction.recipient_label ?? undefined}>
      {!isVoid && !names.recipientPays && card.id === workspace.next_payment_id && card.can_report_sent === true && (
        <Notice text={t('kelvo.transfer.next')} />
      )}
      <Value title={t('kelvo.seller')} value={nameIn(names.sellerNames, instruction.business_id)} />
      <Value title={t('kelvo.transfer.venue')} value={nameIn(names.venueNames, instruction.venue_id)} />
      <Value title={t('kelvo.transfer.recipient')} value={instruction.recipient_label} />
      {!isVoid && <Large title={t('kelvo.transfer.number')} value={instruction.receiving_identifier} />}
      <Large title={t('kelvo.amount')} value={amount(instruction.amount, instruction.currency)} />
      <Value literal title={t('kelvo.transfer.comment')} value={instruction.reference} />
      <Value title={t('kelvo.transfer.coveredCount')} value={String(instruction.covered_lines.length)} />
      <View style={kitStyles.row}>
        {(isVoid ? [] : COPY_KINDS).map((kind) => {
          // A kind without a value keeps its button, but disabled; the check in `onPress` also
          // narrows `text` to a string.
          const text = card.copy_values?.[kind];
          return (
            <View key={kind} style={styles.copy}>
              <Button
                compact
                secondary
                title={t(`kelvo.transfer.copy.${kind}`)}
                disabled={copying || !text}
                onPress={() => text && onCopy(kind, text)}
              />
            </View>
          );
        })}
      </View>
      {/* Above the transfers, nobody would see it. */}
      {copyMessage !== '' && (
        <OrvaText selectable accessibilityLiveRegion="polite" style={kitStyles.text}>
          {copyMessage}
        </OrvaText>
      )}
      <Notice text={textOr(t, `kelvo.transfer.state.${card.state}`, 'kelvo.pending')} />
      {card.problem ? (
        <Notice text={textOr(t, `kelvo.transfer.problem.${card.problem}`, 'kelvo.transfer.problem.OTHER')} />
      ) : null}
      <Blockers values={card.action_blockers} t={t} />
      {advice && <Notice text={t(advice)} />}
      {/* Before the questions about it: nobody has one who hasn't paid yet. */}
      {onSent && !isVoid && isReportable(card) && (
        <Button secondary={!isDue} title={t('kelvo.transfer.sent')} onPress={() => onSent(card)} />
      )}
      {recovery && isInQuestion(card) && (
        <PaymentRecoveryWorkspace
          context={recovery}
          t={t}
          caseId={card.recovery_case_id}
          source={{ attempt_id: card.id, attempt_revision: card.revision }}
          isOptional={card.state !== 'PROBLEM_REPORTED'}
        />
      )}
      <Button
        secondary
        title={t(showsGoods ? 'kelvo.transfer.hideGoods' : 'kelvo.transfer.showGoods')}
        onPress={onGoods}
      />
      {showsGoods &&
        instruction.covered_lines.map((line) => (
          <Value
            key={line.basket_line_id}
            title={names.lineNames?.[line.basket_line_id] ?? t('kelvo.product')}
            value={`${line.quantity ?? '—'} · ${amount(line.amount, instruction.currency)}`}
          />
        ))}
    </Card>
  );
}

/** What the buyer types into the bank's app: no label rule may touch it. */
function Large({ title, value }: { title: string; value: string | null | undefined }) {
  // The dash is for display only: copying takes its text from `copy_values`.
  return (
    <View style={styles.large}>
      <OrvaText style={kitStyles.muted}>{title}</OrvaText>
      <WholeWord selectable style={kitStyles.title}>
        {value || '—'}
      </WholeWord>
    </View>
  );
}

const styles = StyleSheet.create({ large: { marginVertical: 4 }, copy: { flexGrow: 1, maxWidth: '100%' } });
