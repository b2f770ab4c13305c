/** The work that the workbench's courier and market shopper have in the local service from the start. */
export const SAMPLE_WORK = {
  order: '5a3c1e00-0000-4000-8000-000000000001',
  assignment: '5a3c1e00-0000-4000-8000-000000000002',
  task: '5a3c1e00-0000-4000-8000-000000000003',
  context: 1,
} as const;
