import { inject, Service } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { hasLineChanged, refreshCartItem, withCurrentProduct } from '#domain/cart/refresh-cart-item';
import type { WithId } from '#domain/cloud/values';
import { refreshMembershipItem } from '#domain/membership/membership-item';
import type { FreeProductLimit, FreeProductOffer } from '#domain/order/free-product-offer';
import { createFreeProductItem } from '#domain/order/free-product-item';
import { hasUsesLeft } from '#domain/pricing/has-uses-left';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { readSettings } from '#domain/settings/read-settings';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { refreshSubscriptionItem } from '#domain/subscription/subscription-item';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';
import { MembershipService } from '../membership/membership.service.ts';
import { SharedProducts } from '../shared/shared-products.ts';
import { CartPricing } from './cart-pricing.ts';

interface CartRefreshResult<Item> {
  cartList: Item[];
  /** True if an item is no longer offered as it was added. */
  cartUpdated: boolean;
}

/** Revalidates cart items against the catalog: prices, stock and deals can change after an item is added. */
@Service()
export class CartRefresh {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly membership = inject(MembershipService);
  private readonly pricing = inject(CartPricing);
  private readonly products = inject(SharedProducts);

  /**
   * Omits free items, and marks an item as inactive if its product was deleted. At checkout, prices include
   * product-specific charges. Returns undefined if a request fails.
   */
  compareCartWithUpdatedCart<Item extends CartItem>(
    items: readonly Item[],
    page?: 'order-summary',
  ): Promise<CartRefreshResult<Item> | undefined> {
    return this.errors.guard('cart-service:updatedCartFromBackend', async () => {
      await this.products.reloadSubRole();
      const paid = items.filter(({ orderType }) => orderType !== 'free');
      const refreshed = await Promise.all(paid.map(item => this.refreshItem(item, page === 'order-summary')));
      // The checkout has shown the customer a total, so there every other price counts.
      const known = page ? paid : paid.map(item => this.pricing.followQuantity(item));
      const isChanged = refreshed.some((item, index) => hasLineChanged(known[index]!, item));
      return { cartList: refreshed, cartUpdated: isChanged };
    });
  }

  private async refreshItem<Item extends CartItem>(item: Item, isCheckout: boolean): Promise<Item> {
    if (item.orderType === 'subscription') return this.refreshSubscription(item, isCheckout);
    if (item.orderType === 'membership')
      return (await isFeatureOn('membership', this.documents))
        ? refreshMembershipItem(item, await this.membership.getMembershipSettings())
        : { ...item, status: false };
    if (item.orderType === 'quotation') return isCheckout ? item : this.refreshQuotation(item);
    const product = await this.pricing.readProduct(item);
    return product
      ? refreshCartItem(item, product, this.products.pricingContext(), isCheckout)
      : { ...item, status: false };
  }

  /** A quotation line has no price to update, but its product may have been withdrawn. */
  private async refreshQuotation<Item extends CartItem>(item: Item): Promise<Item> {
    const product = await this.pricing.readProduct(item);
    if (!product) return { ...item, status: false };
    const { status } = refreshCartItem(item, product, this.products.pricingContext());
    return { ...withCurrentProduct(item, product), status };
  }

  private async refreshSubscription<Item extends CartItem>(item: Item, isCheckout: boolean): Promise<Item> {
    const [product, settings, isOffered] = await Promise.all([
      this.pricing.readProduct(item),
      readSettings(this.documents, 'settings/subscription'),
      isFeatureOn('subscriptions', this.documents),
    ]);
    return product && isOffered
      ? refreshSubscriptionItem(item, product, settings, this.products.pricingContext(), isCheckout)
      : { ...item, status: false };
  }

  /**
   * Returns whether all quantities are in stock, or undefined if the request fails. What a stored order has reserved counts
   * as available to it.
   */
  async inventoryManagement(products: readonly CartItem[], orderId?: string): Promise<boolean | undefined> {
    const result = await this.errors.guard('cart-service:inventoryManagement', () =>
      this.functions.call('orders-manageInventory', { products, ...(orderId && { orderId }) }),
    );
    return result?.status;
  }

  /**
   * Returns the free-product offers that the user can still claim, highest order amount first. Returns undefined if a request
   * fails: an order without its free product cannot get it later.
   */
  getFreeProductLimits(): Promise<FreeProductOffer[] | undefined> {
    return this.errors.guard('cart-service:getFreeProductLimits', async () => {
      const path = 'settings/freeProductsLimit';
      const { active } = await readSettings(this.documents, path);
      if (!active) return [];
      const limits = await this.documents.list(`${path}/limits`, {
        where: [['active', '==', true]],
      });
      await this.products.refreshPricingContext();
      const offers = await Promise.all(
        limits.map(limit => this.loadOffer(limit, this.products.pricingContext())),
      );
      return offers.filter(offer => offer !== undefined).sort((a, b) => b.orderAmount - a.orderAmount);
    });
  }

  private async loadOffer(
    limit: WithId<FreeProductLimit>,
    pricing: PricingContext,
  ): Promise<FreeProductOffer | undefined> {
    const uses = await this.documents.list(`settings/freeProductsLimit/limits/${limit.id}/usage`, {
      where: [['userId', '==', pricing.uid]],
    });
    if (!hasUsesLeft(uses.length, limit.perUser)) return undefined;
    const product = await this.documents.read(`products/${limit.product.id}`);
    const freeProduct = product && createFreeProductItem(product, limit.product, pricing);
    return freeProduct && { ...limit, freeProduct };
  }
}
