import { Component, input } from '@angular/core';
import type { RatingSummary } from '#domain/rating/rating';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalNumberPipe } from '../ui/pipes/local-number.pipe.ts';
import { StarRatingComponent } from '../ui/rating/star-rating.component.ts';

/** A product's average rating and its number of ratings. */
@Component({
  selector: 'app-rating-summary',
  imports: [LocalNumberPipe, StarRatingComponent, TranslatePipe],
  template: `
    @let total = summary().totalRatings;
    <app-star-rating readonly aria-hidden="true" [rating]="summary().avgRating" />
    <b>{{ summary().avgRating | localNumber: 2 }}</b>
    {{ 'ALL_RATINGS.out_of_5' | translate }} · {{ total }}
    {{ (total === 1 ? 'ALL_RATINGS.rating' : 'ALL_RATINGS.ratings') | translate }}
  `,
  styles: `
    :host {
      display: block;
      color: var(--color-text-secondary);
      font-size: var(--text-m);
    }
    app-star-rating {
      margin-inline-end: var(--space-xs);
      vertical-align: -3px;
    }
  `,
})
export class RatingSummaryComponent {
  readonly summary = input.required<RatingSummary>();
}
