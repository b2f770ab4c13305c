/*
 * Lets a seller pick the employee who prepares a portion, from those whose grant allows it right
 * now. Members are read in pages, then filtered on the device by mayBeAssigned with a clock that
 * moves when a grant begins or ends. So the list changes over time without a new read, and the
 * pressed member's id goes to onSelect.
 */
import { useEffect, useState } from 'react';
import { serverNow } from '../../../core_api/server_clock';
import { clamp } from '../../../toolkit/numbers';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { type BusinessMembership, membershipRecord } from '../business_records';
import { mayBeAssigned, nextGrantChange } from './staff_grant';

const PAGE_SIZE = 20;
const MINUTE_MS = 60_000;
/**
 * One shared array, because the clock's effect depends on the identity of its list; a new [] per
 * render would restart it each time.
 */
const NOBODY: BusinessMembership[] = [];

type Props = {
  api: KelvoAPI;
  business: string;
  /** The portion's trading point. */
  point: string | null | undefined;
  /**
   * Off hides the card and stops reading, whereas disabled leaves the list visible and blocks its
   * presses.
   */
  enabled: boolean;
  disabled: boolean;
  t: Translate;
  onSelect: (membershipId: string) => unknown;
};

/**
 * A reply that isn't a list, holds more than 20 entries or has a malformed record throws, and the
 * card then offers a retry.
 */
async function readMembers(api: KelvoAPI, business: string, offset: number) {
  const reply = await api.businessMembers(business, { limit: PAGE_SIZE, offset });
  if (!Array.isArray(reply) || reply.length > PAGE_SIZE) throw new Error('STAFF_PAGE_INVALID');
  return membershipRecord.array().parse(reply);
}

/** The server's time, read anew when a grant of these members begins or ends, and within a minute of being set. */
function useGrantClock(members: readonly BusinessMembership[]): number {
  const [now, setNow] = useState(serverNow);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function look(): void {
      // One reading serves both the state and the delay, so the filter and the timer agree on the
      // moment.
      const lookedAt = serverNow();
      setNow(lookedAt);
      const next = nextGrantChange(members, lookedAt);
      // A change 90 minutes off is approached in steps of a minute, one 250 ms off is awaited
      // directly. The cap also keeps far dates below the longest delay that setTimeout can hold.
      // With no change ahead, no timer is set.
      if (next !== null) timer = setTimeout(look, clamp(next - lookedAt, 1, MINUTE_MS));
    }
    look();
    // Clears the latest timer, since look reassigns the shared variable on each round.
    return () => clearTimeout(timer);
  }, [members]);
  return now;
}

export function StaffAssignmentChooser({ api, business, point, enabled, disabled, t, onSelect }: Props) {
  const [offset, setOffset] = useState(0);
  const { value, error, loading, reader } = useViewRead({
    key: JSON.stringify([business, point, offset]),
    enabled,
    read: () => readMembers(api, business, offset),
  });
  // Stays above the early return so that the order of hooks is the same whether the card is
  // enabled or not.
  const now = useGrantClock(value ?? NOBODY);
  if (!enabled) return null;

  // Undefined until a page has arrived, which keeps the empty notice away while loading. Paging
  // counts the unfiltered page, so one without eligible employees can still lead on to the next.
  const eligible = value?.filter((member) => mayBeAssigned(member, point, now));
  const isOff = disabled || loading;
  return (
    <Card title={t('kelvo.work.chooseEmployee')}>
      <Notice text={t('kelvo.partner.staffFinancing')} />
      {error !== null && (
        <>
          <Notice text={t('kelvo.recovery')} />
          <Button secondary title={t('kelvo.refresh')} onPress={() => reader.retry()} />
        </>
      )}
      {eligible?.map(({ id, display_name }) => (
        <Button
          key={id}
          userText
          title={display_name || t('kelvo.partner.employee')}
          disabled={isOff}
          onPress={() => onSelect(id)}
        />
      ))}
      {eligible?.length === 0 && <Notice text={t('kelvo.empty')} />}
      <VisibleActions>
        <Button
          secondary
          title={t('kelvo.previous')}
          disabled={isOff || offset === 0}
          onPress={() => setOffset(offset - PAGE_SIZE)}
        />
        <Button
          secondary
          title={t('kelvo.more')}
          disabled={isOff || (value?.length ?? 0) < PAGE_SIZE}
          onPress={() => setOffset(offset + PAGE_SIZE)}
        />
      </VisibleActions>
    </Card>
  );
}
