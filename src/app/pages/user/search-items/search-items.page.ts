import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { isSearchable } from '#domain/search/search-text';
import { activePageBus } from '#app/bus/screen-bus';
import { CartButtonComponent } from '#app/components/cart/cart-button/cart-button.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { type ListEnd, LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { ProductListComponent } from '#app/components/catalog/product-list/product-list.component';
import { ProductSkeletonComponent } from '#app/components/catalog/product-list/product-skeleton.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { acceptsSuggestion } from '#app/platform/device/accepts-suggestion';
import { IonButtons, IonContent, IonHeader, IonToolbar } from '#app/platform/ionic';
import { IonBackButton, IonSearchbar } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { SearchNavigation } from '#app/services/search-engine/search-navigation';
import { SharedProducts } from '#app/services/shared/shared-products';

/** Debounce delay of the search, in milliseconds. */
const doneTypingInterval = 1000;

/** Waits for the page transition to end, so that the keyboard does not shift the page. */
const FOCUS_DELAY_MS = 500;

/** Product search page. */
@Component({
  selector: 'app-search-items',
  host: { class: 'wide-page' },
  imports: [
    CartButtonComponent,
    EmptyStateComponent,
    IonBackButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonSearchbar,
    IonToolbar,
    LoadMoreComponent,
    ProductListComponent,
    ProductSkeletonComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  templateUrl: './search-items.page.html',
  styleUrl: './search-items.page.css',
})
export default class SearchItemsPage {
  protected readonly searchProduct = signal(navigationState<'search-items'>()?.searchTxt ?? '');
  /** The query that `products` belongs to; empty before the first search. */
  protected readonly activeQuery = signal('');
  /** Undefined while loading. */
  protected readonly products = signal<readonly ProductListItem[] | undefined>([]);
  protected readonly end = signal<ListEnd>('more');
  private page = 0;
  private needsSignIn = false;
  private debounceTimer: ReturnType<typeof setTimeout> | undefined;

  private readonly bus = activePageBus('search-items-page');
  private readonly navigation = inject(SearchNavigation);
  private readonly prices = inject(SharedProducts);
  private readonly searchbar = viewChild.required(IonSearchbar);

  constructor() {
    if (this.searchProduct()) this.fireSearchQuery(this.searchProduct());
    inject(DestroyRef).onDestroy(() => clearTimeout(this.debounceTimer));
  }

  ionViewWillEnter(): void {
    void this.checkAccess();
    void this.prices.refreshPricingContext();
    this.bus.on('search-engine:productSearchResults', products => this.showResults(products));
    this.bus.on('search-engine:noSearchProductsAvailable', () => this.showResults([]));
    this.bus.on('search-engine:noMoreSearchProducts', () => this.end.set('nothing'));
    this.bus.onFailure('search-engine:alogoliaSearchProducts', () => this.end.set('failure'));
    // The response may have arrived while another page covered this one.
    if (!this.products()) this.search();
  }

  ionViewDidEnter(): void {
    // Do not cover existing results with the keyboard when the user navigates back.
    if (!this.activeQuery()) setTimeout(() => void this.searchbar().setFocus(), FOCUS_DELAY_MS);
  }

  /** A guest can open this page by its address. Their search goes on after the sign-in. */
  private async checkAccess(): Promise<void> {
    this.needsSignIn = !(await this.navigation.isAllowed());
    if (!this.needsSignIn) return;
    this.needsSignIn = !(await this.navigation.canSearch());
    if (!this.needsSignIn && isSearchable(this.searchProduct())) this.search();
  }

  protected fireSearchQuery(text: string): void {
    clearTimeout(this.debounceTimer);
    this.searchProduct.set(text);
    if (isSearchable(text)) this.debounceTimer = setTimeout(() => this.search(), doneTypingInterval);
    else {
      this.activeQuery.set('');
      this.products.set([]);
    }
  }

  /** Skips the debounce delay when the user presses Enter. */
  protected searchNow(event: Event): void {
    if (acceptsSuggestion(event) || !isSearchable(this.searchProduct())) return;
    (document.activeElement as HTMLElement | null)?.blur(); // hides the keyboard, which would cover the results
    this.search();
  }

  protected search(): void {
    clearTimeout(this.debounceTimer);
    if (this.needsSignIn) return void this.checkAccess();
    this.page = 0;
    this.end.set('more');
    this.products.set(undefined);
    this.activeQuery.set(this.searchProduct());
    this.bus.publish('search-engine:alogoliaSearchProducts', this.activeQuery(), 0, 'new_search');
  }

  protected loadMore(): void {
    if (this.end() === 'more') this.page += 1; // otherwise retry the page that failed
    this.end.set('more');
    this.bus.publish(
      'search-engine:alogoliaSearchProducts',
      this.activeQuery(),
      this.page,
      'existing_search',
    );
  }

  private showResults(products: readonly ProductListItem[]): void {
    if (this.activeQuery()) this.products.set(products);
  }
}
