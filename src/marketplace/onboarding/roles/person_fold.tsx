/*
 * Draws a row that opens and closes the content below it, and a variant that can leave the row
 * out. Whether it is open is known only to the fold itself, so a parent can neither open nor read
 * it, and a remount closes it again. Turning `enabled` on or off moves the children to another
 * place in the tree, which remounts them too.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Folded } from '../../ui_kit/looks/folded';
import { workPageStyles, workStyles } from '../../ui_kit/looks/work/work_styles';

type Props = {
  /**
   * Also the row's label for a screen reader.
   */
  title: string;
  /**
   * Undefined or empty, no second line is drawn.
   */
  summary?: string;
  /**
   * 'user-round' when left out.
   */
  icon?: OrvaIconName;
  /** Draws the row as the place of a portrait. */
  photo?: boolean;
  /**
   * Drawn inside Folded, or bare when PersonDetailsFold isn't enabled.
   */
  children: ReactNode;
};

/** The fold of the business and the work look. It starts closed, and closed it keeps what was typed into it. */
export function PersonFold({ title, summary, icon = 'user-round', photo = false, children }: Props) {
  // Drives the arrow, aria-expanded and the content together. A photo row has no arrow, so only
  // the other two tell its state.
  const [open, setOpen] = useState(false);
  return (
    <View>
      <Pressable
        role="button"
        aria-label={title}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={[workPageStyles.row, photo ? styles.photoRow : styles.row]}
      >
        <View style={[workPageStyles.rowIcon, photo && styles.badge]}>
          <OrvaIcon name={icon} size={photo ? 28 : 22} />
        </View>
        <View style={workStyles.filling}>
          <OrvaText style={workPageStyles.rowTitle}>{title}</OrvaText>
          {summary ? <OrvaText style={workPageStyles.detail}>{summary}</OrvaText> : null}
        </View>
        {!photo && <OrvaIcon name={open ? 'chevron-down' : 'chevron-right'} size={20} />}
      </Pressable>
      <Folded open={open}>
        <View style={styles.content}>{children}</View>
      </Folded>
    </View>
  );
}

/** Not `enabled`, it draws its content alone. */
export const PersonDetailsFold = ({ enabled, ...fold }: Props & { enabled: boolean }) =>
  enabled ? <PersonFold {...fold} /> : fold.children;

/**
 * The badge's radius is half of its side, 32 of 64, which makes it a circle.
 */
const styles = StyleSheet.create({
  row: { minHeight: 68, paddingVertical: 12 },
  photoRow: { borderBottomWidth: 0, paddingVertical: 12 },
  badge: { width: 64, height: 64, borderRadius: 32 },
  content: { paddingVertical: 8 },
});
