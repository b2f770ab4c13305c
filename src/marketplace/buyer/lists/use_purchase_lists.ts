/*
 * Keeps the state of a page that shows one person's saved lists and repeats one of them as a new
 * basket. A load brings the lists, the addresses and the current basket together. From there
 * control goes through choose, check, setConsent and repeat: a list fills the draft, the draft
 * gets its prices, and consent to those prices opens the last step. Questions pass through ask,
 * which drops outdated answers, and writes pass through write. A signature ties the prices to the
 * list, draft, basket and order they were asked for.
 */
import { useEffect, useRef, useState } from 'react';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import { errorCode } from '../../ui_kit/format/error_code';
import { type BuyerBasket, readBasket } from '../basket/basket_records';
import { checkoutProfileSchema, type DeliveryAddress, savedAddressesOf } from '../checkout/destination';
import type { BuyerOrder } from '../checkout/order_record';
import {
  type ListBody,
  listPageSchema,
  listPreviewSchema,
  type PurchaseList,
  type PurchaseListPage,
  type PurchaseListPreview,
  purchaseListSchema,
} from './list_records';

export type ListsInputs = {
  api: KelvoAPI;
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  disabled: boolean;
  order?: BuyerOrder | null;
  run: (write: () => Promise<unknown>, onWritten?: () => void) => Promise<boolean>;
  onCreated: () => void;
};

type Loaded = { page: PurchaseListPage; addresses: readonly DeliveryAddress[]; basket: BuyerBasket | null };
type TextsByLine = Readonly<Record<string, string>>;

async function loadLists(api: KelvoAPI, actor: string, cursor: string | null): Promise<Loaded> {
  const answers = await Promise.all([api.procurementLists(cursor), api.personOnboarding(), api.basket()]);
  const page = listPageSchema.parse(answers[0]);
  const person = checkoutProfileSchema.parse(answers[1]);
  const basket = readBasket(answers[2]);
  // With no basket there is no owner to compare, so the actor stands in and passes the check
  // below.
  const owners = [page.actor_user_id, person.actor_user_id, basket ? basket.buyer_id : actor];
  if (owners.some((owner) => owner !== actor)) throw new Error('KELVO_AUTH_CHANGED');
  return { page, addresses: savedAddressesOf(person), basket };
}

