import { inject, Service } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { productPathOf } from '#domain/cart/product-path';
import { refreshCartItem } from '#domain/cart/refresh-cart-item';
import type { WithId } from '#domain/cloud/values';
import type { FreeProductLimit, FreeProductOffer } from '#domain/order/free-product-offer';
import { createFreeProductItem } from '#domain/order/free-product-item';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { Product } from '#domain/product/product';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedProducts } from '../shared/shared-products.ts';

export interface CartRefreshed<Line> {
  cartList: Line[];
  /** Something that matters is not as the person has seen it. */
  cartUpdated: boolean;
}

/** Whoever has seen these must be told when they change. */
const telling = ['maxQty', 'minQty', 'price', 'status', 'gst', 'shippingWt'] as const;

/** These have no product of their own in the catalogue, or a price of their own. */
const keptAsTheyAre: readonly unknown[] = ['subscription', 'membership', 'quotation'];

/** Compares lines with the catalogue: prices, stock and deals go on changing after a product was added. */
@Service()
export class CartRefresh {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly products = inject(SharedProducts);

  /**
   * Free lines are left out, and one whose product is gone is not on offer any more. At the checkout prices have the
   * products' own charges in them. Undefined when the shop could not be asked.
   */
  compareCartWithUpdatedCart<Line extends CartItem>(
    lines: readonly Line[],
    page?: 'order-summary',
  ): Promise<CartRefreshed<Line> | undefined> {
    return this.errors.guard('cart-service:updatedCartFromBackend', async () => {
      await this.products.lookAgain();
      const paid = lines.filter(({ orderType }) => orderType !== 'free');
      const fresh = await Promise.all(paid.map(line => this.freshLine(line, page === 'order-summary')));
      const isChanged = fresh.some((line, place) =>
        telling.some(field => line[field] !== paid[place]![field]),
      );
      return { cartList: fresh, cartUpdated: isChanged };
    });
  }

  private async freshLine<Line extends CartItem>(line: Line, isCheckout: boolean): Promise<Line> {
    if (keptAsTheyAre.includes(line.orderType)) return line;
    const product = await this.documents.read<Product>(productPathOf(line));
    return product
      ? refreshCartItem(line, product, this.products.buyer(), isCheckout)
      : { ...line, status: false };
  }

  /** Can every quantity be supplied? Not when nobody could be asked. */
  async inventoryManagement(products: readonly CartItem[]): Promise<boolean> {
    const answer = await this.errors.guard('cart-service:inventoryManagement', () =>
      this.functions.call<{ status?: unknown }>('orders-manageInventory', { products }),
    );
    return answer?.status === true;
  }

  /** The presents that the person may still get, for the largest orders first. */
  async getFreeProductLimits(): Promise<FreeProductOffer[]> {
    const found = await this.errors.guard('cart-service:getFreeProductLimits', async () => {
      const place = 'settings/freeProductsLimit';
      const { active } = (await this.documents.read<{ active?: boolean }>(place)) ?? {};
      if (!active) return [];
      const limits = await this.documents.list<FreeProductLimit>(`${place}/limits`, {
        where: [['active', '==', true]],
      });
      await this.products.lookAgain();
      const offers = await Promise.all(limits.map(limit => this.offerOf(limit, this.products.buyer())));
      return offers.filter(offer => offer !== undefined);
    });
    return (found ?? []).sort((one, other) => other.orderAmount - one.orderAmount);
  }

  private async offerOf(
    limit: WithId<FreeProductLimit>,
    buyer: PricingContext,
  ): Promise<FreeProductOffer | undefined> {
    const uses = await this.documents.list(`settings/freeProductsLimit/limits/${limit.id}/usage`, {
      where: [['userId', '==', buyer.uid]],
    });
    if (uses.length >= limit.perUser) return undefined;
    const product = await this.documents.read<Product>(`products/${limit.product.id}`);
    const freeProduct = product && createFreeProductItem(product, limit.product, buyer);
    return freeProduct && { ...limit, freeProduct };
  }
}
