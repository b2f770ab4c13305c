/*
 * Gives paged lists their two step buttons and the offset of the page before, and words a
 * shopper's availability.
 */
import { View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { Button } from '../../ui_kit/controls/button';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { ZemraProfile } from './collection_records';
import { PROFILE_PAGE } from './collection_records';

/** A step that is null can't be taken. */
export function PageSteps({
  previous,
  next,
  onStep,
  disabled,
  t,
}: {
  previous: number | null;
  next: number | null;
  onStep: (offset: number) => void;
  disabled: boolean;
  t: Translate;
}) {
  // The null check in `onPress` repeats the one in `disabled` because the type of `offset` has to
  // be narrowed there before it reaches `onStep`.
  const step = (title: string, offset: number | null) => (
    <Button
      compact
      secondary
      title={title}
      disabled={disabled || offset === null}
      onPress={() => offset !== null && onStep(offset)}
    />
  );
  return (
    <View style={kitStyles.row}>
      {step(t('kelvo.previous'), previous)}
      {step(t('kelvo.more'), next)}
    </View>
  );
}

/**
 * An offset shorter than a page steps back to 0, not to a negative offset; 0 itself gives null,
 * which turns the button off.
 */
export const pageBefore = (offset: number): number | null => (offset > 0 ? Math.max(0, offset - PROFILE_PAGE) : null);

export const availabilityText = (profile: ZemraProfile, t: Translate): string =>
  t(profile.available ? 'kelvo.zemra.available' : 'kelvo.zemra.unavailable');
