/*
 * Holds the table of operations against the settlement code: a write whose reply is lost must
 * either be recognised by a readback family or stand in the list of those the person checks. Each
 * operation is called with a runtime that only notes the method and path given to `mutate`, first
 * with no identifiers and then with more until the path is full. That path, with a real action
 * word put in where one is needed, is then offered to the families for each kind of participant. A
 * second test compares the names in the groups with those in the whole table.
 */
import { idOf } from '../../../test_kit/marketplace';
import type { KelvoRuntime } from '../kelvo_runtime';
import { questionFor, READBACK_FAMILIES } from '../settlement/families';
import { backOfficeOperations } from './back_office_operations';
import { buyerOperations } from './buyer_operations';
import { discoveryOperations } from './discovery_operations';
import { OPERATIONS } from './kelvo_api';
import { recoveryOperations } from './recovery_operations';
import { sellerOperations } from './seller_operations';
import { workOperations } from './work_operations';

type Name = keyof typeof OPERATIONS;
type Write = { method: 'POST' | 'PUT'; path: string };

/** Where the last words of the path are what is done, one that may stand there. */
const ACTIONS: Partial<Record<Name, string>> = {
  acceptedDutyRecoveryAction: 'accept',
  competingZemraDecision: 'accept',
  basketAction: 'clear',
  countAction: 'COMMIT',
  deliver: 'sent',
  extraWork: 'accept-counter',
  fulfill: 'accept',
  inventoryMovement: 'RECEIVE',
  lastMileRecoveryAction: 'accept',
  navigate: 'refresh',
  participantAction: 'sent',
  participantReturnAction: 'claim',
  pickupAction: 'accept',
  planAction: 'consent',
  preSentRecoveryAction: 'regenerate',
  resolve: 'remove',
  resolveSourceRecovery: 'rework',
  sellerPaymentAction: 'confirm',
  staffShiftAction: 'finish',
  transferAction: 'PICK',
  workDecision: 'accept',
  zemraCandidate: 'approve',
  zemraHandoff: 'accept',
  zemraPaymentAction: 'sent',
  zemraSourcing: 'accept',
};

/** Where the second word names who works. */
const WORKER: Partial<Record<Name, string>> = { sellerPickupAction: 'COURIER' };

/** The server can't say what became of these. After a lost reply the person looks for themselves and closes the wait. */
const NOT_LOOKED_UP: readonly Name[] = [
  'acceptMembership',
  'approveCode',
  'bindInitialOfferPlace',
  'catalogProposal',
  'competingZemraDecision',
  'configureModules',
  'configureReceiving',
  'courierContext',
  'createBusiness',
  'createOffer',
  'declareVenueCapabilities',
  'duplicateOffer',
  'employeeOffer',
  'freshness',
  'importCancel',
  'importCommit',
  'importDecision',
  'inviteMember',
  'observationFacts',
  'offerState',
  'onboardingDocument',
  'onboardingStep',
  'onboardingSubmit',
  'primaryPhoto',
  'proposeVenueCorrection',
  'registerCode',
  'registerPack',
  'repeatProcurement',
  'resubmitOffer',
  'retireCode',
  'reuseOwnApprovedPortrait',
  'revokeMember',
  'savePointContact',
  'saveProcurement',
  'saveRoleApplication',
  'sellerReoffer',
  'setCourierPickingPermission',
  'submitRoleApplication',
  'supplementalPhoto',
  'trustCourier',
  'updateMember',
  'updateOffer',
  'uploadPersonEvidence',
  'zemraContext',
  'zemraObserve',
];

/** What an operation sends when it is given as many identifiers as its path has places. */
async function writeOf(name: Name): Promise<Write | undefined> {
  // The number of places is found by trying. For
  // `/businesses/{business_id}/offers/{offer_id}/state`, no identifiers or one leaves an empty
  // object to fill a place, and two give the first whole path. An operation with more than five
  // places would run out of tries and pass for one that writes nothing.
  for (let ids = 0; ids < 6; ids++) {
    // Declared inside the loop, so that a try which sends nothing can't return the path of the try
    // before it.
    let sent: Write | undefined;
    const runtime = {
      // `write` names no method and `put` passes 'PUT', so the default is what marks the former as
      // a POST.
      mutate: async (path: string, _body: object, method: Write['method'] = 'POST') => {
        sent = { method, path };
      },
    } as unknown as KelvoRuntime;
    // The two empty objects serve as the body and whatever argument may stand beside it, such as
    // the participant of `rendezvousAction`.
    const given = [...Array.from({ length: ids }, (_, at) => idOf(at + 1)), {}, {}];
    // Reads, queries and uploads call something other than `mutate`, which this runtime doesn't
    // have. They reject, the rejection is dropped, and `sent` stays empty.
    await (OPERATIONS[name] as (...all: unknown[]) => Promise<unknown>)(runtime, ...given).catch(() => undefined);
    // With too few identifiers a place is filled by `String({})`, which is "[object Object]", or
    // by "undefined" when even the two objects have run out. Either word in the path means that
    // more identifiers are needed.
    if (sent && !/object|undefined/.test(decodeURIComponent(sent.path))) return sent;
  }
  return undefined;
}

function isLookedUp({ method, path }: Write): boolean {
  const intent = { key: 'key', method, path, state: 'UNKNOWN' };
  // One participant whose question gets an answer is enough, since many writes belong to one side
  // only. A family that recognises the write but marks it `refused` doesn't count.
  return (['BUYER', 'SELLER', 'COURIER', 'ZEMRA'] as const).some((participant) => {
    const question = questionFor({ ...intent, body: { participant } } as never, idOf(9), participant);
    const readback = READBACK_FAMILIES.map((family) => family(question)).find(Boolean);
    return readback && !readback.refused;
  });
}

test('what became of a write can be looked up, or it is known that it can’t', async () => {
  const unknown: Name[] = [];
  for (const name of Object.keys(OPERATIONS) as Name[]) {
    const write = await writeOf(name);
    const action = ACTIONS[name];
    // An identifier is no action, so `/fulfillment/<third id>` becomes `/fulfillment/accept`
    // before the families see it. Without an action only the second identifier may change:
    // `sellerPickupAction` gets COURIER there, and for other names it is replaced by itself.
    const path = action ? write?.path.replace(/[^/]+$/, action) : write?.path.replace(idOf(2), WORKER[name] ?? idOf(2));
    // Operations that write nothing have no path and are passed over here.
    if (write && path && !isLookedUp({ ...write, path })) unknown.push(name);
  }
  // Names a write that has neither a recogniser in `settlement` nor a place in the list above.
  expect(unknown.sort()).toEqual([...NOT_LOOKED_UP].sort());
});

test('no operation takes the name of another, which would then be gone', () => {
  const groups = [
    buyerOperations,
    recoveryOperations,
    discoveryOperations,
    workOperations,
    sellerOperations,
    backOfficeOperations,
  ];
  // An object holds a key once, so a name used in two groups appears twice on the left and once on
  // the right. A group left out of the table, or a name in the table from no group listed here,
  // fails as well.
  expect(groups.flatMap(Object.keys).sort()).toEqual(Object.keys(OPERATIONS).sort());
});
