import { Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { packName } from '#domain/pricing/pack';
import { percentOff, withPricesFor } from '#domain/pricing/display-prices';
import { imageUrl } from '#domain/product/image';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isEntrySoldOut, isSoldOut, maxPurchasable } from '#domain/product/stock';
import { plainText } from '#domain/text/plain-text';
import { IonIcon } from '#app/platform/ionic';
import { CartService } from '#app/services/cart/cart.service';
import { PriceDisplay } from '#app/services/shared/price-display';
import { wishlistIdOf, SharedProducts } from '#app/services/shared/shared-products';
import { VendorService } from '#app/services/vendor/vendor.service';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../../ui/images/screen-width.ts';
import { PriceComponent } from '../../ui/price/price.component.ts';
import { QuantityStepperComponent } from '../../ui/quantity-stepper/quantity-stepper.component.ts';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import { ProductActions } from './product-actions.ts';

/** Where the list stands: hearts and descriptions depend on it. */
export type ListType = 'shop' | 'search' | 'wishlist';

const sections = { grid: 'CO_PRODUCT_GRID', list: 'CO_PRODUCT_LIST', slide: 'SHOP_CATEGORIES' } as const;

/**
 * One product, to be put into the cart without opening it. Cart, prices and hearts are read from the services' signals,
 * each for itself: with a thousand cards on a page, a tap on one draws no other anew.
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
    '[class]': 'kind()',
    '[class.vendor-product-inactive]': 'item().data.inactiveByVendor',
  },
})
export class ProductCardComponent {
  readonly item = input.required<ProductListItem>();
  /** A slide is narrow, and leaves out all but the picture, the price and the name. */
  readonly kind = input.required<'grid' | 'list' | 'slide'>();
  readonly listType = input<ListType>();
  /** Of a slide. The others open the product's page. */
  readonly opened = output();

  protected readonly actions = inject(ProductActions);
  private readonly cart = inject(CartService);
  private readonly display = inject(PriceDisplay);
  private readonly products = inject(SharedProducts);
  private readonly vendors = inject(VendorService);
  private readonly wishlist = inject(WishlistService);

  protected readonly section = computed(() => sections[this.kind()]);
  private readonly priced = computed(() => withPricesFor(this.item().data, this.products.buyer()));
  protected readonly data = computed(() => this.priced().product);
  protected readonly line = computed(() => this.cart.lineOf(this.item().id));
  /** Of a price list: the pack that is in the cart, otherwise the first. */
  protected readonly entry = computed(() => {
    const { isPriceList, priceList = [] } = this.data();
    if (!isPriceList) return undefined;
    return priceList.find(({ weight }) => weight === this.line()?.pack?.weight) ?? priceList[0];
  });

  protected readonly picture = computed(() => imageUrl(this.data().coverPic, screenWidth));
  protected readonly text = computed(() => {
    const entry = this.entry();
    if (entry) return packName(this.data(), entry);
    return this.listType() === 'search' ? '' : plainText(this.data().prodDesc);
  });
  protected readonly vendorName = computed(() =>
    this.vendors.vendorSettings().showVendorInfo ? this.data().vendorName : '',
  );
  protected readonly swatches = computed(() => {
    const { color, coverPic, options = [] } = this.data();
    if (!options.length) return [];
    const own = { color, coverPic: coverPic?.thumb || coverPic?.url };
    return [own, ...options.slice(0, 2)].map(({ color, coverPic }) =>
      color?.name
        ? { code: color.code, image: color.code ? '' : color.image }
        : { code: '', image: coverPic },
    );
  });
  protected readonly isLiked = computed(() => this.wishlist.productIds().includes(wishlistIdOf(this.item())));

  protected readonly showsPrices = computed(
    () => this.products.showsPrices() && this.display.showPriceBasedOnType(this.data()),
  );
  protected readonly listPrice = computed(
    () => (this.entry() ?? { price: this.data().prodPrice }).price ?? 0,
  );
  protected readonly price = computed(
    () => (this.entry() ?? this.data()).discountedPrice || this.listPrice(),
  );
  protected readonly off = computed(() => percentOff(this.price(), this.listPrice()));

  private readonly stock = computed(() =>
    this.entry() ? this.entry()!.totalQuantity : this.data().productQty,
  );
  protected readonly most = computed(() => maxPurchasable(this.data(), this.stock()));
  protected readonly left = computed(() => this.products.showQtyLeftMsg(this.stock()));
  protected readonly isSoldOut = computed(() => isSoldOut(this.data()));
  protected readonly band = computed(() => {
    if (this.data().inactiveByVendor) return 'SHARED.not_available';
    if (this.isSoldOut()) return `${this.section()}.out_of_stock`;
    if (this.left()) return 'SHARED.qty_left_msg';
    return this.priced().dealActive ? 'SHARED.limited_time_offer' : undefined;
  });
  protected readonly canBeHad = computed(() => !this.data().inactiveByVendor && !this.isSoldOut());
  protected readonly action = computed(() => {
    if (this.isSoldOut()) return 'notify';
    if (this.data().productType === 'appointment') return 'view';
    if (this.kind() === 'slide') return this.line() && !this.entry() ? 'count' : 'add';
    if (this.display.isPriceSlabsAvailable(this.data())) return 'view';
    return this.line() && !this.isEntrySoldOut() ? 'count' : 'add';
  });
  private readonly isEntrySoldOut = computed(
    () => !!this.entry() && isEntrySoldOut(this.data(), this.entry()!),
  );

  protected open(): void {
    if (this.kind() === 'slide') this.opened.emit();
    else this.actions.openProduct(this.item());
  }

  protected add(): void {
    const isChoice = this.entry() && (this.kind() === 'slide' || this.isEntrySoldOut());
    void (isChoice ? this.actions.openPriceList(this.item()) : this.actions.add(this.item(), this.entry()));
  }
}
