/*
 * Draws the wallet page's sections from the store in `WalletContext`. A section selects its slice
 * of the state, turns codes, amounts and dates into text, and starts flows such as claiming or
 * marking as read by passing them the whole wallet; what they change in the store comes back
 * through the same selectors. Notifications and campaigns can be absent while the wallet itself is
 * there, so they show that with a retry, whereas the ride hold and the history draw nothing
 * without their data.
 */
import { Text } from 'react-native';
import { formatIsoOrDash } from '../../localisation/dates';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import { shortId } from '../../post_ride/ride_words';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { buildBonusHistoryRows } from './bonus_history';
import type { BonusCampaign } from './bonus_records';
import { formatWalletBonus, translateBonusReason, translateBonusStatus } from './bonus_texts';
import {
  claimBonusCampaign,
  loadBonusWallet,
  markAllBonusNotificationsRead,
  markBonusNotificationRead,
} from './wallet_flows';
import { AmountEntry, Inset, TextLines, WalletSection } from './wallet_parts';
import { useWallet, useWalletValue } from './wallet_state';

export function RideRules() {
  const { t } = useLanguagePreference();
  return (
    <WalletSection name="ride" title={t('bonus.ridePaymentRules')}>
      <TextLines
        keys={[
          'bonus.rideRulePartial',
          'bonus.rideRuleMinimumFare',
          'bonus.rideRuleCashRequired',
          'bonus.rideRuleBackend',
          'bonus.rideRuleNoWithdraw',
        ]}
      />
    </WalletSection>
  );
}

/** The parts are read beside the wallet, and each may be missing alone. */
function PartOutcome({ rows, emptyKey }: { rows: readonly unknown[] | undefined; emptyKey: TextKey }) {
  // Undefined `rows` mean that the part was not read, and the empty object then stands for a
  // failure without details. An empty array is a good answer with nothing in it, for which the
  // `emptyKey` text is meant. The retry loads the whole wallet, not this part alone.
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  return (
    <OrvaReadOutcome failure={rows ? null : {}} onRetry={() => loadBonusWallet(wallet)} rows={rows}>
      <Text style={orvaText.title}>{t(emptyKey)}</Text>
    </OrvaReadOutcome>
  );
}

/**
 * Both kinds of button for marking as read depend on `durable_read_state`. Without it the unread
 * count still stands in the title, as in " (3)", but nothing can be marked.
 */
export function Notifications() {
  const { t, language } = useLanguagePreference();
  const wallet = useWallet();
  const page = useWalletValue((s) => s.notifications);
  // The defaults let the rest of the section draw without a page: no items, no count, no buttons.
  // `PartOutcome` is given `page?.items` instead of `items`, because the default would make a part
  // that was not read look like an empty one.
  const { items = [], unread_count: unread = 0, durable_read_state: keepsMarks = false } = page ?? {};
  return (
    <WalletSection name="notifications" title={t('bonus.notifications') + (unread > 0 ? ` (${unread})` : '')}>
      <TextLines keys={['bonus.notificationsRuleLedger', 'bonus.notificationsRuleBackend']} />
      {keepsMarks && unread > 0 && (
        <OrvaButton tone="quiet" label={t('bonus.markAllRead')} onPress={() => markAllBonusNotificationsRead(wallet)} />
      )}
      <PartOutcome rows={page?.items} emptyKey="bonus.noRecentNotifications" />
      {items.map((item) => (
        <Inset key={item.id}>
          <AmountEntry
            title={item.title || item.event_type || t('bonus.update')}
            amount={item.amount_bonus != null && formatWalletBonus(item.amount_bonus)}
            lines={[item.body, formatIsoOrDash(item.created_at, language)]}
          />
          {keepsMarks && !item.read_at && (
            <OrvaButton
              tone="quiet"
              label={t('bonus.markRead')}
              onPress={() => markBonusNotificationRead(wallet, item.id)}
            />
          )}
        </Inset>
      ))}
    </WalletSection>
  );
}

export function Campaigns() {
  const { t } = useLanguagePreference();
  // Left undefined when the campaigns were not read, so that `PartOutcome` can tell this from an
  // empty list.
  const items = useWalletValue((s) => s.campaigns)?.items;
  return (
    <WalletSection name="campaigns" title={t('bonus.campaignRewards')}>
      <TextLines
        keys={[
          'bonus.campaignRuleBackend',
          'bonus.campaignRuleTerms',
          'bonus.campaignRuleClaim',
          'bonus.campaignRuleNoPromise',
        ]}
      />
      <PartOutcome rows={items} emptyKey="bonus.noEligibleCampaigns" />
      {items?.map((campaign) => (
        <Campaign key={campaign.id} campaign={campaign} />
      ))}
    </WalletSection>
  );
}

