import { requiredPerson } from '../../local_service/accounts/people';
import { baskets } from '../../local_service/marketplace/baskets/baskets';
import { orderLives } from '../../local_service/marketplace/order_life/life';
import { stepOrder } from '../../local_service/marketplace/order_life/moves';
import { refusalCases } from '../../local_service/marketplace/order_life/refusals/cases';
import { saveProfile } from '../../local_service/marketplace/profiles/profiles';
import { tgActionTexts } from '../../src/localisation/action_texts/tg';
import { mapBootstrapCopy } from '../../src/map_packs/gate/map_bootstrap_copy';
import { cartCopy } from '../../src/marketplace/buyer/basket/cart_copy';
import { orderCopy, refineCopy } from '../../src/marketplace/buyer/checkout/order_copy';
import { receiptText } from '../../src/marketplace/collection/receipt/receipt_text';
import { personProfileSchema } from '../../src/marketplace/onboarding/records/person_profile';
import { handoffText } from '../../src/marketplace/protocol/codes/handoff_text';
import { goodsRecoveryText } from '../../src/marketplace/protocol/recovery/goods_recovery_text';
import { tgMarketplaceTexts } from '../../src/marketplace/texts/tg';
import { completionText } from '../../src/marketplace/ui_kit/copy/completion_text';
import { executorOfferText } from '../../src/marketplace/ui_kit/copy/executor_offer_text';
import { kitText } from '../../src/marketplace/ui_kit/copy/kit_text';
import { orderSurfaceText } from '../../src/marketplace/ui_kit/copy/order_surface_text';
import { pickupText } from '../../src/marketplace/ui_kit/copy/pickup_copy';
import { shoppingCopy } from '../../src/marketplace/ui_kit/copy/shopping_copy';
import { absentOriginalText } from '../../src/marketplace/ui_kit/recovery/recovery_copy';
import { buyerText } from '../../src/sign_in/buyer_text';
import { homeAddress } from '../../src/test_kit/shopping';
import { expect, marketplaceTest } from '../app_test';
import { signInAsBuyer } from '../buyer';
import { type Walk, walks } from './walks';

const phone = '+992900000158';
const texts: Record<string, string> = { ...tgMarketplaceTexts, ...tgActionTexts };
const t = (key: string) => texts[`kelvo.${key}`] ?? key;
const DETAILS = orderSurfaceText('tg', 'details');
const SOLVE = completionText('tg', 'problems');
const SEARCHING = executorOfferText('tg', 'searching');
const SHOP = /Фаровон/;
const READ_INTERVAL_MS = 30_000;

const ENDINGS = ['received', 'replaced', 'cancelled'] as const;
const endingOf = (seed: number) => ENDINGS[seed % ENDINGS.length];

type Name = string | RegExp;

/** What a finger can press: a busy frame leaves its buttons enabled and takes no touches. */
const PRESSABLE = ':is([role=button], [role=tab], [role=radio], [role=checkbox]):not([aria-disabled=true])';

const COVERS = ':is([role=alertdialog], [role=dialog])';

// biome-ignore-start lint/performance/useDomNodeTextContent: the buyer reads only what is drawn.
async function look({ page, weather }: Walk) {
  const { text, controls, isBusy } = await page.evaluate(
    ([pressable, loading, covers]) => ({
      text: document.body.innerText,
      isBusy: document.querySelector(`[role=progressbar][aria-label="${loading}"]`) !== null,
      // A question or a window covers the page under it.
      controls: [
        ...([...document.querySelectorAll(covers)].at(-1) ?? document).querySelectorAll<HTMLElement>(pressable),
      ].map((control) => ({
        name: control.ariaLabel ?? control.innerText,
        role: control.role,
        isShown: control.checkVisibility() && !control.closest('[aria-hidden=true]'),
        isOn: control.ariaChecked === 'true' || control.ariaSelected === 'true',
      })),
    }),
    [PRESSABLE, t('loading'), COVERS] as const,
  );
  const find = (wanted: Name) =>
    controls.find(
      ({ name, role, isShown, isOn }) =>
        isShown && !isOn && (typeof wanted === 'string' ? name === wanted || role === wanted : wanted.test(name)),
    );
  return {
    text,
    isBusy,
    shows: (shown: string) => text.includes(shown),
    offers: (name: Name) => find(name) !== undefined,
    /** Presses the first of these that is offered. */
    async press(...names: Name[]): Promise<boolean> {
      const control = names.map(find).find(Boolean);
      if (!control) return false;
      weather.note(`PRESS ${control.name}`);
      const role = control.role as 'button';
      const named = page.getByRole(role, { name: control.name, exact: true, disabled: false });
      const cover = page.locator(COVERS).last();
      await ((await cover.isVisible()) ? cover.getByRole(role, { name: control.name, exact: true }) : named)
        .first()
        .click();
      return true;
    },
  };
}
// biome-ignore-end lint/performance/useDomNodeTextContent: the look ends here.
type Screen = Awaited<ReturnType<typeof look>>;

