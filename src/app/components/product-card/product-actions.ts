import { inject, Service } from '@angular/core';
import { newLine } from '#domain/cart/new-line';
import type { PriceListEntry } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { serviceBus } from '../../bus/service-bus.ts';
import { buzz } from '../../platform/device/buzz.ts';
import { ignoreSecondTap } from '../../platform/device/ignore-second-tap.ts';
import { NavController } from '../../platform/ionic.ts';
import { LabelService } from '../../platform/labels/label.service.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { ModalPages } from '../../platform/navigation/modal-pages.ts';
import { CartService } from '../../services/cart/cart.service.ts';
import { StockRequests } from '../../services/product/stock-requests.ts';
import { flat, heartOf, SharedProducts } from '../../services/shared/shared-products.ts';
import { SharedService } from '../../services/shared/shared.service.ts';
import { VendorEntrance } from '../../services/vendor/vendor-entrance.ts';
import { WishlistService } from '../../services/wishlist/wishlist.service.ts';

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
  private readonly vendorEntrance = inject(VendorEntrance);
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
      const line = newLine(flat(item), { quantity, entry }, this.products.buyer());
      return await this.cart.addProductToCart(line);
    } catch (error) {
      this.errors.log(error, 'product-actions:add');
      await this.shared.tellFailure();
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
    const id = heartOf(item);
    const isLiked = this.wishlist.productIds().includes(id);
    this.bus.publish('wishlist:heartClicked', id, isLiked ? 'in_list' : 'not_in_list');
    buzz();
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
    const productId = heartOf(item);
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
