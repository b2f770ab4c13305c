/*
 * Lets a shopper pick a start, an end, a way of moving and a width, then asks for directions and
 * shows their steps. It keeps no state of its own: the values come from the session's store
 * through `state`, and presses go back through `session.choose` or `session.set`, which renders
 * the card again. The request itself is left to `onGuide`, and its result arrives later as
 * `state.route`.
 */
import { Fragment } from 'react';
import type { AppLanguage } from '../../../../localisation/languages';
import { textOf } from '../../../../toolkit/lenient_values';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import { VisibleActions } from '../../../ui_kit/controls/visible_actions';
import type { MarketMapContent } from './map_pack';
import { Heading, Pager, pageOf } from './market_lists';
import { canGuide, type MarketMapSession, type MarketMapState } from './market_map_session';
import { marketMapText } from './market_map_text';

/**
 * These are both the keys of the trip's two ends and the keys of their texts, so a change here
 * must fit both.
 */
const ENDS = ['from', 'to'] as const;
/**
 * The first of each pair goes into `trip.mode` and on to the request, the second is the key of the
 * button's text.
 */
const MODES = [
  ['WALK', 'walking'],
  ['TROLLEY', 'trolley'],
  ['WHEELCHAIR', 'wheelchair'],
] as const;

/**
 * Both lists of points share `nodePage`, so one pager moves them together. The chosen ends are
 * looked up in the full list and shown below it, because a chosen point may lie on another page.
 */
export function MarketDirections({
  content,
  state,
  session,
  language,
  onGuide,
}: {
  content: MarketMapContent;
  state: MarketMapState;
  session: MarketMapSession;
  language: AppLanguage;
  onGuide: () => unknown;
}) {
  const text = (key: Parameters<typeof marketMapText>[1]) => marketMapText(language, key);
  const { trip, nodePage } = state;
  // A point that bears its place's name goes by that place's name in the reader's language.
  const nodes = content.nodes.map(({ id, label, feature_id }) => {
    const place = content.features.find((feature) => feature.id === feature_id && feature.label === label);
    // A node without such a place, or whose place has no usable name in this language, keeps its
    // own label.
    return { id, label: textOf(place?.display_names[language]) || label };
  });
  // The route stays in the store when the map's validity ends, so it has to be held back here for
  // as long as the map is unconfirmed.
  const route = state.confirmed ? state.route : null;
  return (
    <Card title={text('guide')}>
      {ENDS.map((end) => (
        <Fragment key={end}>
          <Heading text={text(end)} />
          <VisibleActions accessibilityLabel={text(end)}>
            {pageOf(nodes, nodePage).map(({ id, label }) => (
              <Button
                key={id}
                title={label}
                compact
                checked={trip[end] === id}
                onPress={() => session.choose({ [end]: id })}
              />
            ))}
          </VisibleActions>
        </Fragment>
      ))}
      <Pager
        language={language}
        count={nodes.length}
        page={nodePage}
        onPage={(page) => session.set({ nodePage: page })}
      />
      {ENDS.map((end) => (
        <Value key={end} title={text(end)} value={nodes.find(({ id }) => id === trip[end])?.label} />
      ))}
      <VisibleActions>
        {MODES.map(([mode, name]) => (
          <Button
            key={mode}
            title={text(name)}
            compact
            checked={trip.mode === mode}
            onPress={() => session.choose({ mode })}
          />
        ))}
      </VisibleActions>
      <Field title={text('width')} number value={trip.width} onChange={(width) => session.choose({ width })} />
      <Button title={text('readGuide')} disabled={!canGuide(state)} onPress={onGuide} />
      {route?.state === 'LANDMARK_ONLY' ? (
        <Notice text={text('unknown')} />
      ) : (
        route?.steps.map(({ edge_id, direction }) => <Value key={edge_id} title={text('guide')} value={direction} />)
      )}
    </Card>
  );
}