/** The ways out of a failure. Of a write that never arrived, the buyer asks for a resend or closes the wait. */
function settle({ weather }: Walk, screen: Screen): Promise<boolean> {
  const [resend, closeWait] = [kitText('tg', 'retryOriginal'), absentOriginalText('tg')];
  const isAsked = screen.shows(kitText('tg', 'closeWaitWarning'));
  const closes = isAsked || (screen.offers(closeWait) && weather.diceFor('wait').next() < 0.3);
  return screen.press(
    closes ? closeWait : resend,
    closeWait,
    t('reconcile'),
    handoffText('tg', 'recover'),
    goodsRecoveryText('tg', 'reconcile'),
    mapBootstrapCopy.tg.checkAgain,
    // An offline start doesn't know the country yet, and speaks the phone's language.
    /^(Retry|Такрор кардан|Аз нав кӯшиш)/,
  );
}

/** The buyer goes by the screen alone. One that stands still gets half a minute, after which a page reads by itself. */
function until(
  day: Walk,
  name: string,
  isDone: (screen: Screen) => boolean,
  act: (screen: Screen) => Promise<boolean>,
) {
  let before = '';
  let stillLooks = 0;
  return day.weather.step(
    name,
    async () => isDone(await look(day)),
    async () => {
      const screen = await look(day);
      if (screen.isBusy) return;
      stillLooks = screen.text !== '' && screen.text === before ? stillLooks + 1 : 0;
      before = screen.text;
      const hasActed = (await settle(day, screen)) || (await act(screen));
      if (stillLooks < (hasActed ? 2 : 1)) return;
      day.weather.note('WAIT');
      before = '';
      await day.page.clock.fastForward(READ_INTERVAL_MS);
    },
  );
}

async function signIn({ page, service }: Walk): Promise<void> {
  const { world } = service;
  await world.operations.run('add_passenger', { phone, fullName: 'Madina', password: null, countryCode: 'TJ' });
  const profile = personProfileSchema.parse({ full_name: 'Madina', phone, saved_addresses: [homeAddress] });
  saveProfile(world, requiredPerson(world, phone).id, profile).provedPhone = phone;
  await page.clock.install();
  await signInAsBuyer(page, service, phone);
  await page.getByRole('button', { name: buyerText('tg', 'browse') }).click();
  await page.getByRole('button', { name: mapBootstrapCopy.tg.download }).click();
  // A city that was only guessed isn't remembered, and a start without the guess asks for it again.
  await page.getByRole('button', { name: SHOP }).first().waitFor();
  await page.getByRole('button', { name: shoppingCopy('tg', 'chooseCity') }).click();
  await page.getByRole('radio', { name: 'Душанбе' }).click();
  await page.getByRole('button', { name: 'Интихоби Душанбе' }).click();
}

/** Adds again only after seeing the basket empty, so a basket that lies about it doubles the goods. */
async function fillBasket(day: Walk): Promise<void> {
  let mayBeAdded = false;
  await until(
    day,
    'basket',
    (screen) => screen.offers(cartCopy('tg', 'continue')),
    async (screen) => {
      if (screen.shows(orderCopy('tg', 'noGoods'))) {
        mayBeAdded = false;
        return screen.press(shoppingCopy('tg', 'home'));
      }
      if (mayBeAdded) {
        const hasBar = screen.offers('tab');
        return screen.press(hasBar ? shoppingCopy('tg', 'basket') : t('back'));
      }
      mayBeAdded = screen.offers(/^Ба сабад/);
      return screen.press(/^Ба сабад/, /^Интихоб · /, SHOP);
    },
  );
}

const order = (day: Walk) =>
  until(
    day,
    'order',
    (screen) => screen.shows(orderSurfaceText('tg', 'yourOrder')) && screen.offers(DETAILS),
    (screen) =>
      screen.press(
        refineCopy('tg', 'goToOrder'),
        orderCopy('tg', 'confirmGoods'),
        pickupText('tg', 'delivery'),
        /Rudaki/,
        ...(screen.shows('Rudaki') ? ['checkbox'] : [cartCopy('tg', 'change')]),
        cartCopy('tg', 'continue'),
        shoppingCopy('tg', 'basket'),
      ),
  );

/** Sellers and courier do at once what they can. On a day of replacements the courier first refuses what is at the stall. */
function othersAct({ service: { world }, seed }: Walk): boolean {
  const [life] = orderLives(world).all();
  let hasMoved = false;
  while (life && stepOrder(world, life)) {
    hasMoved = true;
    if (endingOf(seed) !== 'replaced' || life.assignment?.state !== 'PREPARING' || refusalCases(world, life).length > 0)
      continue;
    world.operations.run('courier_refuses_line', { phone });
  }
  return hasMoved;
}

/** A step behind the order's details, which a restart closes. */
function inDetails(day: Walk, name: string, goal: string, ...presses: string[]) {
  return until(
    day,
    name,
    (screen) => screen.shows(goal),
    async (screen) => {
      if (othersAct(day)) return true;
      if (!screen.shows(t('transfer.how')) && (await screen.press(DETAILS, orderSurfaceText('tg', 'howToReceive'))))
        return true;
      return !screen.shows(SEARCHING) && screen.press(...presses, ...TO_THE_ORDER);
    },
  );
}