/** The saved lists and the one that is being repeated, for one sign-in. `isUnsettled`: a write has got no answer. */
export function usePurchaseLists(inputs: ListsInputs, open: boolean, isUnsettled = false) {
  const { api, actor, enabled, order } = inputs;
  // An object rather than a bare cursor: setting a null cursor again is still a new value for the
  // effects, so save reloads the first page even when it is already shown.
  const [place, setPlace] = useState<{ cursor: string | null }>({ cursor: null });
  const [loaded, setLoaded] = useState<Loaded | null>(null);
  const [loading, setLoading] = useState(false);
  const [asking, setAsking] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const [list, setList] = useState<PurchaseList | null>(null);
  const [draft, setDraft] = useState({ budget: '', quantities: {} as TextsByLine, findMaximums: {} as TextsByLine });
  const [checked, setChecked] = useState<{ signature: string; preview: PurchaseListPreview; consent: boolean } | null>(
    null,
  );

  const basket = loaded?.basket;
  // With basket context 1, basket revision 1 and no order this is [true,1,1,null,null], since an
  // undefined entry turns into null. A new basket revision changes the text, and the answer to a
  // question still under way is then dropped.
  const binding = JSON.stringify([
    enabled,
    basket?.context_generation,
    basket?.current_revision,
    order?.id,
    order?.current_revision,
  ]);
  const signature = JSON.stringify([binding, list?.id, list?.revision, draft]);
  // Prices, and the consent to them, go with the first change of anything that they were asked for.
  if (checked && checked.signature !== signature) setChecked(null);
  // A ref, because a function that resumes after an await still sees the binding of the render it
  // came from. The latest one is read from here instead.
  const now = useRef({ binding, request: 0 });
  now.current.binding = binding;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them asks for other lists.
  useEffect(() => setLoaded(null), [api, actor, open, place]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a list or basket whose answer was lost may be there after all.
  useEffect(() => {
    setFailure(null);
    // A load cut off by a rerun no longer touches this flag, so closing the page midway has to
    // clear it here.
    setLoading(open && enabled && actor !== null);
    if (!open || !enabled || !actor) return;
    // Each run has its own flag, so a slow answer for an earlier cursor or actor can't overwrite a
    // later one.
    let isWanted = true;
    loadLists(api, actor, place.cursor)
      .then(
        (answer) => isWanted && setLoaded(answer),
        (error) => isWanted && setFailure(errorCode(error)),
      )
      .finally(() => isWanted && setLoading(false));
    return () => {
      isWanted = false;
    };
  }, [api, actor, enabled, open, place, isUnsettled]);

  /** Only the newest question is answered, and only while the page still shows what it was asked for. */
  async function ask(question: () => Promise<unknown>, take: (answer: unknown) => void) {
    // Starting a question outdates the one before it: if request 4 answers after request 5 has
    // started, its answer, its error and its end of waiting are all ignored.
    const request = ++now.current.request;
    const isNewest = () => request === now.current.request;
    setAsking(true);
    setFailure(null);
    setChecked(null);
    try {
      const answer = await question();
      // Compares the binding at the time of asking with the latest one. A mismatch drops the
      // answer without a failure, and the waiting still ends below. An error thrown by take, such
      // as a failed parse, lands in the catch.
      if (isNewest() && binding === now.current.binding) take(answer);
    } catch (error) {
      if (isNewest()) setFailure(errorCode(error));
    }
    if (isNewest()) setAsking(false);
  }

  /** The workspace says why a write failed, but behind this page. */
  async function write(request: () => Promise<unknown>, onWritten: () => void) {
    setFailure(null);
    if (!(await inputs.run(request, onWritten))) setFailure('KELVO_WRITE_FAILED');
  }

  // Both check and repeat build their terms here, so the write carries the same budget, quantities
  // and maximum prices that were priced.
  const termsOf = (chosen: PurchaseList) => ({
    expected_revision: chosen.revision,
    context_generation: basket?.context_generation ?? null,
    maximum_goods_exposure: draft.budget,
    quantities: draft.quantities,
    find_maximum_unit_prices: draft.findMaximums,
  });
  const hasGoodsInBasket = basket?.status === 'EDITABLE' && basket.data.lines.length > 0;

  return {
    page: loaded?.page,
    addresses: loaded?.addresses ?? [],
    cursor: place.cursor,
    busy: loading || asking,
    /** Of a lost answer the page's ways out speak. */
    failure: isUnsettled ? null : failure,
    list,
    draft,
    signature,
    preview: checked?.preview ?? null,
    consent: checked?.consent ?? false,
    canCheck: !(Number(draft.budget) <= 0),
    /** A new basket would take the place of one that holds goods. */
    hasGoodsInBasket,
    canRepeat: Boolean(checked?.consent) && !hasGoodsInBasket,
    showPage: (cursor: string | null) => setPlace({ cursor }),
    setBudget: (text: string) => setDraft((was) => ({ ...was, budget: withDecimalPoint(text) })),
    setOfLine: (field: 'quantities' | 'findMaximums', lineId: string, text: string) =>
      setDraft((was) => ({ ...was, [field]: { ...was[field], [lineId]: withDecimalPoint(text) } })),
    // Without a preview the state stays null, so consent can't come before prices.
    setConsent: (consent: boolean) => setChecked((was) => was && { ...was, consent }),
    leaveList() {
      // Outdates a question still under way, so a late answer can't open the list again. That
      // question then won't reset the waiting flag either, so it's done here.
      now.current.request += 1;
      setAsking(false);
      setList(null);
    },
    choose: (id: string) =>
      ask(
        () => api.procurementList(id),
        (answer) => {
          const chosen = purchaseListSchema.parse(answer);
          if (chosen.actor_user_id !== actor || chosen.id !== id) throw new Error('KELVO_AUTH_CHANGED');
          // Each line starts from the quantity saved in the list. The budget typed before is kept,
          // while the maximum prices typed for the former list go.
          const quantities = Object.fromEntries(
            chosen.data.intents.map((each) => [each.line_id, each.requested_quantity]),
          );
          setList(chosen);
          setDraft((was) => ({ ...was, quantities, findMaximums: {} }));
        },
      ),
    check: () =>
      list &&
      ask(
        () => api.previewProcurement(list.id, termsOf(list)),
        (answer) => {
          const preview = listPreviewSchema.parse(answer);
          const isOfList = preview.list_id === list.id && preview.list_revision === list.revision;
          if (preview.actor_user_id !== actor || !isOfList) throw new Error('KELVO_RESPONSE_STALE');
          // The signature is the one from the moment of asking. If the draft was edited meanwhile,
          // the next render finds a difference and drops these prices.
          setChecked({ signature, preview, consent: false });
        },
      ),
    save: (body: ListBody, onSaved: () => void) =>
      write(
        () => api.saveProcurement(body),
        () => {
          onSaved();
          setPlace({ cursor: null });
        },
      ),
    repeat() {
      if (!list || !checked?.consent) return;
      const body = {
        ...termsOf(list),
        preview_hash: checked.preview.preview_hash,
        reason: 'BUYER_EXPLICIT_CURRENT_PROCUREMENT_NEW_DRAFT',
      };
      void write(() => api.repeatProcurement(list.id, body), inputs.onCreated);
    },
  };
}
export type PurchaseLists = ReturnType<typeof usePurchaseLists>;
