/*
 * Renders the form of a place request in the order it is filled in: the market, a place in it, the
 * address, a statement and the save button. Until a market is set, only the market choice appears.
 * The components hold no form values themselves: changes go to the page object and return through
 * state. What belongs to the request goes through page.edit, while the search text, which is not
 * part of it, goes through page.set.
 */
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { venueName } from '../../discovery/places/commerce_search';
import { Button } from '../../ui_kit/controls/button';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Field } from '../../ui_kit/controls/field';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { InlineSearch } from '../../ui_kit/controls/inline_search';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { dotted } from '../../ui_kit/format/dotted';
import { BusinessDetails } from '../../ui_kit/looks/business/business_groups';
import { BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { BusinessAdvanced } from '../../ui_kit/looks/business_page/business_options';
import { PAGE_SIZE } from '../drafts/draft_families';
import { awaitsSending, isBlocked } from '../drafts/draft_page';
import { Pager } from '../drafts/draft_parts';
import type { BusinessPageProps } from '../seller_page';
import { PlaceChoices } from './place_choices';
import type { PlacePage, PlaceState } from './place_page';
import { ADDRESS_KEYS, type Market, NO_PLACES } from './place_records';

export type PlaceView = Pick<BusinessPageProps, 't' | 'language'> & { page: PlacePage; state: PlaceState };

function MarketChoice({ page, state, t, language }: PlaceView) {
  const { markets, market, marketOffset, hasMoreMarkets, busy, draftId } = state;
  // The market can change only before the first save and while nothing is edited. Saving takes the
  // market of an existing record over the picked one, so a later choice would not reach the
  // request.
  const isFixed = isBlocked(state) || state.dirty || state.record !== null;
  // The select needs an option for its current value, but the chosen market may lie on another
  // page of the list. With market a and the page [b, c] it offers [a, b, c]; with market b the
  // page stays as it is.
  const offered = market && !markets.some(({ id }) => id === market.id) ? [market, ...markets] : markets;
  // Returns a press handler that moves by one step. The floor of 0 keeps a step back from asking
  // for a negative offset.
  const turn = (step: number) => () => page.load({ marketOffset: Math.max(0, marketOffset + step) });
  // The controls give back only an id, while chooseMarket needs the whole record. An id that is
  // not among the offered markets is ignored.
  function choose(id: string) {
    const chosen = offered.find((one) => one.id === id);
    if (chosen) void page.chooseMarket(chosen);
  }
  return (
    <>
      {useBusinessVisual() && (
        <CompactSelect
          title={t('kelvo.market')}
          placeholder={t('kelvo.market')}
          identity={draftId}
          value={market?.id}
          options={offered.map((one) => ({ value: one.id, label: venueName(one, language) }))}
          enabled={!isFixed}
          onChange={choose}
        />
      )}
      <BusinessAdvanced>
        <BusinessDetails
          title={market ? venueName(market, language) : t('kelvo.market')}
          identity={draftId}
          defaultExpanded={!market}
        >
          <Notice text={t('kelvo.place.cityMarket')} />
          {markets.map((one) => (
            <Button
              key={one.id}
              literal
              checked={one.id === market?.id}
              title={dotted(venueName(one, language), territoryCityName(one, one.country_code ?? '', language))}
              disabled={isFixed}
              onPress={() => choose(one.id)}
            />
          ))}
          <Pager
            t={t}
            disabled={busy}
            onBack={marketOffset > 0 ? turn(-PAGE_SIZE) : null}
            onNext={hasMoreMarkets ? turn(PAGE_SIZE) : null}
          />
        </BusinessDetails>
      </BusinessAdvanced>
    </>
  );
}

function PlaceChoice({ page, state, t, language, market }: PlaceView & { market: Market }) {
  const { places, searchText, existingPointId, busy } = state;
  // Typing changes the text alone. The places stay those of the last search until page.search
  // takes the text over.
  const type = (text: string) => page.set({ searchText: text });
  // An empty id stands for a place that is missing from the list, which is what the button below
  // the choices sends.
  const choose = (id: string) => page.edit({ existingPointId: id });
  const find = t('kelvo.place.find');
  const hasLook = useBusinessVisual() !== null;
  // The empty notice needs a search term, an idle page and a reply. NO_PLACES is compared by
  // identity: that very object means that no result is held, while a reply with zero places builds
  // a new object and does bring up the notice.
  return (
    <>
      <BusinessAdvanced>
        <Value title={t('kelvo.market')} value={venueName(market, language)} userText />
        <Value title={t('kelvo.address')} value={market.address} userText />
      </BusinessAdvanced>
      {hasLook ? (
        <InlineSearch label={find} value={searchText} onChange={type} onSearch={page.search} disabled={busy} />
      ) : (
        <>
          <Field title={find} value={searchText} onChange={type} />
          <Button secondary title={t('kelvo.search')} disabled={busy} onPress={page.search} />
        </>
      )}
      <PlaceChoices t={t} places={places} chosen={existingPointId} disabled={isBlocked(state)} onChoose={choose} />
      {state.searchTerm && places !== NO_PLACES && places.items.length === 0 && !busy ? (
        <Notice text={t('kelvo.empty')} />
      ) : null}
      <Button secondary title={t('kelvo.place.missing')} disabled={isBlocked(state)} onPress={() => choose('')} />
      <BusinessAdvanced>
        <Pager t={t} disabled={busy} {...cursorPaging(places, page.loadPlaces)} />
      </BusinessAdvanced>
    </>
  );
}

export function PlaceEditor(view: PlaceView) {
  const { page, state, t } = view;
  const { market, address, statement, draftId, record, existingPointId, pending } = state;
  const locked = isBlocked(state);
  // Holds the values that a save depends on, joined into one string for the action below. Editing
  // the row from "B" to "C" or a new revision gives a different intent, while a render without
  // changes gives the same one.
  const intent = [draftId, record?.current_revision, market?.id, existingPointId, address, statement, pending];
  // Each address field builds on page.get().address instead of the address of this render. If
  // sector and row change before the next render, the second change then keeps the first, where
  // the rendered copy would overwrite it.
  return (
    <FieldsLocked value={locked}>
      <MarketChoice {...view} />
      {market && (
        <>
          <PlaceChoice {...view} market={market} />
          {ADDRESS_KEYS.map((key) => (
            <BusinessAdvanced key={key} active={key !== 'row' && key !== 'stall'}>
              <Field
                title={t(`kelvo.place.${key}`)}
                value={address[key]}
                onChange={(text) => page.edit({ address: { ...page.get().address, [key]: text } })}
              />
            </BusinessAdvanced>
          ))}
          <BusinessAdvanced>
            <BusinessDetails title={t('kelvo.place.landmark')} identity={draftId}>
              <Notice text={t('kelvo.place.landmarkAccuracy')} />
            </BusinessDetails>
          </BusinessAdvanced>
          <Field
            multiline
            title={t('kelvo.place.statement')}
            value={statement}
            onChange={(text) => page.edit({ statement: text })}
          />
          <BusinessPrimaryAction active={!awaitsSending(state)} intent={JSON.stringify(intent)}>
            <Button
              title={t('kelvo.place.save')}
              secondary={awaitsSending(state)}
              disabled={locked}
              onPress={page.save}
            />
          </BusinessPrimaryAction>
        </>
      )}
    </FieldsLocked>
  );
}
