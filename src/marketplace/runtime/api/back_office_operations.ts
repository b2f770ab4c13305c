/*
 * Describes the calls a business makes behind its counter, from sales and stock to accounts and
 * staff, as one table of path templates. Every path starts with the business, so its id is needed
 * for each call. createKelvoAPI ties the entries to a runtime and offers them under the same
 * names, which makes each key part of the API that callers see. This table is spread last in
 * OPERATIONS, so a name that also stands in another table would silently replace the earlier
 * entry.
 */
import type { QueryRecord } from '../core/scope';
import { list, operation, put, query, read, write } from './operation';

/**
 * Several templates end in `{action}` or `{kind}`, so one entry serves a family of calls;
 * orderPickPlan and inventoryOrderPick share a path and differ in reading or writing. In
 * placementAdvice the default `{ limit: 30 }` applies only when `params` is left out or undefined.
 * Passing `{ after: 'x' }` replaces the whole object, so the limit must then be given again.
 * managementReportExport adds the format to the filled path, so 'CSV' ends it in
 * `/export?format=CSV`. That works as long as the template has no query of its own; the body
 * travels separately.
 */
export const backOfficeOperations = {
  // Sales
  saleProducts: list('/businesses/{business_id}/sales/products'),
  saleSources: list('/businesses/{business_id}/sales/sources'),
  salePreview: query('/businesses/{business_id}/sales/preview'),
  saleRecord: write('/businesses/{business_id}/sales'),
  saleReceipt: read('/businesses/{business_id}/sales/{sale_id}'),
  saleHistory: list('/businesses/{business_id}/sales', { limit: 30 }),
  managementSaleSources: list('/businesses/{business_id}/management/sale-adjustment-sources', { limit: 30 }),

  // Warehouse and inventory
  warehouseReferences: list('/businesses/{business_id}/warehouse/references/{kind}', { limit: 30 }),
  warehouseTasks: list('/businesses/{business_id}/warehouse/tasks', { limit: 30 }),
  inventoryPositions: list('/businesses/{business_id}/inventory/positions', { limit: 30 }),
  pickLines: list('/businesses/{business_id}/inventory/pick-lines'),
  orderPickPlan: list('/businesses/{business_id}/inventory/order-lines/{line_id}/pick'),
  inventoryOrderPick: write('/businesses/{business_id}/inventory/order-lines/{line_id}/pick'),
  inventoryReturnSources: list('/businesses/{business_id}/inventory/return-sources'),
  inventoryMovement: write('/businesses/{business_id}/inventory/movements/{kind}'),
  inspectInventoryReturn: write('/businesses/{business_id}/inventory/return-inspections'),
  createInventorySKU: write('/businesses/{business_id}/inventory/skus'),
  updateInventorySKU: put('/businesses/{business_id}/inventory/skus/{sku_id}'),
  createInventoryLot: write('/businesses/{business_id}/inventory/lots'),
  reviewStorageUnits: write('/businesses/{business_id}/inventory/storage-unit-reviews'),
  inventoryTask: read('/businesses/{business_id}/inventory/tasks/{task_id}'),
  createTransfer: write('/businesses/{business_id}/inventory/transfers'),
  transferAction: write('/businesses/{business_id}/inventory/transfers/{transfer_id}/{action}'),
  countCandidates: list('/businesses/{business_id}/warehouse/count-candidates'),
  createCount: write('/businesses/{business_id}/inventory/counts'),
  countMeasure: write('/businesses/{business_id}/inventory/counts/{count_id}/measure'),
  countAction: write('/businesses/{business_id}/inventory/counts/{count_id}/{action}'),

  // Replenishment and placement
  replenishmentRules: list('/businesses/{business_id}/warehouse/replenishment-rules', { limit: 30 }),
  createReplenishmentRule: write('/businesses/{business_id}/warehouse/replenishment-rules'),
  updateReplenishmentRule: put('/businesses/{business_id}/warehouse/replenishment-rules/{rule_id}'),
  replenishmentAdvice: read('/businesses/{business_id}/warehouse/replenishment-rules/{rule_id}/advice'),
  proposeReplenishment: write('/businesses/{business_id}/warehouse/replenishment-rules/{rule_id}/propose'),
  placementAdvice: operation(
    '/businesses/{business_id}/warehouse/placement-advice',
    (runtime, path, body: object, params: QueryRecord = { limit: 30 }) => runtime.query(path, body, params),
  ),
  previewReplenishment: query('/businesses/{business_id}/warehouse/replenishment-tasks/{task_id}/preview'),
  confirmReplenishment: write('/businesses/{business_id}/warehouse/replenishment-tasks/{task_id}/confirm'),
  cancelReplenishment: write('/businesses/{business_id}/warehouse/replenishment-tasks/{task_id}/cancel'),

  // Management accounts and reports
  managementEntries: list('/businesses/{business_id}/management/entries', { limit: 30 }),
  managementDebts: list('/businesses/{business_id}/management/debts'),
  recordManagementEntry: write('/businesses/{business_id}/management/entries'),
  managementReport: query('/businesses/{business_id}/management/reports/statement'),
  managementReportExport: operation(
    '/businesses/{business_id}/management/reports/export',
    (runtime, path, body: object, format: 'CSV' | 'XLSX') => runtime.reportExport(`${path}?format=${format}`, body),
  ),

  // Staff
  staffWorkspace: list('/businesses/{business_id}/staff/workspace', { limit: 20 }),
  staffPeople: list('/businesses/{business_id}/staff/people'),
  startStaffShift: write('/businesses/{business_id}/staff/shifts/start'),
  staffShiftAction: write('/businesses/{business_id}/staff/shifts/{shift_id}/{action}'),
  acceptStaffHandoff: write('/businesses/{business_id}/staff/handoff/accept'),
  createStaffRule: write('/businesses/{business_id}/staff/rules'),
  previewStaffAccrual: query('/businesses/{business_id}/staff/rules/{rule_id}/preview'),
  accrueStaffRule: write('/businesses/{business_id}/staff/rules/{rule_id}/accrue'),
  recordStaffPayment: write('/businesses/{business_id}/staff/accruals/{accrual_id}/payments'),
  adjustStaffAccrual: write('/businesses/{business_id}/staff/accruals/{accrual_id}/adjustments'),
  staffRecord: read('/businesses/{business_id}/staff/records/{record_id}'),
};
