/*
 * Shows a buyer who collects the goods of each venue in an order, and lets the buyer settle on a
 * market shopper. The raw order record is parsed first, then each venue group is split into parts,
 * and each part gets a card that reads shopper profiles and, once one is picked, a preview of the
 * terms. Consent to that preview unlocks the selection, which goes out through the host's `run`.
 * While a search for a shopper can be read, its own choice stands in for the manual list. Rating a
 * shopper after the delivery is a separate entry that shares the parsing but reads no profiles.
 */
import { Fragment, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { foodText } from '../../discovery/shopping/food_text';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { orderBucket, orderTimezone } from '../../ui_kit/format/order_presentation';
import { publicProductName } from '../../ui_kit/format/product_name';
import { amount } from '../../ui_kit/format/reads';
import { codeText } from '../../ui_kit/format/status_text';
import { Failure } from '../../ui_kit/frame/error_card';
import { Landmark } from '../../ui_kit/frame/landmark';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { SELECTION_STALE, zemraSelectionBinding } from './collection_bindings';
import { consolidatedText } from './collection_copy';
import type { CollectedOrder, ZemraSelectionPreview, ZemraTask } from './collection_records';
import {
  collectedOrderSchema,
  groupVersion,
  isCollected,
  isUnstaffed,
  linesAt,
  needsShopper,
  PROFILE_PAGE,
  partKey,
  partsOf,
  placeOf,
  readProfiles,
  selectionPreviewSchema,
  taskOf,
} from './collection_records';
import { useDispatch, ZemraDispatchChoice } from './dispatch_choice';
import type { GroupCardProps } from './group_card';
import { useConsent } from './group_card';
import { availabilityText, PageSteps, pageBefore } from './page_steps';
import { ZemraTaskProgress } from './task_progress';
import { ZemraFeedback } from './trust';

/**
 * The last step of a manual choice. The button needs three things at once: the card isn't
 * disabled, the buyer has consented, and the server says `can_select` is exactly true, so a
 * missing flag keeps it locked.
 */
function SelectionTerms({
  preview,
  api,
  order,
  group,
  language,
  t,
  disabled,
  run,
}: GroupCardProps & { preview: ZemraSelectionPreview }) {
  // `server_now` is blanked because the server's clock is no part of the terms: two previews that
  // differ in nothing else must count as the same thing agreed to.
  const [consent, setConsent] = useConsent({ ...preview, server_now: null });
  // May be undefined when the order has no totals. It serves the exposure amounts, while both
  // kinds of fee bring their own currency.
  const currency = order.data.totals?.currency_code;
  const { compensation_terms: fee, legacy_fee: legacy } = preview;
  // The binding ties the request to the order, group, preview and consent of this render, so what
  // is sent is what the buyer had on screen.
  const select = async () => api.selectZemra(order.id, group.id, zemraSelectionBinding(order, group, preview, consent));
  return (
    <Card title={t('kelvo.zemra.coverage')}>
      {preview.coverage.map((line) => (
        <Fragment key={line.line_id}>
          <Value
            title={publicProductName(line, language)}
            value={`${quantityNumber(line.quantity, language)} ${quantityUnit(line.quantity, line.unit, language)}`}
          />
          <Notice text={codeText(t, 'kelvo.zemra.coverage.', line.coverage)} />
          <Value title={t('kelvo.maximumExposure')} value={amount(line.maximum_goods_exposure, currency)} />
          <Blockers values={line.blockers} t={t} />
        </Fragment>
      ))}
      <Value title={t('kelvo.zemra.estimateSeconds')} value={preview.estimated_operation_seconds} />
      {fee && <Value title={t('kelvo.zemra.feeMaximum')} value={amount(fee.maximum_fee, fee.currency)} />}
      {legacy && <Notice text={t('kelvo.zemra.legacyFee')} />}
      {legacy && (
        <Value title={t('kelvo.zemra.legacyMinimum')} value={amount(legacy.minimum_amount, legacy.currency)} />
      )}
      <Value title={t('kelvo.expense.searchMaximum')} value={amount(preview.maximum_find_reward_exposure, currency)} />
      <Notice text={t('kelvo.zemra.rewardHonesty')} />
      <Blockers values={preview.blockers} t={t} />
      <Toggle title={t('kelvo.zemra.consent')} value={consent} disabled={disabled} onChange={setConsent} />
      <Button
        title={t('kelvo.zemra.select')}
        disabled={disabled || !consent || preview.can_select !== true}
        onPress={() => run(select)}
      />
    </Card>
  );
}

/**
 * The answer must repeat what was asked before it may be shown. If the order on screen is at
 * revision 5 and the preview was made for revision 4, this throws, and the whole read fails
 * instead of offering terms for other goods.
 */
async function readSelection({ api, order, group }: GroupCardProps, driver: string): Promise<ZemraSelectionPreview> {
  const preview = selectionPreviewSchema.parse(await api.zemraSelection(order.id, group.id, driver));
  const echoes =
    preview.order_id === order.id &&
    preview.order_revision === order.current_revision &&
    preview.group_id === group.id &&
    preview.venue_id === group.venue_id &&
    preview.driver_id === driver;
  if (!echoes) throw new Error(SELECTION_STALE);
  return preview;
}

/**
 * With buyer pickup, a task in one of these states holds back the feedback controls. A missing
 * task is compared as an empty string and so matches neither.
 */
const WITH_SHOPPER = ['ACCEPTED', 'CONSOLIDATED_READY'];
/** The buyer has yet to meet the shopper. */
const isBeforePickup = ({ data }: CollectedOrder, task: ZemraTask | null) =>
  data.receipt_method === 'BUYER_PICKUP' && WITH_SHOPPER.includes(task?.state ?? '');

type ChoiceProps = GroupCardProps & {
  timeZone: string | null;
  /**
   * Either of these two flags closes the choice of a shopper, yet the progress of an existing task
   * stays visible.
   */
  isCancelled: boolean;
  isCollected: boolean;
  /** Hears of the search for these goods. */
  onSearch?: (part: string, phase: string) => void;
};

/**
 * One card for one part of a venue group. A part with a branch is tied to that branch's driver and
 * skips the search; a part without one relies on the search and falls back to the list of profiles
 * when the search can't be read.
 */
function GroupChoice(props: ChoiceProps) {
  const { api, order, group, language, t, enabled, refreshVersion, isCancelled } = props;
  const { branch } = group;
  // Driver and offset share one state so that a page step clears the pick in the same update;
  // otherwise a preview could stay open for somebody who is no longer listed. A branch's driver is
  // picked from the start.
  const [{ driver, offset }, choose] = useState({ driver: branch?.driver_id ?? null, offset: 0 });
  // Part of the read's key and the key of the fragment below, so a changed version reads anew and
  // remounts the search choice and feedback, dropping what was entered for the older one.
  const version = groupVersion(order, group);
  const task = taskOf(order, group);
  const isOpen = !isCancelled && !props.isCollected && isUnstaffed(task);
  const { value, reading, loading, error, reader } = useViewRead({
    key: JSON.stringify([version, driver, offset]),
    enabled,
    refreshVersion,
    async read() {
      const profiles = (await readProfiles(api, group.venue_id, offset)).filter(
        ({ id }) => !branch || id === branch.driver_id,
      );
      // Without a picked driver there is nothing to preview, so the first read of an unbound part
      // brings profiles alone. A failure of either request fails both.
      return { profiles, preview: driver ? await readSelection(props, driver) : null };
    },
  });
  const dispatch = useDispatch(props, isOpen && !branch);
  // True when the search failed and left no earlier value. If an older value is still there, it
  // stays on screen marked as failed, and the manual list stays hidden.
  const isUnread = dispatch.error !== null && !dispatch.value;
  // Nobody is known to be searched after a failed read, nor for goods that are bound to somebody.
  const phase = isOpen ? (dispatch.value?.phase ?? (isUnread || branch ? '' : undefined)) : 'ASSIGNED';
  // An effect event sees the latest props, so the effect can depend on the phase alone and a new
  // `onSearch` function doesn't cause the same phase to be told again.
  const tellSearch = useEffectEvent((now: string) => props.onSearch?.(partKey(group), now));
  // An undefined phase means the search hasn't answered yet. The host hears nothing until there is
  // a phase, an empty one included.
  useEffect(() => {
    if (phase !== undefined) tellSearch(phase);
  }, [phase]);
  // Locks the profiles, page steps and terms while a read runs or has failed, so nobody can agree
  // to a preview that is about to be replaced.
  const card = { ...props, disabled: props.disabled || !value || reading || error !== null };
  const place = placeOf(order, group, language);
  // Found only if the task's driver is on the page just read, hence the fallback to the branch's
  // name where this is used.
  const shopper = value?.profiles.find(({ id }) => id === task?.primary_driver_id);
  return (
    <Card title={branch?.public_name || t('kelvo.zemra.groupChoice')}>
      <Value title={t('kelvo.map.venue')} value={place || t('kelvo.map.venue')} />
      {loading && <Notice text={t('kelvo.loading')} />}
      {error !== null && <Failure error={error} language={language} t={t} onRead={reader.retry} />}
      <Fragment key={version}>
        {dispatch.value && (
          <ZemraDispatchChoice
            {...props}
            {...dispatch.value}
            disabled={props.disabled || dispatch.reading}
            failed={dispatch.error !== null}
          />
        )}
        {!branch && !isBeforePickup(order, task) && <ZemraFeedback {...props} />}
      </Fragment>
      {task && <ZemraTaskProgress {...props} task={task} publicName={shopper?.public_name || branch?.public_name} />}
      {isOpen && (isUnread || branch) && (
        <>
          <Notice text={t('kelvo.zemra.choiceHonesty')} />
          {value?.profiles.map((profile) => (
            <Button
              key={profile.id}
              title={`${profile.public_name} — ${availabilityText(profile, t)}`}
              checked={profile.id === driver}
              disabled={card.disabled || !profile.available}
              onPress={() => choose({ driver: profile.id, offset })}
            />
          ))}
          {value?.profiles.length === 0 && <Notice text={t('kelvo.empty')} />}
          <PageSteps
            previous={pageBefore(offset)}
            next={offset + PROFILE_PAGE}
            onStep={(to) => choose({ driver: null, offset: to })}
            disabled={card.disabled}
            t={t}
          />
          {value?.preview && <SelectionTerms {...card} preview={value.preview} />}
        </>
      )}
    </Card>
  );
}

type GroupsProps = Omit<GroupCardProps, 'order' | 'group'> &
  Pick<ChoiceProps, 'onSearch'> & {
    /**
     * Kept raw because the cancellation, timezone and collected checks read the record itself,
     * beside the parsed order.
     */
    order: unknown;
    /** The groups whose goods the courier has, as the order's map says. */
    collected?: readonly string[];
  };

/** What is left of the collection after the delivery: each market shopper can be rated and trusted. */
export function BuyerZemraFeedback({ order: record, ...props }: Omit<GroupsProps, 'onSearch' | 'collected'>) {
  // A record that doesn't parse gives undefined, and then nothing is rendered: no error notice,
  // unlike in the groups below.
  const order = useMemo(() => collectedOrderSchema.safeParse(record).data, [record]);
  // Leaves out groups split into branches and groups that no task was made for.
  const groups = order?.data.venue_groups.filter(
    (group) => group.work_branches.length === 0 && taskOf(order, group) !== null,
  );
  return groups?.map((group) => order && <ZemraFeedback key={group.id} {...props} order={order} group={group} />);
}

/** A card for each venue of an order whose goods a market shopper collects, or could. */
export function BuyerZemraGroups({ order: record, collected, ...props }: GroupsProps) {
  // Groups where the buyer asked for optional collection, kept as order and group together so that
  // a choice made for one order doesn't open cards in another. It is lost when the component
  // unmounts.
  const [optedIn, setOptedIn] = useState<readonly string[]>([]);
  const order = useMemo(() => collectedOrderSchema.safeParse(record).data, [record]);
  const { language, t } = props;
  if (!order) return <Notice text={foodText(language, 'error')} />;
  const isCancelled = orderBucket(record) === 'cancelled';
  return order.data.venue_groups.map((group) => {
    // A cancelled order keeps the record of a collection, but starts none.
    if (isCancelled && !order.zemra_groups.some((task) => task.venue_group_id === group.id)) return null;
    // Worked out once for the whole group, then handed to each of its parts; it also suppresses
    // the optional offer further down.
    const isGone = isCollected(record, order, group, collected);
    const key = `${order.id}:${group.id}`;
    if (needsShopper(order, group) || optedIn.includes(key)) {
      // The landmark is named after `partKey`, the same key that `onSearch` reports, so a host can
      // match a search to its card.
      return partsOf(group).map((part) => (
        <Landmark key={`${key}:${part.branch?.id ?? 'primary'}`} place={`collection:${partKey(part)}`}>
          <GroupChoice
            {...props}
            order={order}
            group={part}
            timeZone={orderTimezone(record)}
            isCancelled={isCancelled}
            isCollected={isGone}
          />
        </Landmark>
      ));
    }
    const [line] = linesAt(order, group);
    // Optional collection is offered for markets only, and a venue without a known kind counts as
    // one. Goods already collected, or a group with no lines here, get no card.
    if (isGone || !line || (group.venue?.venue_facts?.kind ?? 'MARKET') !== 'MARKET') return null;
    return (
      <Card key={key} title={placeOf(order, group, language) || t('kelvo.zemra.group')}>
        <Button
          secondary
          title={consolidatedText(language, 'optionalCollection')}
          disabled={props.disabled}
          onPress={() => setOptedIn([...optedIn, key])}
        />
      </Card>
    );
  });
}
