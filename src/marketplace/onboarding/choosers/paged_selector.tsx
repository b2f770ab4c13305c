/*
 * Lets a person choose out of a list that is read page by page, and shows the names of what is
 * chosen already. The window of search, cursor and offset decides which page is read; the names
 * met on the way are kept, so that a choice outlives a change of page. Closed, it is a row or a
 * compact select, depending on the look; open, it is a card with a search field and paging. The
 * plain look has no closed form.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { dotted } from '../../ui_kit/format/dotted';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { itemName, type ListedItem, PAGE_SIZE, readListPage } from '../records/list_page';
import { useChooserLook } from './chooser_look';
import { SelectorRow } from './selector_row';

/**
 * From this offset on there is no further page to ask for: at 10,000 the button for more is
 * disabled.
 */
const LAST_OFFSET = 10_000;
/** How far the name of a saved choice is looked for. */
const MOST_NAMED_PAGES = 25;

/**
 * The first page of a search has no cursor and the offset 0.
 */
type Window = { search: string; cursor?: string; offset: number };

type Props = {
  title: string;
  searchTitle: string;
  /** What the list belongs to. While it is empty nothing is read. */
  scope: string;
  /**
   * Ids only; their names have to be found among the items read. Empty ids are skipped.
   */
  selected: readonly string[];
  /**
   * Its answer goes through readListPage. The function may be a new one at each render, since the
   * reads hang on the scope and the window.
   */
  load: (search: string, cursor: string | undefined, offset: number) => Promise<unknown>;
  onSelect: (id: string) => void;
  /** Only one can be chosen, so that the choice closes the list. A buyer never chooses more. */
  single?: boolean;
  /**
   * An empty name is shown as unknown.
   */
  nameOf?: (item: ListedItem) => string;
  t: Translate;
  workIcon?: OrvaIconName;
  workSubtitle?: string;
  /** Heads the open list in the business and the work look, and lets it open without a scope. */
  workLeading?: ReactNode;
  businessTitle?: string;
};

/**
 * Joins two lists without doubles: the newer item wins and moves to the end. Out of [a, b] and [b,
 * c] comes [a, b, c], with b from the second list.
 */
const joined = (seen: ListedItem[], items: ListedItem[]) => [
  ...seen.filter(({ id }) => !items.some((item) => item.id === id)),
  ...items,
];

/**
 * Reads the page of the window and, beside it, looks for the name of a choice that hasn't been met
 * yet. The caller gets the page and the chosen items apart, as a choice needn't stand on the page
 * shown.
 */
