import { useEffect, useState } from 'react';
import { z } from 'zod';
import type { AppLanguage } from '../../../../localisation/languages';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { DetailDisclosure } from '../../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../../ui_kit/controls/notice';
import { Toggle } from '../../../ui_kit/controls/toggle';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { errorCode } from '../../../ui_kit/format/error_code';
import { manyOf, maybeFlag, maybeText } from '../../../ui_kit/format/wire_values';
import { Failure } from '../../../ui_kit/frame/error_card';
import { courierSearchBody } from '../order_decisions';
import type { FollowedOrder, RunWrite } from '../order_reads';

const MOST_TRUSTED = 3;

const listSchema = z.object({
  context_generation: z.number().nullish(),
  available: maybeFlag,
  relations: manyOf(
    z.object({
      relation_id: z.string(),
      driver_id: z.string(),
      public_name: maybeText,
      can_select: maybeFlag,
      revision: z.number(),
    }),
  ),
  feedback: z
    .object({ qualified: maybeFlag, active: maybeFlag, driver_id: maybeText, expected_revision: z.number().nullish() })
    .nullish(),
});
type TrustedCourierList = z.infer<typeof listSchema>;

const TRUST_REASONS = {
  ADD: 'BUYER_VOLUNTARY_QUALIFIED_COURIER_TRUST',
  REMOVE: 'BUYER_VOLUNTARY_COURIER_TRUST_REMOVAL',
};

type Props = {
  api: Pick<KelvoAPI, 'trustedCouriers' | 'trustCourier' | 'generate'>;
  order: FollowedOrder;
  actor: string | null;
  authGeneration: number | null;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  refreshVersion: number;
  canRequest: boolean;
  run: RunWrite;
};

export function TrustedCourier(props: Props) {
  const { order } = props;
  const scope = JSON.stringify([
    props.actor,
    props.authGeneration,
    order.id,
    order.current_revision,
    order.context_generation,
  ]);
  return (
    <DetailDisclosure title={executorOfferText(props.language, 'trusted')} identity={scope}>
      <TrustedList key={scope} {...props} />
    </DetailDisclosure>
  );
}

/** The last list stays through a read that runs or fails. */
function useTrustedList({ api, order: { id, context_generation }, disabled, refreshVersion }: Props) {
  const [list, setList] = useState<TrustedCourierList | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [tries, setTries] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each read of the page asks for one here.
  useEffect(() => {
    if (disabled) return;
    let isLatest = true;
    api
      .trustedCouriers(context_generation ?? undefined, id)
      .then((answer) => {
        const read = listSchema.parse(answer);
        if (!isLatest || read.context_generation !== context_generation) return;
        setList(read);
        setFailure(null);
      })
      .catch((error) => isLatest && setFailure(errorCode(error)));
    return () => {
      isLatest = false;
    };
  }, [api, id, context_generation, disabled, refreshVersion, tries]);
  return { list, failure, readAgain: () => setTries(tries + 1) };
}

function TrustedList(props: Props) {
  const { api, order, language, t, canRequest, run } = props;
  const { list, failure, readAgain } = useTrustedList(props);
  const [fallback, setFallback] = useState(false);
  const disabled = props.disabled || failure !== null;
  const { relations = [], feedback } = list ?? {};
  const candidate = feedback?.qualified && !feedback.active ? feedback.driver_id : null;
  const search = order.courier_search;
  const chosen = relations.find(({ driver_id }) => driver_id === search?.selected_courier_id)?.public_name;
  const isEmpty = relations.length === 0 && !candidate && search?.state !== 'SEARCHING';
  const say = (key: Parameters<typeof executorOfferText>[1]) => executorOfferText(language, key);

  const request = (trusted_driver_id: string) =>
    run(async () => {
      // The consent is for this one request, whatever becomes of it.
      setFallback(false);
      const reason = 'BUYER_EXPLICIT_PERSONAL_COURIER_AND_FALLBACK_CONSENT';
      await api.generate(order.id, {
        ...courierSearchBody(order),
        reason,
        trusted_driver_id,
        allow_general_fallback: fallback,
      });
    });
  const trust = (driver: string, operation: 'ADD' | 'REMOVE', expected_revision: number | null | undefined) =>
    run(() =>
      api.trustCourier(driver, {
        operation,
        reason: TRUST_REASONS[operation],
        context_generation: order.context_generation,
        expected_revision,
        order_id: order.id,
      }),
    );

  return (
    <Card>
      {failure !== null && <Failure error={failure} language={language} t={t} onRead={readAgain} />}
      {failure === null && isEmpty && <Notice text={t(list ? 'kelvo.empty' : 'kelvo.loading')} />}
      {list?.available === false && <Notice text={say('unavailable')} />}
      {relations.length > 0 && (
        <Toggle title={say('fallback')} value={fallback} onChange={setFallback} disabled={disabled || !canRequest} />
      )}
      {relations.map(({ relation_id, driver_id, public_name, can_select, revision }) => (
        <Card key={relation_id} title={public_name || t('kelvo.courier')}>
          <Notice text={say(can_select ? 'available' : 'unavailable')} />
          {canRequest && (
            <Button
              secondary
              title={say('personal')}
              disabled={disabled || !can_select}
              onPress={() => request(driver_id)}
            />
          )}
          <Button
            secondary
            title={say('remove')}
            disabled={disabled}
            onPress={() => trust(driver_id, 'REMOVE', revision)}
          />
        </Card>
      ))}
      {candidate ? (
        <Button
          secondary
          title={say('add')}
          disabled={disabled || relations.length >= MOST_TRUSTED}
          onPress={() => trust(candidate, 'ADD', feedback?.expected_revision)}
        />
      ) : null}
      {search?.state === 'SEARCHING' && <Notice text={say('searching')} />}
      {search?.state === 'PERSONAL_WAITING' && (
        <Notice text={chosen ? `${say('waiting')} · ${chosen}` : say('waiting')} />
      )}
      {search?.state === 'PERSONAL_WAIT_ENDED' && <Notice text={say('ended')} />}
    </Card>
  );
}

export function FulfillmentMethods({ methods, language }: { methods: readonly unknown[]; language: AppLanguage }) {
  if (methods.length === 0) return null;
  return (
    <Card title={executorOfferText(language, 'services')}>
      <Notice text={executorOfferText(language, 'sellerCollect')} />
    </Card>
  );
}
