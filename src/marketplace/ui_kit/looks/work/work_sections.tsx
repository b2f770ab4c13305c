/*
 * Builds the titled blocks of a work page: plain sections, metrics and content that folds away.
 * The two disclosures differ in what closing does to their children: one takes them out of the
 * tree, the other leaves them mounted inside `Folded`. Each holds its own open state and starts
 * closed. The diagnostic block puts a second fold, worked by its parent, around a mounted
 * disclosure.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { MISSING } from '../../format/labels';
import { Folded } from '../folded';
import { workPageStyles, workStyles } from './work_styles';

type Titled = { title: string; children?: ReactNode };

export function WorkSection({ title, children }: Titled) {
  return (
    <View style={workStyles.section}>
      <OrvaText role="heading" style={workStyles.sectionTitle}>
        {title}
      </OrvaText>
      {children}
    </View>
  );
}

export function WorkMetric({ title, value }: { title: string; value?: string | null }) {
  // Only null and undefined become `MISSING`; an empty string passes `??` and shows as blank.
  return (
    <View style={workStyles.metric}>
      <OrvaText style={workStyles.secondary}>{title}</OrvaText>
      <OrvaText style={workStyles.metricValue}>{value ?? MISSING}</OrvaText>
    </View>
  );
}

/** Closed, it drops its content. */
export function WorkDisclosure({ title, children }: Titled) {
  // Closing loses any state inside the children, since `expanded && children` unmounts them.
  const [expanded, setExpanded] = useState(false);
  return (
    <View style={workStyles.disclosure}>
      <Pressable
        role="button"
        aria-label={title}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={workStyles.disclosureButton}
      >
        <OrvaText style={[workStyles.secondary, workStyles.filling]}>{title}</OrvaText>
        <OrvaMaterialIcons name={expanded ? 'expand-less' : 'expand-more'} size={22} color={orvaColors.muted} />
      </Pressable>
      {expanded && children}
    </View>
  );
}

/** Closed, it keeps its content. While `required` it can't be closed. */
export function WorkMountedDisclosure({ title, required = false, children }: Titled & { required?: boolean }) {
  // `required` overrides this flag without changing it: once it falls away, the block returns to
  // the user's last choice. `Folded` keeps its place in the tree under either heading, so the
  // children survive the switch.
  const [open, setOpen] = useState(false);
  return (
    <View>
      {required ? (
        <OrvaText role="heading" style={workPageStyles.detail}>
          {title}
        </OrvaText>
      ) : (
        <Pressable
          role="button"
          aria-label={title}
          aria-expanded={open}
          onPress={() => setOpen(!open)}
          style={[workStyles.disclosureButton, styles.apart]}
        >
          <OrvaText style={workPageStyles.detail}>{title}</OrvaText>
          <OrvaMaterialIcons name={open ? 'expand-less' : 'expand-more'} size={20} />
        </Pressable>
      )}
      <Folded open={required || open}>{children}</Folded>
    </View>
  );
}

/**
 * Two folds must be open before the content shows: `visible` from the parent, then the user's
 * press on the title.
 */
export function WorkDiagnosticTools({ visible, title, children }: Titled & { visible: boolean }) {
  return (
    <Folded open={visible}>
      <WorkMountedDisclosure title={title}>{children}</WorkMountedDisclosure>
    </Folded>
  );
}

const styles = StyleSheet.create({ apart: { justifyContent: 'space-between' } });
