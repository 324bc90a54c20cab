import { Component, input } from '@angular/core';
import type { Rating } from '#domain/rating/rating';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ThumbnailsComponent } from '../ui/images/thumbnails.component.ts';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { StarRatingComponent } from '../ui/rating/star-rating.component.ts';

/** Ratings of a product, each with its review and photos. */
@Component({
  selector: 'app-rating-list',
  imports: [LocalDatePipe, StarRatingComponent, ThumbnailsComponent, TranslatePipe],
  template: `
    @for (rating of ratings(); track $index) {
      <article>
        <h3>
          <bdi>{{ rating.userName }}</bdi>
          <app-star-rating
            readonly
            [attr.aria-label]="'ALL_RATINGS.rating' | translate"
            [rating]="rating.rating"
          />
        </h3>
        <p dir="auto">{{ rating.review }}</p>
        @if (rating.photos?.length) {
          <app-thumbnails [images]="rating.photos ?? []" />
        }
        <small>{{ 'PRODUCT_DETAILS.rated_on' | translate: { date: (rating.createdAt | localDate) } }}</small>
      </article>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
    app-star-rating {
      vertical-align: -3px;
    }
    article {
      margin-block-start: var(--space-m);
      padding-block-start: var(--space-m);
      border-block-start: 1px solid var(--color-divider);
    }
    h3 {
      --star-size: 15px;
      display: flex;
      align-items: center;
      justify-content: space-between;
      margin: 0;
      font-size: var(--text-m);
      font-weight: 600;
    }
    article p,
    app-thumbnails {
      margin-block: var(--space-xs);
    }
    article p {
      text-align: -webkit-match-parent; /* align LTR text with the page direction in RTL languages */
    }
    small {
      color: var(--color-text-muted);
      font-size: var(--text-s);
    }
  `,
})
export class RatingListComponent {
  readonly ratings = input.required<readonly Rating[]>();
}
