/*
 * Shows the shoppers a buyer trusts at a venue, and takes a review and a trust decision after a
 * qualified delivery. `useTrustedZemra` does the reading and `TrustedZemraList` the drawing, so a
 * parent can hold the read itself and share its result; `TrustedZemra` joins the two for plain
 * display. `ZemraFeedback` has a read of its own that brings the feedback and the trusted list
 * together. Writes go through the `run` they are given and carry the revision they were based on.
 */
import { useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { BuyerCategoryPill, PillGroup } from '../../discovery/shopping/pill';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { workText } from '../../ui_kit/copy/work/work_text';
import { dotted } from '../../ui_kit/format/dotted';
import { Failure } from '../../ui_kit/frame/error_card';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { consolidatedText } from './collection_copy';
import { feedbackSchema, readTrusted, type TrustedZemraRelation } from './collection_records';
import type { GroupCardProps } from './group_card';

const UNNAMED = 'Kelvo Boy';
/**
 * Once this many are trusted, another can be added only in exchange for one of them.
 */
const MOST_TRUSTED = 3;
const LONGEST_REVIEW = 500;
/**
 * Any other value, and a missing one, is shown as 'unavailable'.
 */
const AVAILABILITY: Readonly<Record<string, 'free' | 'busy'>> = { FREE: 'free', BUSY: 'busy' };

const nameOf = ({ public_name }: Pick<TrustedZemraRelation, 'public_name'>) => public_name || UNNAMED;

/** A personal offer to this person. */
export const personalOfferTitle = (person: TrustedZemraRelation, language: AppLanguage): string =>
  dotted(consolidatedText(language, 'personal'), nameOf(person));

type ListProps = Pick<GroupCardProps, 'api' | 'language' | 't'> & { venue: string };
type ReadProps = Pick<GroupCardProps, 'api' | 'refreshVersion' | 'enabled'>;

export const useTrustedZemra = ({ api, refreshVersion, enabled }: ReadProps, venue: string) =>
  useViewRead({ key: venue, enabled, refreshVersion, read: () => readTrusted(api, venue) });

export function TrustedZemra(props: ListProps & ReadProps) {
  // Called before `enabled` is looked at, since hooks must run in the same order at each render;
  // the flag is passed into the read as well.
  const trusted = useTrustedZemra(props, props.venue);
  return props.enabled ? <TrustedZemraList {...props} trusted={trusted} /> : null;
}

/**
 * What the list offers depends on what it is given: without `onSelect` there is no personal offer,
 * without `run` no removal. `mustSelect` changes nothing but the look of the offer button, which
 * then becomes the primary one.
 */
export function TrustedZemraList({
  api,
  venue,
  trusted,
  language,
  t,
  blocked = false,
  run,
  onSelect,
  mustSelect = false,
}: ListProps & {
  trusted: ReturnType<typeof useTrustedZemra>;
  blocked?: boolean;
  run?: GroupCardProps['run'];
  onSelect?: (driverId: string) => void;
  /** Nobody else can be asked. */
  mustSelect?: boolean;
}) {
  const { value: relations, reading, error, reader } = trusted;
  const text = consolidatedText.bind(null, language);
  // Relations may still be drawn during a new read or after a failed one. Their buttons are off
  // then, because a removal sends the shown revision as the expected one.
  const disabled = blocked || reading || error !== null;
  return (
    <Card title={text('trusted')}>
      {error !== null ? (
        <Failure error={error} language={language} t={t} onRead={reader.retry} />
      ) : (
        relations?.length === 0 && <Notice text={text('empty')} />
      )}
      {relations?.map((person) => (
        <Card key={person.relation_id} title={nameOf(person)}>
          <Notice text={text(AVAILABILITY[person.availability ?? ''] ?? 'unavailable')} />
          {(person.statistics?.rating ?? null) !== null && (
            <Value title={text('rating')} value={person.statistics?.rating} />
          )}
          {onSelect && (
            <Button
              secondary={!mustSelect}
              title={text('personal')}
              disabled={disabled || person.can_select !== true}
              onPress={() => onSelect(person.driver_id)}
            />
          )}
          {run && (
            <Button
              secondary
              title={text('remove')}
              disabled={disabled}
              onPress={() =>
                run(() =>
                  api.trustZemra(venue, person.driver_id, {
                    operation: 'REMOVE',
                    expected_revision: person.revision,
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
  // Holds the text of what was saved, not a flag. After saving [5,"Quick"] the notice shows until
  // the rating or the review is edited, and comes back if the same values are typed again.
  const [saved, setSaved] = useState<string | null>(null);
  // Just the id is remembered and the relation looked up at each render. If a later read no longer
  // has it, nothing counts as chosen and adding is off again.
  const [replacedId, setReplacedId] = useState<string | null>(null);
  const { value: feedback } = useViewRead({
    key: group.id,
    enabled,
    refreshVersion,
    async read() {
      // Adding someone may need both answers, the trust revision and the people who could be
      // replaced, so they arrive as one value. Until there is such a value the card isn't drawn at
      // all.
      const [answer, relations] = await Promise.all([
        api.zemraFeedback(order.id, group.id),
        readTrusted(api, group.venue_id),
      ]);
      return { ...feedbackSchema.parse(answer), relations };
    },
  });
  const driver = feedback?.driver_id;
  // Has to stay below the hooks above, which must run at each render even when nothing is drawn.
  if (!feedback?.qualified || !driver) return null;

  const text = consolidatedText.bind(null, language);
  // With three trusted the buyer must name one to give up; with two, `replaced` stays undefined
  // whatever id is remembered.
  const isFull = feedback.relations.length >= MOST_TRUSTED;
  const replaced = isFull ? feedback.relations.find(({ relation_id }) => relation_id === replacedId) : undefined;
  const typed = JSON.stringify([rating, review]);
  const isTooLong = review.length > LONGEST_REVIEW;
  // TypeScript doesn't carry the checks above into a function declaration, hence the `?.` and the
  // fallback, though `driver` is set by now. `typed` is the text at the time of the press, so
  // edits made during the save aren't marked as saved, and a refused review doesn't reach
  // `setSaved`.
  async function save() {
    await api.reviewZemra(group.venue_id, driver ?? '', {
      expected_revision: feedback?.review_revision,
      order_id: order.id,
      rating,
      review,
      reason: 'QUALIFIED_BUYER_REVIEW',
    });
    setSaved(typed);
  }
  // Independent of the review: no rating is needed. The two replacement fields are sent together
  // or not at all, since spreading an undefined value adds nothing.
  const trust = () =>
    api.trustZemra(group.venue_id, driver, {
      operation: 'ADD',
      expected_revision: feedback.trust_revision,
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
      {isTooLong && <Notice text={`${review.length} / ${LONGEST_REVIEW}`} />}
      {saved === typed && <Notice text={workText(language, 'saved')} />}
      <Button
        secondary
        title={text('save')}
        disabled={disabled || rating === null || isTooLong}
        onPress={() => run(save)}
      />
      {!feedback.trust_active && (
        <>
          {isFull &&
            feedback.relations.map((person) => (
              <Button
                key={person.relation_id}
                title={dotted(text('replace'), nameOf(person))}
                checked={person.relation_id === replacedId}
                disabled={disabled}
                onPress={() => setReplacedId(person.relation_id)}
              />
            ))}
          <Button
            secondary
            title={text('add')}
            disabled={disabled || (isFull && !replaced)}
            onPress={() => run(trust)}
          />
        </>
      )}
    </Card>
  );
}
