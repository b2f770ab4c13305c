/*
 * Offers a profile's saved addresses as buttons, those in the town of the goods first, and passes
 * what `chosenDestination` makes of the tapped one to `set`. The chosen button is recognised by
 * the address id in `value`, and a choice doesn't reorder the list. If no address is near, a
 * button for adding one follows, provided that the caller gave `onAdd`.
 */
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { codeText } from '../../ui_kit/format/status_text';
import { type Goods, isInTownOf } from './checkout_choices';
import {
  type CheckoutProfile,
  chosenDestination,
  type DeliveryAddress,
  type DestinationEntry,
  deliveryAddressLabel,
  savedAddressesOf,
} from './destination';

const MOST_ADDRESSES = 10;

export const savedAddressTitle = (saved: DeliveryAddress, t: Translate): string =>
  `${codeText(t, 'och.', saved.label, 'och.OTHER')}: ${deliveryAddressLabel(saved)}`;

type Props = {
  /** What is to be delivered. The addresses in its town stand first. */
  goods: Goods;
  profile: CheckoutProfile | null | undefined;
  value: DestinationEntry;
  set: (entry: DestinationEntry) => void;
  t: Translate;
  /** Leads to where an address can be saved. */
  onAdd?: () => void;
  /** The goods have an address already: no button here may look like the next thing to do. */
  isSettled?: boolean;
};

export function BuyerAddressChoice({ goods, profile, value, set, t, onAdd, isSettled = false }: Props) {
  const saved = savedAddressesOf(profile);
  const near = saved.filter((address) => isInTownOf(goods, address));
  // The cut comes after the sorting: of 12 saved addresses, one in the right town that was saved
  // eleventh still moves to the front and is shown. `includes` compares by identity, which works
  // because `near` holds the very objects of `saved`.
  const addresses = [...near, ...saved.filter((address) => !near.includes(address))].slice(0, MOST_ADDRESSES);
  return (
    <Card title={t('och.addresses')}>
      {!profile?.phone?.verified && <Notice text={t('och.phoneVerification')} />}
      {addresses.map((saved) => {
        const isChosen = saved.id === value.saved_address_id;
        return (
          <Button
            key={saved.id}
            literal
            secondary={isSettled || !isChosen}
            title={`${isSettled && isChosen ? '✓ ' : ''}${savedAddressTitle(saved, t)}`}
            checked={isChosen}
            onPress={() => set(chosenDestination(saved, value))}
          />
        );
      })}
      {addresses.length === 0 && <Notice text={t('och.chooseAddressHelp')} />}
      {near.length === 0 && onAdd && <Button secondary={isSettled} title={t('och.addAddress')} onPress={onAdd} />}
    </Card>
  );
}
