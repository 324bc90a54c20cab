import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { IonBackButton, IonButtons, IonContent, IonHeader, IonSearchbar, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { activePageBus } from '#app/bus/screen-bus';
import { CartButtonComponent } from '#app/components/cart/cart-button/cart-button.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { type ListEnd, LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { ProductListComponent } from '#app/components/catalog/product-list/product-list.component';
import { ProductSkeletonComponent } from '#app/components/catalog/product-list/product-skeleton.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { SharedProducts } from '#app/services/shared/shared-products';

/** Milliseconds without another letter after which somebody has finished a word. */
const doneTypingInterval = 1000;
const shortestText = 3;

/** Milliseconds: the page has come in by then, and the keyboard does not push it about. */
const pageIsThere = 500;

/** Finds products by what somebody types. */
@Component({
  selector: 'app-search-items',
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
  protected readonly searchProduct = signal(navigationState<{ searchTxt: string }>()?.searchTxt ?? '');
  /** For what `products` were searched; empty: for nothing yet. */
  protected readonly searched = signal('');
  /** Undefined while they are on their way. */
  protected readonly products = signal<readonly ProductListItem[] | undefined>([]);
  protected readonly end = signal<ListEnd>('more');
  private page = 0;
  private doneTyping: ReturnType<typeof setTimeout> | undefined;

  private readonly bus = activePageBus('search-items-page');
  private readonly prices = inject(SharedProducts);
  private readonly box = viewChild.required(IonSearchbar);

  constructor() {
    if (this.searchProduct()) this.fireSearchQuery(this.searchProduct());
    inject(DestroyRef).onDestroy(() => clearTimeout(this.doneTyping));
  }

  ionViewWillEnter(): void {
    void this.prices.lookAgain();
    this.bus.on('search-engine:productSearchResults', products => this.show(products));
    this.bus.on('search-engine:noSearchProductsAvailable', () => this.show([]));
    this.bus.on('search-engine:noMoreSearchProducts', () => this.end.set('nothing'));
    this.bus.onFailure('search-engine:alogoliaSearchProducts', () => this.end.set('failure'));
    // The answer may have come while another page lay over this one.
    if (!this.products()) this.search();
  }

  ionViewDidEnter(): void {
    // Whoever comes back to what was found wants to see it, and not the keyboard.
    if (!this.searched()) setTimeout(() => void this.box().setFocus(), pageIsThere);
  }

  protected fireSearchQuery(text: string): void {
    clearTimeout(this.doneTyping);
    this.searchProduct.set(text);
    if (text.length >= shortestText) this.doneTyping = setTimeout(() => this.search(), doneTypingInterval);
    else {
      this.searched.set('');
      this.products.set([]);
    }
  }

  /** Nobody who presses Enter goes on typing. */
  protected searchAtOnce(): void {
    if (this.searchProduct().length < shortestText) return;
    (document.activeElement as HTMLElement | null)?.blur(); // the keyboard covers half of what is found
    this.search();
  }

  protected search(): void {
    clearTimeout(this.doneTyping);
    this.page = 0;
    this.end.set('more');
    this.products.set(undefined);
    this.searched.set(this.searchProduct());
    this.bus.publish('search-engine:alogoliaSearchProducts', this.searched(), 0, 'new_search');
  }

  protected loadMore(): void {
    if (this.end() === 'more') this.page += 1; // otherwise once more the one that did not come
    this.end.set('more');
    this.bus.publish('search-engine:alogoliaSearchProducts', this.searched(), this.page, 'existing_search');
  }

  private show(products: readonly ProductListItem[]): void {
    if (this.searched()) this.products.set(products);
  }
}
