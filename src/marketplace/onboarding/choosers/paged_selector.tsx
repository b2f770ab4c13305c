import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { dotted } from '../../ui_kit/format/dotted';
import { errorCode } from '../../ui_kit/format/error_code';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { itemName, type ListedItem, type ListPage, PAGE_SIZE, readListPage } from '../records/list_page';
import { useChooserLook } from './chooser_look';
import { SelectorRow } from './selector_row';

const LAST_OFFSET = 10_000;

type Window = { search: string; cursor?: string; offset: number };

type Props = {
  title: string;
  searchTitle: string;
  /** What the list belongs to. While it is empty nothing is read. */
  scope: string;
  selected: readonly string[];
  load: (search: string, cursor: string | undefined, offset: number) => Promise<unknown>;
  onSelect: (id: string) => void;
  nameOf?: (item: ListedItem) => string;
  t: Translate;
  workIcon?: OrvaIconName;
  workSubtitle?: string;
  /** Heads the open list in the business and the work look, and lets it open without a scope. */
  workLeading?: ReactNode;
  businessTitle?: string;
};

/** An automatic read leaves the page on show, also when it fails. */
function useListPage(scope: string, { search, cursor, offset }: Window, load: Props['load']) {
  const key = JSON.stringify([scope, search, cursor, offset]);
  const [read, setRead] = useState<{ key: string; page?: ListPage; failure?: string }>();
  const [wakes, setWakes] = useState(0);
  const ask = useEffectEvent(async () => readListPage(await load(search, cursor, offset)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each wake reads the same page again.
  useEffect(() => {
    if (!scope) return;
    let isWanted = true;
    ask().then(
      (page) => isWanted && setRead({ key, page }),
      (failure) =>
        isWanted && setRead((last) => ({ ...(last?.key === key && last), key, failure: errorCode(failure) })),
    );
    return () => {
      isWanted = false;
    };
  }, [scope, key, wakes]);
  return { ...(read?.key === key && read), wake: () => setWakes((count) => count + 1) };
}

function ClosedSelector({
  look,
  names,
  isRead,
  onOpen,
  ...props
}: Props & { look: 'business' | 'work'; names: string; isRead: boolean; onOpen: () => void }) {
  const { title, t, workSubtitle, workIcon = 'map-pin', businessTitle = title } = props;
  const row = { disabled: !props.scope && !props.workLeading, onPress: onOpen };
  if (look === 'work') {
    const label = names ? `${title}: ${names}` : title;
    return (
      <SelectorRow {...row} icon={workIcon} label={label} text={names || title} subtitle={workSubtitle || title} />
    );
  }
  const nothing = isRead ? t('och.nothing') : title;
  const text = dotted(workSubtitle, names) || nothing;
  return (
    <>
      <OrvaText style={s.muted}>{businessTitle}</OrvaText>
      <SelectorRow {...row} label={`${businessTitle}: ${names || nothing}`} text={text} />
    </>
  );
}

/** Chooses out of a list of the server, twenty items at a time. */
export function PagedSelector(props: Props) {
  const { title, searchTitle, scope, selected, load, onSelect, nameOf = itemName, t } = props;
  const look = useChooserLook();
  const hasRow = look === 'business' || look === 'work';
  const [expanded, setExpanded] = useState(false);
  const [typed, setTyped] = useState('');
  const [shown, show] = useState<Window>({ search: '', offset: 0 });
  const { page, failure, wake } = useListPage(scope, shown, load);
  const options = (page?.items ?? []).map((item) => ({ value: item.id, label: nameOf(item) || t('kelvo.unknown') }));
  const standing = (
    <>
      {failure ? <Failure error={failure} t={t} onRead={wake} /> : null}
      <AutomaticRead onRead={wake} blocked={!scope} />
    </>
  );

  if (!expanded && hasRow) {
    const names = options.filter(({ value }) => selected.includes(value)).map(({ label }) => label);
    return (
      <>
        <ClosedSelector
          {...props}
          look={look}
          names={names.join(' · ')}
          isRead={page !== undefined}
          onOpen={() => setExpanded(true)}
        />
        {standing}
      </>
    );
  }
  if (!expanded && look === 'buyer') {
    return (
      <>
        <CompactSelect
          title={title}
          placeholder={title}
          value={selected[0]}
          options={options}
          enabled={scope !== ''}
          onChange={onSelect}
          style={styles.select}
        />
        <Button title={searchTitle} secondary onPress={() => setExpanded(true)} />
        {standing}
      </>
    );
  }
  const { search, offset } = shown;
  return (
    <Card title={title}>
      {hasRow && <Button title={t('kelvo.back')} secondary onPress={() => setExpanded(false)} />}
      {hasRow && props.workLeading}
      <Field title={searchTitle} value={typed} onChange={setTyped} />
      <Button title={t('kelvo.search')} onPress={() => show({ search: typed, offset: 0 })} />
      {standing}
      {options.map(({ value, label }) => (
        <Button key={value} title={label} literal checked={selected.includes(value)} onPress={() => onSelect(value)} />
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
