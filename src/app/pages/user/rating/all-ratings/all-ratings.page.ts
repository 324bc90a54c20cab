import { Component, effect, input, signal } from '@angular/core';
import type { Rating, RatingSummary } from '#domain/rating/rating';
import { screenBus } from '#app/bus/screen-bus';
import { RatingListComponent } from '#app/components/rating/rating-list.component';
import { RatingSummaryComponent } from '#app/components/rating/rating-summary.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent, type ListEnd } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** A modal with all approved ratings of a product, newest first. */
@Component({
  selector: 'app-all-ratings',
  imports: [
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    LoadMoreComponent,
    ModalHeaderComponent,
    RatingListComponent,
    RatingSummaryComponent,
    TranslatePipe,
  ],
  template: `
    <app-modal-header [headerTxt]="'ALL_RATINGS.header_text' | translate" />
    <ion-content class="ion-padding">
      @let loaded = ratings();
      @if (!loaded) {
        <app-loading-state for="rating:getRatings" (retry)="loadRatings()" />
      } @else if (loaded.length) {
        @if (ratingData(); as summary) {
          <app-rating-summary [summary]="summary" />
        }
        <app-rating-list [ratings]="loaded" />
        <app-load-more
          [rows]="loaded"
          [end]="end()"
          [loadingText]="'ALL_RATINGS.loading_more_ratings' | translate"
          (loadMore)="loadMoreRatings()"
        />
      } @else {
        <app-empty-state icon="star" [title]="'PRODUCT_DETAILS.no_ratings_yet' | translate" />
      }
    </ion-content>
  `,
  styles: `
    ion-content {
      --background: var(--color-surface);
    }
  `,
})
export default class AllRatingsPage {
  readonly productId = input('');
  readonly ratingData = input<RatingSummary | null>();

  private readonly bus = screenBus('all-ratings-page');

  /** Undefined until the first page arrives. */
  protected readonly ratings = signal<readonly Rating[] | undefined>(undefined);
  protected readonly end = signal<ListEnd>('more');

  constructor() {
    this.bus.on('rating:productRatings', ratings => this.ratings.set(ratings));
    this.bus.on('rating:noMoreRatings', () => this.end.set('nothing'));
    this.bus.onFailure('rating:getMoreRatings', () => this.end.set('failure'));
    effect(() => this.loadRatings());
  }

  protected loadRatings(): void {
    if (this.productId()) this.bus.publish('rating:getRatings', this.productId());
    else this.ratings.set([]);
  }

  protected loadMoreRatings(): void {
    this.end.set('more');
    this.bus.publish('rating:getMoreRatings', this.productId());
  }
}
