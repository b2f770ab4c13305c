/*
 * Shows and saves whether couriers may collect at one point. The effect reads the record, turning
 * the switch only notes the revision it was turned against, and the save button sends the opposite
 * of the recorded value with that revision. The reply of the save replaces the record, and the
 * turn is then cleared.
 */
import { useEffect, useState } from 'react';
import { z } from 'zod';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import type { BusinessPageProps } from '../../seller_page';
import type { Storefront } from '../store/storefront_store';

/**
 * Just the literal true counts: a missing field, 1 or "true" reads as false, so an unclear reply
 * leaves the permission off.
 */
const isTrue = z
  .unknown()
  .optional()
  .transform((value) => value === true);

/**
 * The ids are literals, so a reply about another business or point fails the parse and is ignored
 * by both callers.
 */
const permissionOf = (business: string, point: string) =>
  z.object({
    business_id: z.literal(business),
    point_id: z.literal(point),
    revision: z.number(),
    allowed: isTrue,
    schema_ready: isTrue,
  });
type Permission = z.infer<ReturnType<typeof permissionOf>>;

type Props = Pick<BusinessPageProps, 'api' | 'language' | 't'> & {
  business: string;
  point: string;
  disabled: boolean;
  refreshVersion?: number;
  command: Storefront['command'];
};

export function CourierPickingPermission(props: Props) {
  const { api, business, point, disabled, refreshVersion, command, language, t } = props;
  const [record, setRecord] = useState<Permission | null>(null);
  const [failed, setFailed] = useState(false);
  /** The revision against which the switch was turned. After any save, also a failed one, the new read decides. */
  const [turnedAt, setTurnedAt] = useState<number | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each read of the host asks for one here.
  useEffect(() => {
    if (disabled) return;
    let isCurrent = true;
    api.courierPickingPermission(business, point).then(
      (reply) => {
        const read = permissionOf(business, point).safeParse(reply).data;
        // A reply that arrives after the inputs changed must not overwrite the newer record. One
        // that does not parse leaves the record and the failed flag as they were.
        if (!isCurrent || !read) return;
        setRecord(read);
        setFailed(false);
      },
      () => isCurrent && setFailed(true),
    );
    return () => {
      isCurrent = false;
    };
  }, [api, business, point, disabled, refreshVersion]);

  async function save({ revision, allowed }: Permission) {
    const reason = 'SELLER_EXPLICIT_POINT_COURIER_PICKING_PERMISSION';
    await command(
      () =>
        api.setCourierPickingPermission(business, point, { expected_revision: revision, allowed: !allowed, reason }),
      (reply) => {
        const saved = permissionOf(business, point).safeParse(reply).data;
        // A save reply without schema_ready would parse as false and lock the switch, so an
        // accepted save counts as ready.
        if (saved) setRecord({ ...saved, schema_ready: true });
      },
    );
    setTurnedAt(null);
  }

  // With no record this compares undefined to null and is false. A read that brings a new revision
  // also ends the turn: turned at 3, record now at 4. The shown value is allowed !== isTurned, so
  // a recorded false shows as on while turned, and a recorded true as off.
  const isTurned = record?.revision === turnedAt;
  const isOff = disabled || failed || !record?.schema_ready;
  return (
    <Card title={executorOfferText(language, 'courierCollect')}>
      <Notice text={executorOfferText(language, 'pickingBlocked')} />
      <Notice text={executorOfferText(language, 'subsidyBlocked')} />
      {failed && <Notice text={executorOfferText(language, 'unavailable')} />}
      {record && (!failed || isTurned) && (
        <>
          <Toggle
            title={executorOfferText(language, 'permission')}
            value={record.allowed !== isTurned}
            disabled={isOff}
            onChange={(allowed) => setTurnedAt(allowed === record.allowed ? null : record.revision)}
          />
          <Button title={t('kelvo.save')} disabled={isOff || !isTurned} onPress={() => save(record)} />
        </>
      )}
    </Card>
  );
}
