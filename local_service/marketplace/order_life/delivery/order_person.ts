/**
 * Somebody working on an order; slot_id also finds their portrait.
 */
export type OrderPerson = {
  slot_id: string;
  role: 'SELLER' | 'STAFF' | 'COURIER' | 'ZEMRA';
  display_name: string;
  business_name?: string;
  point_label?: string;
};
