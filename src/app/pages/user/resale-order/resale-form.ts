import type { OrderResale, ResaleCustomer } from '#domain/order/resale';
import type { LabelKey } from '#app/platform/labels/label-keys';

/** The reseller and the customer as one flat record. */
export type ResaleForm = ResaleCustomer['address'] &
  Record<'resellerName' | 'resellerGstNo' | 'name' | 'gstNo', string>;

export interface FormField {
  name: keyof ResaleForm;
  label: LabelKey | 'RESALE_ORDER.number';
  /** Tax numbers are optional. */
  isTaxNumber?: true;
  isHalfWidth?: true;
}

export const formSections: readonly { party: 'reseller' | 'customer'; fields: readonly FormField[] }[] = [
  {
    party: 'reseller',
    fields: [
      { name: 'resellerName', label: 'RESALE_ORDER.name' },
      { name: 'resellerGstNo', label: 'RESALE_ORDER.number', isTaxNumber: true },
    ],
  },
  {
    party: 'customer',
    fields: [
      { name: 'name', label: 'RESALE_ORDER.name' },
      { name: 'complete', label: 'RESALE_ORDER.complete_address' },
      { name: 'city', label: 'RESALE_ORDER.city', isHalfWidth: true },
      { name: 'state', label: 'RESALE_ORDER.state', isHalfWidth: true },
      { name: 'pincode', label: 'RESALE_ORDER.pincode' },
      { name: 'gstNo', label: 'RESALE_ORDER.number', isTaxNumber: true },
    ],
  },
];

export const toFormValues = ({ reseller, customer }: Partial<OrderResale> = {}): ResaleForm => ({
  resellerName: reseller?.name ?? '',
  resellerGstNo: reseller?.gstNo ?? '',
  name: customer?.name ?? '',
  gstNo: customer?.gstNo ?? '',
  ...(customer?.address ?? { complete: '', pincode: '', city: '', state: '', stateCode: '' }),
});

export const toParties = ({ resellerName, resellerGstNo, name, gstNo, ...address }: ResaleForm) => ({
  reseller: { name: resellerName, gstNo: resellerGstNo },
  customer: { name, gstNo, address },
});
