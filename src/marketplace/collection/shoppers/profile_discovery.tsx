/*
 * Lets a buyer browse a market's shoppers, open one and search what that shopper has seen on sale.
 * A single state object says which shopper and which two pages are shown; together with the
 * applied search it makes the key of one read, which fetches the shoppers and the finds together.
 * Buttons and cards change that state, the key changes with it, and the read's result is drawn. A
 * chosen find leaves through `onSource`, and the page's title through `onPresentation`.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { ObservedTile } from '../../discovery/catalogue/parts/product_tiles';
import type { BrowsingProps } from '../../discovery/reads/commerce_changes';
import { ShoppingSearch } from '../../discovery/shopping/shopping_search';
import { shoppingStyles } from '../../discovery/shopping/shopping_styles';
import { observationSchema } from '../../discovery/sources/observation';
import type { SourceItem } from '../../discovery/sources/public_offer';
import { Button } from '../../ui_kit/controls/button';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../ui_kit/controls/notice';
import { completionText } from '../../ui_kit/copy/completion_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { dotted } from '../../ui_kit/format/dotted';
import { MISSING } from '../../ui_kit/format/labels';
import { Failure } from '../../ui_kit/frame/error_card';
import { useSteady, useViewRead } from '../../ui_kit/reading/use_part_read';
import { buyerCollectorText } from './collection_copy';
import type { ZemraProfile } from './collection_records';
import { PROFILE_PAGE, readProfiles } from './collection_records';
import { availabilityText, PageSteps, pageBefore } from './page_steps';
import { TrustedZemra } from './trust';

/**
 * `next_offset` may be null or left out; the read below turns both into null, which the page steps
 * take as no further page.
 */
const findsSchema = z.object({ results: z.array(observationSchema), next_offset: z.number().nullish() });

/**
 * Serves both the list and the opened profile: with `facts` the name takes the smaller role of a
 * card heading, without them that of the page's title. The badge is a circle because its radius is
 * half its size. Spreading the name splits it by code point, so a first character made of a
 * surrogate pair isn't cut in half; a blank name leaves the badge empty.
 */
function Collector({ person, size, facts }: { person: ZemraProfile; size: number; facts?: string }) {
  return (
    <View style={shoppingStyles.touchRow}>
      <View aria-hidden style={[shoppingStyles.badge, { width: size, height: size, borderRadius: size / 2 }]}>
        <OrvaText style={kitStyles.heading}>{[...person.public_name.trim()][0]}</OrvaText>
      </View>
      <View style={shoppingStyles.fill}>
        <OrvaText style={facts ? kitStyles.heading : kitStyles.title}>{person.public_name}</OrvaText>
        <OrvaText style={kitStyles.muted}>{person.specialization}</OrvaText>
        {facts !== undefined && <OrvaText style={kitStyles.muted}>{facts}</OrvaText>}
      </View>
    </View>
  );
}

function BuyerCollectorProfile({ person, back }: { person: ZemraProfile; back: ReactNode }) {
  return (
    <>
      <Collector person={person} size={56} />
      {back}
    </>
  );
}

function BuyerCollectorCard({
  person,
  language,
  t,
  disabled,
  onOpen,
}: {
  person: ZemraProfile;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  onOpen: () => void;
}) {
  // A count of 0 is shown as 0; the placeholder stands in for null or a missing count.
  const facts = dotted(
    t('kelvo.zemra.completed'),
    String(person.completed_collection_count ?? MISSING),
    availabilityText(person, t),
  );
  return (
    <Pressable
      role="button"
      aria-label={dotted(t('kelvo.zemra.collection'), person.public_name)}
      disabled={disabled}
      onPress={onOpen}
      style={[kitStyles.card, styles.card, disabled && shoppingStyles.faded]}
    >
      <Collector person={person} size={44} facts={facts} />
      <View style={shoppingStyles.touchRow}>
        <OrvaText style={[shoppingStyles.name, shoppingStyles.fill]}>
          {buyerCollectorText(language, 'details')}
        </OrvaText>
        <OrvaIcon name="chevron-right" size={20} />
      </View>
    </Pressable>
  );
}

