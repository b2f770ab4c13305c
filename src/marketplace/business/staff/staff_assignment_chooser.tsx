import { useEffect, useState } from 'react';
import { clock } from '../../../platform/clock';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { type BusinessMembership, membershipRecord } from '../business_records';
import { mayBeAssigned } from './staff_grant';

const PAGE_SIZE = 20;

type Props = {
  api: KelvoAPI;
  business: string;
  /** The portion's trading point. */
  point: string | null | undefined;
  enabled: boolean;
  disabled: boolean;
  t: Translate;
  onSelect: (membershipId: string) => unknown;
};

type Page = { members: BusinessMembership[]; readAt: number; failed?: boolean };

async function readPage(api: KelvoAPI, business: string, offset: number): Promise<Page> {
  const reply = await api.businessMembers(business, { limit: PAGE_SIZE, offset });
  if (!Array.isArray(reply) || reply.length > PAGE_SIZE) throw new Error('STAFF_PAGE_INVALID');
  return { members: membershipRecord.array().parse(reply), readAt: clock.now() };
}

export function StaffAssignmentChooser({ api, business, point, enabled, disabled, t, onSelect }: Props) {
  const [offset, setOffset] = useState(0);
  const [page, setPage] = useState<Page | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another point asks afresh who works there.
  useEffect(() => {
    setPage(null);
    if (!enabled) return;
    let isWanted = true;
    void readPage(api, business, offset)
      .catch((): Page => ({ members: [], readAt: 0, failed: true }))
      .then((read) => isWanted && setPage(read));
    return () => {
      isWanted = false;
    };
  }, [api, business, point, enabled, offset]);
  if (!enabled) return null;

  const eligible = page?.members.filter((member) => mayBeAssigned(member, point, page.readAt));
  const isOff = disabled || !page;
  return (
    <Card title={t('kelvo.work.chooseEmployee')}>
      <Notice text={t('kelvo.partner.staffFinancing')} />
      {page?.failed && <Notice text={t('kelvo.recovery')} />}
      {eligible?.map(({ id, display_name }) => (
        <Button
          key={id}
          userText
          title={display_name || t('kelvo.partner.employee')}
          disabled={isOff}
          onPress={() => onSelect(id)}
        />
      ))}
      {eligible?.length === 0 && !page?.failed && <Notice text={t('kelvo.empty')} />}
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
          disabled={isOff || page.members.length < PAGE_SIZE}
          onPress={() => setOffset(offset + PAGE_SIZE)}
        />
      </VisibleActions>
    </Card>
  );
}
