import type { CartItem } from '#domain/cart/cart-item';
import { productPathOf } from '#domain/cart/product-path';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { OrderLine } from '#domain/order/order-line';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { lineTax } from '#domain/pricing/line-amounts';
import { priceLine, priceMembership } from '#domain/pricing/price-line';
import type { Product } from '#domain/product/product';
import type { Reader } from './order-settings.ts';

/** At the catalogue's prices, whatever the phone believes. */
export async function priceLines(
  lines: readonly CartItem[],
  buyer: PricingContext,
  isTaxed: boolean,
  from: Reader,
): Promise<OrderLine[]> {
  const priced: OrderLine[] = [];
  for (const line of lines) {
    if (line.orderType === 'membership') {
      const settings = await from.read<MembershipSettings>('features/membership');
      priced.push(settings ? priceMembership(line, settings, isTaxed) : asItIs(line, isTaxed));
    } else {
      const product = await from.read<Product>(productPathOf(line));
      priced.push(product ? priceLine(line, product, buyer, isTaxed) : asItIs(line, isTaxed));
    }
  }
  return priced;
}

/** What is gone from the catalogue cannot be ordered, and the shopper learns it then. */
const asItIs = (line: CartItem, isTaxed: boolean): OrderLine => ({ ...line, gstObj: lineTax(line, isTaxed) });
