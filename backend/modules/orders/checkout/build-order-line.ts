import { MAX_NOTE_LENGTH, type CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import { getProductPath } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { createMembershipItem, findOfferedPlan } from '#domain/membership/membership-item';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { OrderLine } from '#domain/order/order-line';
import { priceLine, priceMembership } from '#domain/pricing/price-line';
import { findPack } from '#domain/product/find-pack';
import { isOnSale, isOrderable } from '#domain/product/listing';
import { findOrderType, isFeatureOn } from '#domain/settings/shop-offer';
import type { PriceListEntry, Product } from '#domain/product/product';
import { readSettings } from '#domain/settings/read-settings';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import { pickPlanFields } from '#domain/subscription/subscription-plan';
import { rejectOrder } from './reject-order.ts';
import type { Reader } from './order-settings.ts';
import { subscriptionPlanSchema } from './subscription-plan.schema.ts';

/** The customer's note on an item. Clients can send any value. */
export const readNote = ({ commentMsg }: { commentMsg?: unknown }): string =>
  typeof commentMsg === 'string' ? commentMsg.slice(0, MAX_NOTE_LENGTH) : '';

/**
 * Builds an order line from the current catalog, or rejects the order if the item is no longer sold that way. Only the
 * selection and the customer's note come from the client, so staff can trust everything else on the line.
 */
export async function buildOrderLine(
  item: CartItem,
  pricing: PricingContext,
  isTaxed: boolean,
  reader: Reader,
): Promise<OrderLine> {
  const note = { commentMsg: readNote(item), commentImgs: [] };
  if (item.orderType === 'membership')
    return { ...(await buildMembershipLine(item, isTaxed, reader)), ...note };

  const product = await reader.read(getProductPath(item));
  const parent = item.parentProductId ? await reader.read(`products/${item.parentProductId}`) : product;
  if (!isOnSale(product) || !isOnSale(parent)) rejectOrder('order-changed');
  const line =
    item.orderType === 'subscription'
      ? await buildSubscriptionItem(item, product, pricing, reader)
      : buildProductItem(item, product, pricing);
  return priceLine({ ...line, ...note }, product, pricing, isTaxed);
}

function buildProductItem(
  { quantity, pack, parentProductId }: CartItem,
  product: WithId<Product>,
  pricing: PricingContext,
): CartItem {
  const { minQty, maxQty } = product;
  const isWithinLimits = quantity >= (minQty || 1) && quantity <= (maxQty || Infinity);
  // A quotation can be requested for any quantity.
  const productType = findOrderType(product, pricing);
  if (!isWithinLimits && productType !== 'quotation') rejectOrder('order-changed');
  const selection = { quantity, entry: requirePack(product, pack?.weight) };
  if (!isOrderable({ ...product, productType }, selection)) rejectOrder('order-changed');
  const line = createCartItem(product, selection, pricing);
  return { ...line, ...(parentProductId && { parentProductId }) };
}

/** Returns the selected pack. A product with a price list has no price of its own, so an unknown pack is rejected. */
function requirePack(product: Product, weight?: string): PriceListEntry | undefined {
  return product.isPriceList ? (findPack(product, weight) ?? rejectOrder('order-changed')) : undefined;
}

async function buildSubscriptionItem(
  { quantity, subData, parentProductId }: CartItem,
  product: WithId<Product>,
  pricing: PricingContext,
  reader: Reader,
): Promise<CartItem> {
  if (!(await isFeatureOn('subscriptions', reader))) rejectOrder('order-changed');
  const settings = await readSettings(reader, 'settings/subscription');
  const { timeSchedules } = await readSettings(reader, 'features/delivery');
  const chosen = subscriptionPlanSchema.safeParse(subData).data ?? rejectOrder('order-changed');
  const entry = requirePack(product, chosen.product?.variantValue);
  const plan = {
    ...pickPlanFields(chosen),
    deliverySlot: timeSchedules.find(slot => isSameSlot(slot, chosen.deliverySlot ?? {})) ?? {},
    ...(entry && { product: { variantValue: entry.weight } }),
  };
  const line = createSubscriptionItem(product, plan, settings, pricing);
  if (!line.status || quantity !== line.quantity) rejectOrder('order-changed');
  return { ...line, ...(parentProductId && { parentProductId }) };
}

async function buildMembershipLine(item: CartItem, isTaxed: boolean, reader: Reader): Promise<OrderLine> {
  if (!(await isFeatureOn('membership', reader))) rejectOrder('order-changed');
  const settings = await readSettings(reader, 'features/membership');
  const plan = findOfferedPlan(item, settings);
  if (!plan || item.quantity !== 1) rejectOrder('order-changed');
  return priceMembership(createMembershipItem(settings, plan, 'en'), settings, isTaxed);
}
