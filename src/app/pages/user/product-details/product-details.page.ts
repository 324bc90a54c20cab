import {
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  resource,
  signal,
  viewChild,
  type ResourceRef,
} from '@angular/core';
import { keepShownSections, type ShownSections } from '#domain/page/resolved-section';
import { percentOff } from '#domain/pricing/display-prices';
import { isOrderable } from '#domain/product/listing';
import { activeOptions } from '#domain/product/product';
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
import { SlideComponent, SlidesComponent, withLoopCopies } from '#app/components/ui/slides/slides.component';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { WidgetsComponent } from '#app/components/widgets/widgets.component';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonIcon, IonSkeletonText } from '#app/platform/ionic';
import { IonProgressBar } from '#app/platform/ionic-lazy';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationStateReader, routeRecordId } from '#app/platform/navigation/navigation-state';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { ProductService } from '#app/services/product/product.service';
import { toWishlistId, SharedProducts } from '#app/services/shared/shared-products';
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

const SCROLL_DURATION_MS = 500;

/** Product page: images, price, options, description, ratings and similar products. */
@Component({
  selector: 'app-product-details',
  host: { class: 'wide-page' },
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
    LocalNumberPipe,
    OptionSwatchesComponent,
    PageHeaderComponent,
    ProductRatingsComponent,
    PurchaseBoxComponent,
    PurchaseFooterComponent,
    RichLabelComponent,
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
  protected readonly isOrderable = isOrderable;
  protected readonly actions = inject(ProductActions);
  protected readonly environment = inject(ConfigService).environment;
  protected readonly products = inject(SharedProducts);
  protected readonly state = inject(ProductDetailsState);
  private readonly bus = screenBus('product-details-page');
  private readonly content = viewChild.required(IonContent);
  private readonly entryState = navigationStateReader<'product-details'>();
  private readonly modalPages = inject(ModalPages);
  private readonly productService = inject(ProductService);
  private readonly routeProductId = routeRecordId();
  private readonly sharing = inject(ProductSharing);
  private readonly vendorNavigation = inject(VendorNavigation);
  private readonly vendors = inject(VendorService);
  private readonly widgets = inject(WidgetsService);
  private readonly wishlist = inject(WishlistService);

  protected readonly defaultColor = signal<Partial<ColorSwatch> | undefined>(undefined);
  protected readonly images = computed(() => {
    const packImages = this.state.pack()?.images ?? [];
    return packImages.length ? packImages : (this.state.data()?.images ?? []);
  });
  protected readonly slides = computed(() => withLoopCopies(this.images()));
  protected readonly hasOptions = computed(() => activeOptions(this.state.product() ?? {}).length > 0);
  protected readonly imageIndex = linkedSignal({ source: () => this.images()[0]?.url, computation: () => 0 });
  protected readonly discountPercent = computed(() =>
    percentOff(this.state.price()?.now, this.state.price()?.list),
  );
  protected readonly isInWishlist = computed(
    () => !!this.state.item() && !!this.wishlist.productIds()?.includes(toWishlistId(this.state.item()!)),
  );

  private readonly vendorId = computed(() => {
    const isShown = this.vendors.vendorSettings()?.showVendorInfo;
    return (isShown && this.state.product()?.vendorId) || undefined;
  });
  private readonly vendor = asyncComputed(
    () => this.vendorId() && this.vendors.getVendorData(this.vendorId()!),
  );
  /** Falls back to the name stored on the product, so that the layout does not shift when the vendor loads. */
  protected readonly vendorName = computed(() => {
    const vendor = this.vendor();
    if (!this.vendorId() || vendor?.active === false) return undefined;
    return vendor?.name ?? this.state.product()?.vendorName;
  });

  /** The product's id once it has loaded. Depending on the id avoids reloading the lists below on product updates. */
  private readonly loadedProductId = computed(() => this.state.product() && this.state.productId());
  protected readonly sections: ResourceRef<ShownSections | undefined> = resource({
    params: this.loadedProductId,
    loader: async ({ params: productId }) => {
      const sections = await this.productService.getDescriptionSections(productId);
      const loaded = sections && (await this.widgets.resolveSections(sections));
      return keepShownSections(loaded, this.sections.value()?.sections);
    },
  });
  protected readonly similar = resource({
    params: this.loadedProductId,
    loader: async ({ params: productId }) =>
      (await this.productService.getSimilarProducts(this.state.product()!, productId)).map(listItem),
  });

  constructor() {
    inject(Connectivity).retryFailed(
      () => !!this.sections.value()?.hasFailed || !!this.similar.error(),
      () => this.reloadFailedParts(),
    );
    let previousId = '';
    effect(() => {
      const id = this.state.item()?.id;
      if (id && previousId && id !== previousId) void this.content().scrollToTop(SCROLL_DURATION_MS);
      previousId = id ?? previousId;
    });
  }

  ionViewWillEnter(): void {
    const { productId, product, optionId, defaultColor } = this.entryState() ?? {};
    if (defaultColor) this.defaultColor.set(defaultColor);
    this.state.enter(productId ?? (this.state.productId() || this.routeProductId), product);
    if (optionId) this.state.chooseOption(optionId);
    this.bus.publish('admin-settings:getSubscribedStoreInfo'); // the shop may close while this page is open
    this.vendors.ensureSettingsLoaded();
    this.reloadFailedParts();
  }

  ionViewWillLeave(): void {
    this.state.leave();
  }

  /** Opens a similar product in place, because the router ignores navigation to the current route. */
  protected onClickProduct(item: ProductListItem): void {
    this.state.openItem(item);
    // Makes the device's back button and a reload restore this product.
    const shown = { productId: this.state.productId(), optionId: this.state.oid(), product: undefined };
    history.replaceState({ ...history.state, ...shown }, '');
  }

  protected share(): void {
    void this.sharing.share(this.state.data()!, this.state.shownPrice()?.now);
  }

  protected imageZoom(index: number): void {
    void this.modalPages.showImages(this.images(), index);
  }

  protected onClickVendor(): void {
    const vendor = this.vendor();
    void this.vendorNavigation.open(
      { vendorId: this.vendorId(), vendorName: this.vendorName() },
      !vendor || !!vendor.sections?.length, // the page also shows the products of a vendor without sections
    );
  }

  /** Loads what the page leaves out because it could not be read. */
  private reloadFailedParts(): void {
    if (this.sections.value()?.hasFailed) this.sections.reload();
    if (this.similar.error()) this.similar.reload();
  }
}
