import { afterRenderEffect, Component, input, output, viewChild } from '@angular/core';
import { IonButton } from '#app/platform/ionic';
import { IonInfiniteScroll, IonInfiniteScrollContent } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** The state at the end of a paginated list: more pages, no more pages, or a failed request. */
export type ListEnd = 'more' | 'nothing' | 'failure';

/** Infinite scroll: requests the next page near the end of a list, and shows a retry button after a failure. */
@Component({
  selector: 'app-load-more',
  imports: [IonButton, IonInfiniteScroll, IonInfiniteScrollContent, TranslatePipe],
  template: `
    @switch (end()) {
      @case ('more') {
        <ion-infinite-scroll threshold="100px" (ionInfinite)="loadMore.emit()">
          <ion-infinite-scroll-content loadingSpinner="bubbles" [loadingText]="loadingText()" />
        </ion-infinite-scroll>
      }
      @case ('failure') {
        <p>
          {{ 'SHARED.some_issue_msg' | translate }}
          <ion-button fill="outline" size="small" (click)="loadMore.emit()">
            {{ 'SHARED.retry' | translate }}
          </ion-button>
        </p>
      }
    }
  `,
  styles: `
    p {
      display: grid;
      justify-items: center;
      gap: var(--space-s);
      color: var(--color-text-secondary);
      text-align: center;
    }
  `,
})
export class LoadMoreComponent {
  /** The rows loaded so far. A change signals that the next page has arrived. */
  readonly rows = input.required<readonly unknown[]>();
  readonly end = input.required<ListEnd>();
  readonly loadingText = input('');
  readonly loadMore = output();

  private readonly scroll = viewChild(IonInfiniteScroll);

  constructor() {
    afterRenderEffect(() => {
      this.rows();
      void this.scroll()?.complete();
    });
  }
}
