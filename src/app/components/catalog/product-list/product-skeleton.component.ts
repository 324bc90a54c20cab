import { Component, input } from '@angular/core';
import { IonSkeletonText } from '#app/platform/ionic';

/** Skeleton cards shown while products load. */
@Component({
  selector: 'app-product-skeleton',
  imports: [IonSkeletonText],
  host: { '[class]': 'view()', 'aria-hidden': 'true' },
  template: `
    @for (card of [1, 2, 3, 4, 5, 6]; track card) {
      <div class="card">
        <ion-skeleton-text animated />
        <p>
          <ion-skeleton-text animated />
          <ion-skeleton-text animated />
        </p>
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-m);
      animation: appear 0s 150ms backwards; /* avoids a flash: most responses arrive sooner */
    }
    @keyframes appear {
      from {
        visibility: hidden;
      }
    }
    :host(.grid) {
      grid-template-columns: repeat(auto-fill, minmax(160px, 1fr));
    }
    div {
      display: grid;
      gap: var(--space-m);
      padding: 10px;
    }
    div > ion-skeleton-text {
      block-size: 150px;
    }
    :host(.list) div {
      grid-template-columns: 115px 1fr;
    }
    :host(.list) div > ion-skeleton-text {
      block-size: 115px;
    }
    p {
      display: grid;
      align-content: start;
      gap: var(--space-s);
      margin: 0;
    }
    p > ion-skeleton-text:last-child {
      inline-size: 50%;
    }
  `,
})
export class ProductSkeletonComponent {
  readonly view = input<'list' | 'grid'>();
}
