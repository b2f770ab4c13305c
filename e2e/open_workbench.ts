import type { Page } from '@playwright/test';
import type { WorkbenchPerson } from '../local_service/marketplace/ground/people';
import type { LocalService } from '../local_service/server';

type Address = { page: string; as: WorkbenchPerson; look?: 'plain'; language?: string } & Record<string, string>;

/** Each person has an origin, and so a phone, of their own: two tabs of one browser are two people. */
export async function openWorkbench(tab: Page, service: LocalService, address: Address): Promise<void> {
  const url = new URL(`/?${new URLSearchParams(address)}`, service.workbenchUrl ?? '');
  url.hostname = `${address.as}.localhost`;
  await tab.goto(url.href);
}