function Campaign({ campaign }: { campaign: BonusCampaign }) {
  const { t } = useLanguagePreference();
  const wallet = useWallet();
  // One id is shared by all the cards, so one claim runs at a time from here: while campaign "a"
  // is being claimed its button is busy and those of the others are disabled. With null, all of
  // them can be pressed.
  const claimingId = useWalletValue((s) => s.claimingId);
  // A reward of 0 is still shown, since the amount is tested against null and undefined. It is
  // held back when the cap flag is exactly `false`; a missing flag lets it through.
  const { id, reward_amount_bonus: reward, disabled_reason: reason } = campaign;
  // The passenger's own claim goes before the campaign: a claim "claimed" in a campaign "active"
  // reads as claimed. Empty strings fall through as well, down to "available" when neither has a
  // status.
  const status = translateBonusStatus(campaign.passenger_claim?.status || campaign.status || 'available', t);
  return (
    <Inset>
      <AmountEntry
        title={campaign.title || campaign.campaign_key || t('bonus.campaign')}
        amount={reward != null && campaign.reward_amount_within_safety_cap !== false && formatWalletBonus(reward)}
        lines={[
          campaign.description,
          fillText(t('bonus.statusLabel'), { status }),
          reason && fillText(t('bonus.unavailableLabel'), { reason: translateBonusReason(reason, t) }),
        ]}
      />
      {campaign.claimable ? (
        <OrvaButton
          label={t('bonus.claim')}
          busy={claimingId === id}
          disabled={claimingId !== null && claimingId !== id}
          onPress={() => claimBonusCampaign(wallet, id)}
        />
      ) : null}
    </Inset>
  );
}

export function RideHold() {
  const { t } = useLanguagePreference();
  const hold = useWalletValue((s) => s.wallet?.active_ride_hold);
  // Covers a wallet that has not been read, a wallet without a hold, and a hold record that says
  // it does not exist.
  if (!hold?.exists) return null;
  return (
    <OrvaPanel accent>
      <AmountEntry
        title={t('bonus.activeRideHold')}
        lines={[
          fillText(t('bonus.statusLabel'), { status: translateBonusStatus(hold.status || 'held', t) }),
          fillText(t('bonus.heldLabel'), { amount: formatWalletBonus(hold.held_amount) }),
          fillText(t('bonus.rideLabel'), { id: shortId(hold.ride_id) }),
        ]}
      />
    </OrvaPanel>
  );
}

export function History() {
  const { t, language } = useLanguagePreference();
  const entries = useWalletValue((s) => s.wallet)?.latest_history_items;
  // Without a list not even the heading is drawn, so a history that is missing does not pass for
  // an empty one. An empty list goes on and gets the panel that says there is no activity yet.
  if (!entries) return null;
  // A row may stand for several ledger updates. Its `count` is told when it is above 1, so a row
  // of three says that three were merged and a row of one says nothing about it.
  const rows = buildBonusHistoryRows(entries, t);
  return (
    <>
      <Text role="heading" style={orvaText.section}>
        {t('bonus.history')}
      </Text>
      {rows.length === 0 && (
        <OrvaPanel>
          <AmountEntry title={t('bonus.noActivityYet')} lines={[t('bonus.noActivityBody')]} />
        </OrvaPanel>
      )}
      {rows.map((row) => (
        <OrvaPanel key={row.id}>
          <AmountEntry
            title={row.title}
            amount={formatWalletBonus(row.amount)}
            lines={[
              fillText(t('bonus.statusLabel'), { status: row.status }),
              row.ride_id && fillText(t('bonus.rideLabel'), { id: shortId(row.ride_id) }),
              row.count > 1 && fillText(t('bonus.updatesMerged'), { count: row.count }),
              fillText(t('bonus.whenLabel'), { date: formatIsoOrDash(row.created_at, language) }),
              row.ledger_journal_id && fillText(t('bonus.ledgerLabel'), { id: shortId(row.ledger_journal_id) }),
            ]}
          />
        </OrvaPanel>
      ))}
    </>
  );
}
