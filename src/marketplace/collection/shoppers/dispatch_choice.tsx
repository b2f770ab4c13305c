/*
 * Lets the buyer choose how a shopper is found for a group of goods: a personal offer to a trusted
 * one, a general search or the first available. `useDispatch` reads the terms and the present
 * phase, and the card shows the choices only while no search is running. The buyer's consent is
 * tied to the terms and the chosen driver, and each start goes through `dispatchBinding`, which
 * checks them once more. A personal offer follows the fallback box, while both open searches pass
 * fallback as true.
 */
import { useContext, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingStyles } from '../../discovery/shopping/shopping_styles';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { DueContext } from '../../ui_kit/frame/landmark';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { dispatchBinding } from './collection_bindings';
import { consolidatedText, multiZemraText } from './collection_copy';
import type { ZemraDispatchPreview } from './collection_records';
import { dispatchPreviewSchema, groupVersion, partKey } from './collection_records';
import type { GroupCardProps } from './group_card';
import { useConsent } from './group_card';
import { personalOfferTitle, TrustedZemraList, useTrustedZemra } from './trust';

/**
 * The key holds the order's and the group's versions, so terms read for an earlier version aren't
 * kept under the new one. Nothing is read while the choice isn't offered.
 */
export function useDispatch({ api, order, group, enabled, refreshVersion }: GroupCardProps, isOffered: boolean) {
  return useViewRead({
    key: JSON.stringify([groupVersion(order, group), isOffered]),
    enabled: enabled && isOffered,
    refreshVersion,
    async read() {
      // Terms and phase are read together and succeed or fail as one, so the card never pairs new
      // terms with a phase from an earlier read.
      const [preview, dispatch] = await Promise.all([
        api.zemraDispatchPreview(order.id, group.id),
        api.zemraDispatch(order.id, group.id),
      ]);
      return { preview: dispatchPreviewSchema.parse(preview), phase: textOf(fieldsOf(dispatch).state) };
    },
  });
}

/**
 * Phases that share a text also share behaviour: the three that map to 'search' close the choices.
 * A phase that isn't listed falls back to the card's title text and leaves them open.
 */
const NOTICES: Readonly<Record<string, 'waiting' | 'none' | 'search'>> = {
  WAITING_TRUSTED_CHOICE: 'waiting',
  NO_EXECUTOR: 'none',
  OFFERED: 'search',
  SEARCHING: 'search',
  PERSONAL_WAITING: 'search',
};

/**
 * Keeps no state of its own: a press reports the opposite of `value`, and the tick changes when
 * the parent passes the new value back.
 */
function DispatchCondition({
  title,
  value,
  disabled,
  onChange,
}: {
  title: string;
  value: boolean;
  disabled: boolean;
  onChange: (value: boolean) => void;
}) {
  return (
    <Pressable
      role="checkbox"
      aria-label={title}
      aria-checked={value}
      disabled={disabled}
      onPress={onFirstTap(() => onChange(!value))}
      style={[shoppingStyles.touchRow, styles.condition, disabled && shoppingStyles.faded]}
    >
      <View style={styles.box}>{value && <OrvaIcon name="check" size={18} />}</View>
      <OrvaText style={[kitStyles.notice, shoppingStyles.fill]}>{title}</OrvaText>
    </Pressable>
  );
}

