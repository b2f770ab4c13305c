/*
 * Joins three variants of a text field through byLook. The plain one forwards its props to
 * BareField, uses the title as the label without rewording it, and adds the buyer's input style
 * when there is a shopping language.
 */
import { StyleSheet } from 'react-native';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { BareField } from '../looks/bare_controls';
import { BusinessField } from '../looks/business/business_field';
import { byLook } from '../looks/by_look';
import type { FieldProps } from '../looks/control_props';
import { WorkField } from '../looks/work/work_controls';

function PlainField(field: FieldProps) {
  const shopping = useShoppingLanguage();
  return <BareField {...field} label={field.title} input={shopping && styles.buyerInput} />;
}

export const Field = byLook(PlainField, WorkField, BusinessField);

const styles = StyleSheet.create({ buyerInput: { minHeight: 44, borderRadius: 13 } });
