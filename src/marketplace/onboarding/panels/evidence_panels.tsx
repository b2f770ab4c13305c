import { Image, StyleSheet, View } from 'react-native';
import { buyerText } from '../../../sign_in/buyer_text';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { codeText } from '../../ui_kit/format/status_text';
import { useRevealed } from '../../ui_kit/frame/frame_scroll';
import { mayCapture, requestCapture, reusePortrait, showEvidence } from '../page/evidence_writes';
import { isReady } from '../page/onboarding_state';
import { COURIER_EVIDENCE, PERSON_DOCUMENT, PORTRAIT } from '../records/evidence_purposes';
import type { EvidenceRecord } from '../records/person_onboarding';
import { currentApplication } from '../records/role_form';
import { Emblem } from './emblem';
import { Instant } from './instant';
import { PersonPanel } from './person_panel';
import { profileText } from './profile_copy';
import type { ProfileView } from './profile_view';

type ListProps = { view: ProfileView; evidence: readonly EvidenceRecord[]; titleOverride?: string };

/** Opens below the button, which may stand at the edge of the page. */
function Preview({ address, label }: { address: string; label: string }) {
  const box = useRevealed(1);
  return (
    <View ref={box} collapsable={false}>
      <Image
        accessible
        accessibilityLabel={label}
        source={{ uri: address }}
        resizeMode="contain"
        style={styles.preview}
      />
    </View>
  );
}

function EvidenceList({ view: { page, state, t, language }, evidence, titleOverride }: ListProps) {
  return evidence.map(({ id, purpose, decision, reason, valid_until }) => (
    <Card key={id} title={titleOverride ?? codeText(t, 'och.evidence.', purpose, 'och.evidence')}>
      {/* Whole sentences, which don't fit beside their titles as the buyer's look has it. */}
      <BuyerShoppingContext value={null}>
        <Value
          title={t('och.evidence')}
          value={decision ? codeText(t, 'och.state.', decision) : t('och.pendingReview')}
        />
        {reason ? <Value title={t('och.reviewReason')} value={reason} userText /> : null}
      </BuyerShoppingContext>
      <Instant title={t('och.validUntil')} at={valid_until} language={language} />
      <Button title={t('och.photoPreview')} secondary onPress={() => showEvidence(page, id)} />
      {state.preview?.id === id && state.preview.address ? (
        <Preview address={state.preview.address} label={t('och.photoPreview')} />
      ) : null}
    </Card>
  ));
}

/** A buyer takes the photo from the footer. */
export function PhotoPanel(view: ProfileView) {
  const { page, state, t, language } = view;
  const portraits = state.projection?.evidence.filter(({ purpose }) => purpose === PORTRAIT) ?? [];
  if (page.isBuyer) {
    return (
      <>
        {portraits.length === 0 && <Emblem icon="user-round" heading={profileText(language, 'noPhoto')} />}
        <Notice text={buyerText(language, 'photoHelp')} />
        {portraits.length > 0 && <Notice text={t('och.pendingReview')} />}
        <EvidenceList view={view} evidence={portraits} titleOverride={buyerText(language, 'photo')} />
      </>
    );
  }
  return (
    <PersonPanel title={t('och.portrait')}>
      <Notice text={t('och.portraitHelp')} />
      <Button title={t('och.capture')} disabled={!isReady(state)} onPress={() => requestCapture(page, PORTRAIT)} />
      <Button title={t('och.reuse')} secondary disabled={!isReady(state)} onPress={() => reusePortrait(page)} />
      <Notice text={t('och.pendingReview')} />
      <EvidenceList view={view} evidence={portraits} />
    </PersonPanel>
  );
}

export function RoleEvidence(view: ProfileView) {
  const { page, state, t } = view;
  const application = currentApplication(state);
  const evidence = (state.projection?.evidence ?? []).filter(
    ({ purpose, subject_id }) => purpose !== PORTRAIT && (!subject_id || subject_id === application?.id),
  );
  return (
    <Card title={t('och.evidence')}>
      <Notice text={t('och.pendingReview')} />
      {[PERSON_DOCUMENT, ...(state.role === 'COURIER' ? COURIER_EVIDENCE : [])].map((purpose) => (
        <Button
          key={purpose}
          title={t(`och.evidence.${purpose}`)}
          secondary
          disabled={!mayCapture(state, purpose)}
          onPress={() => requestCapture(page, purpose)}
        />
      ))}
      <EvidenceList view={view} evidence={evidence} />
    </Card>
  );
}

const styles = StyleSheet.create({ preview: { width: '100%', height: 160, marginTop: 6 } });
