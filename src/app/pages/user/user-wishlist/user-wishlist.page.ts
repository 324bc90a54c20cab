/*
 * Shows the user's wishlist, which is asked for over the bus on each entry and arrives as a
 * message. The template tries three states in turn: empty, loaded, and otherwise loading with a
 * retry. Products removed meanwhile are known from the wishlist service, so the page can turn
 * empty without a new list from the server.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { screenBus } from '#app/bus/screen-bus';
import { CartFooterComponent } from '#app/components/cart/cart-footer/cart-footer.component';
import { ProductListComponent } from '#app/components/catalog/product-list/product-list.component';
import { ProductSkeletonComponent } from '#app/components/catalog/product-list/product-skeleton.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { WishlistService } from '#app/services/wishlist/wishlist.service';

/** The products that the user has marked with a heart. */
@Component({
  selector: 'app-user-wishlist',
  imports: [
    CartFooterComponent,
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    ProductListComponent,
    ProductSkeletonComponent,
    TranslatePipe,
  ],
  host: { class: 'wide-page' },
  template: `
    <app-page-header menuBtn [headerTxt]="'USER_WISHLIST.header_text' | translate" />

    <ion-content class="ion-padding">
      @if (isEmpty()) {
        <app-empty-state leadsToShop icon="heart-outline" [title]="'USER_WISHLIST.no_products' | translate" />
      } @else if (products(); as products) {
        <app-product-list listType="wishlist" [products]="products" />
      } @else {
        <app-loading-state for="wishlist:getAllWishlistProducts" (retry)="load()">
          <app-product-skeleton view="list" />
        </app-loading-state>
      }
    </ion-content>

    <app-cart-footer />
  `,
})
export default class UserWishlistPage {
  /** Undefined while loading. */
  protected readonly products = signal<readonly ProductListItem[] | undefined>(undefined);
  /**
   * Undefined while loading, which the template treats as not empty. An empty list gives true, as
   * does one whose products have all been removed: with a and b listed, removing a gives false,
   * and removing b as well gives true. The template has to test this before the products, because
   * an empty array is truthy.
   */
  protected readonly isEmpty = computed(() =>
    this.products()?.every(({ id }) => this.wishlist.removedProductIds().includes(id)),
  );

  private readonly bus = screenBus('user-wishlist-page');
  /**
   * Declared after isEmpty, which is fine because a computed signal runs only when it is first
   * read.
   */
  private readonly wishlist = inject(WishlistService);

  constructor() {
    // Subscribed once, ahead of the first load, so the answer cannot arrive unheard.
    this.bus.on('wishlist:allWishlistProducts', products => this.products.set(products));
  }

  /**
   * Runs again when the user returns to a page that Ionic kept alive, which picks up products
   * marked elsewhere.
   */
  ionViewWillEnter(): void {
    this.load();
  }

  protected load(): void {
    this.bus.publish('wishlist:getAllWishlistProducts');
  }
}
