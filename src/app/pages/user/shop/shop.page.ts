import { Component, computed, DestroyRef, effect, inject, signal, viewChild } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { Category } from '#domain/category/category';
import type { ShopFilterSelection } from '#domain/filter/filter';
import type { ProductSorting } from '#domain/search/product-search';
import { screenBus } from '#app/bus/screen-bus';
import { CartFooterComponent } from '#app/components/cart/cart-footer/cart-footer.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ProductGridComponent } from '#app/components/catalog/product-grid/product-grid.component';
import { ProductListComponent } from '#app/components/catalog/product-list/product-list.component';
import { ProductSkeletonComponent } from '#app/components/catalog/product-list/product-skeleton.component';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { CategoryIntroComponent } from '#app/components/catalog/category-intro/category-intro.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonIcon, IonToolbar, NavController, Platform } from '#app/platform/ionic';
import { IonChip } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { BrandsService } from '#app/services/brands/brands.service';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Categories } from '#app/services/product/categories';
import { SearchNavigation } from '#app/services/search-engine/search-navigation';
import { SharedProducts } from '#app/services/shared/shared-products';
import { VendorService } from '#app/services/vendor/vendor.service';
import { PaginatedProducts } from './paginated-products.ts';
import { findShopState, toListSource } from './list-source.ts';

const sortings = {
  popularity: undefined,
  price_high_to_low: ['discountedPrice', 'desc'],
  price_low_to_high: ['discountedPrice', 'asc'],
  discount_high_to_low: ['discount', 'desc'],
  name_a_to_z: ['nameToSearch', 'asc'],
} satisfies Record<string, ProductSorting | undefined>;

/** Lists the products of a category, brand or vendor, with infinite scrolling. */
@Component({
  selector: 'app-shop',
  host: { class: 'wide-page' },
  imports: [
    CartFooterComponent,
    EmptyStateComponent,
    IonButton,
    IonChip,
    IonContent,
    IonIcon,
    IonToolbar,
    LoadMoreComponent,
    PageHeaderComponent,
    ProductGridComponent,
    ProductListComponent,
    ProductSkeletonComponent,
    SearchButtonComponent,
    CategoryIntroComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  templateUrl: './shop.page.html',
  styleUrl: './shop.page.css',
})
export default class ShopPage {
  private readonly entryState = signal(navigationState<'shop'>() ?? {});
  protected readonly source = computed(() => toListSource(this.entryState()));
  /** The id in the URL, while it is not known yet what it refers to. */
  protected readonly unresolvedId = signal(this.source() ? undefined : routeRecordId());
  protected readonly list = new PaginatedProducts(this.source);
  protected readonly introduction = signal<Partial<Category> | undefined>(undefined);
  protected readonly view = signal<'list' | 'grid' | undefined>(undefined);
  /** Undefined until the introduction and the view mode have loaded too, to avoid a layout shift. */
  protected readonly products = computed(() =>
    this.introduction() && this.view() ? this.list.products() : undefined,
  );

  protected readonly search = inject(SearchNavigation);
  private readonly brands = inject(BrandsService);
  private readonly bus = screenBus('shop-page');
  private readonly categories = inject(Categories);
  private readonly config = inject(ConfigService);
  private readonly content = viewChild.required(IonContent);
  private readonly actionSheets = inject(ActionSheets);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly platform = inject(Platform);
  private readonly prices = inject(SharedProducts);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private backButtonSubscription: Subscription | undefined;

  constructor() {
    inject(VendorService).ensureSettingsLoaded();
    void this.restoreViewMode();
    void this.loadIntroduction();
    // Sorting and filtering reload the list, which then starts at its first product.
    effect(() => {
      if (!this.list.products()) void this.content().scrollToTop();
    });
    inject(DestroyRef).onDestroy(() =>
      this.bus.publish('product:removeSusbcriptions', this.source()?.id ?? ''),
    );
  }

  ionViewWillEnter(): void {
    void this.prices.refreshPricingContext();
    this.list.subscribe();
    this.backButtonSubscription = this.platform.backButton.subscribeWithPriority(0, () => this.goBack());
  }

  ionViewWillLeave(): void {
    this.backButtonSubscription?.unsubscribe();
  }

  protected async chooseSorting(): Promise<void> {
    const { SHOP } = this.labels.labels;
    const buttons = Object.entries(sortings).map(([label, sorting]) => ({
      text: SHOP[label as keyof typeof sortings],
      handler: () => this.list.sortBy(sorting),
    }));
    await this.actionSheets.present({ header: SHOP.sort_modal_header, buttons });
  }

  protected async chooseFilters(): Promise<void> {
    if (!(await this.signInGate.signIn())) return;
    const { parentFilterObj, active: _, ...filters } = this.list.filters();
    const { categoryId, brandId } = this.entryState();
    const componentProps = { ...filters, appliedParentFilter: parentFilterObj, categoryId, brandId };
    const selection: ShopFilterSelection | undefined = await this.modalPages.open('shop-filters', {
      componentProps,
    });
    if (selection) this.list.filterBy(selection);
  }

  protected async changeView(): Promise<void> {
    this.view.update(view => (view === 'grid' ? 'list' : 'grid'));
    await this.store.set('defaultProductView', this.view()!);
  }

  protected retry(): void {
    this.list.reload();
    void this.loadIntroduction();
  }

  protected async goHome(): Promise<void> {
    await this.navigation.navigateBack('tabs');
  }

  private async restoreViewMode(): Promise<void> {
    const chosen = await this.store.get('defaultProductView');
    this.view.set(chosen ?? this.config.environment.defaultProductView);
  }

  private async resolveId(id: string): Promise<void> {
    const state = await this.errors.guard('shop-page:findShopState', () => findShopState(id, this.documents));
    if (!state) return;
    this.entryState.set(state);
    this.unresolvedId.set(undefined);
    this.list.reload();
  }

  private async loadIntroduction(): Promise<void> {
    const id = this.unresolvedId();
    if (id) await this.resolveId(id);
    const { categoryId, subcatParentId, brandId } = this.entryState();
    const record = brandId
      ? await this.brands.getBrandData(brandId)
      : categoryId && subcatParentId
        ? await this.categories.getSubcategoryData(subcatParentId, categoryId)
        : categoryId && (await this.categories.getCategoryData(categoryId));
    this.introduction.set(record || {});
  }

  private async goBack(): Promise<void> {
    if ((await this.store.get('tabsRoute')) === 'all-categories')
      await this.navigation.navigateBack('tabs/tabs/all-categories');
    else if (this.entryState().subcatParentId) await this.navigation.pop();
    else await this.goHome();
  }
}
