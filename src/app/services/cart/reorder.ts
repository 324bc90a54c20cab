import { inject, Service } from '@angular/core';
import type { OrderLine } from '#domain/order/order-line';
import { toCartItem } from '#domain/order/to-cart-item';
import { ErrorLog } from '#app/platform/log/error-log';
import { CartRefresh } from './cart-refresh.ts';
import { CartService } from './cart.service.ts';

/** Puts the products of an earlier order into the cart, at today's prices. */
@Service()
export class Reorder {
  private readonly cart = inject(CartService);
  private readonly errors = inject(ErrorLog);
  private readonly refresh = inject(CartRefresh);

  /** Skips memberships, free products, and what is no longer sold or already in the cart. Returns false on failure. */
  async addToCart(lines: readonly OrderLine[]): Promise<boolean> {
    const items = lines.filter(({ orderType }) => orderType !== 'membership').map(toCartItem);
    const [refreshed, isCartLoaded] = await Promise.all([
      this.refresh.compareCartWithUpdatedCart(items),
      this.cart.ensureLoaded(),
    ]);
    if (!refreshed || !isCartLoaded) return false;
    return this.errors.succeeds('cart-service:reorder', async () => {
      for (const item of refreshed.cartList)
        if (item.status !== false && !this.cart.productAlreadyAddedToCart(item))
          await this.cart.addProductToCart(item);
    });
  }
}
