import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Translate } from '../copy/language_from_t';
import { FrameScrollContext } from '../frame/frame_scroll';
import { Button } from './button';
import type { Paging } from './cursor_paging';

type Props = Paging & {
  t: Translate;
  disabled: boolean;
  /** What is shown is too old to be continued; the way back stays open. */
  endsHere?: boolean;
  titles?: readonly [back: string, next: string];
  /** After a turn that answered true. Without it the frame scrolls to its top. */
  onTurned?: () => void;
};

/** The end of a list that shows one page at a time; with a single page there is nothing to draw. */
export function PageTurns({
  t,
  disabled,
  endsHere = false,
  onBack,
  onNext,
  titles = [t('kelvo.previous'), t('kelvo.more')],
  onTurned,
}: Props) {
  const scrollToTop = useContext(FrameScrollContext);
  if (!onBack && !onNext) return null;
  const turn = async (to: Paging['onNext']) => {
    if ((await to?.()) === true) (onTurned ?? scrollToTop)();
  };
  return (
    <View style={styles.row}>
      <View style={styles.half}>
        <Button compact secondary title={titles[0]} disabled={disabled || !onBack} onPress={() => turn(onBack)} />
      </View>
      <View style={styles.half}>
        <Button
          compact
          secondary
          title={titles[1]}
          disabled={disabled || endsHere || !onNext}
          onPress={() => turn(onNext)}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  half: { flex: 1 },
});
