import { inject, Service } from '@angular/core';
import { buildBookingOffer } from '#domain/appointment/booking-offer';
import { createCartItem } from '#domain/cart/create-cart-item';
import { withUserPrices } from '#domain/pricing/display-prices';
import type { PriceListEntry, Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { vibrate } from '#app/platform/device/vibrate';
import { ignoreSecondTap } from '#app/platform/device/ignore-second-tap';
import { keepFocusIn } from '#app/platform/device/keep-focus';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartService } from '#app/services/cart/cart.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { RegionChoice } from '#app/services/multi-region/region-choice';
import { StockRequests } from '#app/services/product/stock-requests';
import { flattenListItem, toWishlistId, SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { WishlistService } from '#app/services/wishlist/wishlist.service';

type SharedLabel = keyof LabelService['labels']['SHARED'];

/** The actions of a product card (cart, booking, wishlist, stock notification), shared by all product lists. */
@Service()
export class ProductActions {
  private readonly bus = inject(Bus);
  private readonly cart = inject(CartService);
  private readonly errors = inject(ErrorLog);
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly products = inject(SharedProducts);
  private readonly region = inject(RegionChoice);
  private readonly shopStatus = inject(ShopStatus);
  private readonly signInGate = inject(SignInGate);
  private readonly stockRequests = inject(StockRequests);
  private readonly vendorNavigation = inject(VendorNavigation);
  private readonly wishlist = inject(WishlistService);
  /** Products currently being added, so that a double tap does not add one twice. */
  private readonly adding = new Set<string>();

  /** Adds units or packs and returns the cart item's id, or undefined after showing the user why it failed. */
  async add(item: ProductListItem, entry?: PriceListEntry, quantity = 1): Promise<string | undefined> {
    const key = `${item.id} ${entry?.weight ?? ''}`;
    if (this.adding.has(key)) return undefined;
    this.adding.add(key);
    ignoreSecondTap(); // a double tap would hit the "+" that replaces the button
    keepFocusIn(document.activeElement?.parentElement);
    try {
      if (!(await this.canBuy(item.data))) return undefined;
      const cartItem = createCartItem(
        flattenListItem(item),
        { quantity, entry },
        this.products.pricingContext(),
      );
      return await this.cart.addProductToCart(cartItem);
    } catch (error) {
      this.errors.log(error, 'product-actions:add');
      await this.dialogs.presentFailure();
      return undefined;
    } finally {
      this.adding.delete(key);
    }
  }

  /**
   * Returns whether the user can buy, and the product if given. A guest who signs in goes on, with the prices and the cart
   * of their account.
   */
  async canBuy(product?: Product): Promise<boolean> {
    const isGuest = !(await this.signInGate.getStorageUid());
    if (!(await this.signInGate.checkCartAvailability(product))) return false;
    if (isGuest) await Promise.all([this.products.refreshPricingContext(), this.cart.ensureLoaded()]);
    await this.region.ensureChosen();
    return true;
  }

  /** A quantity of 0 removes the cart item. */
  changeQuantity(cartItemId: string, quantity: number): void {
    if (quantity > 0) return this.cart.changeQuantity(cartItemId, quantity);
    ignoreSecondTap(); // a double tap would hit the "Add to cart" that replaces the stepper
    keepFocusIn(document.activeElement?.closest('app-quantity-stepper')?.parentElement);
    void this.errors.guard('product-actions:remove', () => this.cart.deleteCartProduct(cartItemId));
  }

  showMaxQuantityToast(): void {
    void this.showToast('max_quantity_reach_msg');
  }

  /** Opens the modal that lists all packs of a product. */
  async openPriceList(product: ProductListItem): Promise<void> {
    await this.modalPages.open('pricelist-modal', { cssClass: 'auto-height', componentProps: { product } });
  }

  /** Opens the booking modal for an appointment product or one of its variants. Returns whether a slot was booked. */
  async bookAppointment({ id, data }: ProductListItem, variant?: string): Promise<boolean> {
    if (!(await this.signInGate.checkLoginStatus(this.labels.labels.SHARED.must_be_user_msg))) return false;
    if (!(await this.shopStatus.checkIsOpen())) return false;
    await this.products.refreshPricingContext(); // a guest may have signed in
    const { product } = withUserPrices(data, this.products.pricingContext());
    const entry = product.priceList?.find(({ weight }) => weight === variant);
    const { item, maxDays, schedules } = buildBookingOffer(id, product, entry);
    const result: { booked: boolean } | undefined = await this.modalPages.open('appointment-schedules', {
      componentProps: { item, maxDays, schedules },
    });
    return !!result?.booked;
  }

  async toggleWishlist(item: ProductListItem): Promise<void> {
    const { SHARED } = this.labels.labels;
    const id = toWishlistId(item);
    const isKnown = !!this.wishlist.productIds();
    if (!(await this.signInGate.checkLoginStatus(SHARED.must_be_user_to_use_wishlisht_msg))) return;
    if (!isKnown && !this.isOffline())
      await this.errors.guard('product-actions:getWishlist', () => this.wishlist.getWishlist());
    const isInWishlist = !!this.wishlist.productIds()?.includes(id);
    if (!isKnown && isInWishlist) return; // the heart was empty, so the customer wanted to add it
    const [message, state] = isInWishlist
      ? (['item_removed_from_wishlist_msg', 'in_list'] as const)
      : (['item_added_to_wishlist_msg', 'not_in_list'] as const);
    vibrate();
    await this.changeWishlist(message, 'wishlist:heartClicked', id, state);
  }

  /** Used on the wishlist page, where the card disappears as well. */
  removeFromWishlist({ id }: ProductListItem): Promise<void> {
    return this.changeWishlist('item_removed_from_wishlist_msg', 'wishlist:deleteProduct', id);
  }

  /** Requests a notification for when the product is back in stock. */
  async notifyMe({ id, data: { ptype, parentId } }: ProductListItem): Promise<void> {
    const { SHARED } = this.labels.labels;
    if (!(await this.signInGate.checkLoginStatus(SHARED.must_be_user_msg))) return;
    const product = { id, parentId: (ptype === 'child' && parentId) || '' };
    const isSaved = !this.isOffline() && (await this.stockRequests.notifyProduct(product));
    await (isSaved ? this.showToast('notify_toast_msg') : this.showFailureToast());
  }

  /** Opens the details page. A product option opens its parent product, with the option selected. */
  openProduct(item: ProductListItem): void {
    const productId = toWishlistId(item);
    // The list's copy of the product lets the page render before it has loaded.
    const shown = productId === item.id ? { product: item.data } : { optionId: item.id };
    void this.navigation.navigateForward('product-details', { state: { productId, ...shown } });
  }

  openVendor({ data }: ProductListItem): void {
    void this.vendorNavigation.open(data);
  }

  private async changeWishlist<T extends Topic>(
    success: SharedLabel,
    topic: T,
    ...args: Topics[T]
  ): Promise<void> {
    const isSaved = !this.isOffline() && (await this.bus.request(topic, ...args)).succeeded;
    await (isSaved ? this.showToast(success) : this.showFailureToast());
  }

  private showFailureToast(): Promise<void> {
    return this.showToast(this.isOffline() ? 'offline' : 'some_issue_msg');
  }

  /** Shows a toast above the footer, so that it does not cover the cart button. */
  private showToast(label: SharedLabel): Promise<void> {
    return this.dialogs.presentToast(this.labels.labels.SHARED[label], 2000, 'above-footer');
  }
}
