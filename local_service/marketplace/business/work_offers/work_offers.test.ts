/*
 * Drives the work-offer routes of a test service that each test starts for itself and closes in a
 * finally block, so that a failed expectation still releases it. The first test makes offers
 * through an operation and checks who may accept them and how often. The second follows one market
 * portion through expiry, a new offer, acceptance and a staff offer; its steps build on one
 * another, since the generations and revisions it sends result from earlier steps.
 */
import { workbenchPerson } from '../../../../src/test_kit/seller';
import { startTestService } from '../../../../src/test_kit/service';
import { WORKBENCH_PEOPLE } from '../../ground/people';
import { BAHOR } from '../businesses';

test('a courier and a market shopper decide once about the work that they are offered', async () => {
  const service = await startTestService();
  try {
    for (const kind of ['COURIER', 'PERSONAL', 'COMPETING']) service.world.operations.run('executor_offer', { kind });
    const [courier, shopper] = [await workbenchPerson(service, 'courier'), await workbenchPerson(service, 'shopper')];
    for (const [person, path] of [
      [courier, '/courier/offers'],
      [shopper, '/work-offers'],
      [shopper, '/zemra/competing-offers'],
    ] as const) {
      const [{ id, generation }] = (await person.call(path)).body;
      const accept = async (by = person, context_generation = 1) =>
        (await by.call(`${path}/${id}/accept`, { generation, context_generation })).status;
      // The elements are awaited from left to right, and the order matters: the other person's 404
      // leaves the offer open, the addressee's first accept takes it, and the repeat meets an
      // offer already taken.
      expect([await accept(person === courier ? shopper : courier), await accept(), await accept()]).toEqual([
        404, 200, 409,
      ]);
    }
  } finally {
    await service.close();
  }
});

test('work goes from an expired offer to the owner and on to an employee, who is then revoked', async () => {
  const service = await startTestService();
  try {
    const owner = await workbenchPerson(service, 'owner');
    const preparer = await workbenchPerson(service, 'preparer');
    const business = `/businesses/${BAHOR.id}`;
    const newest = async (person = owner) => (await person.call('/work-offers')).body[0];
    const accept = async (person: typeof owner, { id, generation }: { id: string; generation: number }) =>
      (await person.call(`/work-offers/${id}/accept`, { generation })).status;

    await owner.call(`${business}/fulfillment-portions`);
    service.world.operations.run('market_order', { phone: WORKBENCH_PEOPLE.newcomer.phone, stall: 'A-1' });
    const first = await newest();
    const portion = `${business}/portions/${first.binding.portion_id}`;
    // This is the whole decision time set in work_offers.ts, so the timer has fired and generation
    // 1 can no longer be accepted.
    service.world.clock.advance(5 * 60_000);
    expect(await accept(owner, first)).toBe(409);
    // Names the expired generation as the latest one known; the offer made on top of it is
    // generation 2, as checked below.
    const again = { expected_generation: 1 };
    expect((await preparer.call(`${portion}/seller-work-offers`, again)).status).toBe(403);
    const second = (await owner.call(`${portion}/seller-work-offers`, again)).body;
    expect([await accept(preparer, second), await accept(owner, second)]).toEqual([404, 200]);
    expect((await owner.call(`${portion}/fulfillment`)).body).toMatchObject({
      status: 'ACCEPTED',
      work_offer: { generation: 2 },
    });

    const [, member] = (await owner.call(`${business}/members`)).body;
    // Zero means no staff offer yet: this family counts its generations apart from the seller
    // offers, which are at 2 by now.
    await owner.call(`${portion}/merchant-staff-offers`, { membership_id: member.id, expected_generation: 0 });
    const revoke = async (expected_revision: number) =>
      (await owner.call(`${business}/members/${member.id}/revoke`, { reason: 'Left', expected_revision })).status;
    // The outdated revision goes first and changes nothing, so the second call still finds a
    // member to revoke.
    expect([await revoke(0), await revoke(member.current_revision)]).toEqual([409, 200]);
    // The offer made before the revocation is still listed for the former employee, but taking it
    // is refused.
    expect(await accept(preparer, await newest(preparer))).toBe(403);
  } finally {
    await service.close();
  }
});
