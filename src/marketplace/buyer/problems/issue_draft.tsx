import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { sourceName } from '../../discovery/sources/public_offer';
import { Button } from '../../ui_kit/controls/button';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import type { BasketLine } from '../basket/basket_records';
import { checkoutStyles } from '../checkout/checkout_styles';
import { PageWindow } from '../checkout/page_window';
import { buyerIssueTitle, draftText } from './problem_copy';
import { GoodsRow, type GoodsSurroundings } from './resolution_product';

const PROBLEM_TYPES = ['PRODUCT_DIFFERS', 'PRODUCT_MISSING', 'PRODUCT_DAMAGED'] as const;

type Props = GoodsSurroundings & {
  lines: readonly BasketLine[];
  /** Given by a page that keeps the step itself. */
  step?: 0 | 1;
  onStepChange?: (step: 0 | 1) => void;
  onClose?: () => void;
  /** Stands in the folded details. */
  children?: ReactNode;
  /** What else can be done about the order, below the first step. */
  more?: ReactNode;
};

/** The server takes no report from a buyer yet, so the draft goes nowhere, and says so. */
export function BuyerIssueDraft({ lines, step: given, onStepChange, onClose, children, more, ...goods }: Props) {
  const { scope, enabled, language, t } = goods;
  const [ownStep, setOwnStep] = useState<0 | 1>(0);
  const step = given ?? ownStep;
  const goTo = onStepChange ?? setOwnStep;
  const [lineId, setLineId] = useState(lines[0]?.id);
  const [isChoosing, setChoosing] = useState(false);
  const [type, setType] = useState<string | null>(null);
  const [description, setDescription] = useState('');
  const line = lines.find(({ id }) => id === lineId);
  const say = (key: Parameters<typeof draftText>[1]) => draftText(language, key);
  const back = () => (step === 1 ? goTo(0) : onClose?.());

  function choose(id: string): void {
    setLineId(id);
    setChoosing(false);
    setType(null);
    setDescription('');
    goTo(0);
  }

  return (
    <PageWindow
      animation="fade"
      title={buyerIssueTitle(language, step === 1 ? 'description' : 'problem')}
      backLabel={t('kelvo.back')}
      onBack={back}
      onClose={back}
      footer={
        <Button
          presentation="primary"
          title={say(step === 1 ? 'send' : 'continue')}
          disabled={step === 1 || !enabled || !line || !type}
          onPress={() => goTo(1)}
        />
      }
    >
      <Pressable
        role="button"
        aria-label={t('kelvo.product')}
        accessibilityHint={line && sourceName(line.snapshot, language, t)}
        aria-expanded={isChoosing}
        onPress={onFirstTap(() => setChoosing(!isChoosing))}
        style={styles.box}
      >
        <View style={checkoutStyles.fill}>
          {line ? (
            <GoodsRow {...goods} line={line} scope={`${scope}:${line.id}`} />
          ) : (
            <Notice text={t('kelvo.detailsUnavailable')} />
          )}
        </View>
        <OrvaIcon name="chevron-down" size={18} color={orvaColors.muted} />
      </Pressable>
      {isChoosing && (
        <View>
          {lines.map(({ id, snapshot }) => (
            <Button
              key={id}
              title={sourceName(snapshot, language, t)}
              secondary={id !== lineId}
              onPress={() => choose(id)}
            />
          ))}
        </View>
      )}
      {step === 0 ? (
        <View role="radiogroup" aria-label={say('question')} style={checkoutStyles.summary}>
          <OrvaText style={kitStyles.heading}>{say('question')}</OrvaText>
          {PROBLEM_TYPES.map((one) => (
            <Pressable
              key={one}
              role="radio"
              aria-checked={one === type}
              onPress={() => setType(one)}
              style={[styles.box, one === type && styles.chosen]}
            >
              <OrvaText style={[kitStyles.text, checkoutStyles.fill]}>{say(one)}</OrvaText>
              {one === type && <OrvaIcon name="circle-check" />}
            </Pressable>
          ))}
          {/* Before somebody has described the damage for nothing. */}
          <Notice text={say('cannotSend')} />
        </View>
      ) : (
        <>
          <Field multiline title={say('mismatch')} value={description} onChange={setDescription} />
          <Pressable role="button" aria-disabled disabled style={[styles.box, styles.photo, checkoutStyles.dimmed]}>
            <OrvaIcon name="camera" />
            <OrvaText style={checkoutStyles.body}>{say('addPhoto')}</OrvaText>
          </Pressable>
          <OrvaText style={checkoutStyles.muted}>{say('noPhoto')}</OrvaText>
          <View style={checkoutStyles.notice}>
            <OrvaText style={[checkoutStyles.body, checkoutStyles.fill]}>{say('unchanged')}</OrvaText>
          </View>
          <Notice text={say('cannotSend')} />
        </>
      )}
      {children ? (
        <DetailDisclosure title={t('kelvo.details')} identity={scope}>
          {children}
        </DetailDisclosure>
      ) : null}
      {step === 0 && more}
    </PageWindow>
  );
}

const styles = StyleSheet.create({
  box: {
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
  chosen: { borderColor: orvaColors.text, backgroundColor: orvaColors.pale },
  photo: { minHeight: 80, justifyContent: 'center', borderStyle: 'dashed', borderColor: orvaColors.muted },
});
