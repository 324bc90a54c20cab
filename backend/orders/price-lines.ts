import type { CartItem } from '#domain/cart/cart-item';
import { productPathOf } from '#domain/cart/product-path';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { OrderLine } from '#domain/order/order-line';
import type { Buyer } from '#domain/pricing/buyer';
import { taxOf } from '#domain/pricing/line-amounts';
import { pricedLine, pricedMembership } from '#domain/pricing/priced-line';
import type { Product } from '#domain/product/product';
import type { Reader } from './shop-terms.ts';

/** At the catalogue's prices, whatever the phone believes. */
export async function priceLines(
  lines: readonly CartItem[],
  buyer: Buyer,
  isTaxed: boolean,
  from: Reader,
): Promise<OrderLine[]> {
  const priced: OrderLine[] = [];
  for (const line of lines) {
    if (line.orderType === 'membership') {
      const settings = await from.read<MembershipSettings>('features/membership');
      priced.push(settings ? pricedMembership(line, settings, isTaxed) : asItIs(line, isTaxed));
    } else {
      const product = await from.read<Product>(productPathOf(line));
      priced.push(product ? pricedLine(line, product, buyer, isTaxed) : asItIs(line, isTaxed));
    }
  }
  return priced;
}

/** What is gone from the catalogue cannot be ordered, and the shopper learns it then. */
const asItIs = (line: CartItem, isTaxed: boolean): OrderLine => ({ ...line, gstObj: taxOf(line, isTaxed) });
