/*
 * Lets the seller enter what was prepared for each line, save it and then declare the portion
 * ready. Typed facts go into the store's draft through `editLine`, and `savePreparation` sends
 * them. The ready step opens only when the portion has no blockers left and the draft holds
 * nothing unsaved. Both buttons also depend on the page not being blocked and on the work being
 * this person's own.
 */
import { portionText } from '../../../business/portions/portion_copy';
import { isInPreparation, type SellerPortion } from '../../../business/portions/portion_records';
import { BusinessPreparationSummary } from '../../../business/portions/portion_views';
import { hasExpiryIssue, hasUnsavedFacts, preparationInput } from '../../../business/portions/preparation';
import { PreparationLine } from '../../../business/portions/preparation_line';
import { preparationOfferAccepted } from '../../../collection/work_offers/work_offer';
import { Button } from '../../../ui_kit/controls/button';
import { FieldsLocked } from '../../../ui_kit/controls/fields_locked';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { useSeller, useSellerState } from '../seller_context';
import { editLine, fulfill, savePreparation } from './portion_flows';
import { isBlocked as isPageBlocked, portionTrouble } from './portion_state';

type Props = {
  portion: SellerPortion;
  /** What was saved still isn't all, or was refused, and the page says above what is missing. */
  onTrouble: () => void;
};

export function PortionPreparation({ portion, onTrouble }: Props) {
  const { workspace, language, t } = useSeller();
  const { draft, writing, isBlocked, isOwnWork } = useSellerState((state) => ({
    draft: state.draft,
    writing: state.writing,
    isBlocked: isPageBlocked(state),
    isOwnWork: preparationOfferAccepted(portion, state.session.actor),
  }));
  // Stricter than the lock on the fields below, which closes them only during a write or when the
  // work isn't this person's. Typing can therefore go on during a read, while the buttons wait.
  const disabled = isBlocked || !isOwnWork;
  const isEditable = isInPreparation(portion);
  /** What is typed and not saved would be lost with the facts frozen. */
  const mayBeReady = portion.ready_blockers.length === 0 && !hasUnsavedFacts(portion, draft);
  // The state is fetched again after the wait, because the values of this render date from before
  // the save. Trouble is reported in two cases: the facts were saved but something is still
  // missing, or the save failed and the issue shown is the reason. Without the business look
  // `explainsFailure` is always false, so only the first case counts there.
  async function save() {
    const isSaved = await savePreparation(workspace, portion);
    const { issue, explainsFailure } = portionTrouble(workspace.get(), workspace.hasBusinessLook, language);
    if (issue && (isSaved || explainsFailure)) onTrouble();
  }
  // The emphasis moves from saving to being ready as soon as `mayBeReady` holds. Until then the
  // business look leaves the ready button out, while the other look shows it disabled.
  return (
    <>
      <FieldsLocked value={writing || !isOwnWork}>
        {portion.lines.map((line) => (
          <PreparationLine
            key={line.id}
            line={line}
            input={preparationInput(portion, draft, line)}
            isEditable={isEditable}
            language={language}
            t={t}
            onChange={(input) => editLine(workspace, line.id, input)}
          />
        ))}
      </FieldsLocked>
      {isEditable && (
        <>
          {workspace.hasBusinessLook && (
            <BusinessPreparationSummary portion={portion} draft={draft} language={language} />
          )}
          <BusinessPrimaryAction active={!mayBeReady}>
            <Button
              title={t('kelvo.savePreparation')}
              secondary={mayBeReady}
              disabled={disabled || hasExpiryIssue(portion, draft)}
              onPress={save}
            />
          </BusinessPrimaryAction>
          {(mayBeReady || !workspace.hasBusinessLook) && (
            <BusinessPrimaryAction title={portionText(language, 'orderReady')}>
              <Button
                title={t('kelvo.markReady')}
                disabled={disabled || !mayBeReady}
                onPress={() => fulfill(workspace, portion, 'ready')}
              />
            </BusinessPrimaryAction>
          )}
        </>
      )}
    </>
  );
}
