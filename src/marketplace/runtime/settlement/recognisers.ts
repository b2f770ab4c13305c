/*
 * Recognises commands by the form of their path, and where it matters by their method. A form
 * gives the ids captured from a matching path, or null, and the exported helpers reduce that to a
 * yes or no, or to the business's id. The readback families use them to claim a write, and the
 * closing functions use them to admit one. A command missing from these lists is not recognised,
 * so a new endpoint has to be added here before its lost reply can be settled through them.
 */
import { canonicalPathForm, pathForm } from '../core/path_forms';
import type { KelvoPendingIntent } from '../core/scope';

/**
 * Only these two fields are read, so a full question fits as well as a bare intent.
 */
type Write = Pick<KelvoPendingIntent, 'method' | 'path'>;

/**
 * Tried only for POST by `lifecycleCommand`, while `recoveryCommandPath` looks at the path alone.
 */
const recoveryCommand = canonicalPathForm(
  '/zemra/accepted-duty-recovery/tasks/{task}/(open|incoming/open|open-from-goods-case)',
  '/zemra/accepted-duty-recovery/tasks/{task}/cases/{case}/(accept|evidence|hand-over|external-ack)',
  '/assignments/{assignment}/last-mile-recovery(/open-from-goods-case|/incoming/{transfer})?',
  '/assignments/{assignment}/last-mile-recovery/{case}/(accept|evidence|handover|release|report-incident|external-ack)',
  '/orders/{order}/goods-recovery/cancellations/(request|{case}/portions/{portion}/cease)',
  '/orders/{order}/goods-recovery/cases/{case}/ready-correction',
  '/orders/{order}/goods-recovery/observed-sources/{line}/(accept-work|confirm|proposal|remove)',
  '/orders/{order}/goods-recovery/ready/{subject}/report',
  '/orders/{order}/goods-recovery/source-refusals/{case}/(remove|rework)',
  '/orders/{order}/payment-recovery/(pre-sent|returns)',
  '/orders/{order}/payment-recovery/pre-sent/{case}/(cancel-unused|confirm-receipt|payer-no-transfer|receiver-no-receipt)',
  '/orders/{order}/payment-recovery/pre-sent/{case}/(regenerate|successor-receipt|successor-sent|transfer-statement)',
  '/orders/{order}/payment-recovery/returns/{case}/(claim|confirm|determine|retain-claim)',
);

/** Whether a write belongs to the recovery of goods. @public */
export const recoveryCommandPath = (path: string): boolean => recoveryCommand(path) !== null;

/**
 * Stands both in the POST list below and in the check that lets a work context close its wait.
 */
export const TABLETOP_PATH = '/runtime-tabletop-location';

/**
 * Kept apart from the long list because closing an absent lifecycle write admits these commands
 * and no others.
 */
export const taskCommand = canonicalPathForm(
  '/zemra/tasks/{task}/(proposals|recalculate-eta|payments/(open-prefund|open-reimbursement|sent|confirm|problem))',
);

/**
 * A PUT, so it is absent from the POST forms; a seller may also close the wait for it.
 */
export const preferredZemraCommand = canonicalPathForm(
  '/businesses/{business_id}/points/{point_id}/preferred-zemra/{driver}',
);

/**
 * An optional ending admits the bare path too: `/orders/{order}/payment-plan` matches with or
 * without `/consent` or `/evidence`.
 */
const lifecyclePost = canonicalPathForm(
  '/onboarding/phone/(challenges|confirm)',
  TABLETOP_PATH,
  '/basket/context',
  '/baskets/{basket}/(lines|sourced-lines|clear|revalidate|confirm|lines/{line}/remove)',
  '/businesses/{business}/portions/{portion}/fulfillment/(accept|reject|preparation|ready)',
  '/courier/offers/{offer}/(accept|decline)',
  '/courier/assignments/{assignment}/(cancel-before-arrival|pickup-navigation/(refresh|progress))',
  '/orders/{order}/(courier-offers|recipient/challenges|service-quotes(/accept)?|payment-workspace/sent)',
  '/orders/{order}/payment-plan(/consent|/evidence)?',
  '/recipient-challenges/{challenge}/decision',
  '/businesses/{business}/orders/{order}/payment-workspace/(confirm|problem|reconcile-confirm)',
  '/orders/{order}/venue-groups/{group}/primary-zemra',
  '/orders/{order}/zemra-candidates/{candidate}/(approve|decline)',
  '/orders/{order}/refusal-resolution/{case}/(accept-as-is|remove|replace|authorize-preparation)',
  '/orders/{order}/refusal-resolution/{case}/extra-work/(accept|decline|counter|accept-counter|payer-consent)',
  '/assignments/{assignment}/participant-payments/(a1-consent|a1-request|seller-request|purchase|sent|confirm|problem)',
  '/work-offers/{offer}/(accept|decline)',
);
/**
 * Changes a line by PUT; removing the line is a POST with its own `/remove` form above.
 */
const basketLine = canonicalPathForm('/baskets/{basket}/lines/{line}');

/**
 * The method picks the list first, so a POST to `/baskets/{basket}/lines/{line}` is not recognised
 * although the path exists for PUT.
 */
export const lifecycleCommand = ({ method, path }: Write): boolean =>
  (method === 'POST' ? [lifecyclePost, taskCommand, recoveryCommand] : [basketLine, preferredZemraCommand]).some(
    (form) => form(path),
  );

/**
 * Puts the business in front of each form, which is what makes `business_id` available from every
 * match.
 */
const ofBusiness = (...forms: string[]) => pathForm(...forms.map((form) => `/businesses/{business_id}${form}`));

const staffPost = ofBusiness(
  '/staff/(shifts/start|handoff/accept|rules|rules/{rule}/accrue|accruals/{accrual}/(payments|adjustments))',
  '/staff/shifts/{shift}/(break-start|break-end|finish|corrections/(propose|accept|reject)|handoff/propose)',
);

/**
 * A PUT gives false and an unknown path gives undefined; `|| null` turns both into null.
 */
export const staffBusiness = ({ method, path }: Write): string | null =>
  (method === 'POST' && staffPost(path)?.business_id) || null;

/**
 * Keyed by method, so the lookup below finds its form without a branch. A bare
 * `/inventory/transfers` creates a transfer, and the optional group covers the steps on an
 * existing one.
 */
const warehouseCommands = {
  POST: ofBusiness(
    '/inventory/(skus|lots|order-lines/{line}/pick|storage-unit-reviews|return-inspections)',
    '/inventory/movements/(OPENING|RECEIVE|MOVE|PUTAWAY|RETURN|WASTE|STOCK_ONLY)',
    '/inventory/transfers(/{transfer}/(PICK|RECEIVE|DECLARE_LOSS|REPORT_DIFFERENCE|CANCEL))?',
    '/inventory/counts(/{count}/(measure|COMMIT|CANCEL))?',
    '/warehouse/replenishment-rules(/{rule}/propose)?',
    '/warehouse/replenishment-tasks/{task}/(confirm|cancel)',
  ),
  PUT: ofBusiness('/inventory/skus/{sku}', '/warehouse/replenishment-rules/{rule}'),
};

/**
 * For a POST to `/businesses/A/inventory/lots` this gives A; the same path with PUT gives null.
 */
export const warehouseBusiness = ({ method, path }: Write): string | null =>
  warehouseCommands[method](path)?.business_id ?? null;