function useListPage({ scope, selected, load }: Props, { search, cursor, offset }: Window) {
  // The key holds what tells one page from another, so a change of any part is a read of its own.
  const { value, error, reader } = useViewRead({
    key: JSON.stringify([scope, search, cursor, offset]),
    enabled: scope !== '',
    read: async () => readListPage(await load(search, cursor, offset)),
  });
  // Items of earlier pages, kept so that a choice has its name after the window has moved on.
  const [known, setKnown] = useState<ListedItem[]>([]);
  useEffect(() => {
    if (value) setKnown((before) => joined(before, value.items));
  }, [value]);
  // The effect above stores the new page only after this render; joined here, its names count at
  // once.
  const seen = value ? joined(known, value.items) : known;

  // A saved choice is known by its id only, and may stand on a later page.
  const missing = (seen.length > 0 || error) && selected.find((id) => id && !seen.some((item) => item.id === id));
  // An effect event calls the latest load without being a dependency. Otherwise a load function
  // made anew at each render would start the search below over and over.
  const nextPage = useEffectEvent(async (after: string | undefined, from: number) =>
    readListPage(await load('', after, from)),
  );
  // Goes from the first page on, without a search text, until the missing id turns up, the list
  // ends or 25 pages are read. With twenty items a page that is 500 items. Ids are looked for one
  // at a time: when one is found, the next missing id starts the effect again.
  useEffect(() => {
    if (!scope || !missing) return;
    let isWanted = true;
    async function find() {
      let after: string | undefined;
      for (let count = 0; count < MOST_NAMED_PAGES; count += 1) {
        const page = await nextPage(after, count * PAGE_SIZE);
        // An answer for another scope or id must not add its names.
        if (!isWanted) return;
        const isFound = page.items.some(({ id }) => id === missing);
        // Only the page with the wanted item is kept; those passed on the way are dropped.
        if (isFound) setKnown((before) => joined(before, page.items));
        if (isFound || !page.hasMore) return;
        after = page.nextAfter;
      }
    }
    // Without its name the choice stands all the same.
    find().catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [scope, missing]);

  // In the order in which the items were read, not that of the selected ids.
  return { page: value, error, reader, chosen: seen.filter(({ id }) => selected.includes(id)) };
}

/**
 * The row that stands for the list in the work and the business look. Both put the title and the
 * names into the label; the work look shows the names as text, the business look joins them with
 * the subtitle under a heading.
 */
function ClosedSelector({
  look,
  names,
  isEmpty,
  onOpen,
  ...props
}: Props & { look: 'business' | 'work'; names: string; isEmpty: boolean; onOpen: () => void }) {
  const { title, t, workSubtitle, workIcon = 'map-pin', businessTitle = title } = props;
  // A leading element may be what sets the scope, so the list must open for it even while the
  // scope is empty.
  const row = { disabled: !props.scope && !props.workLeading, onPress: onOpen };
  if (look === 'work') {
    const label = names ? `${title}: ${names}` : title;
    return (
      <SelectorRow {...row} icon={workIcon} label={label} text={names || title} subtitle={workSubtitle || title} />
    );
  }
  // isEmpty is true only for a page that was read and has no items. Until then the title stands
  // here.
  const nothing = isEmpty ? t('och.nothing') : title;
  const text = dotted(workSubtitle, names) || nothing;
  return (
    <>
      <OrvaText style={kitStyles.muted}>{businessTitle}</OrvaText>
      <SelectorRow {...row} label={`${businessTitle}: ${names || nothing}`} text={text} />
    </>
  );
}

/** Chooses out of a list of the server, twenty items at a time. */
export function PagedSelector(props: Props) {
  const { title, searchTitle, scope, selected, onSelect, nameOf = itemName, t } = props;
  const look = useChooserLook();
  const hasRow = look === 'business' || look === 'work';
  const [expanded, setExpanded] = useState(false);
  const [typed, setTyped] = useState('');
  // Apart from the typed text, so that typing reads nothing until the search button is pressed.
  const [shown, show] = useState<Window>({ search: '', offset: 0 });
  const { page, error, chosen, reader } = useListPage(props, shown);
  const optionOf = (item: ListedItem) => ({ value: item.id, label: nameOf(item) || t('kelvo.unknown') });
  const options = (page?.items ?? []).map(optionOf);
  // Each form of the selector includes this, so a failure is shown and the automatic read goes on
  // whether the list is open or closed.
  const standing = (
    <>
      {error !== null && <Failure error={error} t={t} onRead={reader.refresh} />}
      <AutomaticRead onRead={reader.refresh} blocked={!scope} />
    </>
  );

  if (!expanded && hasRow) {
    const names = chosen.map((item) => optionOf(item).label);
    return (
      <>
        <ClosedSelector
          {...props}
          look={look}
          names={names.join(' · ')}
          isEmpty={page?.items.length === 0}
          onOpen={() => setExpanded(true)}
        />
        {standing}
      </>
    );
  }
  if (!expanded && look === 'buyer') {
    // The select knows only the options it is given. A choice from another page is put before
    // them, or its value would have no label.
    const further = chosen.filter(({ id }) => !page?.items.some((item) => item.id === id)).map(optionOf);
    return (
      <>
        <CompactSelect
          title={title}
          placeholder={title}
          value={selected[0]}
          options={[...further, ...options]}
          enabled={scope !== ''}
          onChange={onSelect}
          style={styles.select}
        />
        <Button title={searchTitle} secondary onPress={() => setExpanded(true)} />
        {standing}
      </>
    );
  }
  // Paging goes on with the search that was read, not with what has been typed since.
  const { search, offset } = shown;
  // Without single, the work and the business look stay open, so that several can be chosen one
  // after another.
  function select(id: string) {
    onSelect(id);
    if (look === 'buyer' || props.single) setExpanded(false);
  }
  // The window holds the cursor of its own page alone, so the way back leads to the first page of
  // the same search. Forward, offset 20 becomes 40 with the cursor that the page has given.
  return (
    <Card title={title}>
      {look !== 'plain' && <Button title={t('kelvo.back')} secondary onPress={() => setExpanded(false)} />}
      {hasRow && props.workLeading}
      <Field title={searchTitle} value={typed} onChange={setTyped} />
      <Button title={t('kelvo.search')} onPress={() => show({ search: typed, offset: 0 })} />
      {standing}
      {options.map(({ value, label }) => (
        <Button key={value} title={label} literal checked={selected.includes(value)} onPress={() => select(value)} />
      ))}
      {page?.items.length === 0 && <Notice text={t('och.nothing')} />}
      <Button
        title={t('kelvo.previous')}
        secondary
        disabled={offset === 0}
        onPress={() => show({ search, offset: 0 })}
      />
      {page?.hasMore && (
        <Button
          title={t('kelvo.more')}
          secondary
          disabled={offset >= LAST_OFFSET}
          onPress={() => show({ search, cursor: page.nextAfter, offset: offset + PAGE_SIZE })}
        />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({ select: { paddingHorizontal: 14 } });
