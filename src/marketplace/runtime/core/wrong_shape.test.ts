/*
 * Checks that a reply of the wrong shape is told on the console by endpoint and field name,
 * without its contents. Both reads are kept, and the error is matched to the newest reply with the
 * same fault: `/orders` holds the number 7 and is passed over, `members` holds the text '7'.
 */
import { z } from 'zod';
import { idOf, noConnection, runtimeBench } from '../../../test_kit/marketplace';
import { errorCode } from '../../ui_kit/format/error_code';
import { rows } from '../../ui_kit/format/reads';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';

test('the console says once which fields of which endpoint are wrong, and nothing that they hold', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const { runtime, answer } = runtimeBench();
  answer.mockImplementation(async ({ url }) => ({
    items: [{ phone: '+992', revision: url?.includes('members') ? '7' : 7 }],
  }));
  const members = await runtime.read(`/businesses/${idOf(1)}/members`);
  await runtime.read('/orders');
  const schema = z.object({ phone: z.string(), revision: z.int() }).array();
  const { error } = schema.safeParse(rows(members));
  expect([errorCode(error), recoveryKind(error)]).toEqual(['KELVO_CONNECTION_RECONCILE_REQUIRED', 'connection']);
  // Neither call adds a warning: the first text has been told already, and a failed request is no
  // wrong shape.
  errorCode(schema.safeParse(rows(members)).error);
  errorCode(noConnection());
  expect(warn.mock.calls).toEqual([
    ['[ORVA_DEV_READ]', 'GET /businesses/*/members has another shape: *.revision (number)'],
  ]);
});
