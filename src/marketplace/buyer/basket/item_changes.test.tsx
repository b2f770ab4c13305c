/*
 * Checks that a blocker on the whole basket, rather than on a line, is spelt out by `ItemChanges`
 * when the page passes `onEdit`, and left out when it doesn't.
 */
import { render, screen } from '@testing-library/react-native';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { readBasket } from './basket_records';
import { ItemChanges } from './item_changes';

test.each([true, false])('what holds back all goods is said where they can’t be seen: %s', async (isCheckout) => {
  const t = await loadMarketplaceTexts('en');
  // No lines at all, so the text looked for can come from nothing but the basket's own blockers.
  const basket = readBasket({
    ...{ id: 'basket', buyer_id: 'buyer', status: 'EDITABLE', current_revision: 1, context_generation: 1 },
    data: { lines: [] },
    validation: { lines: [], can_confirm_goods: false, blockers: ['BUYER_VENUE_LIMIT_EXCEEDED'] },
  });
  render(
    <BuyerShoppingContext value="en">
      <ItemChanges
        basket={basket as never}
        language="en"
        t={t}
        disabled={false}
        onCheck={() => {}}
        onEdit={isCheckout ? () => {} : undefined}
      />
    </BuyerShoppingContext>,
  );
  // `queryAllByText` gives an empty list instead of throwing, so one assertion serves both cases.
  expect(screen.queryAllByText(/^The shopping-location limit is reached/).length > 0).toBe(isCheckout);
});
