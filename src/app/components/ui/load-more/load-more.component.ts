import { afterRenderEffect, Component, input, linkedSignal, output, signal, viewChild } from '@angular/core';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import { IonInfiniteScroll } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** The state at the end of a paginated list: more pages, no more pages, or a failed request. */
export type ListEnd = 'more' | 'nothing' | 'failure';

/**
 * Infinite scroll: requests the next page near the end of a list, and shows a retry button after a failure. Shows its content
 * below the last page.
 */
@Component({
  selector: 'app-load-more',
  host: { '[class.reached]': 'isReached()' },
  imports: [IonButton, IonInfiniteScroll, IonSpinner, TranslatePipe],
  template: `
    @switch (end()) {
      @case ('more') {
        <ion-infinite-scroll threshold="100px" [class.retrying]="isRetrying()" (ionInfinite)="reachEnd()">
          <div class="loading">
            <ion-spinner name="bubbles" [attr.aria-label]="'SHARED.please_wait' | translate" />
            {{ loadingText() }}
          </div>
        </ion-infinite-scroll>
      }
      @case ('failure') {
        <p>
          {{ 'SHARED.some_issue_msg' | translate }}
          <ion-button fill="outline" size="small" (click)="retry()">
            {{ 'SHARED.retry' | translate }}
          </ion-button>
        </p>
      }
      @case ('nothing') {
        <ng-content />
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* The height of the loading text. If the page got shorter, the rows would move, and a tap would hit another button. */
    :host(.reached) {
      min-block-size: 90px;
    }
    .loading {
      align-content: center;
      min-block-size: 84px;
    }
    ion-infinite-scroll:not(.infinite-scroll-loading, .retrying) .loading {
      visibility: hidden;
    }
    .loading,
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

  protected readonly isReached = signal(false);
  /** Until the next rows arrive. */
  protected readonly isRetrying = linkedSignal({ source: this.rows, computation: () => false });
  private readonly scroll = viewChild(IonInfiniteScroll);

  constructor() {
    afterRenderEffect(() => {
      this.rows();
      void this.scroll()?.complete();
    });
  }

  protected retry(): void {
    this.isRetrying.set(true);
    this.loadMore.emit();
  }

  protected reachEnd(): void {
    this.isReached.set(true);
    this.loadMore.emit();
  }
}
