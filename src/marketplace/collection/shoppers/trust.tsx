import { useState } from 'react';
import { useViewRead } from '../../discovery/reads/use_view_read';
import { BuyerCategoryPill, PillGroup } from '../../discovery/shopping/pill';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { dotted } from '../../ui_kit/format/dotted';
import { Failure } from '../../ui_kit/frame/error_card';
import { consolidatedText } from './collection_copy';
import { feedbackSchema, readTrusted } from './collection_records';
import type { GroupCardProps } from './group_card';

const UNNAMED = 'Kelvo Boy';
const MOST_TRUSTED = 3;
const LONGEST_REVIEW = 500;

export function TrustedZemra({
  api,
  venue,
  language,
  t,
  enabled,
  blocked = false,
  refreshVersion,
  run,
  onSelect,
}: Pick<GroupCardProps, 'api' | 'language' | 't' | 'refreshVersion'> & {
  venue: string;
  enabled: boolean;
  blocked?: boolean;
  run?: GroupCardProps['run'];
  onSelect?: (driverId: string) => void;
}) {
  const {
    page: relations,
    reading,
    error,
    view,
  } = useViewRead({ key: venue, enabled, refreshVersion, read: () => readTrusted(api, venue) });
  if (!enabled) return null;
  const text = consolidatedText.bind(null, language);
  const disabled = blocked || reading || error !== null;
  return (
    <Card title={text('trusted')}>
      {error !== null ? (
        <Failure error={error} language={language} t={t} onRead={view.retry} />
      ) : (
        relations?.length === 0 && <Notice text={text('empty')} />
      )}
      {relations?.map(({ relation_id, driver_id, public_name, availability, statistics, can_select, revision }) => (
        <Card key={relation_id} title={public_name || UNNAMED}>
          <Notice text={text(availability === 'FREE' ? 'free' : availability === 'BUSY' ? 'busy' : 'unavailable')} />
          {(statistics?.rating ?? null) !== null && <Value title={text('rating')} value={statistics?.rating} />}
          {onSelect && (
            <Button
              title={text('personal')}
              disabled={disabled || can_select !== true}
              onPress={() => onSelect(driver_id)}
            />
          )}
          {run && (
            <Button
              secondary
              title={text('remove')}
              disabled={disabled}
              onPress={() =>
                run(() =>
                  api.trustZemra(venue, driver_id, {
                    operation: 'REMOVE',
                    expected_revision: revision,
                    reason: 'BUYER_VOLUNTARY_TRUST_REMOVAL',
                  }),
                )
              }
            />
          )}
        </Card>
      ))}
    </Card>
  );
}

/** Mounted anew for each version of the order and the group. */
export function ZemraFeedback({ api, order, group, language, enabled, disabled, refreshVersion, run }: GroupCardProps) {
  const [rating, setRating] = useState<number | null>(null);
  const [review, setReview] = useState('');
  const [replacedId, setReplacedId] = useState<string | null>(null);
  const { page } = useViewRead({
    key: group.id,
    enabled,
    refreshVersion,
    async read() {
      const [answer, relations] = await Promise.all([
        api.zemraFeedback(order.id, group.id),
        readTrusted(api, group.venue_id),
      ]);
      return { ...feedbackSchema.parse(answer), relations };
    },
  });
  const driver = page?.driver_id;
  if (!page?.qualified || !driver) return null;

  const text = consolidatedText.bind(null, language);
  const isFull = page.relations.length >= MOST_TRUSTED;
  const replaced = isFull ? page.relations.find(({ relation_id }) => relation_id === replacedId) : undefined;
  const save = () =>
    api.reviewZemra(group.venue_id, driver, {
      expected_revision: page.review_revision,
      order_id: order.id,
      rating,
      review,
      reason: 'QUALIFIED_BUYER_REVIEW',
    });
  const trust = () =>
    api.trustZemra(group.venue_id, driver, {
      operation: 'ADD',
      expected_revision: page.trust_revision,
      order_id: order.id,
      reason: 'BUYER_VOLUNTARY_QUALIFIED_TRUST',
      ...(replaced && { replace_driver_id: replaced.driver_id, replace_revision: replaced.revision }),
    });
  return (
    <Card title={text('feedback')}>
      <Notice text={text('trustSeparate')} />
      <PillGroup label={text('rating')}>
        {[1, 2, 3, 4, 5].map((stars) => (
          <BuyerCategoryPill
            key={stars}
            compact
            title={`★ ${stars}`}
            selected={stars === rating}
            disabled={disabled}
            onPress={() => setRating(stars)}
          />
        ))}
      </PillGroup>
      <Field multiline title={text('comment')} value={review} onChange={setReview} />
      <Button
        title={text('save')}
        disabled={disabled || rating === null || review.length > LONGEST_REVIEW}
        onPress={() => run(save)}
      />
      {!page.trust_active && (
        <>
          {isFull &&
            page.relations.map(({ relation_id, public_name }) => (
              <Button
                key={relation_id}
                title={dotted(text('replace'), public_name || UNNAMED)}
                checked={relation_id === replacedId}
                disabled={disabled}
                onPress={() => setReplacedId(relation_id)}
              />
            ))}
          <Button title={text('add')} disabled={disabled || (isFull && !replaced)} onPress={() => run(trust)} />
        </>
      )}
    </Card>
  );
}
