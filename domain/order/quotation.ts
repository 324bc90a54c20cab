import type { Order } from './order.ts';

/** A request for quotation has no amounts and no delivery choices until staff confirm it. */
export const unpricedQuotationFields = {
  orderType: 'quotation',
  productsPrice: 0,
  totalMrp: 0,
  discountOnMrp: 0,
  couponId: '',
  couponName: '',
  couponDiscount: 0,
  membershipDiscount: 0,
  defaultGst: 0,
  deliveryGstObj: { value: 0, total: 0 },
  totalAmountToPaid: 0,
  walletAmount: 0,
  cashbackAmount: 0,
  scheduledDate: '',
  scheduledTime: '',
  estimatedDeliveryTime: '',
  storePickupObj: {},
  instantDelivery: { selected: false },
} as const satisfies Partial<Order>;
