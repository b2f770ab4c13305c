import { portionText } from '../../../business/portions/portion_copy';
import { isInPreparation, type SellerPortion } from '../../../business/portions/portion_records';
import { BusinessPreparationSummary } from '../../../business/portions/portion_views';
import { hasExpiryIssue, preparationInput } from '../../../business/portions/preparation';
import { PreparationLine } from '../../../business/portions/preparation_line';
import { preparationOfferAccepted } from '../../../collection/work_offers/work_offer';
import { Button } from '../../../ui_kit/controls/button';
import { FieldsLocked } from '../../../ui_kit/controls/fields_locked';
import { BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { useSeller, useSellerState } from '../seller_context';
import { editLine, fulfill, savePreparation } from './portion_flows';
import { isBlocked } from './portion_state';

export function PortionPreparation({ portion }: { portion: SellerPortion }) {
  const { workspace, language, t } = useSeller();
  const { draft, writing, disabled } = useSellerState((state) => ({
    draft: state.draft,
    writing: state.writing,
    disabled: isBlocked(state) || !preparationOfferAccepted(portion, state.session.actor),
  }));
  const isEditable = isInPreparation(portion);
  return (
    <>
      <FieldsLocked value={writing}>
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
          <Button
            title={t('kelvo.savePreparation')}
            disabled={disabled || hasExpiryIssue(portion, draft)}
            onPress={() => savePreparation(workspace, portion)}
          />
          <BusinessPrimaryAction title={portionText(language, 'orderReady')}>
            <Button
              title={t('kelvo.markReady')}
              disabled={disabled || portion.ready_blockers.length > 0}
              onPress={() => fulfill(workspace, portion, 'ready')}
            />
          </BusinessPrimaryAction>
        </>
      )}
    </>
  );
}
