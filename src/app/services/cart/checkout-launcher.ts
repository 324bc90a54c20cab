import { inject, Service } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import { NavController } from '#app/platform/ionic';
import { LocalStore } from '#app/platform/storage/local-store';
import { UserAddresses } from '../user/user-addresses.ts';

/** Opens the order summary or the quotation checkout. A user without an address is asked for one first. */
@Service()
export class CheckoutLauncher {
  private readonly addresses = inject(UserAddresses);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);

  /** The lines are removed from the cart when the order is placed. */
  checkOutCart(lines: readonly WithId<CartItem>[]): Promise<void> {
    return this.open(lines);
  }

  /** Orders one line, and leaves the cart as it is. The line has no id, because it is not in there. */
  buyNow(line: CartItem): Promise<void> {
    return this.open([{ ...line, id: '' }]);
  }

  private async open(lines: readonly WithId<CartItem>[]): Promise<void> {
    await this.store.set('productsInCart', lines);
    const isQuotation = lines.some(({ orderType }) => orderType === 'quotation');
    // The first address may have been saved on another device.
    if (!(await this.store.get('userDefaultAddress'))) await this.addresses.refreshCheckout();
    if (await this.store.get('userDefaultAddress')) {
      await this.navigation.navigateForward(isQuotation ? 'quotation-checkout' : 'order-summary');
    } else {
      const state = { routeFromCheckoutPage: true, ...(isQuotation && { routeFromQuotation: true }) };
      await this.navigation.navigateForward('new-address', { state });
    }
  }
}
