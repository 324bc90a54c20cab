import { Component, computed, effect, inject, input, linkedSignal, signal } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { Rating, RatingSummary } from '#domain/rating/rating';
import { screenBus } from '#app/bus/screen-bus';
import { RatingListComponent } from '#app/components/rating/rating-list.component';
import { RatingSummaryComponent } from '#app/components/rating/rating-summary.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonButton, IonItem, IonLabel } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { toWishlistId } from '#app/services/shared/shared-products';

/** Shows a product's latest ratings, with a link to all of them. */
@Component({
  selector: 'app-product-ratings',
  imports: [
    IonButton,
    IonItem,
    IonLabel,
    LoadingStateComponent,
    RatingListComponent,
    RatingSummaryComponent,
    TranslatePipe,
  ],
  templateUrl: './product-ratings.component.html',
  styleUrl: './product-ratings.component.css',
})
export class ProductRatingsComponent {
  readonly item = input.required<ProductListItem>();

  /** Options share the ratings of their base product. */
  private readonly productId = computed(() => toWishlistId(this.item()));
  /** Undefined until the server responds. */
  protected readonly ratings = signal<readonly Rating[] | undefined>(undefined);
  /** Undefined until a request for this product fails. The ratings take no space before. */
  protected readonly failure = linkedSignal<string, 'failed' | 'retrying' | undefined>({
    source: this.productId,
    computation: () => undefined,
  });
  protected readonly summary = signal<RatingSummary | null>(null);

  private readonly bus = screenBus('product-ratings');
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly signInGate = inject(SignInGate);

  constructor() {
    this.bus.on('rating:limitedProductRatings', (ratings, summary, productId) => {
      if (productId !== this.productId()) return;
      this.ratings.set(ratings);
      this.summary.set(summary);
    });
    this.bus.onFailure('rating:getLimitedProductRatings', () => this.failure.set('failed'));
    effect(() => this.load());
  }

  protected retry(): void {
    this.failure.set('retrying');
    this.load();
  }

  private load(): void {
    const productId = this.productId();
    this.ratings.set(undefined);
    this.bus.publish('rating:getLimitedProductRatings', productId);
  }

  protected async rateProduct(): Promise<void> {
    if (!(await this.signInGate.checkLoginStatus(this.labels.labels.SHARED.login_as_user_msg))) return;
    await this.modalPages.open('rate-product', {
      componentProps: { parentProductId: this.productId(), product: this.item().data },
    });
  }

  protected seeAllRatings(): void {
    const componentProps = { productId: this.productId(), ratingData: this.summary() };
    void this.modalPages.open('all-ratings', { componentProps });
  }
}
