import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaInk } from '../../../visual_kit/shop/design_tokens';
import { OrvaMaterialIcons } from '../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Folded } from '../looks/folded';

const QUIET = '#616977';

/** A folded section. It is open for one subject: with another `identity` it shows closed. */
export function DetailDisclosure({
  title,
  identity,
  summary,
  keepMounted = true,
  unfolded = false,
  children,
}: {
  title: string;
  identity: string;
  summary?: string | null;
  /** What is typed inside survives closing. */
  keepMounted?: boolean;
  /** For now the content stands open, without its title. A field inside keeps the focus when this changes. */
  unfolded?: boolean;
  children?: ReactNode;
}) {
  const [openFor, setOpenFor] = useState<string | null>(null);
  const open = unfolded || openFor === identity;
  return (
    <View style={styles.block}>
      {!unfolded && (
        <Pressable
          role="button"
          aria-label={title}
          aria-expanded={open}
          onPress={onFirstTap(() => setOpenFor(open ? null : identity))}
          style={styles.header}
        >
          <View style={styles.words}>
            <OrvaText style={styles.title}>{title}</OrvaText>
            {summary ? <OrvaText style={styles.summary}>{summary}</OrvaText> : null}
          </View>
          <OrvaMaterialIcons name={open ? 'expand-less' : 'expand-more'} size={22} color={QUIET} />
        </Pressable>
      )}
      {(keepMounted || open) && <Folded open={open}>{children}</Folded>}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { marginVertical: 3 },
  header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 8 },
  words: { flex: 1, minWidth: 0 },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: orvaInk },
  summary: { fontSize: 13, lineHeight: 18, color: QUIET },
});
