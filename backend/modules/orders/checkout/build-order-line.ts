import type { CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import { productPathOf } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { OrderLine } from '#domain/order/order-line';
import { priceLine, priceMembership } from '#domain/pricing/price-line';
import { shopLogoImage } from '#domain/product/image';
import type { PriceListEntry, Product } from '#domain/product/product';
import { pickPlanFields, isPlanOffered } from '#domain/subscription/subscription-plan';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { rejectOrder } from './reject-order.ts';
import type { Reader } from './order-settings.ts';

const longestNote = 2000;

/**
 * The line as the shop sells it now. Of what the phone says, only the choice and the shopper's note count: whatever
 * people of the shop read on an order comes from the catalogue.
 */
export async function buildOrderLine(
  sent: CartItem,
  buyer: PricingContext,
  isTaxed: boolean,
  from: Reader,
): Promise<OrderLine> {
  const note = { commentMsg: String(sent.commentMsg ?? '').slice(0, longestNote), commentImgs: [] };
  if (sent.orderType === 'membership') return { ...(await soldMembership(sent, isTaxed, from)), ...note };

  const product = await from.read<Product>(productPathOf(sent));
  if (!product || product.inactiveByVendor || product.status === false) rejectOrder('order-changed');
  const line =
    sent.orderType === 'subscription'
      ? await subscribed(sent, product, buyer, from)
      : chosen(sent, product, buyer);
  return priceLine({ ...line, ...note }, product, buyer, isTaxed);
}

function chosen(
  { quantity, pack, parentProductId }: CartItem,
  product: WithId<Product>,
  buyer: PricingContext,
): CartItem {
  const { minQty, maxQty } = product;
  if (quantity < (minQty || 1) || quantity > (maxQty || Infinity)) rejectOrder('order-changed');
  const line = createCartItem(product, { quantity, entry: packOf(product, pack?.weight) }, buyer);
  return { ...line, ...(parentProductId && { parentProductId }) };
}

/** A product with a price list has no price but those of its packs. */
function packOf({ isPriceList, priceList = [] }: Product, weight?: string): PriceListEntry | undefined {
  if (!isPriceList) return undefined;
  return priceList.find(entry => entry.weight === weight) ?? rejectOrder('order-changed');
}

async function subscribed(
  { quantity, subData }: CartItem,
  product: WithId<Product>,
  buyer: PricingContext,
  from: Reader,
): Promise<CartItem> {
  const settings = await from.read<SubscriptionSettings>('settings/subscription');
  const { timeSchedules = [] } = (await from.read<Partial<DeliverySettings>>('features/delivery')) ?? {};
  const plan = subData && pickPlanFields(subData);
  const isOffered = plan && settings && isPlanOffered(plan, settings);
  if (!isOffered || !product.subscription?.isAllowed || quantity !== plan.totalDeliveries)
    rejectOrder('order-changed');
  const entry = packOf(product, subData.product?.variantValue);
  const line = createCartItem(product, { quantity }, buyer);
  return {
    ...line,
    name: entry ? `${line.name} (${entry.weight})` : line.name,
    description: entry?.weight ?? '',
    maxQty: null,
    minQty: null,
    orderType: 'subscription',
    subData: {
      ...plan,
      deliverySlot: timeSchedules.find(slot => isSameSlot(slot, subData.deliverySlot ?? {})) ?? {},
      ...(entry && { product: { variantValue: entry.weight } }),
    },
  };
}

async function soldMembership(sent: CartItem, isTaxed: boolean, from: Reader): Promise<OrderLine> {
  const settings = await from.read<MembershipSettings>('features/membership');
  const months = sent.membershipSettings?.plan?.months;
  if (!settings?.active || sent.quantity !== 1 || !settings.plans.some(plan => plan.months === months))
    rejectOrder('order-changed');
  const line = { name: settings.name, img: shopLogoImage, quantity: 1 };
  return priceMembership(
    {
      ...line,
      description: String(sent.description).slice(0, 100),
      orderType: 'membership',
      status: true,
      membershipSettings: sent.membershipSettings,
    } as CartItem,
    settings,
    isTaxed,
  );
}
