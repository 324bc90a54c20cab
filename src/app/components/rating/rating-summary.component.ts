import { Component, input } from '@angular/core';
import type { RatingSummary } from '#domain/rating/rating';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalNumberPipe } from '../ui/pipes/local-number.pipe.ts';
import { StarRatingComponent } from '../ui/rating/star-rating.component.ts';

/** A product's average rating and its number of ratings. */
@Component({
  selector: 'app-rating-summary',
  imports: [LocalNumberPipe, RichLabelComponent, StarRatingComponent, TranslatePipe],
  template: `
    @let total = summary().totalRatings;
    <app-star-rating readonly aria-hidden="true" [rating]="summary().avgRating" />
    <app-rich-label label="ALL_RATINGS.out_of_5" [values]="{ rating }" />
    <ng-template #rating>
      <b>{{ summary().avgRating | localNumber: 2 }}</b>
    </ng-template>
    ·
    {{ (total === 1 ? 'PRODUCT_DETAILS.rating' : 'PRODUCT_DETAILS.ratings') | translate: { count: total } }}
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
