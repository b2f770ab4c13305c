/*
 * Lists the packages of a pickup, each with a toggle, and below them the seller's summary and
 * hand-over button. The ticks live in pickup.selection and the right to hand over in
 * pickup.mayHandOver, so the cards keep no state and can be redrawn from a new view.
 */
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { sellerPickupText } from '../codes/seller_pickup_text';
import { pickupPackageSummary } from '../fulfillment_copy';
import type { PickupPartProps } from './pickup_controls';
import { isCollected, isHolder, type PickupPackage } from './pickup_view';

function PackageCard({ pickup, view, one }: PickupPartProps & { one: PickupPackage }) {
  const { language, t, selection } = pickup;
  const { name, actual_quantity, unit, package_count, attributes } = one.product ?? {};
  // Without a quantity the value is left empty, so that no unit stands there without its number.
  const quantity = actual_quantity
    ? `${quantityNumber(actual_quantity, language)} ${quantityUnit(actual_quantity, unit?.toLowerCase(), language)}`
    : '';
  // The attribute names are dropped and the values joined: { color: 'red', size: 'M' } reads "red
  // · M".
  const variant = Object.values(attributes ?? {}).join(' · ');
  // The toggle is open for EXPECTED packages only. On the seller's side it also needs the holder
  // of the release; a collector isn't held to that.
  return (
    <Card userText title={name || one.label}>
      <Value title={sellerPickupText(language, 'quantity')} value={quantity} />
      <Value title={sellerPickupText(language, 'packages')} value={quantityNumber(package_count, language)} />
      {variant !== '' && <Value userText title={sellerPickupText(language, 'variant')} value={variant} />}
      <Status value={one.state} t={t} />
      <Toggle
        title={one.label || t('kelvo.package')}
        value={selection.ids.includes(one.package_id)}
        disabled={pickup.disabled || one.state !== 'EXPECTED' || (pickup.isSeller && !isHolder(view, pickup.actor))}
        onChange={(isOn) => selection.set(one.package_id, isOn)}
      />
    </Card>
  );
}

export function PickupPackages({ pickup, view }: PickupPartProps) {
  const summary = pickup.isSeller && !isCollected(view) && pickupPackageSummary(pickup.language, view.packages);
  // The button goes away when no package is EXPECTED any more. Until then it stays in place,
  // disabled while pickup.mayHandOver is false.
  const isAnyLeft = view.packages.some(({ state }) => state === 'EXPECTED');
  return (
    <Card title={sellerPickupText(pickup.language, 'packages')}>
      {view.packages.map((one) => (
        <PackageCard key={one.package_id} pickup={pickup} view={view} one={one} />
      ))}
      {summary ? <Notice text={summary} /> : null}
      {isAnyLeft && pickup.isSeller && pickup.onHandOver && (
        <Button
          literal
          title={sellerPickupText(pickup.language, 'handover')}
          disabled={!pickup.mayHandOver}
          onPress={pickup.handOver}
        />
      )}
    </Card>
  );
}
