/*
 * Shows a value in three variants joined by byLook. The plain one turns the value into text before
 * controlLabel words it, and the shopping language also picks the layout: valueRow with one,
 * column without.
 */
import { StyleSheet } from 'react-native';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { controlLabel } from '../format/labels';
import { BareValue, valueRow, valueText } from '../looks/bare_controls';
import { BusinessValue } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { ValueProps } from '../looks/control_props';
import { WorkValue } from '../looks/work/work_controls';

function PlainValue(props: ValueProps) {
  const shopping = useShoppingLanguage();
  return (
    <BareValue
      {...props}
      shown={controlLabel(valueText(props.value), shopping)}
      layout={shopping ? valueRow : column}
    />
  );
}

export const Value = byLook(PlainValue, WorkValue, BusinessValue);

const column = StyleSheet.create({ box: { marginVertical: 3 } });
