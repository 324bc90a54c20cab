import type { CartItem } from '#domain/cart/cart-item';
import type { OrderLine } from '#domain/order/order-line';
import { unpricedQuotationFields } from '#domain/order/quotation';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';
import { buildOrderLine } from './build-order-line.ts';

/** Builds a request for quotation. Its amounts are zero until staff set the prices on confirmation. */
export async function buildQuotation(lines: readonly CartItem[], pricing: PricingContext, tx: Transaction) {
  const products: OrderLine[] = [];
  for (const line of lines) products.push(await buildOrderLine(line, pricing, false, tx));
  if (products.some(({ orderType }) => orderType !== 'quotation')) rejectOrder('order-changed');
  return { ...unpricedQuotationFields, products };
}