/** A market's shoppers and what each has seen on sale. Choosing one here assigns nothing. */
export function ZemraProfileDiscovery<Venue extends { venue_id: string; venue_revision?: unknown }>({
  api,
  venue,
  language,
  t,
  enabled,
  refreshVersion,
  onSource,
  onPresentation,
}: Omit<BrowsingProps, 'actor' | 'generation'> & {
  venue: Venue;
  onSource: (venue: Venue, source: SourceItem, type: 'ZEMRA_OBSERVED') => void;
  onPresentation: (title?: string) => void;
}) {
  // Kept in one object so that a shopper and the offsets change together and no read starts for a
  // mix of old and new. `offset` pages the finds of the open shopper, `profileOffset` the list of
  // shoppers. Going back hands on `profileOffset`, so the buyer returns to the same page of the
  // list.
  const [{ person, offset, profileOffset }, go] = useState({
    person: null as ZemraProfile | null,
    offset: 0,
    profileOffset: 0,
  });
  // What is being typed. It stays out of the read's key, so typing alone fetches nothing;
  // `applySearch` moves it into `search`.
  const [draft, setDraft] = useState('');
  // `count` rises with each applied search and is added to the refresh version. Searching for the
  // same words again would leave the key as it was, and the count is what asks for a fresh read
  // then.
  const [search, setSearch] = useState({ query: '', count: 0 });
  const market = venue.venue_id;
  // Holds everything the answer depends on, including the venue's revision. With no shopper open
  // the id becomes null in the JSON. The tiles and the details section get the same key, so they
  // can tell one view from the next.
  const scopeKey = JSON.stringify([market, venue.venue_revision, person?.id, offset, profileOffset, search.query]);
  const { value, loading, error, reader } = useViewRead({
    key: scopeKey,
    enabled,
    refreshVersion: refreshVersion + search.count,
    async read() {
      // The shoppers are read even while one is open, because the page steps in the details
      // section need the length of their page. If either call fails, the whole read fails. With
      // nobody open an empty result takes the place of the finds and passes the same schema.
      const [profiles, answer] = await Promise.all([
        readProfiles(api, market, profileOffset),
        person
          ? api.zemraObservations(market, { observer_id: person.id, query: search.query, limit: PROFILE_PAGE, offset })
          : { results: [] },
      ]);
      const { results, next_offset = null } = findsSchema.parse(answer);
      // Finds of another market or shopper are dropped here, after paging. `next_offset` still
      // belongs to the unfiltered answer, so a page left with no finds can yet lead to a further
      // one.
      return {
        profiles,
        next_offset,
        finds: results.filter((find) => find.venue_id === market && find.observer_id === person?.id),
      };
    },
  });
  const onOpen = useSteady((find: SourceItem) => onSource(venue, find, 'ZEMRA_OBSERVED'));
  // The effect below depends on this function; one with a new identity at each render would clear
  // and set the title again each time.
  const present = useSteady(onPresentation);
  const title = buyerCollectorText(language, person ? 'detailTitle' : 'title');
  // The cleanup calls `present` without a title, both on unmount and just before a changed title
  // is set, so the page's title doesn't outlive this view.
  useEffect(() => {
    present(title);
    return () => present();
  }, [present, title]);

  // An offset into the old results means nothing in the new ones, so the finds start again at 0.
  // The open shopper and the page of the list are kept.
  function applySearch() {
    setSearch({ query: draft.trim(), count: search.count + 1 });
    go({ person, offset: 0, profileOffset });
  }
  // The list of shoppers comes without a next offset, so a full page is taken as a sign of more:
  // if the last page happens to be exactly full, the step leads to an empty one. Stepping through
  // the shoppers also closes the open one, while stepping through finds keeps both the shopper and
  // the list's page.
  return (
    <View style={shoppingStyles.column}>
      {error !== null && <Failure error={error} language={language} t={t} onRead={reader.retry} />}
      {!person && <OrvaText style={kitStyles.muted}>{buyerCollectorText(language, 'intro')}</OrvaText>}
      {loading && <Notice text={t('kelvo.loading')} />}
      {person ? (
        <>
          <BuyerCollectorProfile
            person={person}
            back={
              <Button
                compact
                secondary
                title={t('kelvo.previous')}
                onPress={() => go({ person: null, offset: 0, profileOffset })}
              />
            }
          />
          <OrvaText role="heading" style={kitStyles.heading}>
            {buyerCollectorText(language, 'finds')}
          </OrvaText>
          <ShoppingSearch
            language={language}
            value={draft}
            onChange={setDraft}
            onSearch={applySearch}
            disabled={loading}
          />
          <View style={shoppingStyles.grid}>
            {value?.finds.map((find) => (
              <ObservedTile
                key={find.id}
                item={find}
                api={api}
                scopeKey={scopeKey}
                enabled={enabled}
                stale={false}
                onOpen={onOpen}
                language={language}
                t={t}
              />
            ))}
          </View>
          {value?.finds.length === 0 && <Notice text={t('kelvo.empty')} />}
          <PageSteps
            previous={pageBefore(offset)}
            next={value?.next_offset ?? null}
            onStep={(to) => go({ person, offset: to, profileOffset })}
            disabled={loading}
            t={t}
          />
        </>
      ) : (
        value?.profiles.map((profile) => (
          <BuyerCollectorCard
            key={profile.id}
            person={profile}
            disabled={loading}
            onOpen={() => go({ person: profile, offset: 0, profileOffset })}
            language={language}
            t={t}
          />
        ))
      )}
      {value?.profiles.length === 0 && <Notice text={t('kelvo.empty')} />}
      <OrvaText style={kitStyles.muted}>
        {person ? t('kelvo.zemra.profileHonesty') : completionText(language, 'collectorHelp')}
      </OrvaText>
      <DetailDisclosure title={buyerCollectorText(language, 'additional')} identity={scopeKey}>
        <TrustedZemra
          api={api}
          venue={market}
          language={language}
          t={t}
          enabled={enabled}
          refreshVersion={refreshVersion}
        />
        <PageSteps
          previous={pageBefore(profileOffset)}
          next={value?.profiles.length === PROFILE_PAGE ? profileOffset + PROFILE_PAGE : null}
          onStep={(to) => go({ person: null, offset: 0, profileOffset: to })}
          disabled={loading}
          t={t}
        />
      </DetailDisclosure>
    </View>
  );
}

const styles = StyleSheet.create({ card: { minHeight: 137 } });
