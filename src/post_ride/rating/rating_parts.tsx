import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { onFirstTap } from '../../platform/double_tap';
import { trimmed } from '../../toolkit/lenient_values';
import { useUnseen } from '../../toolkit/screen/just_changed';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaValueRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { paper } from '../paper_styles';
import type { Rating } from './rating';
import { cashDue, occupiedSlots, type RatingState, trustChoice } from './rating_rules';

type Props = { rating: Rating; state: RatingState };

export function CashGate({ rating, state }: Props) {
  const { t } = useLanguagePreference();
  const { ready, amountText, bonusText } = cashDue(state);
  const unseen = useUnseen();
  return (
    <>
      <View aria-live="polite" collapsable={false} style={[paper.box, styles.due]}>
        <Text role="heading" style={[orvaText.label, paper.centred]}>
          {t('payments.amountToPay')}
        </Text>
        <Text style={[paper.amount, paper.centred]}>{amountText}</Text>
        {bonusText !== null && <OrvaValueRow label={t('rides.rating.bonusUsed')} value={bonusText} />}
      </View>
      <Text style={[orvaText.detail, paper.centred]}>{t('rides.rating.cashGateText')}</Text>
      <OrvaButton
        label={t('rides.rating.iPaidCash')}
        busy={state.confirmingCash}
        disabled={state.loading || !ready}
        onPress={rating.confirmCashPaid}
        style={unseen}
      />
    </>
  );
}

export function Stars({ rating, state, small }: Props & { small: boolean }) {
  const { t } = useLanguagePreference();
  return (
    <View role="radiogroup" aria-label={t('rides.rating.title')} style={styles.stars}>
      {[1, 2, 3, 4, 5].map((count) => (
        <Pressable
          key={count}
          role="radio"
          aria-checked={count === state.stars}
          aria-label={fillText(t(count === 1 ? 'rides.rating.star.one' : 'rides.rating.star.other'), { count })}
          onPress={() => rating.chooseStars(count)}
          style={[styles.star, small && styles.smallStar]}
        >
          <Text
            allowFontScaling={false}
            style={{ fontSize: small ? 30 : 40, color: count <= state.stars ? orvaTheme.warning : orvaTheme.textMuted }}
          >
            ★
          </Text>
        </Pressable>
      ))}
    </View>
  );
}

export function TrustPanel({ rating, state }: Props) {
  const { t } = useLanguagePreference();
  const { alreadyTrusted, mayAdd, replacementRequired } = trustChoice(state);
  // What goes away with the fifth star leaves its room, or the stars would move from under the finger.
  const [roomPx, setRoomPx] = useState(0);
  if (alreadyTrusted) {
    return <Text style={[orvaText.accent, paper.centred]}>{t('trusted_driver.rating.already_trusted')}</Text>;
  }
  if (!mayAdd) return roomPx > 0 && <View style={{ height: roomPx }} />;
  if (state.trustedList?.locked !== false) {
    return state.trustedListLoading ? (
      <ActivityIndicator color={orvaTheme.accent} aria-label={t('trusted_driver.loading')} />
    ) : null;
  }
  return (
    <View style={[paper.box, styles.panel]} onLayout={(event) => setRoomPx(event.nativeEvent.layout.height)}>
      <Pressable
        role="checkbox"
        aria-checked={state.addTicked}
        onPress={onFirstTap(rating.toggleAdd)}
        style={styles.choice}
      >
        <View aria-hidden style={[styles.tickBox, state.addTicked && styles.ticked]}>
          <Text allowFontScaling={false} style={styles.tick}>
            {state.addTicked ? '✓' : ''}
          </Text>
        </View>
        <Text style={[orvaText.body, paper.grow]}>{t('trusted_driver.rating.add_checkbox')}</Text>
      </Pressable>
      {replacementRequired && (
        <View role="radiogroup" aria-label={t('trusted_driver.rating.replace_required')}>
          <Text style={paper.warning}>{t('trusted_driver.rating.replace_required')}</Text>
          {occupiedSlots(state).map(({ id, profile }) => (
            <Pressable
              key={id}
              role="radio"
              aria-checked={id === state.replacementId}
              onPress={() => rating.chooseReplacement(id)}
              style={styles.choice}
            >
              <Text aria-hidden allowFontScaling={false} style={styles.mark}>
                {id === state.replacementId ? '✓' : '○'}
              </Text>
              <Text style={[orvaText.body, paper.grow]}>{trimmed(profile?.display_name)}</Text>
            </Pressable>
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  due: { padding: 16, gap: 6 },
  stars: { flexDirection: 'row', justifyContent: 'center' },
  star: { width: 54, height: 56, alignItems: 'center', justifyContent: 'center' },
  smallStar: { width: 48, height: 44 },
  panel: { paddingVertical: 4 },
  choice: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 10 },
  tickBox: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 6,
    borderWidth: 2,
    borderColor: orvaTheme.textSecondary,
  },
  ticked: { borderColor: orvaTheme.accent, backgroundColor: orvaTheme.accent },
  tick: { color: orvaTheme.accentInk, fontSize: 15, fontWeight: '900' },
  mark: { width: 24, color: orvaTheme.accent, fontSize: 20, fontWeight: '800', textAlign: 'center' },
});
