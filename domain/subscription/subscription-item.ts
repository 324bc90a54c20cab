import type { CartItem } from '../cart/cart-item.ts';
import { createCartItem } from '../cart/create-cart-item.ts';
import { withCurrentProduct } from '../cart/refresh-cart-item.ts';
import type { WithId } from '../cloud/values.ts';
import { subscriptionPrice } from '../pricing/price-line.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import { isOrderable } from '../product/listing.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { stockOf } from '../product/stock.ts';
import { findOrderType } from '../settings/shop-offer.ts';
import { isPlanOffered, type SubscriptionPlan } from './subscription-plan.ts';
import type { SubscriptionSettings } from './subscription-settings.ts';

/** Builds the cart line for a plan. Its `status` says whether the shop offers this subscription. */
export function createSubscriptionItem(
  product: WithId<Product>,
  plan: SubscriptionPlan,
  settings: SubscriptionSettings | undefined,
  pricing: PricingContext,
): CartItem {
  const entry = findEntry(product, plan);
  const options = { quantity: plan.totalDeliveries, entry };
  const { pack: _pack, priceSlabs: _slabs, ...line } = createCartItem(product, options, pricing);
  const item: CartItem = {
    ...line,
    name: nameWithPack(product, entry),
    description: entry?.weight ?? '',
    maxQty: null,
    minQty: null,
    orderType: 'subscription',
    subData: plan,
  };
  return refreshSubscriptionItem(item, product, settings, pricing);
}

/**
 * Updates a subscription line, and makes it unavailable if the shop has withdrawn the product, the pack or the plan.
 * At checkout the price includes the product's extra charge.
 */
export function refreshSubscriptionItem<Line extends CartItem>(
  stored: Line,
  product: Product,
  settings: SubscriptionSettings | undefined,
  pricing: PricingContext,
  isCheckout = false,
): Line {
  const line = withCurrentProduct(stored, product);
  const plan = line.subData;
  if (!plan || !settings || !isSubscribable(product, plan, pricing)) return { ...line, status: false };
  const entry = findEntry(product, plan);
  const { price, mrpPrice } = subscriptionPrice(line, product, entry, pricing, isCheckout);
  const refreshed: Line = {
    ...line,
    name: nameWithPack(product, entry),
    status: isPlanOffered(plan, settings) && line.quantity === plan.totalDeliveries,
    isCod: acceptsCash(product, settings),
    totalQty: stockOf(product, entry),
    stopWhenNoQty: product.stopWhenNoQty ?? false,
    price,
    mrpPrice,
  };
  if (mrpPrice === undefined) delete refreshed.mrpPrice;
  return refreshed;
}

/** Whether each delivery of a subscription to the product can be paid in cash. */
export const acceptsCash = ({ isCod = true }: Product, settings: SubscriptionSettings): boolean =>
  settings.isCashAllowed && isCod;

const nameWithPack = ({ prodName }: Product, entry: PriceListEntry | undefined) =>
  entry ? `${prodName} (${entry.weight})` : prodName;

const findEntry = ({ isPriceList, priceList }: Product, { product }: SubscriptionPlan) =>
  isPriceList ? priceList?.find(({ weight }) => weight === product?.variantValue) : undefined;

function isSubscribable(product: Product, plan: SubscriptionPlan, pricing: PricingContext): boolean {
  const entry = findEntry(product, plan);
  const hasPack = product.isPriceList ? entry !== undefined : !plan.product?.variantValue;
  // The discount for the frequency is taken off the list price, so price slabs alone are not enough.
  const priced = { ...product, productType: undefined, priceSlabs: undefined };
  const isSoldForPrice = !findOrderType(product, pricing) && isOrderable(priced, { entry });
  return isSoldForPrice && hasPack && product.subscription?.isAllowed === true;
}
