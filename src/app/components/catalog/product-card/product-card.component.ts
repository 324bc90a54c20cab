import { Component, computed, inject, input, output } from '@angular/core';
import { packName } from '#domain/pricing/pack';
import { percentOff, withUserPrices } from '#domain/pricing/display-prices';
import { imageUrl } from '#domain/product/image';
import { isOrderable, orderablePacks } from '#domain/product/listing';
import { activeOptions } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isEntrySoldOut, isSoldOut, maxPurchasable, stockOf } from '#domain/product/stock';
import { plainText } from '#domain/text/plain-text';
import { IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { CartService } from '#app/services/cart/cart.service';
import { PriceDisplay } from '#app/services/shared/price-display';
import { toWishlistId, SharedProducts } from '#app/services/shared/shared-products';
import { VendorService } from '#app/services/vendor/vendor.service';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../../ui/images/screen-width.ts';
import { PriceComponent } from '../../ui/price/price.component.ts';
import { QuantityStepperComponent } from '../../ui/quantity-stepper/quantity-stepper.component.ts';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import { ProductActions } from './product-actions.ts';

/** The page that shows the list. Determines the wishlist button and whether descriptions are shown. */
export type ListType = 'shop' | 'search' | 'wishlist';

const LABEL_SECTIONS = {
  grid: 'CO_PRODUCT_GRID',
  list: 'CO_PRODUCT_LIST',
  slide: 'SHOP_CATEGORIES',
} as const;

interface ImageLabel {
  key: LabelKey | 'SHARED.qty_left_msg';
  isDeal?: true;
}

/**
 * A product card with add-to-cart controls. Each card reads cart, prices and wishlist from the services' signals,
 * so a tap re-renders only that card, even with a thousand on the page.
 */
@Component({
  selector: 'app-product-card',
  imports: [
    ImagePreloaderDirective,
    IonIcon,
    PriceComponent,
    QuantityStepperComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './product-card.component.html',
  styleUrl: './product-card.component.css',
  host: {
    class: 'card',
    '[class]': 'kind()',
    '[class.vendor-product-inactive]': '!isOrderable()',
  },
})
export class ProductCardComponent {
  readonly item = input.required<ProductListItem>();
  /** A carousel slide is narrow and shows only the image, price and name. */
  readonly kind = input.required<'grid' | 'list' | 'slide'>();
  readonly listType = input<ListType>();
  /** Emitted when a slide is tapped. Grid and list cards open the product page themselves. */
  readonly opened = output();

  protected readonly actions = inject(ProductActions);
  protected readonly cart = inject(CartService);
  private readonly priceDisplay = inject(PriceDisplay);
  private readonly products = inject(SharedProducts);
  private readonly vendors = inject(VendorService);
  private readonly wishlist = inject(WishlistService);

  protected readonly labelSection = computed(() => LABEL_SECTIONS[this.kind()]);
  private readonly priced = computed(() => withUserPrices(this.item().data, this.products.pricingContext()));
  protected readonly data = computed(() => this.priced().product);
  /**
   * An appointment is booked instead of bought, so its card has no cart, stock or wishlist controls. Only on the
   * wishlist it can be removed, because the product page can add it.
   */
  protected readonly isAppointment = computed(() => this.data().productType === 'appointment');
  protected readonly cartItem = computed(() => this.cart.findItem(this.item().id));
  /** For products with a price list: the pack that is in the cart, or else the first pack. */
  protected readonly entry = computed(() => {
    const packs = orderablePacks(this.data());
    return packs.find(({ weight }) => weight === this.cartItem()?.pack?.weight) ?? packs[0];
  });

  protected readonly imageSrc = computed(() => imageUrl(this.data().coverPic, screenWidth));
  protected readonly subtitle = computed(() => {
    const entry = this.entry();
    if (entry) return packName(this.data(), entry);
    return this.listType() === 'search' && !this.isAppointment() ? '' : plainText(this.data().prodDesc);
  });
  protected readonly vendorName = computed(() =>
    this.vendors.vendorSettings()?.showVendorInfo ? this.data().vendorName : '',
  );
  protected readonly options = computed(() => activeOptions(this.data()));
  protected readonly swatches = computed(() => {
    const { color, coverPic } = this.data();
    const options = this.options();
    if (!options.length) return [];
    const current = { color, coverPic: coverPic?.thumb || coverPic?.url };
    return [current, ...options.slice(0, 2)].map(({ color, coverPic }) =>
      color?.name
        ? { code: color.code, image: color.code ? '' : color.image }
        : { code: '', image: coverPic },
    );
  });
  protected readonly isInWishlist = computed(
    () => !!this.wishlist.productIds()?.includes(toWishlistId(this.item())),
  );

  protected readonly showsPrices = computed(
    () => this.products.showsPrices() && this.priceDisplay.showPriceBasedOnType(this.data()),
  );
  private readonly prices = computed(() => {
    const { isPriceList, prodPrice: price, discountedPrice } = this.data();
    return isPriceList ? this.entry() : { price, discountedPrice };
  });
  protected readonly listPrice = computed(() => this.prices()?.price);
  protected readonly price = computed(() => this.prices()?.discountedPrice ?? this.listPrice());
  protected readonly discountPercent = computed(() => percentOff(this.price(), this.listPrice()));

  private readonly stock = computed(() => stockOf(this.data(), this.entry()));
  protected readonly maxQuantity = computed(() => maxPurchasable(this.data(), this.stock()));
  protected readonly lowStockCount = computed(() => this.products.showQtyLeftMsg(this.stock()));
  /** False on a wishlist for a product that the shop has hidden meanwhile. */
  protected readonly isOrderable = computed(() => isOrderable(this.data()));
  protected readonly isSoldOut = computed(() => isSoldOut(this.data()));
  protected readonly imageLabel = computed((): ImageLabel | undefined => {
    if (!this.isOrderable()) return { key: 'SHARED.not_available' };
    if (this.isAppointment()) return undefined;
    if (this.isSoldOut()) return { key: `${this.labelSection()}.out_of_stock` };
    if (this.lowStockCount()) return { key: 'SHARED.qty_left_msg' };
    return this.priced().dealActive ? { key: 'SHARED.limited_time_offer', isDeal: true } : undefined;
  });
  protected readonly isAvailable = computed(() => this.isOrderable() && !this.isSoldOut());
  protected readonly action = computed(() => {
    if (this.isAppointment()) return 'book';
    if (this.isSoldOut()) return 'notify';
    if (this.kind() === 'slide') return this.cartItem() && !this.entry() ? 'count' : 'add';
    if (this.priceDisplay.isPriceSlabsAvailable(this.data())) return 'view';
    return this.cartItem() && !this.isEntrySoldOut() ? 'count' : 'add';
  });
  private readonly isEntrySoldOut = computed(
    () => !!this.entry() && isEntrySoldOut(this.data(), this.entry()!),
  );

  protected open(): void {
    if (this.kind() === 'slide') this.opened.emit();
    else this.actions.openProduct(this.item());
  }

  protected async add(): Promise<void> {
    const mustChoosePack = this.entry() && (this.kind() === 'slide' || this.isEntrySoldOut());
    if (mustChoosePack) return this.actions.openPriceList(this.item());
    // Once the cart has loaded, the card may show a quantity in place of the button.
    if (this.cart.isLoading() && (await this.cart.ensureLoaded()) && this.cartItem()) return;
    await this.actions.add(this.item(), this.entry());
  }
}