const TO_THE_ORDER = [new RegExp(`^${orderCopy('tg', 'order')} · `)];

/** The buyer takes other goods from the same place. */
async function replaceGoods(day: Walk): Promise<void> {
  const { world } = day.service;
  const isReplaced = () =>
    orderLives(world)
      .all()
      .some((life) => refusalCases(world, life)[0]?.state === 'REPLACED');
  await until(
    day,
    'replace the goods',
    (screen) => isReplaced() && screen.offers(SOLVE),
    async (screen) =>
      !isReplaced() &&
      screen.press(
        t('confirmReplacement'),
        ...(screen.shows(t('confirmReplacement')) ? ['checkbox', t('previewExposure')] : []),
        new RegExp(`^${t('chooseReplacement')} · `),
        t('chooseReplacement'),
        SOLVE,
        ...TO_THE_ORDER,
      ),
  );
}

/** Nothing that was sent by then comes back by itself, and nothing more is asked for. */
async function cancelOrder(day: Walk): Promise<void> {
  const { page, service } = day;
  const [life] = orderLives(service.world).all();
  const reason = page.getByLabel(goodsRecoveryText('tg', 'reason'));
  await until(
    day,
    'cancel the order',
    (screen) =>
      life?.cancelled === true && screen.shows(orderCopy('tg', 'orderCancelled')) && !screen.shows(t('unknownResult')),
    async (screen) => {
      if (life && stepOrder(service.world, life)) return true;
      // Then the order stands behind the list's filter.
      const toTheList = [orderCopy('tg', 'cancelled'), shoppingCopy('tg', 'orders')];
      if (life?.cancelled) return screen.press(...TO_THE_ORDER, ...toTheList, t('back'));
      if (!screen.shows(goodsRecoveryText('tg', 'cancelHelp'))) return screen.press(DETAILS, SOLVE, ...TO_THE_ORDER);
      if ((await reason.inputValue()) === '') await reason.fill('Дигар лозим нест');
      return screen.press(goodsRecoveryText('tg', 'cancel'));
    },
  );
}

const receive = (day: Walk) =>
  until(
    day,
    'receive',
    (screen) => screen.shows(receiptText('tg', 'completed')) && screen.shows(receiptText('tg', 'cost')),
    async (screen) => {
      const code = /^\d{6}$/m.exec(screen.text)?.[0];
      if (!code) return screen.press(handoffText('tg', 'show'), receiptText('tg', 'issue'), ...TO_THE_ORDER);
      day.weather.note('CODE is told');
      await day.service.world.operations.run('delivery_enter_code', { phone, code });
      return true;
    },
  );

walks(marketplaceTest, 'purchase', async (day) => {
  const { page, service, weather, seed } = day;
  const { world } = service;
  const ending = endingOf(seed);
  await signIn(day);
  await fillBasket(day);
  await order(day);
  world.operations.run('order_pause', { phone });
  await inDetails(day, 'pay the seller', t('transfer.pickupOnly'), t('transfer.sent'));
  if (ending === 'cancelled') {
    await cancelOrder(day);
  } else {
    await inDetails(day, 'agree on the price', t('noRealMoney'), t('acceptQuote'), t('requestQuote'));
    await inDetails(
      day,
      'find a courier',
      t('courierAssigned'),
      ...['requestCourier', 'consentPlan', 'chooseRoute'].map(t),
    );
    if (ending === 'replaced') await replaceGoods(day);
    await inDetails(day, 'pay the courier', receiptText('tg', 'check'), t('markSent'), t('transfer.sent'));
    await receive(day);
  }

  // Whatever still lies on the phone's disk must not be sent, or asked about, at the next start.
  await page.reload();
  await (ending === 'cancelled' ? cancelOrder : receive)(day);
  expect((await look(day)).shows(t('unknownResult'))).toBe(false);

  const paidOnce = { state: 'RECEIVED', revision: 3 };
  const sellers = ending === 'replaced' ? 2 : 1;
  expect(baskets(world)).toMatchObject([{ lines: [{ quantity: '1' }] }]);
  expect(orderLives(world).all()).toMatchObject([
    {
      cancelled: ending === 'cancelled',
      payments: [
        ...Array.from({ length: sellers }, () => ({ kind: 'C_SELLER', ...paidOnce })),
        ...(ending === 'cancelled' ? [] : [{ kind: 'FINAL_SERVICE', ...paidOnce }]),
      ],
      assignment: ending === 'cancelled' ? null : { state: 'DELIVERED' },
    },
  ]);
  // The button stays after its quote has come, and each press may ask for another.
  const asked = weather.diary.filter((line) => line.includes(`PRESS ${t('requestQuote')}`)).length;
  expect(orderLives(world).all()[0]?.quotes.length).toBeLessThanOrEqual(asked);
  // The service would refuse most second tries; the app must not have made them.
  expect(weather.diary.filter((line) => /POST \/api\/kelvo\S* 409/.test(line))).toEqual([]);
});
