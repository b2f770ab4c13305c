/*
 * Draws each workbench page in the app against a local test service, once per look, and checks the
 * resulting screen. One service and one set of seller tabs are made before the tests and shared by
 * them, so a page's changes on the service can reach later tests.
 */
import '../test_kit/marketplace_edition';
import { readdirSync } from 'node:fs';
import { cleanup, screen, waitFor } from '@testing-library/react-native';
import { Look } from '../../e2e/workbench/look';
import type { WorkbenchPage } from '../../e2e/workbench/page';
import type { LocalService } from '../../local_service/server';
import { setAccessToken } from '../core_api/core_client';
import { customerKelvo } from '../marketplace/runtime/owner';
import { onboardingTranslate } from '../marketplace/ui_kit/copy/onboarding_copy';
import { expectSound, expectTabsSound, shownWorkspace } from '../test_kit/android/sound_screen';
import { everySellerTab } from '../test_kit/every_place';
import { loadMarketplaceTexts } from '../test_kit/marketplace_texts';
import { drawInApp } from '../test_kit/render';
import { workbenchPerson } from '../test_kit/seller';
import { startTestService } from '../test_kit/service';

const folder = `${__dirname}/../../e2e/workbench/pages`;
/**
 * Read while the file loads, because `test.each` needs its rows before `beforeAll` runs. Each row
 * is a [name, page] pair, which fills `%s` and the test's two arguments.
 */
const pages = readdirSync(folder).flatMap((file) => Object.entries<WorkbenchPage>(require(`${folder}/${file}`).pages));
let service: LocalService;
let seller: ReturnType<typeof everySellerTab>;

beforeAll(async () => {
  service = await startTestService();
  seller = everySellerTab(service.world);
});
afterAll(() => service.close());

describe.each(['its own', 'the plain'])('with the phone’s halves, in %s look', (look) => {
  test.each(pages)(
    'the page %s is drawn',
    async (name, page) => {
      setAccessToken((await workbenchPerson(service, page.people[0])).token);
      const t = onboardingTranslate('en', await loadMarketplaceTexts());
      await drawInApp(
        <Look page={page} language="en" plain={look === 'the plain'}>
          <page.Host owner={customerKelvo()} language="en" t={t} params={{ point: seller.point }} onBack={() => {}} />
        </Look>,
      );
      // Rejects if no button appears in time, so a page has to show at least one.
      await screen.findAllByRole('button');
      await expectSound(service.world, name);
      // The tabs are checked only once the workspace has taken up the point passed in `params`.
      if (name === 'seller') {
        await waitFor(() => expect(shownWorkspace().get().point?.id).toBe(seller.point));
        await expectTabsSound(service.world, seller.tabs);
      }
      cleanup();
    },
    120_000,
  );
});
