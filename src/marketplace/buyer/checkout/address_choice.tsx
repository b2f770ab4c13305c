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
};

export function BuyerAddressChoice({ goods, profile, value, set, t, onAdd }: Props) {
  const saved = savedAddressesOf(profile);
  const near = saved.filter((address) => isInTownOf(goods, address));
  const addresses = [...near, ...saved.filter((address) => !near.includes(address))].slice(0, MOST_ADDRESSES);
  return (
    <Card title={t('och.addresses')}>
      {!profile?.phone?.verified && <Notice text={t('och.phoneVerification')} />}
      {addresses.map((saved) => (
        <Button
          key={saved.id}
          literal
          title={savedAddressTitle(saved, t)}
          checked={saved.id === value.saved_address_id}
          onPress={() => set(chosenDestination(saved, value))}
        />
      ))}
      {addresses.length === 0 && <Notice text={t('och.chooseAddressHelp')} />}
      {near.length === 0 && onAdd && <Button title={t('och.addAddress')} onPress={onAdd} />}
    </Card>
  );
}
