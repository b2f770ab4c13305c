/*
 * Draws the form for a location proposal: fixed or movable placement, the place, the validity
 * window and a statement. The form holds no values itself. An input goes through `page.edit` into
 * the page's state and comes back as props on the next render, where the window is worked out
 * again. Save stays disabled until that window is complete, and hands it to `page.save`.
 */
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { cursorPaging } from '../../ui_kit/controls/cursor_paging';
import { Field } from '../../ui_kit/controls/field';
import { FieldsLocked } from '../../ui_kit/controls/fields_locked';
import { Notice } from '../../ui_kit/controls/notice';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import { businessCopy } from '../../ui_kit/copy/business_copy';
import { BusinessPill, BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { awaitsSending, isBlocked } from '../drafts/draft_page';
import { Pager } from '../drafts/draft_parts';
import { PlaceChoices } from '../places/place_choices';
import type { BusinessPageProps } from '../seller_page';
import type { LocationPage, LocationState } from './location_page';
import { validityWindow } from './participation';

export type LocationView = Pick<BusinessPageProps, 't' | 'language'> & {
  page: LocationPage;
  state: LocationState;
  /** The market's operating time zone. */
  zone: string | null | undefined;
};

/**
 * The kind can be chosen until a record exists; after that the buttons are gone and `kind` comes
 * from the record. Choosing movable changes the kind alone, whereas `chooseFixed` also resets the
 * place.
 */
function Placement({ page, state, t }: LocationView) {
  const { record, kind, placeId, places, busy } = state;
  // Choices that change the draft wait for `blocked` to clear. Reading and turning the places
  // changes no field, so those controls look at `busy` alone.
  const blocked = isBlocked(state);
  return (
    <>
      {!record && (
        <VisibleActions>
          <BusinessPill>
            <Button
              title={t('kelvo.location.fixed')}
              checked={kind === 'FIXED'}
              disabled={blocked}
              onPress={page.chooseFixed}
            />
          </BusinessPill>
          <BusinessPill>
            <Button
              title={t('kelvo.location.movable')}
              checked={kind === 'MOVABLE'}
              disabled={blocked}
              onPress={() => page.edit({ kind: 'MOVABLE' })}
            />
          </BusinessPill>
        </VisibleActions>
      )}
      {kind === 'MOVABLE' && (
        <>
          <Button secondary title={t('kelvo.location.choose')} disabled={busy} onPress={() => page.loadPlaces(null)} />
          <PlaceChoices
            t={t}
            places={places}
            chosen={placeId}
            disabled={blocked}
            onChoose={(id) => page.edit({ placeId: id })}
          />
          <Pager t={t} disabled={busy} {...cursorPaging(places, page.loadPlaces)} />
        </>
      )}
    </>
  );
}

export function LocationEditor(view: LocationView) {
  const { page, state, zone, t, language } = view;
  const { draftId, record, kind, placeId, validFrom, validUntil, statement, pending, discards } = state;
  const hasLook = useBusinessVisual() !== null;
  const locked = isBlocked(state);
  // With a look, the text may still be the zone's wall time and is converted here: '01.06.2026
  // 08:00' in Asia/Dushanbe becomes 2026-06-01T03:00:00Z. Without one, the text has to be a full
  // instant already.
  const window = validityWindow(validFrom, validUntil, zone, hasLook);
  // Holds what a save would send along with the draft, its revision and `pending`, so the string
  // changes as soon as one of them does.
  const intent = [draftId, record?.current_revision, kind, placeId, window, statement, pending];
  const instant = {
    date: true,
    compact: true,
    timeZone: zone,
    placeholder: hasLook ? `${businessCopy(language, 'dateInput')} HH:mm` : undefined,
  };
  // The keys of the date fields contain `discards`, so a discard mounts them anew and drops text
  // that a focused field still holds. The words `from` and `until` keep the two sibling keys
  // distinct.
  return (
    <FieldsLocked value={locked}>
      <Placement {...view} />
      {!hasLook && <Notice text={t('kelvo.location.timeFormat')} />}
      <Field
        key={`from ${discards}`}
        {...instant}
        title={t('kelvo.location.from')}
        value={validFrom}
        onChange={(text) => page.edit({ validFrom: text })}
      />
      <Field
        key={`until ${discards}`}
        {...instant}
        title={t('kelvo.location.until')}
        value={validUntil}
        onChange={(text) => page.edit({ validUntil: text })}
      />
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
          disabled={locked || !window}
          onPress={() => window && page.save(window)}
        />
      </BusinessPrimaryAction>
    </FieldsLocked>
  );
}