/** Mounted anew for each version of the order and the group. */
export function ZemraDispatchChoice({
  preview,
  phase,
  failed,
  ...props
}: GroupCardProps & { preview: ZemraDispatchPreview; phase: string; failed: boolean }) {
  const { api, order, group, language, t, run } = props;
  const isDue = useContext(DueContext)(`collection:${partKey(group)}`);
  const [driver, setDriver] = useState<string | null>(null);
  // Counts choices instead of watching the driver, so choosing the same shopper again still gives
  // a new number and can reveal the offer once more.
  const [choices, setChoices] = useState(0);
  // What the choice leads to stands below a long list.
  const offer = useRevealed(choices);
  // Concerns the personal offer alone: whether the search may go on to others if that shopper
  // doesn't take it.
  const [fallback, setFallback] = useState(false);
  // Consent covers one preview and one driver. Changing the driver from null to an id, or reading
  // other terms, asks for it again.
  const [consent, setConsent] = useConsent([preview, driver]);
  // With ASSIGNED or SEARCHING this is false; with NO_EXECUTOR or WAITING_TRUSTED_CHOICE it is
  // true. It also switches the reading of trusted shoppers on and off.
  const isChoosing = phase !== 'ASSIGNED' && NOTICES[phase] !== 'search';
  const trusted = useTrustedZemra({ ...props, enabled: props.enabled && isChoosing }, group.venue_id);
  // Undefined both before the list has been read and when the driver isn't in it; the check below
  // therefore waits for a list before it clears the choice. Setting state during the render is
  // allowed here because the condition is false once the driver is null.
  const chosen = trusted.value?.find(({ driver_id }) => driver_id === driver);
  // Whoever has left the list isn't asked any more.
  if (driver !== null && trusted.value && !chosen) setDriver(null);
  // Stands after the hooks, so their order stays the same when the phase becomes ASSIGNED.
  if (phase === 'ASSIGNED') return null;

  const text = consolidatedText.bind(null, language);
  // The reward limit is compared as text with the usual spellings of zero, and its row is left out
  // when one of them matches.
  const { compensation_terms: fee, legacy_fee: legacy, maximum_find_reward_exposure: reward } = preview;
  const blocked = props.disabled || failed;
  const mustSelect = phase === 'WAITING_TRUSTED_CHOICE';
  // While a trusted choice is awaited the open searches stay closed even with consent; only the
  // personal offer can be started.
  const cannotSearch = blocked || !consent || mustSelect;
  // The body is built inside the async function, so stale terms or missing consent reject the
  // promise that `run` receives instead of throwing out of the press handler.
  const start = (chosen: string | null, mayFallBack: boolean, competitive = false) =>
    run(async () =>
      api.startZemraDispatch(
        order.id,
        group.id,
        dispatchBinding(order, group, preview, consent, chosen, mayFallBack, competitive),
      ),
    );
  return (
    <Card title={text('dispatch')}>
      <Notice text={text(NOTICES[phase] ?? 'dispatch')} />
      {failed && <Notice text={text('unavailable')} />}
      {isChoosing && (
        <>
          <TrustedZemraList
            {...props}
            venue={group.venue_id}
            trusted={trusted}
            blocked={blocked}
            mustSelect={isDue && mustSelect && !chosen}
            onSelect={(id) => {
              setDriver(id);
              // Goes together with the new driver: the count triggers the scroll to the consent
              // box and the offer button under the list.
              setChoices(choices + 1);
            }}
          />
          {fee && <Value title={text('maximum')} value={buyerAmount(fee.maximum_fee, fee.currency, language)} />}
          {legacy && (
            <Value title={text('minimumFee')} value={buyerAmount(legacy.minimum_amount, legacy.currency, language)} />
          )}
          {legacy && (
            <Notice
              text={legacy.formula === 'LEGACY_MINIMUM_10_PERCENT' ? text('legacyRate') : t('kelvo.zemra.legacyFee')}
            />
          )}
          {!['0', '0.0', '0.00'].includes(String(reward)) && (
            <Value
              title={text('searchLimit')}
              value={buyerAmount(reward, order.data.totals?.currency_code, language)}
            />
          )}
          <DispatchCondition title={text('fallback')} value={fallback} disabled={blocked} onChange={setFallback} />
          <View ref={offer} collapsable={false} style={styles.offer}>
            <DispatchCondition title={text('consent')} value={consent} disabled={blocked} onChange={setConsent} />
            {chosen && (
              <Button
                secondary={!isDue}
                title={personalOfferTitle(chosen, language)}
                disabled={blocked || !consent}
                onPress={() => start(chosen.driver_id, fallback)}
              />
            )}
          </View>
          <Button
            title={text('general')}
            secondary={!isDue || mustSelect || chosen !== undefined}
            disabled={cannotSearch}
            onPress={() => start(null, true)}
          />
          <Button
            title={multiZemraText(language, 'firstAvailable')}
            secondary
            disabled={cannotSearch}
            onPress={() => start(null, true, true)}
          />
        </>
      )}
    </Card>
  );
}

/**
 * The condition's minimum height of 48 makes the whole row the touch target, twice the 24 of the
 * box drawn in it.
 */
const styles = StyleSheet.create({
  offer: { gap: kitStyles.card.gap },
  condition: { minHeight: 48 },
  box: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 6,
    borderColor: orvaColors.muted,
  },
});
