import { Image, StyleSheet } from 'react-native';
import { BuyerExtraWork } from '../../buyer/problems/extra_work_card';
import type { CaseInView } from '../../buyer/problems/refusal_decisions';
import { openCasesOf, replacementOriginalLine } from '../../buyer/problems/refusal_records';
import {
  consentSignature,
  currentPreview,
  isApproved,
  type Replacement,
  withTyped,
} from '../../buyer/problems/replacement';
import { BuyerReplacementTerms, ReplacementForm, type TermsProps } from '../../buyer/problems/replacement_terms';
import { BuyerResolutionProduct } from '../../buyer/problems/resolution_product';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { catalogueText } from '../../ui_kit/copy/language_from_t';
import { Landmark } from '../../ui_kit/frame/landmark';
import { WindowTrouble } from '../chrome/window_trouble';
import { isUnsettled, type OrderView } from '../order/order_view';
import type { Workspace } from '../store/buyer_store';
import { useBuyerState, useWorkspace } from '../workspace_context';
import {
  acceptAsIs,
  changeReplacement,
  confirmReplacement,
  decideWork,
  previewReplacement,
  removeLine,
  searchReplacement,
  viewEvidence,
} from './problem_flows';

type CaseProps = { view: OrderView; shown: CaseInView };

/** With the page's own runner, which leads on to what is next. */
const useCaseWorkspace = ({ run }: OrderView): Workspace => ({ ...useWorkspace().workspace, run });

const goodsOf = (
  { view: { api, session, language, t }, shown: { order, problem } }: CaseProps,
  ...more: unknown[]
) => ({
  api,
  enabled: session.active,
  language,
  t,
  scope: JSON.stringify([order.id, order.current_revision, problem.case_id, problem.revision, ...more]),
});

function termsOf(workspace: Workspace, props: CaseProps, replacement: Replacement): TermsProps {
  const { view, shown } = props;
  return {
    ...goodsOf(props, replacement.offer?.id, replacement.offer?.revision),
    replacement,
    preview: currentPreview(replacement, shown.problem),
    approved: isApproved(replacement, shown),
    blocked: isUnsettled(view) || !view.session.active,
    onType: (typed) => changeReplacement(workspace, (before) => withTyped(before, typed)),
    onPreview: () => void previewReplacement(workspace, shown),
    // The tick is for the terms that were drawn, whatever they are by now.
    onConsent: (approved) =>
      changeReplacement(workspace, (now) => ({
        ...now,
        consent: approved ? consentSignature(replacement, shown) : null,
      })),
    onConfirm: () => void confirmReplacement(workspace, shown),
  };
}

function OpenCase(props: CaseProps) {
  const { view, shown } = props;
  const { t } = view;
  const { problem } = shown;
  const workspace = useCaseWorkspace(view);
  const { tab, replacement, photo } = useBuyerState(({ tab, replacement, evidence }) => ({
    tab,
    replacement: replacement?.offer && replacement.caseId === problem.case_id ? replacement : null,
    photo: evidence?.caseId === problem.case_id ? evidence.uri : null,
  }));
  const allows = (option: string) => problem.allowed_options.includes(option);
  const terms = replacement && termsOf(workspace, props, replacement);
  if (terms && tab === 'resolution') {
    // The case has other answers too, and its card shows again without the offer.
    const forget = () => workspace.set({ replacement: null, aim: `refusal:${problem.case_id}` });
    return <BuyerReplacementTerms {...terms} trouble={<WindowTrouble />} onClose={forget} />;
  }
  const disabled = isUnsettled(view);
  const reason = catalogueText(t, `kelvo.refusal.${problem.refusal_reason}`);
  return (
    <Card title={t('kelvo.refusalResolution')}>
      {reason ? <Notice text={reason} /> : <Blockers values={[problem.refusal_reason]} audience="BUYER" t={t} />}
      <BuyerResolutionProduct {...goodsOf(props)} line={replacementOriginalLine(view.order, problem)} />
      {problem.evidence_ids.map((id) => (
        <Button
          key={id}
          secondary
          title={t('kelvo.viewEvidence')}
          disabled={disabled}
          onPress={() => viewEvidence(workspace, shown, id)}
        />
      ))}
      {photo ? (
        <Image
          accessible
          role="img"
          aria-label={t('kelvo.viewEvidence')}
          source={{ uri: photo }}
          resizeMode="contain"
          style={styles.evidence}
        />
      ) : null}
      {allows('ACCEPT_AS_IS') && (
        <Button title={t('kelvo.acceptAsIs')} disabled={disabled} onPress={() => acceptAsIs(workspace, shown)} />
      )}
      {allows('REMOVE') && (
        <Button title={t('kelvo.remove')} disabled={disabled} onPress={() => removeLine(workspace, shown)} />
      )}
      {allows('REPLACE') && (
        <>
          <Button
            secondary
            title={t('kelvo.chooseReplacement')}
            onPress={() => searchReplacement(workspace, view.order, shown)}
          />
          {terms && <ReplacementForm {...terms} />}
        </>
      )}
    </Card>
  );
}

/** The cases that wait for the buyer, and after them the extra work of any case. */
export function RefusalCases({ view }: { view: OrderView }) {
  const workspace = useCaseWorkspace(view);
  const { api, order, refusal: resolution, run } = view;
  if (!resolution) return null;
  return (
    <>
      {openCasesOf(resolution).map((problem) => (
        <Landmark key={problem.case_id} place={`refusal:${problem.case_id}`}>
          <OpenCase view={view} shown={{ order, resolution, problem }} />
        </Landmark>
      ))}
      {resolution.resolution_cases.map((problem) => (
        <Landmark key={`work-${problem.case_id}`} place={`work:${problem.case_id}`}>
          <BuyerExtraWork
            shown={{ order, resolution, problem }}
            recipient={view.recipient}
            busy={isUnsettled(view)}
            t={view.t}
            onWork={(action, body) => void decideWork(workspace, { order, resolution, problem }, action, body)}
            onInvite={(body) => void run(() => api.recipientIssue(order.id, body))}
          />
        </Landmark>
      ))}
    </>
  );
}

const styles = StyleSheet.create({ evidence: { width: '100%', height: 200 } });
