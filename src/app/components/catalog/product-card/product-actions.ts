import { inject, Service } from '@angular/core';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { PriceListEntry } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '#app/bus/service-bus';
import { vibrate } from '#app/platform/device/vibrate';
import { ignoreSecondTap } from '#app/platform/device/ignore-second-tap';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { CartService } from '#app/services/cart/cart.service';
import { StockRequests } from '#app/services/product/stock-requests';
import { flat, wishlistIdOf, SharedProducts } from '#app/services/shared/shared-products';
import { SharedService } from '#app/services/shared/shared.service';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { WishlistService } from '#app/services/wishlist/wishlist.service';

/** What people do with a product without opening it, the same wherever its card stands. */
@Service()
export class ProductActions {
  private readonly bus = serviceBus('product-actions');
  private readonly cart = inject(CartService);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly products = inject(SharedProducts);
  private readonly shared = inject(SharedService);
  private readonly stockRequests = inject(StockRequests);
  private readonly vendorEntrance = inject(VendorNavigation);
  private readonly wishlist = inject(WishlistService);
  /** What is on its way into the cart: a second tap must not find it there already. */
  private readonly adding = new Set<string>();

  /** Pieces, or packs of this kind. Answers the new line's id; without one, the person has been told why. */
  async add(item: ProductListItem, entry?: PriceListEntry, quantity = 1): Promise<string | undefined> {
    const key = `${item.id} ${entry?.weight}`;
    if (this.adding.has(key)) return undefined;
    this.adding.add(key);
    ignoreSecondTap(); // it would find the "+" there
    try {
      if (!(await this.shared.checkCartAvailability(item.data.inactiveByVendor))) return undefined;
      const line = createCartItem(flat(item), { quantity, entry }, this.products.buyer());
      return await this.cart.addProductToCart(line);
    } catch (error) {
      this.errors.log(error, 'product-actions:add');
      await this.shared.presentFailure();
      return undefined;
    } finally {
      this.adding.delete(key);
    }
  }

  /** 0 takes the line out. */
  changeQuantity(lineId: string, quantity: number): void {
    if (quantity > 0) return this.cart.changeQuantity(lineId, quantity);
    void this.errors.guard('product-actions:remove', () => this.cart.deleteCartProduct(lineId));
  }

  sayThatNoMoreFit(): void {
    void this.say('max_quantity_reach_msg');
  }

  /** All packs of a product. */
  async openPriceList(product: ProductListItem): Promise<void> {
    await this.modalPages.ask('pricelist-modal', { cssClass: 'auto-height', componentProps: { product } });
  }

  async toggleHeart(item: ProductListItem): Promise<void> {
    const { SHARED } = this.labels.labels;
    if (!(await this.shared.checkLoginStatus(SHARED.must_be_user_to_use_wishlisht_msg))) return;
    const id = wishlistIdOf(item);
    const isLiked = this.wishlist.productIds().includes(id);
    this.bus.publish('wishlist:heartClicked', id, isLiked ? 'in_list' : 'not_in_list');
    vibrate();
    await this.say(isLiked ? 'item_removed_from_wishlist_msg' : 'item_added_to_wishlist_msg');
  }

  /** The heart is gone with its card. */
  async removeFromWishlist(item: ProductListItem): Promise<void> {
    this.bus.publish('wishlist:deleteProduct', item.id);
    await this.say('item_removed_from_wishlist_msg');
  }

  /** When it is in stock again. */
  async notifyMe({ id, data: { ptype, parentId } }: ProductListItem): Promise<void> {
    const { SHARED } = this.labels.labels;
    if (!(await this.shared.checkLoginStatus(SHARED.must_be_user_msg))) return;
    void this.stockRequests.notifyProduct({ id, parentId: (ptype === 'child' && parentId) || '' });
    await this.say('notify_toast_msg');
  }

  /** An option has no page of its own, but a place on that of its product. */
  openProduct(item: ProductListItem): void {
    const productId = wishlistIdOf(item);
    const product = productId === item.id ? item.data : undefined; // shows at once
    void this.navigation.navigateForward('product-details', { state: { productId, product } });
  }

  openVendor({ data }: ProductListItem): void {
    void this.vendorEntrance.open(data);
  }

  /** The way to the cart stays free. */
  private say(label: keyof LabelService['labels']['SHARED']): Promise<void> {
    return this.shared.presentToast(this.labels.labels.SHARED[label], 2000, 'above-footer');
  }
}
