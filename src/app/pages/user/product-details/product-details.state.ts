import { computed, inject, Injectable, signal } from '@angular/core';
import { unitsIn } from '#domain/pricing/pack';
import { unitPrice } from '#domain/pricing/unit-price';
import { activeDeal, timeLeft } from '#domain/product/deal';
import type { OptionSummary, Product } from '#domain/product/product';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isEntrySoldOut, isSoldOut } from '#domain/product/stock';
import { activePageBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ProductViews } from '#app/services/product/product-views';
import { PriceDisplay } from '#app/services/shared/price-display';
import { wishlistIdOf, SharedProducts } from '#app/services/shared/shared-products';
import { SharedService } from '#app/services/shared/shared.service';
import { packChoice } from './pack-choice.ts';

/** What a product's page shows, and what of it the person wants. All parts of the page read it here. */
@Injectable()
export class ProductDetailsState {
  readonly productId = signal('');
  /** On whose page all this stands. */
  readonly product = signal<Product | undefined>(undefined);
  /** The chosen option, the same thing in another colour. Empty: the product itself. */
  readonly oid = signal('');
  /** What people see and buy: the product or one of its options. */
  readonly item = signal<ProductListItem | undefined>(undefined);
  readonly isMissing = signal(false);
  readonly isChanging = computed(() => !!this.item() && this.item()!.id !== (this.oid() || this.productId()));

  readonly data = computed(() => this.item()?.data);
  readonly packs = packChoice(this.data);
  readonly pack = this.packs.pack;
  readonly quantity = signal(1);

  private readonly bus = activePageBus('product-details-page');
  private readonly display = inject(PriceDisplay);
  private readonly labels = inject(LabelService);
  private readonly products = inject(SharedProducts);
  private readonly shared = inject(SharedService);
  private readonly views = inject(ProductViews);

  /** Digits. */
  readonly stock = computed(() =>
    this.data()?.isPriceList ? this.pack()?.totalQuantity : this.data()?.productQty,
  );
  readonly isSoldOut = computed(() => !!this.data() && isSoldOut(this.data()!));
  readonly isPackSoldOut = computed(
    () => this.isSoldOut() || (!!this.pack() && isEntrySoldOut(this.data()!, this.pack()!)),
  );
  readonly hasPrice = computed(
    () => !!this.products.showsPrices() && !!this.data() && this.display.showPriceBasedOnType(this.data()!),
  );
  /** Of one: a piece, a pack, or a piece of the pack where those are sold by the piece. */
  readonly price = computed(() => {
    const product = this.data();
    if (!product) return { now: 0, list: 0 };
    const pack = this.pack();
    const choice = { quantity: this.quantity(), entry: pack };
    const { price, mrpPrice = price } = unitPrice(product, choice, this.products.buyer());
    const pieces = pack ? unitsIn(product, pack) : 1;
    return { now: price / pieces, list: mrpPrice / pieces };
  });

  private readonly now = signal(new Date());
  private clock: ReturnType<typeof setInterval> | undefined;
  /** "03h 12m 40s" until the deal ends, and empty without one. */
  readonly dealTime = computed(() => {
    const at = this.now();
    const deal = activeDeal(this.data()?.deal, { ...this.products.buyer(), at });
    if (!deal) return '';
    const [hours = '', minutes, seconds] = timeLeft(deal.endsAt, at).split(':');
    return `${hours.padStart(2, '0')}h ${minutes}m ${seconds}s`;
  });

  /** Also on the way back to the page: it begins with the product itself, as the shop has it now. */
  enter(productId = this.productId(), known?: Product): void {
    this.bus.on('product:publishgetProductWithId', (product, id) => this.takeProduct(product, id));
    this.bus.on('product-options:publishOptionData', (option, options, id) =>
      this.takeOption(option, options, id),
    );
    this.bus.onFailure('product-options:getOptionData', () => this.stayWithProduct());
    void this.products.lookAgain();
    this.open(productId, known);
    clearInterval(this.clock);
    this.clock = setInterval(() => this.now.set(new Date()), 1000);
  }

  leave(): void {
    clearInterval(this.clock); // a covered page lives on
  }

  open(productId: string, known?: Product): void {
    if (productId !== this.productId()) {
      this.productId.set(productId);
      this.product.set(known);
      this.item.set(undefined);
      this.isMissing.set(false);
      this.quantity.set(1);
    }
    this.oid.set('');
    this.showItself();
    if (!productId) return this.isMissing.set(true); // somebody has typed the page's address
    this.ask();
    void this.views.saveAnalytics(productId);
  }

  /** From a list, which knows much of it already. */
  openItem(item: ProductListItem): void {
    const productId = wishlistIdOf(item);
    const isOption = productId !== item.id;
    this.open(productId, isOption ? undefined : item.data);
    if (isOption) this.chooseOption(item.id);
  }

  ask(): void {
    this.bus.publish('product:getProductWithId', this.productId());
  }

  /** Empty: the product itself. */
  chooseOption(oid: string): void {
    if (oid === this.oid()) return;
    this.oid.set(oid);
    this.quantity.set(1);
    if (oid) this.bus.publish('product-options:getOptionData', this.productId(), oid);
    else this.showItself();
  }

  private takeProduct(product: Product | undefined, productId: string): void {
    if (productId !== this.productId()) return; // the person has gone on to another one
    this.product.set(product);
    this.isMissing.set(!product);
    if (!this.oid()) this.showItself();
  }

  private takeOption(option: Product | undefined, options: readonly OptionSummary[], oid: string): void {
    if (oid !== this.oid()) return;
    if (!option) return this.stayWithProduct(this.labels.labels.PRODUCT_DETAILS.no_product_available);
    this.product.update(product => product && { ...product, options });
    this.show({ id: oid, data: { ...option, ptype: 'child', parentId: this.productId() } });
  }

  private stayWithProduct(why = this.labels.labels.SHARED.some_issue_msg): void {
    this.chooseOption('');
    void this.shared.presentToast(why, 2000, 'above-footer');
  }

  private showItself(): void {
    const product = this.product();
    this.show(product && { id: this.productId(), data: product });
  }

  private show(item: ProductListItem | undefined): void {
    if (item?.id !== this.item()?.id) this.packs.startAnew();
    this.item.set(item);
  }
}
