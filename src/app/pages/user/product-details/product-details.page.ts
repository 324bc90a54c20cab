import {
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import {
  IonButton,
  IonContent,
  IonIcon,
  IonProgressBar,
  IonSkeletonText,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedSection } from '#domain/page/resolved-section';
import { percentOff } from '#domain/pricing/display-prices';
import type { Product } from '#domain/product/product';
import { listItem, type ProductListItem } from '#domain/product/product-list-item';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import { screenBus } from '#app/bus/screen-bus';
import { CartButtonComponent } from '#app/components/cart/cart-button/cart-button.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { FeatureProductsComponent } from '#app/components/catalog/feature-products/feature-products.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { ProductActions } from '#app/components/catalog/product-card/product-actions';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { SlideComponent, SlidesComponent } from '#app/components/ui/slides/slides.component';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { WidgetsComponent } from '#app/components/widgets/widgets.component';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { navigationStates } from '#app/platform/navigation/navigation-state';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { ProductService } from '#app/services/product/product.service';
import { wishlistIdOf, SharedProducts } from '#app/services/shared/shared-products';
import { VendorNavigation } from '#app/services/vendor/vendor-navigation';
import { VendorService } from '#app/services/vendor/vendor.service';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { WishlistService } from '#app/services/wishlist/wishlist.service';
import { OptionSwatchesComponent } from './option-swatches.component.ts';
import { ProductRatingsComponent } from './product-ratings.component.ts';
import { ProductSharing } from './product-sharing.ts';
import { PurchaseBoxComponent } from './purchase-box.component.ts';
import { PurchaseFooterComponent } from './purchase-footer.component.ts';
import { ProductDetailsState } from './product-details.state.ts';
import { SubscriptionOfferComponent } from './subscription-offer.component.ts';

/** What the screen hands over from which somebody comes. */
interface Visit {
  productId: string;
  /** As a list knows it: shown until the shop has answered. */
  product?: Product;
  /** The colour of the product itself. */
  defaultColor?: Partial<ColorSwatch>;
}

/** Milliseconds. */
const scrollTime = 500;

/** One product, and everything that helps to decide on it. */
@Component({
  selector: 'app-product-details',
  imports: [
    CartButtonComponent,
    EmptyStateComponent,
    FeatureProductsComponent,
    ImagePreloaderDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonProgressBar,
    IonSkeletonText,
    OptionSwatchesComponent,
    PageHeaderComponent,
    ProductRatingsComponent,
    PurchaseBoxComponent,
    PurchaseFooterComponent,
    SafeHtmlPipe,
    SearchButtonComponent,
    SlideComponent,
    SlidesComponent,
    StatusChipComponent,
    SubscriptionOfferComponent,
    TranslatePipe,
    LoadingStateComponent,
    WidgetsComponent,
  ],
  providers: [ProductDetailsState],
  templateUrl: './product-details.page.html',
  styleUrl: './product-details.page.css',
})
export default class ProductDetailsPage {
  protected readonly actions = inject(ProductActions);
  protected readonly environment = inject(ConfigService).environment;
  protected readonly products = inject(SharedProducts);
  protected readonly shown = inject(ProductDetailsState);
  private readonly bus = screenBus('product-details-page');
  private readonly content = viewChild.required(IonContent);
  private readonly entryState = navigationStates<Visit>();
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly productService = inject(ProductService);
  private readonly sharing = inject(ProductSharing);
  private readonly vendorEntrance = inject(VendorNavigation);
  private readonly vendors = inject(VendorService);
  private readonly widgets = inject(WidgetsService);
  private readonly wishlist = inject(WishlistService);

  protected readonly defaultColor = signal<Partial<ColorSwatch> | undefined>(undefined);
  protected readonly images = computed(() => {
    const ofPack = this.shown.pack()?.images ?? [];
    return ofPack.length ? ofPack : (this.shown.data()?.images ?? []);
  });
  protected readonly imageIndex = linkedSignal({ source: () => this.images()[0]?.url, computation: () => 0 });
  protected readonly off = computed(() => percentOff(this.shown.price().now, this.shown.price().list));
  protected readonly isLiked = computed(
    () => !!this.shown.item() && this.wishlist.productIds().includes(wishlistIdOf(this.shown.item()!)),
  );

  private readonly vendorId = computed(() => {
    const isShown = this.vendors.vendorSettings().showVendorInfo;
    return (isShown && this.shown.product()?.vendorId) || undefined;
  });
  private readonly vendor = asyncComputed(
    () => this.vendorId() && this.vendors.getVendorData(this.vendorId()!),
  );
  /** The product names its vendor too, so that nothing moves when the record comes. */
  protected readonly vendorName = computed(() => {
    const vendor = this.vendor();
    if (!this.vendorId() || vendor?.active === false) return undefined;
    return vendor?.name ?? this.shown.product()?.vendorName;
  });

  /** Of a product that the shop has found. It may change while its page is open, and needs these only once. */
  private readonly foundId = computed(() => this.shown.product() && this.shown.productId());
  protected readonly sections = asyncComputed(() => this.foundId() && this.readSections(this.foundId()!));
  protected readonly similar = asyncComputed(() => this.foundId() && this.readSimilar(this.foundId()!));

  constructor() {
    let last = '';
    effect(() => {
      const id = this.shown.item()?.id;
      if (id && last && id !== last) void this.content().scrollToTop(scrollTime);
      last = id ?? last;
    });
  }

  ionViewWillEnter(): void {
    const { productId, product, defaultColor } = this.entryState() ?? {};
    if (defaultColor) this.defaultColor.set(defaultColor);
    this.shown.enter(productId, product);
    this.bus.publish('admin-settings:getSubscribedStoreInfo'); // the shop may close while somebody decides
    // The home tab has learnt them, unless the app began with this page.
    if (!this.vendors.vendorSettings().isMultiVendorAvailable) void this.vendors.getMultiVendorSettings();
  }

  ionViewWillLeave(): void {
    this.shown.leave();
  }

  /** Its page is this one, and the router leads nowhere from a page to itself. */
  protected onClickProduct(item: ProductListItem): void {
    this.shown.openItem(item);
    // Where the phone's own back key and a reload lead.
    history.replaceState({ ...history.state, productId: this.shown.productId(), product: undefined }, '');
  }

  protected share(): void {
    const { data, hasPrice, price } = this.shown;
    void this.sharing.share(data()!, hasPrice() ? price().now : undefined);
  }

  protected imageZoom(index: number): void {
    void this.modalPages.ask('image-modal', {
      cssClass: 'photo-modal-class',
      componentProps: { imgs: this.images(), index },
    });
  }

  protected onClickVendor(): void {
    const vendor = { vendorId: this.vendorId(), vendorName: this.vendorName() };
    void this.vendorEntrance.open(vendor, !!this.vendor()?.sections?.length);
  }

  protected startShopping(): void {
    void this.navigation.navigateRoot('tabs');
  }

  private async readSections(productId: string): Promise<readonly ResolvedSection[]> {
    return this.widgets.fillSections(await this.productService.getDescriptionSections(productId));
  }

  private async readSimilar(productId: string): Promise<readonly ProductListItem[]> {
    const product = untracked(this.shown.product)!;
    return (await this.productService.getSimilarProducts(product, productId)).map(listItem);
  }
}
