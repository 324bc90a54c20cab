import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { unitsPerEntry } from '#domain/pricing/pack';
import { unitPrice } from '#domain/pricing/unit-price';
import { activeDeal, timeLeft } from '#domain/product/deal';
import { isOnSale, isOrderable, lacksPrice } from '#domain/product/listing';
import type { OptionSummary, Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isEntrySoldOut, isSoldOut, maxPurchasable, stockOf } from '#domain/product/stock';
import { withOrderType } from '#domain/settings/shop-offer';
import { activePageBus } from '#app/bus/screen-bus';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ProductViews } from '#app/services/product/product-views';
import { PriceDisplay } from '#app/services/shared/price-display';
import { toWishlistId, SharedProducts } from '#app/services/shared/shared-products';
import { createPackSelection } from './pack-selection.ts';

/** The displayed product and the user's selections, shared by all components of the product page. */
@Injectable()
export class ProductDetailsState {
  readonly productId = signal('');
  /** The base product. */
  readonly product = signal<Product | undefined>(undefined);
  /** Id of the selected option (the same product in another color); empty for the base product. */
  readonly oid = signal('');
  private readonly shownItem = signal<ProductListItem | undefined>(undefined);
  /** The item that is displayed and bought: the base product or one of its options, which is off sale if the product is. */
  readonly item = computed(() => {
    const [item, product] = [this.shownItem(), this.product()];
    const isOffSale = product && !isOnSale(product);
    return item && isOffSale ? { ...item, data: { ...item.data, status: false } } : item;
  });
  readonly isMissing = signal(false);
  readonly isChanging = computed(() => !!this.item() && this.item()!.id !== (this.oid() || this.productId()));

  readonly data = computed(() => this.item() && withOrderType(this.item()!.data, this.config.environment));
  readonly packs = createPackSelection(this.data);
  readonly pack = this.packs.pack;

  private readonly bus = activePageBus('product-details-page');
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly display = inject(PriceDisplay);
  private readonly labels = inject(LabelService);
  private readonly products = inject(SharedProducts);
  private readonly views = inject(ProductViews);

  /** Quantity in stock, as a numeric string. */
  readonly stock = computed(() => stockOf(this.data() ?? {}, this.pack()));
  readonly maxQuantity = computed(() => maxPurchasable(this.data() ?? {}, this.stock()));
  /** Reduced when another pack has fewer left. */
  readonly quantity = linkedSignal<number, number>({
    source: this.maxQuantity,
    computation: (max, previous) => Math.max(1, Math.min(previous?.value ?? 1, max)),
  });
  readonly isSoldOut = computed(() => !!this.data() && isSoldOut(this.data()!));
  readonly isPackSoldOut = computed(
    () => this.isSoldOut() || (!!this.pack() && isEntrySoldOut(this.data()!, this.pack()!)),
  );
  /** What the customer can do with the product, if anything. */
  readonly offer = computed(() => {
    const product = this.data();
    if (!product) return undefined;
    if (product.productType === 'appointment') return 'book';
    if (!this.products.showsPrices() || !isOrderable(product)) return undefined;
    return this.isSoldOut() ? 'notify' : 'buy';
  });
  /**
   * Unit price: per item, per pack, or per piece for packs that are sold by the piece. Undefined if there is none for the
   * quantity.
   */
  readonly price = computed(() => {
    const product = this.data();
    const pack = this.pack();
    const choice = { quantity: this.quantity(), entry: pack };
    if (!product || lacksPrice(product, choice)) return undefined;
    const { price, mrpPrice = price } = unitPrice(product, choice, this.products.pricingContext());
    const pieces = pack ? unitsPerEntry(product, pack) : 1;
    return { now: price / pieces, list: mrpPrice / pieces };
  });
  /** The same, if the user may see it. */
  readonly shownPrice = computed(() =>
    this.products.showsPrices() && this.display.showPriceBasedOnType(this.data() ?? {})
      ? this.price()
      : undefined,
  );

  private readonly now = linkedSignal(() => this.clock.now());
  private countdownTimer: ReturnType<typeof setInterval> | undefined;
  /** Time until the deal ends, such as "03h 12m 40s". Empty if there is no deal. */
  readonly dealTime = computed(() => {
    const at = this.now();
    const deal = activeDeal(this.data()?.deal, { ...this.products.pricingContext(), at });
    return deal ? this.labels.get('TIME.countdown', timeLeft(deal.endsAt, at)) : '';
  });

  /** Called on every visit, including back navigation. Resets to the base product and reloads it. */
  enter(productId = this.productId(), cachedProduct?: Product): void {
    this.bus.on('product:publishgetProductWithId', (product, id) => this.handleProduct(product, id));
    this.bus.on('product-options:publishOptionData', (option, options, id) =>
      this.handleOption(option, options, id),
    );
    this.bus.onFailure('product-options:getOptionData', () => this.revertToBaseProduct());
    void this.products.refreshPricingContext();
    this.open(productId, cachedProduct);
    clearInterval(this.countdownTimer);
    this.countdownTimer = setInterval(() => this.now.set(this.clock.now()), 1000);
  }

  leave(): void {
    clearInterval(this.countdownTimer); // Ionic does not destroy a covered page
  }

  open(productId: string, cachedProduct?: Product): void {
    if (productId !== this.productId()) {
      this.productId.set(productId);
      this.product.set(cachedProduct);
      this.shownItem.set(undefined);
      this.isMissing.set(false);
      this.quantity.set(1);
      this.packs.reset();
    }
    this.oid.set('');
    this.showBaseProduct();
    if (!productId) return this.isMissing.set(true);
    this.loadProduct();
    void this.views.saveAnalytics(productId);
  }

  /** Opens a list item, showing the list's data while the product loads. */
  openItem(item: ProductListItem): void {
    const productId = toWishlistId(item);
    const isOption = productId !== item.id;
    this.open(productId, isOption ? undefined : item.data);
    if (isOption) this.chooseOption(item.id);
  }

  loadProduct(): void {
    this.bus.publish('product:getProductWithId', this.productId());
  }

  /** Selects an option, or the base product if `oid` is empty. */
  chooseOption(oid: string): void {
    if (oid === this.oid()) return;
    this.oid.set(oid);
    this.quantity.set(1);
    if (oid) this.bus.publish('product-options:getOptionData', this.productId(), oid);
    else this.showBaseProduct();
  }

  private handleProduct(product: Product | undefined, productId: string): void {
    if (productId !== this.productId()) return; // late response: the user has opened another product
    this.product.set(product);
    this.isMissing.set(!product);
    if (!this.oid()) this.showBaseProduct();
  }

  private handleOption(option: Product | undefined, options: readonly OptionSummary[], oid: string): void {
    if (oid !== this.oid()) return;
    if (!option || option.status === false)
      return this.revertToBaseProduct(this.labels.labels.PRODUCT_DETAILS.no_product_available);
    this.product.update(product => product && { ...product, options });
    this.shownItem.set({ id: oid, data: { ...option, ptype: 'child', parentId: this.productId() } });
  }

  private revertToBaseProduct(message = this.labels.labels.SHARED.some_issue_msg): void {
    this.chooseOption('');
    void this.dialogs.presentToast(message, 2000, 'above-footer');
  }

  private showBaseProduct(): void {
    const product = this.product();
    this.shownItem.set(product && { id: this.productId(), data: product });
  }
}
