import type { CartItem } from '#domain/cart/cart-item';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';
import { buildOrderLine } from './build-order-line.ts';

/** Builds a request for quotation. Its amounts are zero until staff set the prices on confirmation. */
export async function buildQuotation(lines: readonly CartItem[], pricing: PricingContext, tx: Transaction) {
  const products: OrderLine[] = [];
  for (const line of lines) products.push(await buildOrderLine(line, pricing, false, tx));
  if (products.some(({ orderType }) => orderType !== 'quotation')) rejectOrder('order-changed');
  return { ...unpricedFields, products };
}

const unpricedFields = {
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
